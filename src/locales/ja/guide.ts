/*
 * Supplies the Japanese wording of the guided tours, one for the product and one for the browser,
 * together with the card's buttons and the names of gestures. It is plain data that i18n.ts looks
 * up by key path when a text is shown. A step has a title and a body, and many steps add short
 * entries or pairs of a term and its detail. Several texts name settings by reference, so they
 * depend on the settings texts of the same language, or on the English ones where those are
 * missing.
 */
import type { Catalog } from '../catalog'

/**
 * A reference written as $t(key) is replaced by the text of that key during look-up, so
 * stopEverything.detail becomes three settings names joined by ">" and follows any rewording of
 * them. Its key must match exactly, since an unknown key is shown as itself, and must not name a
 * plural text, since no count is passed on. Names in Japanese quotation marks, such as 「サーバを追加」,
 * are typed out and have to be changed by hand when the label they quote changes. Placeholders
 * such as {{shortcut}}, {{chord}} and {{current}} keep their names because callers fill them by
 * name.
 */
export const guide: Catalog<'ja'>['guide'] = {
  card: {
    progress: 'ステップ {{current}}/{{total}}',
    skip: 'スキップ',
    startTour: 'ツアーを開始',
    getStarted: 'はじめる',
  },
  terms: {
    click: 'クリック',
    doubleClick: 'ダブルクリック',
    rightClick: '右クリック',
    hover: 'ポインタを置く',
    turnOn: 'オンにする',
  },
  product: {
    welcome: {
      title: 'Quillfen へようこそ',
      body: 'この Mac や自分のサーバで、ターミナルとコーディングエージェントを実行できます。この短いツアーでは、どこに何があるかを紹介します。',
    },
    server: {
      title: 'リモートサーバを追加',
      body: 'Quillfen は「この Mac」から始まります。マシンはこのメニューで切り替えます。「サーバを追加」を選ぶと、SSH でサーバに接続できます。',
    },
    workspace: {
      title: 'ワークスペースを作成',
      body: 'ワークスペースは作業するフォルダです。プロジェクトのターミナルとエージェントがここにまとまります。ここで追加するか、{{shortcut}} を押してください。',
    },
    agents: {
      title: 'エージェントを見守る',
      body: '起動したエージェントは、ワークスペースの下にリアルタイムの状態とともに表示されます。ワークスペースやエージェントにポインタを置くと、ブランチ、最後のプロンプト、最新の返信を確認できます。',
      working: {
        term: '作業中',
        detail: 'エージェントが実行中です',
      },
      completed: {
        term: '完了',
        detail: '終了済み、未読です',
      },
      needsAttention: {
        term: '対応が必要',
        detail: '返答を待っています',
      },
      idle: {
        term: '待機中',
        detail: '次のタスクを実行できます',
      },
    },
    keyboard: {
      title: 'キーボードで移動',
      body: 'マウスを使わずに、エージェント、ペイン、タブ、サーバの間を移動できます。',
      showNumbers: '押し続けてエージェント番号を表示',
      goToAgent: 'エージェントへ移動',
      movePanes: 'ペイン間を移動',
      goToTab: 'タブへ移動',
      switchTab: '前または次のタブ',
      switchServer: '前または次のサーバ',
    },
    search: {
      title: 'すべてを検索',
      body: '{{chord}} を 2 回押すか {{shortcut}} を押すと、開いているセッション、エージェントの履歴、ファイル、コマンド、設定を検索できます。先頭に記号を入力すると、1 種類だけを検索できます。',
      prefixes: {
        command: 'コマンドと設定',
        session: '開いているセッション',
        history: 'エージェントの履歴',
        file: 'ファイル',
      },
    },
    newTab: {
      title: '+ でタブを開く',
      body: 'タブバーの端にある + は、ワークスペースを開くと表示されます。',
      click: 'すぐにターミナルを開きます',
      rightClick: 'ターミナル、Codex、Claude Code、ブラウザから選択',
    },
    files: {
      title: 'ファイル',
      body: '右サイドバーの内容は、ワークスペースに合わせて切り替わります。「ファイル」では、ターミナルから離れずにフォルダの中を見ることができます。',
      click: 'タブでファイルをプレビュー',
      doubleClick: 'ファイルを開いたままにする',
      rightClick: '作成、名前の変更、コピー、削除',
    },
    changes: {
      title: '変更',
      body: '自分とエージェントがワークスペースの Git リポジトリで変更した内容を、ファイルごとに確認できます。',
      clickFile: {
        term: 'ファイルをクリック',
        detail: 'Diff を開きます',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: '上部のツールバーにあるコミット履歴',
      },
    },
    history: {
      title: '履歴',
      body: 'エージェントの会話はタブを閉じた後もここに残るので、あとで続けることができます。',
      click: '会話を再開',
      hover: '最後のプロンプトと返信を表示',
      scope: {
        term: '範囲',
        detail: 'ワークスペース、リポジトリ、ワークツリー',
      },
    },
    split: {
      title: 'ペインを分割',
      body: '1 つのタブに複数のターミナルを並べて表示できます。これらのボタンは、ターミナルを開くと有効になります。',
      right: '右に分割',
      down: '下に分割',
    },
    quillfenMcp: {
      title: 'エージェントに Quillfen を操作させる',
      body: 'Quillfen スキルがあれば、エージェントはブラウザを操作し、タブやペインを開き、通知を送信し、ワークフローを実行できます。ここの「Quillfen スキル」でインストールしてから、エージェントを開いて試してください。',
      example: 'https://example.com を Quillfen で開いて',
    },
    sessions: {
      title: 'セッションは実行を続けます',
      body: 'アプリを終了しても、ターミナルとエージェントはバックグラウンドで実行を続けます。ただし、Mac を再起動すると終了します。',
      note: 'このガイドは $t(settings.title) > $t(settings.tabs.application) からもう一度表示できます。',
      stopEverything: {
        term: 'すべてを停止',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Quillfen ブラウザ',
      body: 'ターミナルの横で使える本格的なブラウザです。自分とエージェントが、同じログイン状態で同じタブを見ます。',
      serverPages: {
        term: 'サーバのページ',
        detail: '「ルート」でリモートの localhost をここに開く',
      },
    },
    agent: {
      title: 'エージェントにブラウザを操作させる',
      body: 'Quillfen MCP を通じて、Claude Code や Codex などのエージェントがこのタブを操作できます。エージェントは、表示中のページで移動、クリック、入力、フォームへの記入、ファイルのアップロードを行います。',
      note: 'ブラウザの操作は改善が続いており、アップデートのたびにエージェントのできることが増えます。',
      setUp: {
        term: '設定',
        detail: '「エージェント管理」で Quillfen スキルをインストールし、ここでエージェントを接続',
      },
      stepIn: {
        term: '介入',
        detail: '自分でページを操作すると、エージェントは一時停止します',
      },
      handBack: {
        term: '返す',
        detail: 'この同じボタンで操作権を返す',
      },
    },
    comment: {
      title: 'ページにコメント',
      body: 'エージェントを接続すると、ここにペンボタンが表示されます。変更してほしい箇所に印を付けて、エージェントに直接送信できます。',
      components: {
        term: 'コンポーネント',
        detail: 'クリックまたはドラッグして選択',
      },
      area: {
        term: '領域',
        detail: 'ドラッグしてページの一部をキャプチャ',
      },
    },
    profile: {
      title: 'プロファイルでログイン情報を分ける',
      body: 'プロファイルごとにログイン情報とサイトデータが保持されるので、アカウントを分けておけます。タブのプロファイルは、このアバターから変更できます。',
      note: 'プロファイルの追加と保存済みパスワードの読み込みは $t(settings.title) > $t(settings.tabs.browser) で行えます。',
    },
    network: {
      title: 'サーバのネットワークで閲覧',
      body: 'サーバに接続していますか? プロファイルのページは、SSH を使ってそのマシン経由で読み込めます。そのマシンで閲覧しているかのように、社内サイトやそのネットワークに限定されたページをここで開けます。',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: 'そのようなタブが開いている間は、そのマシンのネットワーク全体にアクセスできます。',
      whenActive: {
        term: '有効なとき',
        detail: 'マシン名の付いた「経由」チップがここに表示されます',
      },
      ifItDrops: {
        term: '切断されたとき',
        detail: '自分の接続は使われず、ページの読み込みが失敗します',
      },
    },
    continuation: {
      title: 'ほかのコンピュータでもログインを継続',
      body: 'Mac で一度ログインすれば、その Mac に接続した別のコンピュータでも、再ログインせずに同じログイン情報を使い続けられます。',
      turnOn:
        'その Mac で: $t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: 'Mac はキーチェーンで保護された暗号化コピーを保持し、SSH で Mac に接続するコンピュータはどれでもそれを使用できます。Linux サーバのようにキーチェーンのないマシンでは、この機能を利用できません。',
      switching: {
        term: '切り替え',
        detail: '一度に 1 台のコンピュータのみ。クリックしてログイン情報を引き継ぐ',
      },
      turnOff: {
        term: 'オフにする',
        detail: 'Mac が保持しているコピーを削除します',
      },
    },
  },
}
