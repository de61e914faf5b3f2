/*
 * Supplies the Japanese wording for the application menu, native dialogs, quitting, updates, the
 * agent service, alarms and file transfers. It is pure data: a caller picks an entry by key path
 * and supplies values for the names in double braces. Those names are part of the contract with
 * the caller, while the Japanese text around them may be reordered freely. The slice type ties the
 * key structure to the shared catalog.
 */
import type { Catalog } from '../catalog'

/**
 * Placeholders are matched by name, not position, so keep their spelling when rewording: with name
 * Quillfen and version 2.0, updates.available reads "Quillfen 2.0 が利用可能です。". In
 * agentService.clientUpdateRequired, service is the newer side and client the older one; swapping
 * them would tell the user to update the wrong program. updateRequired needs three values: the MCP
 * version wanted, the service version that provides it, and the installed one. The quit texts
 * promise that sessions survive quitting but not a macOS restart, shutdown or update installation,
 * so they must change together with that behaviour.
 */
export const main: Catalog<'ja'>['main'] = {
  menu: {
    about: '{{name}} について',
    checkForUpdates: 'アップデートを確認…',
    hide: '{{name}} を非表示',
    hideOthers: 'ほかを非表示',
    showAll: 'すべてを表示',
    quit: '{{name}} を終了',
    file: 'ファイル',
    openAsWorkspace: 'ファイルまたはフォルダをワークスペースとして開く…',
    closeView: '表示を閉じる',
    edit: '編集',
    undo: '取り消す',
    redo: 'やり直す',
    cut: 'カット',
    copy: 'コピー',
    paste: 'ペースト',
    pasteAndMatchStyle: 'ペーストしてスタイルを合わせる',
    delete: '削除',
    selectAll: 'すべてを選択',
    view: '表示',
    zoomIn: '拡大',
    zoomOut: '縮小',
    actualSize: '実際のサイズ',
    toggleFullScreen: 'フルスクリーンを切り替える',
    window: 'ウインドウ',
    minimize: 'しまう',
    zoom: '拡大/縮小',
    bringAllToFront: 'すべてを手前に移動',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: 'ワークスペースを開けませんでした',
      detail: '選択したファイルまたはフォルダを読み込めませんでした。',
    },
    choosePath: {
      replaceQuestion: 'このファイルはすでに存在します。置き換えますか?',
    },
    downloadToLocal: {
      title: 'ローカルにダウンロード',
    },
    uploadToRemote: {
      title: 'リモートにアップロード',
      button: 'アップロード',
    },
    agentLink: {
      title: 'エージェントのリンクを開く',
      message: 'このリンクをどこで開きますか?',
      quillfenBrowser: 'Quillfen ブラウザ',
      defaultBrowser: 'デフォルトのブラウザ',
    },
    fileNotFound: {
      title: 'ファイルが見つかりません',
      message: 'ファイルが見つかりませんでした。',
    },
  },
  openElsewhere: '{{name}} は別のディスプレイで開いています。ここで開くには、そちらで終了してください。',
  quit: {
    message: '{{name}} を終了しますか?',
    detail:
      'ターミナルセッションはバックグラウンドサービスで実行を続けます。macOS の再起動、システム終了、アップデートのインストールの際は、この Mac 上のすべてのターミナルセッションが閉じられます。',
    transfers: '進行中のファイル転送はキャンセルされます。',
    confirm: '終了',
  },
  updates: {
    unsupported: 'アップデートはパッケージ化された macOS ビルドで利用できます。',
    notHere: '{{name}} はここでは自動で更新できません。インストールしたときと同じ方法で更新してください。',
    upToDate: '{{name}} は最新です。',
    available: '{{name}} {{version}} が利用可能です。',
    availableDetail:
      'ダウンロードはバックグラウンドで行われます。永続ターミナルセッションは再起動中も利用できます。',
    download: 'アップデートをダウンロード',
    checkFailed: 'アップデートを確認できません。',
    unknownError: '不明なアップデートエラー',
  },
  agentService: {
    connected: '接続中の Quillfen サービスは MCP {{mcp}} を提供しています。',
    notInstalled: 'エージェント連携を追加する前に、ローカルの Quillfen サービスをインストールしてください。',
    clientUpdateRequired:
      'サービス {{service}} は Quillfen Terminal {{client}} より新しいバージョンです。先にクライアントをアップデートしてください。',
    updateRequired:
      'MCP {{mcp}} を利用するには、サービス {{service}} をアップデートする必要があります (インストール済み: {{installed}})。',
    legacy: '旧形式',
    readyWithMcp: 'サービス {{service}} (MCP {{mcp}}) の準備ができました。',
    unverified: 'インストールされているサービスのバージョンを検証できませんでした。',
    ready: 'サービス {{service}} の準備ができました。',
  },
  alarms: {
    suppressed: 'アプリが前面にあるため、このアラームは配信設定によって抑制されました。',
    unsupported: 'この環境はネイティブ通知に対応していません。',
    unconfirmed:
      'macOS が通知の配信を確認できませんでした。通知の許可と、アプリがコード署名されていることを確認してください。',
  },
  machines: {
    left: 'ウインドウが別のマシンを表示しているため、この操作は行われませんでした。',
  },
  transfers: {
    uploadCanceled: 'アップロードをキャンセルしました。不完全なリモートファイルは削除されました。',
    destinationExists: '「{{path}}」にはすでにファイルがあります。',
  },
}
