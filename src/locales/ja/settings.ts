/*
 * Holds the Japanese text of the settings screen in two layers. The tabs and rows entries name the
 * sections and the individual settings, and the later groups carry the longer descriptions, hints,
 * states, confirmations and errors used within those sections. The groups under rows use the same
 * ids as tabs, so a section's name and its rows are found through one id. Each row pairs a visible
 * label with a comma-separated keywords string of synonyms, which mixes Japanese with terms people
 * type in Latin letters, such as zsh or VPN. Values in double braces are filled in by the caller.
 */
import type { Catalog } from '../catalog'

/**
 * Row ids such as 'color-theme' are lookup keys and stay untranslated. Counted texts have only an
 * _other form because Japanese does not distinguish singular from plural: count 1 gives "1
 * 件のログイン情報を読み込みました。" and count 5 changes just the number. Variants ending in WithoutImport leave
 * out the Chrome import, and descriptionDisconnected avoids {{machine}} because no machine can be
 * named then. Keep the kbd and code tags paired, and the \n\n that separates question from
 * explanation in confirmContinuationOn. Figures such as 30 秒, 5 分間 and 24 時間 are plain text, so a
 * changed limit must be edited here too.
 */
export const settings: Catalog<'ja'>['settings'] = {
  title: '設定',
  sectionsLabel: '設定のセクション',
  tabs: {
    appearance: '外観',
    customization: 'カスタマイズ',
    terminal: 'ターミナル',
    browser: 'ブラウザ',
    transcribe: '音声入力',
    paths: 'パス',
    alarms: 'アラーム',
    shortcuts: 'ショートカット',
    connections: '接続',
    application: 'アプリケーション',
  },
  rows: {
    appearance: {
      language: {
        label: '言語',
        keywords: '言語, ロケール, 翻訳, 表示言語, インターフェイスの言語',
      },
      'color-theme': {
        label: 'カラーテーマ',
        keywords: 'テーマ, ダークモード, ライトモード, 外観, 配色',
      },
      'app-scale': {
        label: 'アプリケーションの拡大率',
        keywords: 'ズーム, UI の大きさ, 拡大, 縮小, 倍率',
      },
      'interface-font': {
        label: 'インターフェイスのフォント',
        keywords: 'UI フォント, 書体',
      },
      'interface-size': {
        label: 'インターフェイスのサイズ',
        keywords: 'UI フォントサイズ, 文字サイズ',
      },
      'editor-font': {
        label: 'エディタのフォント',
        keywords: 'コードフォント, 等幅フォント, 書体',
      },
      'editor-size': {
        label: 'エディタのサイズ',
        keywords: 'エディタのフォントサイズ, コードのサイズ, 文字サイズ',
      },
      'editor-line-height': {
        label: '行の高さ',
        keywords: 'エディタの行の高さ, 行間',
      },
    },
    customization: {
      'quota-indicator': {
        label: 'ステータスバーにエージェントの使用量を表示',
        keywords: 'ステータスバー, 使用枠, レート制限, 使用量の表示',
      },
      'quota-agent': {
        label: 'エージェント',
        keywords: 'ステータスバーのエージェント, 使用枠のエージェント',
      },
      'quota-periods': {
        label: '制限',
        keywords: '5 時間, 週間制限, 使用枠の期間, モデルの制限, モデルの週間制限',
      },
      'quota-value': {
        label: '表示',
        keywords: '使用済み, 残り, 使用枠の表示',
      },
      agents: {
        label: 'エージェントの起動と再開',
        description: 'インストール済みエージェントの起動コマンド、+ メニュー、Quick Ask、再開',
        keywords: 'エージェント, 再開, 起動コマンド, quick ask, 新しいタブ, resume, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: 'デフォルトのシェル',
        keywords: 'シェルのパス, zsh, bash, fish',
      },
      scrollback: {
        label: 'スクロールバックの行数',
        keywords: 'スクロールバッファ, 履歴バッファ, バッファサイズ',
      },
      font: {
        label: 'ターミナルのフォント',
        keywords: '等幅フォント, 書体',
      },
      'font-size': {
        label: 'フォントサイズ',
        keywords: 'ターミナルのフォントサイズ, 文字サイズ',
      },
      'line-height': {
        label: '行の高さ',
        keywords: 'ターミナルの行の高さ, 行間',
      },
      cursor: {
        label: 'カーソル',
        keywords: 'カーソルの形, キャレット, ブロック, バー, 下線',
      },
      'scroll-speed': {
        label: 'スクロールの速さ',
        keywords: 'マウスホイール, トラックパッド, スクロール',
      },
      'retain-sessions': {
        label: '最後のクライアントが切断してもセッションを保持',
        keywords: 'セッションの保持, 永続セッション, バックグラウンドセッション',
      },
    },
    browser: {
      'agent-links': {
        label: 'エージェントからのリンクを開く場所',
        keywords: 'リンクの開き先, デフォルトのブラウザ, 外部ブラウザ',
      },
      homepage: {
        label: 'ホームページ',
        keywords: 'ホームページ, 開始ページ, 新規タブページ',
      },
      profiles: {
        label: 'プロファイル',
        keywords: 'ブラウザのプロファイル, アカウント, Cookie, サイトデータ',
      },
      'profile-network': {
        label: 'マシンのネットワークを使用',
        keywords: 'プロキシ, リモートネットワーク, 社内サイト, VPN, イントラネット',
      },
      'profile-continuation': {
        label: 'ほかのコンピュータでログインを継続',
        keywords: 'ログイン, サインイン, ログインの共有, ログインの同期',
      },
      passwords: {
        label: 'パスワード',
        keywords: '保存済みパスワード, ログイン情報, 資格情報, Chrome から読み込む',
      },
      passkeys: {
        label: 'パスキー',
        keywords: 'WebAuthn, セキュリティキー',
      },
      history: {
        label: '閲覧履歴',
        keywords: 'ブラウザの履歴, 履歴を消去, 訪問したページ',
      },
      'clear-data': {
        label: 'すべてのブラウザデータ',
        keywords: 'ブラウザデータを消去, キャッシュ, Cookie, サイトストレージ, ブラウザをリセット',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small Multilingual',
        keywords: '文字起こしモデル, 音声認識, 音声モデル, モデルのダウンロード',
      },
      language: {
        label: '主な言語',
        keywords: '文字起こしの言語, 音声入力の言語, 話す言語',
      },
      vocabulary: {
        label: 'カスタム語彙',
        keywords: '辞書, 名前, 用語, 単語',
      },
      microphone: {
        label: 'マイク',
        keywords: 'マイク, 入力装置, 音声入力',
      },
      shortcut: {
        label: '音声入力のショートカット',
        keywords: 'ディクテーション, 音声, 録音, 文字起こしのショートカット',
      },
    },
    paths: {
      'file-links': {
        label: 'ファイルのリンク',
        keywords: 'ファイルを開く, デフォルトのアプリ, ファイルリンクの動作',
      },
      'localhost-routing': {
        label: 'localhost の URL をリモートサーバ経由でルーティング',
        keywords: 'localhost, ポートフォワーディング, トンネル, ループバック',
      },
    },
    alarms: {
      'task-done': {
        label: 'タスク完了',
        keywords: 'ターミナルの完了, コマンドの終了, タスクのアラーム',
      },
      'agent-done': {
        label: 'エージェント完了',
        keywords: 'エージェントの完了, エージェントの終了',
      },
      'agent-attention': {
        label: 'エージェントの対応要求と警告',
        keywords: '入力待ち, 許可の要求, エージェントの失敗',
      },
      'quillfen-notifications': {
        label: 'Quillfen の通知',
        keywords: 'ワークフローの通知, quilfen notify',
      },
      delivery: {
        label: '配信',
        keywords: '通知の配信, アプリが前面のとき, バックグラウンドのみ',
      },
      sound: {
        label: 'サウンド',
        keywords: 'チャイム, 警告音, 通知音, 消音',
      },
      test: {
        label: 'テストアラームを送信',
        keywords: 'テスト通知, 通知の許可',
      },
    },
    shortcuts: {
      keybindings: {
        label: 'キーボードショートカット',
        keywords: 'キー割り当て, ホットキー, ショートカットキー',
      },
    },
    connections: {
      'device-access': {
        label: '最近のデバイスのアクセス',
        keywords: '接続の試行, デバイス, 接続中のクライアント',
      },
      'saved-servers': {
        label: '保存済みサーバ',
        keywords: 'SSH, サーバ, マシン, リモートホスト',
      },
      'apple-sync': {
        label: 'Apple プロファイルの同期',
        keywords: 'iCloud, サーバの同期, CloudKit',
      },
    },
    application: {
      'usage-data': {
        label: '仮名化された使用状況データ',
        keywords: 'テレメトリ, 分析, プライバシー, トラッキング',
      },
      'file-access': {
        label: 'macOS のファイルアクセス',
        keywords: 'フルディスクアクセス, ファイルのアクセス許可, プライバシー',
      },
      'file-cache': {
        label: '開いたリモートファイルのキャッシュ',
        keywords: 'キャッシュを消去, 一時ファイル',
      },
      updates: {
        label: 'アプリケーションのアップデート',
        keywords: 'アップデートを確認, アップグレード, バージョン',
      },
      'product-guide': {
        label: '製品ガイド',
        keywords: 'チュートリアル, ツアー, 使い方, ヘルプ',
      },
      'browser-guide': {
        label: 'ブラウザガイド',
        keywords: 'ブラウザのツアー, ブラウザのチュートリアル',
      },
      terminate: {
        label: 'ローカルバックエンドを終了してアプリを終了',
        keywords: '終了, サービスの停止, シャットダウン, セッションの強制終了',
      },
    },
  },
  description: {
    connected:
      'アプリの環境設定はすべてのマシンに適用されます。ターミナルの設定は接続中のサービスに適用されます。',
    disconnected: 'マシンに接続していないときも、アプリの環境設定は利用できます。',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: 'システム設定に従う',
      light: 'ライト',
      dark: 'ダーク',
    },
  },
  terminal: {
    loading: 'ターミナルの設定を読み込み中…',
    connectToEdit: 'ターミナルの設定を編集するには、マシンに接続してください。',
    defaultOption: '{{value}} (デフォルト)',
    originalOption: '{{value}} (オリジナル)',
    cursorStyles: {
      block: 'ブロック',
      bar: 'バー',
      underline: '下線',
    },
  },
  browser: {
    setupIntro:
      'ブラウザを設定しましょう。下でホームページを選び、保存済みパスワードを読み込んでから保存すると、閲覧を開始できます。',
    setupIntroWithoutImport:
      'ブラウザを設定しましょう。下でホームページを選んでから保存すると、閲覧を開始できます。',
    homepagePlaceholder: 'about:blank または https://example.com',
    homepageHint:
      '+ メニューから開いた通常のブラウザでのみ使われます。ルート、レビューセッション、Web サイトのポップアップは、要求されたアドレスをそのまま開きます。',
    historyDescription:
      'すべてのプロファイルが Quillfen ブラウザで開いたページです。ブラウザペインが復元するのは、最後に開いていたアドレスだけです。',
    clearHistory: '履歴を消去',
    historyList: 'ブラウザの履歴',
    noHistory: '閲覧履歴はまだありません。',
    clearDataDescription:
      'このコンピュータにあるすべてのプロファイルのキャッシュ、Cookie、サイトストレージと、Quillfen の閲覧履歴を消去します。',
    clearAll: 'すべてを消去…',
    confirmClearHistory: '閲覧履歴を消去しますか?',
    confirmClearAll:
      '{{machine}} のすべてのブラウザデータを消去しますか? このコンピュータではすべてのプロファイルが Web サイトからログアウトし、閲覧履歴も消去されます。',
    securityTitle: 'セキュリティのデフォルト',
    securityDescription:
      'リモートのページはサンドボックス内で実行され、アプリのランタイムにはアクセスできません。Web サイトによるアクセス許可の要求は拒否され、新しいウインドウは Quillfen ブラウザのタブとして開きます。',
    profiles: {
      sectionLabel: 'ブラウザのプロファイル',
      description:
        'ログイン情報、Cookie、サイトストレージはプロファイルごとに保持されます。タブのプロファイルは、ブラウザのツールバーにあるアバターで切り替えます。{{machine}} 上のプロファイルはそのマシンに属し、接続しているどのコンピュータにも表示されます。',
      descriptionDisconnected:
        'ログイン情報、Cookie、サイトストレージはプロファイルごとに保持されます。タブのプロファイルは、ブラウザのツールバーにあるアバターで切り替えます。プロファイルはマシンに属し、接続しているどのコンピュータにも表示されます。',
      add: 'プロファイルを追加',
      connectToManage: 'ブラウザのプロファイルを管理するには、マシンに接続してください。',
      changeColor: '色を変更',
      changeColorOf: '{{name}} の色を変更',
      profileLabel: '{{name}} プロファイル',
      nameOf: '{{name}} の名前',
      siteData_other: 'このコンピュータ上の Cookie {{count}} 個 · キャッシュ {{cache}}',
      readingSiteData: 'サイトデータを読み込み中…',
      clearData: 'データを消去',
      deleteProfile: 'プロファイルを削除',
      deleteNamed: '{{name}} を削除',
      networkDescription:
        'ほかのコンピュータで開いたページは、社内サイトも含めて {{machine}} 経由で読み込まれます。そのようなタブが開いている間は、このマシンのネットワーク全体にアクセスできます。',
      continuationDescription:
        'ほかのコンピュータで {{machine}} のログイン情報を使用できます。使用できるのは同時に 1 台のみです。',
      turnOnAtMachine: '{{machine}} 本体でオンにしてください。',
      continuationNoKeychain:
        'このマシンには対応するキーチェーンがないため、ほかのコンピュータでログインを継続できません。',
      continuationKeychainUnavailable:
        'キーチェーンを利用できないため、ほかのコンピュータでログインを継続できません。({{detail}})',
      continuationKeychainStoreFailed:
        'ブラウザのログイン用の鍵をキーチェーンに保存できませんでした。({{detail}})',
      confirmContinuationOn:
        '{{name}} のログインをほかのコンピュータでも継続できるようにしますか?\n\n{{machine}} は、このプロファイルの Cookie とサイトストレージの暗号化コピーをキーチェーンで保護して保持します。SSH で {{machine}} に接続するコンピュータは、どれでもこのログイン情報を使用できるようになります (同時に 1 台のみ)。SSH アクセスを自分で管理しているマシンでのみオンにしてください。',
      confirmContinuationOff:
        'ほかのコンピュータでの {{name}} のログインの継続を停止しますか? そのために {{machine}} が保持しているコピーは削除され、ほかのコンピュータでは、このプロファイルにそのコンピュータ自身のログイン情報が再び使われます。',
      confirmClearData:
        'このコンピュータにある {{name}} プロファイルの Cookie、サイトデータ、キャッシュを消去しますか? このプロファイルでは Web サイトからログアウトします。',
      confirmDelete:
        '{{name}} プロファイルを削除しますか? 開いているタブは「デフォルト」に移り、このコンピュータにあるログイン情報とサイトデータは削除されます。',
      defaultName: 'プロファイル {{index}}',
    },
    credentials: {
      passwordsLabel: '保存済みパスワード',
      passwordsDescription:
        'Chrome のプロファイルを選んで、保存済みパスワードを直接読み込みます。パスワードはこの Mac 上で暗号化されたまま保持されます。',
      importFromChrome: 'Chrome から読み込む…',
      pleaseWait: 'お待ちください…',
      imported_other: '{{count}} 件のログイン情報を読み込みました。',
      noneInChromeProfile: 'この Chrome プロファイルに保存済みパスワードは見つかりませんでした。',
      hint: 'ログイン欄の下で保存済みのアカウントを選べます。ログインすると、Quillfen が保存または更新を提案します。読み込んだパスワードは Chrome と同期されません。',
      hintWithoutImport:
        'ログイン欄の下で保存済みのアカウントを選べます。ログインすると、Quillfen が保存または更新を提案します。',
      savedLogins: '保存済みのログイン情報',
      noPasswords: '保存済みパスワードはまだありません。',
      noUsername: 'ユーザ名のないアカウント',
      deleteLogin: '{{origin}} のログイン情報 {{username}} を削除',
      neverSaveSites: 'パスワードを保存しないサイト',
      savingOff: 'パスワードの保存はオフです',
      allowSaving: '保存を許可',
      passkeyImportNote: 'Chrome からパスワードを読み込んでも、パスキーは移行されません。',
      passkeyStatus: {
        checking: 'システムのパスキーへの対応を確認中…',
        unsupported: 'このプラットフォームはシステムのパスキーに対応していません。',
        entitlementRequired:
          'このビルドには、Apple によるブラウザのパスキーの承認と、署名済みのプロビジョニングプロファイルが必要です。',
        permissionRequired:
          '初めてパスキーでログインするときに、macOS がブラウザのパスキーアクセスの許可を求めます。',
        denied:
          'パスキーアクセスが拒否されています。macOS のシステム設定 → プライバシーとセキュリティ → Web ブラウザのパスキーアクセス で Quillfen を許可してください。',
        ready: 'システムのパスキーを利用できます。秘密鍵は資格情報プロバイダが保持します。',
        failed: 'ネイティブのパスキーコンポーネントを読み込めませんでした。',
      },
    },
  },
  transcribe: {
    modelDescription: 'ローカル音声認識 · q4 · 約 300 MB',
    downloadModel: 'モデルをダウンロード',
    downloadModelLabel: '文字起こしモデルをダウンロード',
    deleteModel: 'モデルを削除',
    deleteModelLabel: '文字起こしモデルを削除',
    vocabularyPlaceholder: 'Quillfen、Codex、Claude Code、プロジェクト名、人名',
    vocabularyHint:
      '名前やよく使う用語を、読点または改行で区切って入力してください。文脈を補う語彙として Whisper に渡されます。',
    systemDefaultMicrophone: 'システムのデフォルト',
    unavailableMicrophone: '以前選択したマイク (使用不可)',
    numberedMicrophone: 'マイク {{index}}',
    allowAndRefresh: '許可して更新',
    microphonesAvailable_other: '{{count}} 個のマイク入力を利用できます。',
    noMicrophone:
      '現在認識されているマイクはありません。入力装置を接続し、アクセスを許可して更新してください。',
    shortcutDescription:
      '<kbd>⌘E</kbd> で録音、<kbd>Enter</kbd> で文字起こしして挿入、<kbd>⌘E</kbd>/<kbd>Esc</kbd> でキャンセルします。モデルは 5 分間使わないとメモリを解放し、次の録音時に自動的に再読み込みされます。',
    modelStatus: {
      downloading: 'ダウンロード中 {{progress}}%',
      ready: '読み込み済み、使用可能',
      downloaded: 'ダウンロード済み',
      notDownloaded: '未ダウンロード',
    },
    languages: {
      auto: '自動検出',
      ko: '韓国語',
      en: '英語',
      ja: '日本語',
      zh: '中国語',
      es: 'スペイン語',
      fr: 'フランス語',
      de: 'ドイツ語',
      pt: 'ポルトガル語',
    },
  },
  paths: {
    openInQuillfen: 'Quillfen で開く',
    openInDefaultApp: 'デフォルトのアプリで開く',
    fileLinksHint:
      'この Mac とリモートマシンのファイルのリンクに適用されます。フォルダは「ファイル」で開きます。',
    localhostHint:
      'localhost、ループバックアドレス、すべてのインターフェイスで待ち受けるアドレスは、リモートサーバ経由でルーティングされます。そのほかの Web アドレスはブラウザで直接開きます。',
  },
  alarms: {
    introTitle: 'デスクトップアラーム',
    introDescription: 'アラームをクリックすると、発生元のワークスペース、タブ、ペインが開きます。',
    taskDoneDescription:
      'ターミナルのタスクが完了したとき、またはシェルが終了したときに、検出したコマンドまたは終了コードとともに通知します。',
    agentDoneDescription:
      'エージェントが完了または終了したときに通知します。エージェントの履歴にタイトルがあれば、それも表示します。',
    agentAttentionDescription:
      'エージェントが入力や許可を必要としているとき、または失敗を報告したときに通知します。',
    quillfenNotificationsDescription:
      'ワークフロー、エージェント (quilfen_notify)、または quilfen notify コマンドがメッセージを送信したときに通知します。同じ送信元から 30 秒以内に続いたメッセージは 1 つの概要にまとめて通知し、まったく同じ内容の繰り返しは省きます。',
    soundDescription: 'Quillfen の短いシグネチャチャイムを鳴らします。',
    openSettings: '設定を開く',
    sendingTest: 'テストアラームを送信中…',
    deliveryOptions: {
      backgroundOnly: 'アプリが前面にないときのみ',
      always: '常に (アプリを表示中も)',
    },
    permission: {
      granted: '通知は許可されています。Quillfen のサウンドと配信の設定をテストしてください。',
      denied: 'macOS のシステム設定で通知がブロックされています。',
      default: '通知の許可はまだ要求されていません。',
      notGranted: '通知が許可されませんでした。macOS のシステム設定で Quillfen Terminal を許可してください。',
    },
    test: {
      title: 'Quillfen アラームのテスト',
      subtitle: 'デスクトップアラームは正常に動作しています',
      body: 'サウンドと配信の設定は、実際のターミナルとエージェントのアラームに適用されます。',
    },
  },
  shortcuts: {
    instructions:
      '欄をクリックしてショートカットを押してください。コマンドには macOS のキーの組み合わせを直接使います。プレフィックスモードはありません。',
  },
  connections: {
    deviceAccessDescription: 'サービスの起動後に識別された、各デバイスの最新の接続です。',
    unknownDevice: '不明なデバイス',
    unknownClient: '不明なクライアント',
    unknownTime: '時刻不明',
    unknownId: '不明',
    connectedNow: '接続中',
    disconnected: '切断済み',
    rejected: '拒否: {{reason}}',
    incompatibleClient: '互換性のないクライアント',
    deviceId: 'ID {{id}}',
    noAttempts: '識別されたデバイスからの接続はまだありません。',
    savedServersDescription: 'このデスクトップアプリから接続できるマシンです。',
    serverSettings: 'サーバの設定',
    noServers: '保存済みのリモートサーバはありません。',
    syncHelperMissing: '署名済みヘルパーがインストールされていません',
    checking: '確認中…',
    syncing: '同期中…',
    syncNow: '今すぐ同期',
  },
  application: {
    usageDataDescription:
      'ランダムなインストール ID、Quillfen のバージョン、オペレーティングシステム、プロセッサのアーキテクチャ、アプリの利用とアップデートの時刻のみを、米国の PostHog と共有します。ターミナル、サーバ、ファイル、ブラウザの内容が収集されることはありません。変更はすぐに反映されます。',
    usageDataToggle: '仮名化された使用状況データを共有',
    fileAccessDescription:
      'Quillfen Service にフルディスクアクセスを与えると、Quillfen 内の AI エージェントがプロジェクトのファイルを調べて作業できます。ガイド付きの設定は、いつでももう一度実行できます。',
    setUpAccess: 'アクセスを設定…',
    fileCacheDescription:
      'ローカルのアプリで開いたファイルは 24 時間再利用され、その後、アプリが次にキャッシュを使うときに削除されます。',
    clearCache: 'キャッシュを消去',
    fileCacheCleared: '開いたリモートファイルのキャッシュを消去しました',
    updatesDescription:
      '署名済みのリリースフィードを確認し、利用可能なアップデートをダウンロードするかどうかを選べます。',
    checking: '確認中…',
    checkForUpdates: 'アップデートを確認…',
    productGuideDescription:
      'サーバ、ワークスペース、エージェント、ペインの説明をもう一度見ることができます。',
    showGuide: 'ガイドを表示',
    browserGuideDescription: 'Quillfen ブラウザがエージェントと一緒にできることを紹介します。',
    terminateDescription:
      'すべてのローカルターミナルセッションを完全に終了し、バックグラウンドサービスを停止してアプリを終了します。',
    confirmTerminate:
      'すべてのローカルターミナルセッションを終了し、Quillfen のバックグラウンドサービスを停止して、アプリを終了しますか? 実行中のプロセスは完全に終了します。',
    terminating: '終了中…',
    terminateAndQuit: 'すべて終了してアプリを終了…',
  },
  server: {
    addTitle: 'SSH サーバを追加',
    editTitle: 'SSH サーバを編集',
    discover: 'LAN 上を検索',
    discovering: 'LAN を検索中…',
    name: '名前',
    host: 'ホスト',
    port: 'ポート',
    username: 'ユーザ名',
    identityHeading: '1. サーバの識別情報',
    identityDescription: '接続先が意図したサーバであることを確認してください。',
    verifiedHostKey: '検証済みのホスト鍵',
    scanHostKeys: 'ホスト鍵をスキャン',
    scanning: 'スキャン中…',
    scanAgain: 'もう一度スキャン',
    fingerprintHint:
      '利用できる場合は ED25519 を選んでください。保存する前に、サーバで <code>{{command}}</code> を実行してフィンガープリントを確認してください。',
    loginHeading: '2. ログイン',
    loginDescription: '上のユーザが、サーバの確認後に使う認証方法を選んでください。',
    identityFile: 'ID ファイル (この Mac のみ)',
    proxyJump: 'ProxyJump (この Mac のみ)',
    credential: '資格情報',
    password: 'パスワード',
    keepSavedCredential: '空欄のままにすると、保存済みの資格情報を保持します',
    showPassword: 'パスワードを表示',
    hidePassword: 'パスワードを隠す',
    privateKey: '秘密鍵 PEM',
    syncKeychain: '資格情報を iCloud キーチェーンと同期',
    syncKeychainUnavailable: '資格情報を iCloud キーチェーンと同期 (署名済みヘルパーを利用できません)',
    noHostKeys: '対応しているホスト鍵が返されませんでした。',
    rollbackFailed: '{{error}} 資格情報のロールバックにも失敗しました: {{cleanupError}}',
    credentialKinds: {
      systemAgent: 'システムの SSH エージェント/設定',
      deviceKey: '上記の ID ファイル',
      keychainPassword: 'キーチェーンのパスワード',
      keychainKey: 'キーチェーンの秘密鍵',
    },
  },
  errors: {
    homepageInvalid: 'ブラウザのホームページには有効な Web アドレスを指定してください。',
    homepageScheme: 'ブラウザのホームページには HTTP または HTTPS を使用してください。',
    homepageTooLong: 'ブラウザのホームページが長すぎます。',
  },
}
