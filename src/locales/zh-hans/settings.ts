/*
 * Holds the Simplified Chinese texts of the settings screen: section names, the label and search
 * words of each setting, and the longer descriptions, states, confirmations and errors. The groups
 * under rows have the same keys as tabs, which ties a setting to its section; the groups further
 * down carry the remaining wording. The tour and language texts refer to some of these labels by
 * path, so keys here are used beyond this catalog. Values and inline tags are handled by fillText
 * and fillPieces, which work on the finished strings.
 */
import type { Catalog } from '../catalog'

/**
 * Counted texts exist only with the ending _other, since Chinese has a single plural category;
 * TextKey drops that ending, so imported_other goes by imported, and a count of 1 reads 已导入 1
 * 个登录信息. The kbd and code tags become separate pieces only in fillPieces, while fillText leaves
 * them in the text. The four kbd tags of shortcutDescription give nine pieces, five plain and four
 * tagged. Where a text has a variant, such as descriptionDisconnected, which does without
 * {{machine}}, or hintWithoutImport, a change to the shared wording belongs in both.
 */
export const settings: Catalog<'zh-Hans'>['settings'] = {
  title: '设置',
  sectionsLabel: '设置分类',
  tabs: {
    appearance: '外观',
    customization: '自定',
    terminal: 'Terminal',
    browser: '浏览器',
    transcribe: '听写',
    paths: '路径',
    alarms: '提醒',
    shortcuts: '快捷键',
    connections: '连接',
    application: 'App',
  },
  rows: {
    appearance: {
      language: {
        label: '语言',
        keywords: '语言, 翻译, 界面语言, 显示语言, 中文',
      },
      'color-theme': {
        label: '颜色主题',
        keywords: '主题, 深色模式, 浅色模式, 外观, 暗色',
      },
      'app-scale': {
        label: 'App 缩放比例',
        keywords: '缩放, UI 缩放, 放大, 缩小',
      },
      'interface-font': {
        label: '界面字体',
        keywords: 'UI 字体, 字体样式',
      },
      'interface-size': {
        label: '界面字号',
        keywords: 'UI 字号, 文字大小, 字体大小',
      },
      'editor-font': {
        label: '编辑器字体',
        keywords: '代码字体, 等宽字体, 字体样式',
      },
      'editor-size': {
        label: '编辑器字号',
        keywords: '编辑器文字大小, 代码字号',
      },
      'editor-line-height': {
        label: '行高',
        keywords: '编辑器行高, 行距',
      },
    },
    customization: {
      'quota-indicator': {
        label: '在状态栏中显示 Agent 用量',
        keywords: '状态栏, 配额, 用量限额, 用量指示器',
      },
      'quota-agent': {
        label: 'Agent',
        keywords: '状态栏 Agent, 配额 Agent',
      },
      'quota-periods': {
        label: '限额',
        keywords: '5 小时, 每周限额, 配额时段, 模型限额, 模型每周限额',
      },
      'quota-value': {
        label: '显示',
        keywords: '已用, 剩余, 配额显示',
      },
      agents: {
        label: 'Agent 启动与继续',
        description: '已安装代理的启动命令、“+”菜单、Quick Ask 和继续',
        keywords: '代理, 继续, 启动命令, quick ask, 新标签页, resume, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: '默认 Shell',
        keywords: 'Shell 路径, zsh, bash, fish',
      },
      scrollback: {
        label: '回滚行数',
        keywords: '滚动缓冲区, 历史缓冲区, 缓冲区大小',
      },
      font: {
        label: 'Terminal 字体',
        keywords: '等宽字体, 字体样式',
      },
      'font-size': {
        label: '字号',
        keywords: 'Terminal 字号, 文字大小, 字体大小',
      },
      'line-height': {
        label: '行高',
        keywords: 'Terminal 行高, 行距',
      },
      cursor: {
        label: '光标',
        keywords: '光标样式, 插入点, 块, 竖线, 下划线',
      },
      'scroll-speed': {
        label: '滚动速度',
        keywords: '鼠标滚轮, 触控板, 滚动',
      },
      'retain-sessions': {
        label: '最后一个客户端分离后保留会话',
        keywords: '保留会话, 持久会话, 后台会话, session',
      },
    },
    browser: {
      'agent-links': {
        label: '打开来自 Agent 的链接',
        keywords: '链接打开位置, 默认浏览器, 外部浏览器',
      },
      homepage: {
        label: '主页',
        keywords: '首页, 起始页, 新标签页',
      },
      profiles: {
        label: '个人资料',
        keywords: '浏览器个人资料, 账户, Cookie, 网站数据, 配置文件',
      },
      'profile-network': {
        label: '使用机器的网络',
        keywords: '代理, 远程网络, 内部网站, VPN, 内网',
      },
      'profile-continuation': {
        label: '在其他电脑上继续使用登录状态',
        keywords: '登录, 登录信息, 共享登录状态, 同步登录状态',
      },
      passwords: {
        label: '密码',
        keywords: '已保存的密码, 登录信息, 凭证, 从 Chrome 导入',
      },
      passkeys: {
        label: '通行密钥',
        keywords: 'WebAuthn, 安全密钥',
      },
      history: {
        label: '浏览历史记录',
        keywords: '浏览器历史记录, 清除历史记录, 访问过的网页',
      },
      'clear-data': {
        label: '所有浏览器数据',
        keywords: '清除浏览器数据, 缓存, Cookie, 网站存储, 重置浏览器',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small Multilingual',
        keywords: '听写模型, 语音识别, 语音模型, 下载模型',
      },
      language: {
        label: '主要语言',
        keywords: '转写语言, 听写语言, 语音识别语言',
      },
      vocabulary: {
        label: '自定词汇',
        keywords: '词典, 名称, 术语, 词语',
      },
      microphone: {
        label: '麦克风',
        keywords: '话筒, 输入设备, 音频输入',
      },
      shortcut: {
        label: '语音输入快捷键',
        keywords: '听写, 语音, 录音, 转写快捷键, 转写',
      },
    },
    paths: {
      'file-links': {
        label: '文件链接',
        keywords: '打开文件, 默认 App, 文件链接操作',
      },
      'localhost-routing': {
        label: '通过远程服务器路由 localhost URL',
        keywords: 'localhost, 端口转发, 隧道, 环回地址',
      },
    },
    alarms: {
      'task-done': {
        label: '任务完成',
        keywords: 'Terminal 完成, 命令结束, 任务提醒',
      },
      'agent-done': {
        label: 'Agent 完成',
        keywords: 'Agent 完成, Agent 结束',
      },
      'agent-attention': {
        label: 'Agent 待处理事项和警告',
        keywords: '需要输入, 权限请求, Agent 失败',
      },
      'quillfen-notifications': {
        label: 'Quillfen 通知',
        keywords: 'Workflow 通知, quilfen notify',
      },
      delivery: {
        label: '递送',
        keywords: '通知递送, 聚焦时, 仅在后台',
      },
      sound: {
        label: '声音',
        keywords: '提示音, 提醒声音, 通知声音, 静音',
      },
      test: {
        label: '发送测试提醒',
        keywords: '测试通知, 通知权限',
      },
    },
    shortcuts: {
      keybindings: {
        label: '键盘快捷键',
        keywords: '按键绑定, 键位, 热键, 组合键',
      },
    },
    connections: {
      'device-access': {
        label: '最近的设备访问',
        keywords: '连接尝试, 设备, 已连接的客户端',
      },
      'saved-servers': {
        label: '已保存的服务器',
        keywords: 'SSH, 服务器, 机器, 远程主机',
      },
      'apple-sync': {
        label: 'Apple 配置同步',
        keywords: 'iCloud, 同步服务器, CloudKit',
      },
    },
    application: {
      'usage-data': {
        label: '化名使用数据',
        keywords: '遥测, 分析, 隐私, 跟踪',
      },
      'file-access': {
        label: 'macOS 文件访问',
        keywords: '完全磁盘访问权限, 文件权限, 隐私',
      },
      'file-cache': {
        label: '打开过的远程文件缓存',
        keywords: '清除缓存, 临时文件',
      },
      updates: {
        label: 'App 更新',
        keywords: '检查更新, 升级, 版本',
      },
      'product-guide': {
        label: '产品指南',
        keywords: '教程, 导览, 新手引导, 帮助',
      },
      'browser-guide': {
        label: '浏览器指南',
        keywords: '浏览器导览, 浏览器教程',
      },
      terminate: {
        label: '终止本地后端并退出',
        keywords: '退出, 停止服务, 关闭, 终止会话',
      },
    },
  },
  description: {
    connected: 'App 偏好设置适用于所有机器。Terminal 设置适用于已连接的服务。',
    disconnected: '未连接机器时，App 偏好设置仍然可用。',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: '使用系统设置',
      light: '浅色',
      dark: '深色',
    },
  },
  terminal: {
    loading: '正在载入 Terminal 设置…',
    connectToEdit: '请连接机器以编辑 Terminal 设置。',
    defaultOption: '{{value}}（默认）',
    originalOption: '{{value}}（原始）',
    cursorStyles: {
      block: '块',
      bar: '竖线',
      underline: '下划线',
    },
  },
  browser: {
    setupIntro: '设置你的浏览器：在下方选择主页并导入已保存的密码。然后保存，即可开始浏览。',
    setupIntroWithoutImport: '设置你的浏览器：在下方选择主页。然后保存，即可开始浏览。',
    homepagePlaceholder: 'about:blank 或 https://example.com',
    homepageHint: '仅用于从“+”菜单打开的普通浏览器。Route、评审会话和网站弹出窗口会保留各自请求的地址。',
    historyDescription: '所有个人资料在 Quillfen 浏览器中访问过的网页。浏览器窗格只会恢复最后一个地址。',
    clearHistory: '清除历史记录',
    historyList: '浏览历史记录',
    noHistory: '尚无浏览历史记录。',
    clearDataDescription: '清除这台电脑上所有个人资料的缓存、Cookie 和网站存储，以及 Quillfen 浏览历史记录。',
    clearAll: '全部清除…',
    confirmClearHistory: '要清除浏览历史记录吗？',
    confirmClearAll:
      '要清除 {{machine}} 的所有浏览器数据吗？所有个人资料都会在这台电脑上退出已登录的网站，浏览历史记录也会被清除。',
    securityTitle: '安全性默认设置',
    securityDescription:
      '远程网页在沙盒中运行，无法访问 App 运行环境。网站的权限请求会被拒绝，新窗口会作为 Quillfen 浏览器标签页打开。',
    profiles: {
      sectionLabel: '浏览器个人资料',
      description:
        '每个个人资料都有各自的登录状态、Cookie 和网站存储。点按浏览器工具栏中的头像，即可切换标签页的个人资料。{{machine}} 上的个人资料属于该机器，连接到它的任何电脑都能看到。',
      descriptionDisconnected:
        '每个个人资料都有各自的登录状态、Cookie 和网站存储。点按浏览器工具栏中的头像，即可切换标签页的个人资料。个人资料属于机器，连接到它的任何电脑都能看到。',
      add: '添加个人资料',
      connectToManage: '请连接机器以管理其浏览器个人资料。',
      changeColor: '更改颜色',
      changeColorOf: '更改“{{name}}”的颜色',
      profileLabel: '“{{name}}”个人资料',
      nameOf: '“{{name}}”的名称',
      siteData_other: '这台电脑上有 {{count}} 个 Cookie · {{cache}} 缓存',
      readingSiteData: '正在读取网站数据…',
      clearData: '清除数据',
      deleteProfile: '删除个人资料',
      deleteNamed: '删除“{{name}}”',
      networkDescription:
        '在其他电脑上，网页会通过 {{machine}} 载入，包括它的内部网站。此类标签页打开时，可以访问它的整个网络。',
      continuationDescription: '其他电脑可以使用 {{machine}} 的登录状态，每次限一台电脑。',
      turnOnAtMachine: '请在 {{machine}} 本机上打开此选项。',
      continuationNoKeychain: '这台机器没有受支持的钥匙串，因此无法在其他电脑上继续使用登录状态。',
      continuationKeychainUnavailable: '钥匙串不可用，因此无法在其他电脑上继续使用登录状态。（{{detail}}）',
      continuationKeychainStoreFailed: '钥匙串无法存储浏览器登录密钥。（{{detail}}）',
      confirmContinuationOn:
        '要让其他电脑继续使用“{{name}}”的登录状态吗？\n\n{{machine}} 会保留此个人资料的 Cookie 和网站存储的加密副本，并由其钥匙串保护。之后，任何通过 SSH 连接到 {{machine}} 的电脑都可以使用这些登录状态，每次限一台电脑。请仅对由你控制 SSH 访问权限的机器打开此选项。',
      confirmContinuationOff:
        '要停止在其他电脑上继续使用“{{name}}”吗？{{machine}} 为其他电脑保留的副本会被删除，其他电脑会恢复使用此个人资料在各自电脑上的登录状态。',
      confirmClearData:
        '要清除这台电脑上“{{name}}”个人资料的 Cookie、网站数据和缓存吗？你将退出此个人资料中已登录的网站。',
      confirmDelete:
        '要删除“{{name}}”个人资料吗？其打开的标签页会移到“默认”，其在这台电脑上的登录状态和网站数据会被移除。',
      defaultName: '个人资料 {{index}}',
    },
    credentials: {
      passwordsLabel: '已保存的密码',
      passwordsDescription: '选择一个 Chrome 个人资料，直接导入已保存的密码。密码在这台 Mac 上始终加密。',
      importFromChrome: '从 Chrome 导入…',
      pleaseWait: '请稍候…',
      imported_other: '已导入 {{count}} 个登录信息。',
      noneInChromeProfile: '此 Chrome 个人资料中没有已保存的密码。',
      hint: '在登录栏下方选择已保存的账户。提交登录信息后，Quillfen 会询问是否保存或更新。导入的密码不会与 Chrome 同步。',
      hintWithoutImport: '在登录栏下方选择已保存的账户。提交登录信息后，Quillfen 会询问是否保存或更新。',
      savedLogins: '已保存的登录信息',
      noPasswords: '尚无已保存的密码。',
      noUsername: '没有用户名的账户',
      deleteLogin: '删除 {{origin}} 的登录信息 {{username}}',
      neverSaveSites: '永不保存密码的网站',
      savingOff: '密码保存已关闭',
      allowSaving: '允许保存',
      passkeyImportNote: '从 Chrome 导入密码时不会传输通行密钥。',
      passkeyStatus: {
        checking: '正在检查系统通行密钥支持…',
        unsupported: '此平台不支持系统通行密钥。',
        entitlementRequired: '此版本需要获得 Apple 的浏览器通行密钥批准，以及已签名的预置描述文件。',
        permissionRequired: '你首次使用通行密钥登录时，macOS 会请求浏览器通行密钥访问权限。',
        denied:
          '通行密钥访问已被拒绝。请在 macOS“设置”→“隐私与安全性”→“网页浏览器的通行密钥访问权限”中允许 Quillfen。',
        ready: '系统通行密钥可用。私钥由你的凭证提供方保管。',
        failed: '无法载入原生通行密钥组件。',
      },
    },
  },
  transcribe: {
    modelDescription: '本地语音识别 · q4 · 约 300 MB',
    downloadModel: '下载模型',
    downloadModelLabel: '下载听写模型',
    deleteModel: '删除模型',
    deleteModelLabel: '删除听写模型',
    vocabularyPlaceholder: 'Quillfen, Codex, Claude Code, 项目名称, 人名',
    vocabularyHint: '输入名称和常用术语，用逗号或换行分隔。它们会作为上下文词汇提供给 Whisper。',
    systemDefaultMicrophone: '系统默认',
    unavailableMicrophone: '之前选择的麦克风（不可用）',
    numberedMicrophone: '麦克风 {{index}}',
    allowAndRefresh: '允许并刷新',
    microphonesAvailable_other: '有 {{count}} 个麦克风输入可用。',
    noMicrophone: '目前没有可见的麦克风。请连接输入设备，然后允许访问并刷新。',
    shortcutDescription:
      '按 <kbd>⌘E</kbd> 录音，按 <kbd>Enter</kbd> 转写并插入，或按 <kbd>⌘E</kbd>/<kbd>Esc</kbd> 取消。模型闲置五分钟后会释放内存，并在下次录音时自动重新载入。',
    modelStatus: {
      downloading: '正在下载 {{progress}}%',
      ready: '已载入并就绪',
      downloaded: '已下载',
      notDownloaded: '未下载',
    },
    languages: {
      auto: '自动检测',
      ko: '韩语',
      en: '英语',
      ja: '日语',
      zh: '中文',
      es: '西班牙语',
      fr: '法语',
      de: '德语',
      pt: '葡萄牙语',
    },
  },
  paths: {
    openInQuillfen: '在 Quillfen 中打开',
    openInDefaultApp: '在默认 App 中打开',
    fileLinksHint: '适用于这台 Mac 和远程机器上的文件链接。文件夹会在“文件”中打开。',
    localhostHint:
      'localhost、环回地址和通配监听地址会通过远程服务器路由。其他网址会直接在你的浏览器中打开。',
  },
  alarms: {
    introTitle: '桌面提醒',
    introDescription: '点按提醒，即可打开发出该提醒的工作区、标签页和窗格。',
    taskDoneDescription: 'Terminal 任务完成或其 Shell 退出时通知，并附上观察到的命令或退出码。',
    agentDoneDescription: 'Agent 完成或退出时通知，并附上 Agent 历史记录中的标题（如有）。',
    agentAttentionDescription: 'Agent 需要输入或权限，或者报告失败时通知。',
    quillfenNotificationsDescription:
      'Workflow、Agent（quilfen_notify）或 quilfen notify 命令发送消息时通知。同一来源在 30 秒内的后续消息会合并为一条摘要提醒；完全重复的消息会被忽略。',
    soundDescription: '播放 Quillfen 简短的标志性提示音。',
    openSettings: '打开系统设置',
    sendingTest: '正在发送测试提醒…',
    deliveryOptions: {
      backgroundOnly: '仅在 App 未聚焦时',
      always: '始终，即使正在查看 App',
    },
    permission: {
      granted: '已允许通知。请测试 Quillfen 的声音和递送设置。',
      denied: '通知在 macOS 系统设置中被阻止。',
      default: '尚未请求通知权限。',
      notGranted: '未获得通知权限。请在 macOS 系统设置中允许 Quillfen Terminal。',
    },
    test: {
      title: 'Quillfen 提醒测试',
      subtitle: '桌面提醒工作正常',
      body: '声音和递送设置会应用于实际的 Terminal 和 Agent 提醒。',
    },
  },
  shortcuts: {
    instructions: '点按输入栏，然后按下快捷键。命令直接使用 macOS 组合键；没有前缀模式。',
  },
  connections: {
    deviceAccessDescription: '服务启动以来，每台设备最近一次已识别的连接。',
    unknownDevice: '未知设备',
    unknownClient: '未知客户端',
    unknownTime: '未知时间',
    unknownId: '未知',
    connectedNow: '当前已连接',
    disconnected: '已断开连接',
    rejected: '已拒绝：{{reason}}',
    incompatibleClient: '不兼容的客户端',
    deviceId: 'ID {{id}}',
    noAttempts: '尚无已识别设备的连接尝试。',
    savedServersDescription: '此桌面 App 可以连接的机器。',
    serverSettings: '服务器设置',
    noServers: '没有已保存的远程服务器。',
    syncHelperMissing: '未安装已签名的辅助程序',
    checking: '正在检查…',
    syncing: '正在同步…',
    syncNow: '立即同步',
  },
  application: {
    usageDataDescription:
      '仅与美国的 PostHog 共享随机安装 ID、Quillfen 版本、操作系统、处理器架构，以及使用和更新 App 的时间。绝不收集 Terminal、服务器、文件和浏览器的内容。更改会立即生效。',
    usageDataToggle: '共享化名使用数据',
    fileAccessDescription:
      '将 Quillfen Service 添加到“完全磁盘访问权限”，Quillfen 中的 Agent 便可浏览和处理你的项目文件。你可以随时再次运行设置向导。',
    setUpAccess: '设置访问权限…',
    fileCacheDescription: '在本地 App 中打开的文件会重复使用 24 小时，之后在 App 下次访问缓存时移除。',
    clearCache: '清除缓存',
    fileCacheCleared: '已清除打开过的远程文件缓存',
    updatesDescription: '检查已签名的发布源，并选择是否下载可用的更新。',
    checking: '正在检查…',
    checkForUpdates: '检查更新…',
    productGuideDescription: '重新了解服务器、工作区、Agent 和窗格。',
    showGuide: '显示指南',
    browserGuideDescription: '了解 Quillfen 浏览器如何与你的 Agent 配合使用。',
    terminateDescription: '永久终止所有本地 Terminal 会话，停止后台服务并退出。',
    confirmTerminate:
      '要终止所有本地 Terminal 会话、停止 Quillfen 后台服务并退出 App 吗？正在运行的进程会被永久终止。',
    terminating: '正在终止…',
    terminateAndQuit: '终止并退出…',
  },
  server: {
    addTitle: '添加 SSH 服务器',
    editTitle: '编辑 SSH 服务器',
    discover: '在局域网中查找',
    discovering: '正在局域网中查找…',
    name: '名称',
    host: '主机',
    port: '端口',
    username: '用户名',
    identityHeading: '1. 服务器身份',
    identityDescription: '请验证这就是你要连接的服务器。',
    verifiedHostKey: '已验证的主机密钥',
    scanHostKeys: '扫描主机密钥',
    scanning: '正在扫描…',
    scanAgain: '重新扫描',
    fingerprintHint: '如有 ED25519，请优先选择。保存前，请在服务器上用 <code>{{command}}</code> 核对指纹。',
    loginHeading: '2. 登录',
    loginDescription: '选择上述用户在服务器通过验证后的认证方式。',
    identityFile: '身份文件（仅限这台 Mac）',
    proxyJump: 'ProxyJump（仅限这台 Mac）',
    credential: '凭证',
    password: '密码',
    keepSavedCredential: '留空以保留已保存的凭证',
    showPassword: '显示密码',
    hidePassword: '隐藏密码',
    privateKey: '私钥 PEM',
    syncKeychain: '通过 iCloud 钥匙串同步凭证',
    syncKeychainUnavailable: '通过 iCloud 钥匙串同步凭证（已签名的辅助程序不可用）',
    noHostKeys: '未返回受支持的主机密钥。',
    rollbackFailed: '{{error}} 凭证回滚也失败：{{cleanupError}}',
    credentialKinds: {
      systemAgent: '系统 SSH Agent / 配置',
      deviceKey: '上方的身份文件',
      keychainPassword: '钥匙串中的密码',
      keychainKey: '钥匙串中的私钥',
    },
  },
  errors: {
    homepageInvalid: '浏览器主页必须是有效的网址。',
    homepageScheme: '浏览器主页必须使用 HTTP 或 HTTPS。',
    homepageTooLong: '浏览器主页地址过长。',
  },
}
