/*
 * Provides the Japanese text for the parts of the window that surround the work itself: connection
 * states, terminal panes, launch, voice transcription, search, toasts, service updates,
 * notifications, workspace folders and the permission guide. Connection problems share a title and
 * detail shape, so one view can present any of them once the matching key is chosen. Several of
 * these texts repeat the promise that terminals and agents keep running on the machine while the
 * app is disconnected, and they need to stay consistent with one another. Values in double braces
 * come from the caller.
 */
import type { Catalog } from '../catalog'

/**
 * Some texts spell out settings labels instead of nesting them: transcription.downloadFirst
 * contains 設定 › 音声入力, and search.ask names エージェントの起動と再開, so renaming those labels means editing
 * here as well. Dropping one file uses titleOne with its name, while several use titleMany_other
 * with a count, for example "3 個のファイルを…". In notifications.merged_other the count covers the
 * further items beyond the labelled one, so count 2 reads "ほか 2 件". Strong and code tags must stay
 * balanced around their text. The 10 分, 24 時間 and 14 日間 limits are literal and do not follow the
 * code that enforces them.
 */
export const shell: Catalog<'ja'>['shell'] = {
  connection: {
    connecting: '{{machine}} に接続中…',
    reconnecting: '{{machine}} に再接続中…',
    detachedSessions: 'ターミナルとエージェントはマシン上で実行を続け、再接続後に再アタッチされます。',
    retryingAutomatically: 'バックグラウンドで自動的に再試行しています。',
    notConnected: {
      title: '{{machine}} に接続されていません',
      detail:
        '続けるには再接続してください。ターミナルとエージェントはマシン上で実行を続け、再接続後に再アタッチされます。',
    },
    lockedKey: {
      title: 'SSH 鍵がロックされています',
      detail:
        'SSH 鍵はパスフレーズで保護されていて、SSH エージェントに読み込まれていません。このコンピュータのターミナルで ssh-add を実行してロックを解除してから、再試行してください。',
    },
    authentication: {
      title: 'SSH 認証に失敗しました',
      detail:
        '保存済みの接続先には到達しましたが、SSH の資格情報が拒否されました。別の資格情報を選択するか、同期してください。',
    },
    hostKey: {
      title: 'SSH ホストの識別情報が変更されました',
      detail:
        '接続はブロックされました。このプロファイルを更新する前に、信頼できる経路で新旧のフィンガープリントを確認してください。',
    },
    otherService: {
      title: '{{machine}} は別のサービスで応答しています',
      detail:
        'サーバが新しくセットアップされたか、別のマシンがそのアドレスを使用している可能性があります。心当たりがある場合は、サーバの登録を解除してから追加し直してください。',
    },
    install: {
      title: 'リモートサービスのインストールが必要です',
      detail:
        '署名済みのサービスアーティファクトがないか、互換性がないか、このホストにインストールできませんでした。',
    },
    appUpdate: {
      title: 'Quillfen Terminal のアップデートが必要です',
      detail:
        'このマシンでは、より新しいサービスが動作しています。アプリをアップデートしてから再接続してください。サービスがダウングレードされることはありません。',
    },
    notInstalled: {
      title: '{{machine}} に Quillfen サービスがありません',
      detail:
        'ターミナルとエージェントは、このプログラムの中で動作します。インストールするには、再接続してください。',
    },
    serviceUpdate: {
      title: 'サービスのアップデートが必要です',
      detail:
        'アプリとサービスのバージョンが一致していません。再接続してから、アップデートの内容を確認してください。',
    },
    credential: {
      title: '資格情報を利用できません',
      detail: 'プロファイルは利用できますが、キーチェーンの資格情報がまだこの Mac に届いていません。',
    },
    offline: {
      title: '{{machine}} はオフラインです',
      detail:
        'SSH またはサービスのブリッジを利用できません。ターミナルとエージェントはマシン上で実行を続け、再接続後に再アタッチされます。',
    },
  },
  windowFailure: {
    title: '{{machine}} を表示できません',
    detail:
      'ウインドウに描画できない内容がありました。ターミナルとエージェントはマシン上で実行を続けます。再試行するか、別のマシンを選択してください。',
  },
  terminal: {
    missingPath: 'このパスにファイルはありません',
    openLinkFailed: 'リンクを開けませんでした',
    awaitingFolder: 'このターミナルのフォルダの応答を待っています…',
    fitFailed: 'ターミナルのサイズを合わせられませんでした',
    dragToMove: 'ドラッグして {{name}} を移動',
    maximize: 'ターミナルペインを最大化',
    maximizeWithShortcut: 'ターミナルペインを最大化 ({{shortcut}})',
    closePane: 'ターミナルペインを閉じる',
    inputLabel: '{{name}} のターミナル入力',
    scrollToLatest: '最新の出力へスクロール',
    scrollToLatestLabel: 'ターミナルの最新の出力へスクロール',
    untitledTab: 'タブ',
    dropUpload: {
      titleOne: '「{{name}}」をこのサーバにアップロードしますか?',
      titleMany_other: '{{count}} 個のファイルをこのサーバにアップロードしますか?',
      detail:
        'このターミナルはサーバ上で動作しているため、このコンピュータのファイルを開けません。ドロップした項目を Quillfen が先にアップロードしてから、サーバ上のパスを入力します。',
      temporary: '一時フォルダ',
      temporaryDetail: 'サーバ上の非公開フォルダです。ファイルは 24 時間後に削除されます。',
      pane: 'ペインのフォルダ',
      paneDetail:
        'このペインが開いたときのフォルダです。同じ名前のファイルがある場合は、置き換えずにアップロードを中止します。',
      paneUnavailable: 'このペインのフォルダが分かりません。',
      uploadToPane: 'ペインのフォルダにアップロード',
      uploadToTemporary: '一時フォルダにアップロード',
      failed: 'ドロップしたファイルをアップロードできませんでした',
      foldersSkipped_other: '{{count}} 個のフォルダはアップロードされませんでした',
      foldersSkippedDetail:
        'アップロードできるのはファイルだけです。フォルダの代わりに、中のファイルをドロップしてください。',
    },
    search: {
      label: 'ターミナルの出力を検索',
      placeholder: '検索',
      previous: '前の一致',
      next: '次の一致',
      close: '検索を閉じる',
    },
    review: {
      show_other: '接続中のレビュー画面 {{count}} 個を表示',
      underReview: 'レビュー中',
      open: '{{detail}} · 開いています',
      closed: '{{detail}} · 閉じています',
      disconnect: 'レビューを切断',
      disconnectNamed: '{{name}} を切断',
      disconnected: 'このターミナルは、レビューしているエージェントから切断されています。',
    },
  },
  launch: {
    starting: 'Quillfen Terminal を起動しています',
    taglineFirst: '作業も、エージェントも、ターミナルも。',
    taglineSecond: 'すべてを 1 か所に。',
    preparing: 'ワークスペースを準備しています',
  },
  transcription: {
    reminder: '録音は最大 10 分までです。',
    endingSoon: '録音は 1 分後に自動的に終了します。',
    limitReached: '10 分の上限に達しました。録音を文字起こし中…',
    failed: '文字起こしに失敗しました。',
    unloaded: '文字起こしモデルがアンロードされました。',
    downloadFailed: 'モデルのダウンロードに失敗しました。',
    downloadFirst: '先に 設定 › 音声入力 で Whisper Small をダウンロードしてください。',
    loadingModel: '音声モデルを読み込み中…',
    preparingMicrophone: 'マイクを準備中…',
    transcribing: '文字起こし中…',
    microphoneBlocked:
      'macOS の「プライバシーとセキュリティ」設定でマイクへのアクセスがブロックされています。',
    noMicrophone:
      'マイクが見つかりませんでした。マイクを接続するか、設定 › 音声入力 で別の入力を選択してください。',
    allowMicrophone:
      'マイクへのアクセスがブロックされています。macOS の「プライバシーとセキュリティ」設定で Quillfen Terminal を許可してください。',
    microphoneFailed: 'マイクにアクセスできませんでした。',
    tooShort: '録音が短すぎます。',
    noSpeech: '音声が検出されませんでした。',
    inputLevel: 'マイクの入力レベル',
    insert: '挿入',
    transcribeAndInsert: '文字起こしして挿入',
    cancel: '文字起こしをキャンセル',
  },
  search: {
    placeholder: 'セッション、履歴、ファイル、設定を検索',
    searchingFiles: 'ファイルを検索中…',
    topHit: 'トップヒット',
    noMatches: '一致する項目はありません',
    nothingOpen: '開いているセッションや最近の会話はありません',
    notConnected: 'セッションとファイルを検索するには、マシンに接続してください',
    untitledConversation: '名称未設定の会話',
    terminalSubtitle: 'ターミナル · {{workspace}}',
    agentTab: 'エージェント › {{tab}}',
    serverConnected: '接続中 · {{detail}}',
    ask: {
      subtitle: '{{agent}} に質問 · {{workspace}} で新しいセッション',
      notInstalled:
        'このマシンにエージェントがインストールされていません · エージェント管理 › エージェントの起動と再開で設定してください',
      notEnabled:
        'Quick Ask がオンのエージェントがありません · エージェント管理 › エージェントの起動と再開でオンにしてください',
      checking: 'インストール済みのエージェントを確認中…',
      agent: 'エージェント',
    },
    groups: {
      session: 'セッション',
      server: 'サーバ',
      history: 'エージェントの履歴',
      file: 'ファイル',
      command: 'コマンドと設定',
      web: 'ウェブ · 質問',
    },
    hints: {
      resume: '再開',
      run: '実行',
      goTo: '移動',
      search: '検索',
      ask: '質問',
      connect: '接続',
    },
    footer: {
      open: '↵ 開く',
      nextGroup: '⇥ 次のグループ',
      prefixes: {
        command: 'コマンド',
        session: 'セッション',
        history: '履歴',
        file: 'ファイル',
      },
    },
  },
  toast: {
    stack: 'システムメッセージ',
    showItems_other: '{{count}} 件の項目を表示',
    dismiss: 'メッセージを閉じる',
  },
  serviceUpdate: {
    install: {
      eyebrow: 'Quillfen サービス',
      title: 'Quillfen サービスをインストール',
      introduction:
        '{{machine}} にはまだ Quillfen サービスがありません。ターミナルとエージェントは、このプログラムの中で動作します。',
      consequence: 'あなたのアカウント専用に、ホームディレクトリにインストールされます。',
      confirm: 'サービスをインストール',
      progressTitle: 'Quillfen サービスをインストール中',
      progressDetail:
        '{{machine}} にサービスをインストールして接続しています。回線が遅い場合は数分かかります。',
    },
    migration: {
      title: 'ターミナルセッションの保存場所を変更する必要があります',
      introduction:
        '申し訳ありません。以前のバージョンの Quillfen は、ターミナルの接続ファイルを macOS の一時保存領域に保存していました。この領域のファイルは、セッションの実行中でもシステムに削除されることがあります。',
      consequence:
        '{{machine}} をアップデートすると、再接続の前に、残っているすべてのセッション接続が Quillfen の保護されたアプリケーション保存領域に移動します。既存のターミナルとエージェントは動作し続けます。一時ファイルがすでに削除されているセッションは復元できません。',
      confirm: 'アップデートしてセッションを移動',
    },
    normal: {
      title: 'Quillfen サービスをアップデート',
      introduction:
        'このアプリから接続するには、{{machine}} の Quillfen サービスをアップデートする必要があります。',
      consequence: 'サービスが再接続する間も、実行中のターミナルとエージェントは動作し続けます。',
      confirm: 'サービスをアップデート',
    },
  },
  notifications: {
    update: {
      title: '新しいバージョンがあります',
      body: 'Quillfen {{version}} をインストールできます。',
      source: 'Quillfen のアップデート',
      install: 'アップデート',
      skip: 'このバージョンをスキップ',
    },
    loadFailed: '通知を読み込めませんでした。もう一度お試しください。',
    markFailed: '通知を読み込めなかったか、既読にできませんでした。もう一度お試しください。',
    view: '通知を表示',
    dismiss: '通知を閉じる',
    paneClosed: 'ペインは閉じられました',
    merged_other: '{{label}} · ほか {{count}} 件',
    today: '今日',
    yesterday: '昨日',
    closedPane: {
      title: 'このペインはもう開いていません',
      detail: 'この通知のリンク先のペインは閉じられました。',
    },
    source: {
      workflow: 'ワークフロー · {{name}}',
      agent: 'エージェント',
    },
    actions: {
      openPane: 'ペインを開く',
      openRun: '実行を開く',
      openSettings: '設定を開く',
      addNoDaemon: '--no-daemon を追加',
    },
    missed: {
      title_other: 'Quillfen の通知 {{count}} 件',
      subtitle: '未読の通知',
      body: '見逃した通知があります。通知を開いて確認してください。',
    },
    time: {
      justNow: 'たった今',
      minutes_other: '{{count}}分',
      hours_other: '{{count}}時間',
    },
    history: {
      title: '通知',
      subtitle: '{{machine}} · 過去 14 日間',
      close: '通知を閉じる',
      empty: '通知はありません',
      emptyDetail:
        '過去 14 日間のワークフロー、エージェント、<code>quilfen notify</code> からのメッセージがここに表示されます。',
    },
  },
  workspaceFolder: {
    chooseOn: '{{machine}} 上のワークスペースを選択',
    changeOn: '{{machine}} 上のワークスペースフォルダを変更',
    changeFor: '{{name}} のフォルダを変更',
    newWorkspace: '新規ワークスペース',
    nameFirst: 'メインディレクトリを選択する前に、ワークスペースに名前を付けてください。',
    browsingOn: '<strong>{{machine}}</strong> 上のディレクトリを表示中',
    close: 'ディレクトリの選択を閉じる',
    nameLabel: 'ワークスペース名',
    namePlaceholder: '例: API の再設計',
    chooseDirectory: 'メインディレクトリを選択',
    mainDirectory: 'メインディレクトリ',
    noDirectory: 'ディレクトリを選択してください',
    creating: '作成中…',
    useFolder: 'このフォルダを使用',
    create: 'ワークスペースを作成',
    recovery: {
      title: 'ワークスペースのフォルダが見つかりません',
      detail:
        '<strong>{{name}}</strong> のフォルダはもう利用できません。続けるには新しいフォルダを選択するか、このワークスペースを削除してください。',
      delete: 'ワークスペースを削除',
      choose: '新しいフォルダを選択',
    },
  },
  permissionGuide: {
    windowTitle: 'Quillfen のアクセス許可',
    title: 'Quillfen Service を追加',
    permission: 'フルディスクアクセス',
    dragInstruction: '下のカードを、右側の「設定」にあるアプリのリストにドラッグしてください。',
    dragHint: 'ドラッグ&ドロップ',
    dropHere: 'ここ',
    toggleInstruction: 'リストに表示されたら、スイッチをオンにしてください。',
    reopenSettings: '設定をもう一度開く',
    done: '設定を完了',
  },
}
