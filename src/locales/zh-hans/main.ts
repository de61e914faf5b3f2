/*
 * Supplies the Simplified Chinese texts for the application menu, file and link dialogs, quitting,
 * updates, the agent service, notifications and transfers. The entries are constant strings; those
 * that mention a name, version or path leave a placeholder for fillText to fill.
 */
import type { Catalog } from '../catalog'

/**
 * Keep a space between a Han character and a placeholder: spacedFor removes it when the value is
 * Chinese on that side, but adds none. In updateRequired, an installed value of 1.2 gives 已安装 1.2,
 * while 旧版 gives 已安装旧版. Quotes and full-width brackets do not count as Han, so “{{path}}” needs no
 * spaces. The two update messages cover opposite cases: clientUpdateRequired is for a service
 * newer than the client, updateRequired for a service that must itself be updated before the given
 * MCP can be used.
 */
export const main: Catalog<'zh-Hans'>['main'] = {
  menu: {
    about: '关于 {{name}}',
    checkForUpdates: '检查更新…',
    hide: '隐藏 {{name}}',
    hideOthers: '隐藏其他',
    showAll: '全部显示',
    quit: '退出 {{name}}',
    file: '文件',
    openAsWorkspace: '将文件或文件夹作为工作区打开…',
    closeView: '关闭视图',
    edit: '编辑',
    undo: '撤销',
    redo: '重做',
    cut: '剪切',
    copy: '拷贝',
    paste: '粘贴',
    pasteAndMatchStyle: '粘贴并匹配样式',
    delete: '删除',
    selectAll: '全选',
    view: '显示',
    zoomIn: '放大',
    zoomOut: '缩小',
    actualSize: '实际大小',
    toggleFullScreen: '切换全屏幕',
    window: '窗口',
    minimize: '最小化',
    zoom: '缩放',
    bringAllToFront: '前置全部窗口',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: '无法打开工作区',
      detail: '无法读取所选的文件或文件夹。',
    },
    choosePath: {
      replaceQuestion: '此文件已存在。要替换它吗？',
    },
    downloadToLocal: {
      title: '下载到本地',
    },
    uploadToRemote: {
      title: '上传到远程',
      button: '上传',
    },
    agentLink: {
      title: '打开 Agent 链接',
      message: '你想在哪里打开此链接？',
      quillfenBrowser: 'Quillfen 浏览器',
      defaultBrowser: '默认浏览器',
    },
    fileNotFound: {
      title: '找不到文件',
      message: '找不到此文件。',
    },
  },
  openElsewhere: '{{name}} 已在另一个显示器上打开。要在此处打开，请先在那里退出。',
  quit: {
    message: '要退出 {{name}} 吗？',
    detail:
      'Terminal 会话会在后台服务中继续运行。如果 macOS 正在重新启动、关机或安装更新，这台 Mac 上的所有 Terminal 会话都会关闭。',
    transfers: '正在进行的文件传输将被取消。',
    confirm: '退出',
  },
  updates: {
    unsupported: '更新仅在打包的 macOS 版本中可用。',
    notHere: '{{name}} 无法在此处自行更新。请按安装时的方式更新。',
    upToDate: '{{name}} 已是最新版本。',
    available: '{{name}} {{version}} 可供下载。',
    availableDetail: '下载会在后台进行。持久 Terminal 会话在重新启动期间仍然可用。',
    download: '下载更新',
    checkFailed: '无法检查更新。',
    unknownError: '未知的更新错误',
  },
  agentService: {
    connected: '已连接的 Quillfen 服务提供 MCP {{mcp}}。',
    notInstalled: '请先安装本地 Quillfen 服务，再添加 Agent 集成。',
    clientUpdateRequired: '服务 {{service}} 的版本高于 Quillfen Terminal {{client}}；请先更新客户端。',
    updateRequired: '服务 {{service}} 必须更新才能使用 MCP {{mcp}}（已安装 {{installed}}）。',
    legacy: '旧版',
    readyWithMcp: '服务 {{service}}（MCP {{mcp}}）已就绪。',
    unverified: '无法验证已安装的服务版本。',
    ready: '服务 {{service}} 已就绪。',
  },
  alarms: {
    suppressed: 'App 处于聚焦状态，因此按照递送设置未显示此提醒。',
    unsupported: '此环境不支持原生通知。',
    unconfirmed: 'macOS 未确认通知已递送。请检查通知权限，以及 App 是否有代码签名。',
  },
  machines: {
    left: '窗口现在显示的是另一台机器，因此未执行此操作。',
  },
  transfers: {
    uploadCanceled: '上传已取消。不完整的远程文件已移除。',
    destinationExists: '“{{path}}”处已有文件。',
  },
}
