/*
 * Holds the Simplified Chinese texts of two guided tours, one through the app and one through its
 * browser, together with the labels of the tour card and the names of the mouse gestures. It is
 * plain data with no logic, and the annotated type checks its shape when compiling. Texts with a
 * {{placeholder}} get their values when fillText or fillPieces runs with the zh-Hans locale.
 * References in the form $t(...) point into the settings texts, so the tours name a setting by its
 * path there instead of repeating its label.
 */
import type { Catalog } from '../catalog'

/**
 * Placeholders are matched by name, so a translation may reorder them but not rename them: a name
 * without a value stays visible as {{name}}. With current 2 and total 5, progress becomes 第 2 步，共
 * 5 步; the spaces stay because the digits are not Han characters. The paths in $t(...) have to
 * follow the settings keys: settings.title and settings.tabs.browser stand for 设置 and 浏览器, and
 * renaming either key there means changing the notes here. Under terms, click names the gesture
 * itself (点按), while click inside a step such as newTab tells what that gesture does.
 */
export const guide: Catalog<'zh-Hans'>['guide'] = {
  card: {
    progress: '第 {{current}} 步，共 {{total}} 步',
    skip: '跳过',
    startTour: '开始导览',
    getStarted: '开始使用',
  },
  terms: {
    click: '点按',
    doubleClick: '连按两次',
    rightClick: '右键点按',
    hover: '悬停',
    turnOn: '打开',
  },
  product: {
    welcome: {
      title: '欢迎使用 Quillfen',
      body: '在这台 Mac 或你自己的服务器上运行 Terminal 和编程 Agent。这个简短的导览会带你了解各项功能的位置。',
    },
    server: {
      title: '添加远程服务器',
      body: 'Quillfen 启动时使用“这台 Mac”。你可以在此菜单中切换机器，选择“添加服务器”则可通过 SSH 连接服务器。',
    },
    workspace: {
      title: '创建工作区',
      body: '工作区是你用来工作的文件夹，它将该项目的 Terminal 和 Agent 放在一起。在这里添加工作区，或按 {{shortcut}}。',
    },
    agents: {
      title: '关注你的 Agent',
      body: '你启动的 Agent 会显示在所属工作区下方，并带有实时状态。将指针悬停在工作区或 Agent 上，即可查看其分支、最近的提示词和最新回复。',
      working: {
        term: '工作中',
        detail: 'Agent 正在运行',
      },
      completed: {
        term: '已完成',
        detail: '已结束，尚未阅读',
      },
      needsAttention: {
        term: '需要处理',
        detail: '正在等待你的回答',
      },
      idle: {
        term: '空闲',
        detail: '可以开始下一个任务',
      },
    },
    keyboard: {
      title: '使用键盘切换',
      body: '无需鼠标，即可在 Agent、窗格、标签页和服务器之间跳转。',
      showNumbers: '按住以显示 Agent 编号',
      goToAgent: '前往某个 Agent',
      movePanes: '在窗格之间移动',
      goToTab: '前往某个标签页',
      switchTab: '上一个或下一个标签页',
      switchServer: '上一个或下一个服务器',
    },
    search: {
      title: '搜索全部',
      body: '连按两次 {{chord}} 或按 {{shortcut}}，即可查找打开的会话、Agent 历史记录、文件、命令和设置。以符号开头，则只搜索其中一类。',
      prefixes: {
        command: '命令和设置',
        session: '打开的会话',
        history: 'Agent 历史记录',
        file: '文件',
      },
    },
    newTab: {
      title: '用 + 打开标签页',
      body: '打开工作区后，标签栏末尾会出现 + 按钮。',
      click: '立即打开 Terminal',
      rightClick: '选择 Terminal、Codex、Claude Code 或浏览器',
    },
    files: {
      title: '文件',
      body: '右侧边栏会跟随你的工作区。在“文件”中，你无需离开 Terminal 就能浏览工作区的文件夹。',
      click: '在标签页中预览文件',
      doubleClick: '让文件保持打开',
      rightClick: '新建、重命名、拷贝或删除',
    },
    changes: {
      title: '更改',
      body: '逐个文件查看你和你的 Agent 在工作区的 Git 仓库中更改了什么。',
      clickFile: {
        term: '点按文件',
        detail: '打开其 Diff',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: '提交历史记录，位于顶部工具栏中',
      },
    },
    history: {
      title: '历史记录',
      body: '标签页关闭后，Agent 对话仍会保留在这里，你可以稍后继续。',
      click: '继续对话',
      hover: '查看最近的提示词和回复',
      scope: {
        term: '范围',
        detail: '工作区、仓库或工作树',
      },
    },
    split: {
      title: '拆分窗格',
      body: '在一个标签页中并排显示多个 Terminal。打开 Terminal 后，这些按钮即可使用。',
      right: '向右拆分',
      down: '向下拆分',
    },
    quillfenMcp: {
      title: '让 Agent 操作 Quillfen',
      body: '有了 Quillfen Skill，Agent 可以控制浏览器、打开标签页和窗格、发送通知并运行 Workflow。在这里的 Quillfen Skill 中安装，然后打开一个 Agent 试试看。',
      example: '在 Quillfen 中打开 https://example.com',
    },
    sessions: {
      title: '会话会继续运行',
      body: '退出 App 后，你的 Terminal 和 Agent 仍会在后台运行。重新启动 Mac 则会结束它们。',
      note: '你可以在 $t(settings.title) > $t(settings.tabs.application) 中重新播放此指南。',
      stopEverything: {
        term: '停止全部',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Quillfen 浏览器',
      body: '一个真正的浏览器，就在你的 Terminal 旁边。你和你的 Agent 查看同一个标签页，使用相同的登录状态。',
      serverPages: {
        term: '服务器网页',
        detail: '通过 Route 在这里打开远程 localhost',
      },
    },
    agent: {
      title: '让 Agent 操作浏览器',
      body: '通过 Quillfen MCP，Claude Code 和 Codex 等 Agent 可以控制此标签页。它们能在你正在查看的网页上导航、点按、输入、填写表单和上传文件。',
      note: '浏览器控制会不断改进，每次更新后，你的 Agent 都能做更多事情。',
      setUp: {
        term: '设置',
        detail: '在 Agent 管理中安装 Quillfen Skill，然后在这里连接 Agent',
      },
      stepIn: {
        term: '介入',
        detail: '你自己操作网页时，Agent 会暂停',
      },
      handBack: {
        term: '交还',
        detail: '用同一个按钮交还控制',
      },
    },
    comment: {
      title: '评论网页',
      body: '连接 Agent 后，这里会出现笔形按钮。标出需要更改的地方，然后直接发送给 Agent。',
      components: {
        term: '组件',
        detail: '点按或拖移以选择',
      },
      area: {
        term: '区域',
        detail: '拖移以捕捉网页的一部分',
      },
    },
    profile: {
      title: '用个人资料区分登录状态',
      body: '每个个人资料都有各自的登录状态和网站数据，因此你的账户互不影响。点按此头像，即可切换标签页的个人资料。',
      note: '在 $t(settings.title) > $t(settings.tabs.browser) 中添加个人资料并导入已保存的密码。',
    },
    network: {
      title: '通过服务器的网络浏览',
      body: '已连接到服务器？个人资料可以通过 SSH 经由该机器载入网页，就像你在那台机器上浏览一样。内部网站和仅限该网络访问的网页可以直接在这里打开。',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: '此类标签页打开时，可以访问该机器的整个网络。',
      whenActive: {
        term: '启用时',
        detail: '这里会出现带有机器名称的“经由”标签',
      },
      ifItDrops: {
        term: '连接中断时',
        detail: '网页会载入失败，而不会改用你自己的连接',
      },
    },
    continuation: {
      title: '在其他电脑上继续使用登录状态',
      body: '在一台 Mac 上登录一次，之后便可在连接到它的另一台电脑上继续使用这些登录状态，无需再次登录。',
      turnOn:
        '在那台 Mac 上：$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: '那台 Mac 会保留由其钥匙串保护的加密副本，任何通过 SSH 连接到它的电脑都可以使用。没有钥匙串的机器（例如 Linux 服务器）无法提供此功能。',
      switching: {
        term: '切换',
        detail: '每次限一台电脑。点按即可接管登录状态',
      },
      turnOff: {
        term: '关闭',
        detail: '删除那台 Mac 保留的副本',
      },
    },
  },
}
