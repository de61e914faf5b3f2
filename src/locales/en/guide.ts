/**
 * Holds the English texts of two guided tours, one through the product and one through the
 * built-in browser, with the card labels and gesture words they share. A step pairs a title and
 * body with optional notes, gesture hints or term and detail pairs. Texts written as $t(...) pull
 * in another entry by its full path from the catalog root, so the tour repeats the real settings
 * labels instead of copying them. Those paths sit inside plain strings that the compiler doesn't
 * follow: renaming or moving a settings key means changing them here too. With current 2 and total
 * 5, card.progress reads "Step 2 of 5".
 */
export const guide = {
  card: {
    progress: 'Step {{current}} of {{total}}',
    skip: 'Skip',
    startTour: 'Start Tour',
    getStarted: 'Get Started',
  },
  terms: {
    click: 'Click',
    doubleClick: 'Double-click',
    rightClick: 'Right-click',
    hover: 'Hover',
    turnOn: 'Turn on',
  },
  product: {
    welcome: {
      title: 'Welcome to Quillfen',
      body: 'Run terminals and coding agents on this Mac or on your own servers. This short tour shows you where everything is.',
    },
    server: {
      title: 'Add a remote server',
      body: 'Quillfen starts on This Mac. This menu switches machines, and Add server connects one over SSH.',
    },
    workspace: {
      title: 'Create a workspace',
      body: "A workspace is a folder you work in. It keeps that project's terminals and agents together. Add one here or press {{shortcut}}.",
    },
    agents: {
      title: 'Follow your agents',
      body: 'Agents you start appear under their workspace with a live status. Hover a workspace or an agent to see its branch, last prompt and latest reply.',
      working: {
        term: 'Working',
        detail: 'The agent is running',
      },
      completed: {
        term: 'Completed',
        detail: 'Finished, not read yet',
      },
      needsAttention: {
        term: 'Needs attention',
        detail: 'Waiting for your answer',
      },
      idle: {
        term: 'Idle',
        detail: 'Ready for the next task',
      },
    },
    keyboard: {
      title: 'Move around with the keyboard',
      body: 'Jump between agents, panes, tabs and servers without the mouse.',
      showNumbers: 'Hold to show agent numbers',
      goToAgent: 'Go to an agent',
      movePanes: 'Move between panes',
      goToTab: 'Go to a tab',
      switchTab: 'Previous or next tab',
      switchServer: 'Previous or next server',
    },
    search: {
      title: 'Search everything',
      body: 'Double-tap {{chord}} or press {{shortcut}} to find open sessions, agent history, files, commands and settings. Start with a symbol to search just one kind.',
      prefixes: {
        command: 'Commands and settings',
        session: 'Open sessions',
        history: 'Agent history',
        file: 'Files',
      },
    },
    newTab: {
      title: 'Open tabs with +',
      body: 'The + at the end of the tab bar appears once a workspace is open.',
      click: 'Opens a terminal right away',
      rightClick: 'Choose Terminal, Codex, Claude Code or Browser',
    },
    files: {
      title: 'Files',
      body: 'The right sidebar follows your workspace. Files browses its folder without leaving your terminals.',
      click: 'Preview a file in a tab',
      doubleClick: 'Keep the file open',
      rightClick: 'Create, rename, copy or delete',
    },
    changes: {
      title: 'Changes',
      body: "See what you and your agents changed in the workspace's Git repository, file by file.",
      clickFile: {
        term: 'Click a file',
        detail: 'Opens its diff',
      },
      gitGraph: {
        term: 'Git Graph',
        detail: 'Commit history, in the top toolbar',
      },
    },
    history: {
      title: 'History',
      body: 'Agent conversations stay here after their tab is closed, so you can continue them later.',
      click: 'Resume the conversation',
      hover: 'See the last prompt and reply',
      scope: {
        term: 'Scope',
        detail: 'Workspace, Repository or Worktree',
      },
    },
    split: {
      title: 'Split panes',
      body: 'Show several terminals side by side in one tab. These buttons turn on when a terminal is open.',
      right: 'Split right',
      down: 'Split down',
    },
    quillfenMcp: {
      title: 'Let agents drive Quillfen',
      body: 'With the Quillfen skill, an agent can control the browser, open tabs and panes, send notifications and run workflows. Install it here under Quillfen Skill, then open an agent and try it.',
      example: 'Open https://example.com in Quillfen',
    },
    sessions: {
      title: 'Sessions keep running',
      body: 'Quitting the app leaves your terminals and agents running in the background. Restarting your Mac still ends them.',
      note: 'You can replay this guide from $t(settings.title) > $t(settings.tabs.application).',
      stopEverything: {
        term: 'Stop everything',
        detail:
          '$t(settings.title) > $t(settings.tabs.application) > $t(settings.rows.application.terminate.label)',
      },
    },
  },
  browser: {
    intro: {
      title: 'Quillfen Browser',
      body: 'A real browser beside your terminals. You and your agent look at the same tab with the same sign-ins.',
      serverPages: {
        term: 'Server pages',
        detail: 'Open a remote localhost here through Routes',
      },
    },
    agent: {
      title: 'Let an agent drive the browser',
      body: 'Through Quillfen MCP, agents such as Claude Code and Codex can control this tab. They navigate, click, type, fill forms and upload files on the page you are looking at.',
      note: 'Browser control keeps improving, so your agents can do more with each update.',
      setUp: {
        term: 'Set up',
        detail: 'Install the Quillfen Skill in Agent management, then connect an agent here',
      },
      stepIn: {
        term: 'Step in',
        detail: 'Use the page yourself and the agent pauses',
      },
      handBack: {
        term: 'Hand back',
        detail: 'Return control from this same button',
      },
    },
    comment: {
      title: 'Comment on the page',
      body: 'Once an agent is connected, a pen button appears here. Mark what should change and send it straight to the agent.',
      components: {
        term: 'Components',
        detail: 'Click or drag to select them',
      },
      area: {
        term: 'Area',
        detail: 'Drag to capture part of the page',
      },
    },
    profile: {
      title: 'Profiles keep sign-ins apart',
      body: "Each profile has its own sign-ins and site data, so your accounts stay separate. Switch a tab's profile from this avatar.",
      note: 'Add profiles and import saved passwords in $t(settings.title) > $t(settings.tabs.browser).',
    },
    network: {
      title: "Browse through a server's network",
      body: 'Connected to a server? A profile can load its pages through that machine over SSH, as if you were browsing there. Internal sites and pages limited to that network open right here.',
      turnOn:
        '$t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-network.label)',
      note: "That machine's whole network is reachable while such a tab is open.",
      whenActive: {
        term: 'When active',
        detail: 'A "via" chip with the machine\'s name appears here',
      },
      ifItDrops: {
        term: 'If it drops',
        detail: 'Pages fail rather than use your own connection',
      },
    },
    continuation: {
      title: 'Keep your sign-ins on other computers',
      body: 'Sign in once on a Mac, then keep using those sign-ins from another computer connected to it, without signing in again.',
      turnOn:
        'On that Mac: $t(settings.title) > $t(settings.tabs.browser) > $t(settings.rows.browser.profile-continuation.label)',
      note: 'The Mac keeps an encrypted copy protected by its Keychain, and any computer that connects to it over SSH can use it. Machines without a Keychain, such as Linux servers, cannot offer this.',
      switching: {
        term: 'Switching',
        detail: 'One computer at a time. Click to take the sign-ins over',
      },
      turnOff: {
        term: 'Turn off',
        detail: 'Deletes the copy the Mac keeps',
      },
    },
  },
} as const
