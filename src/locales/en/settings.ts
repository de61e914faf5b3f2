/**
 * Supplies the English text for the settings screens as one nested constant with no logic, where a
 * string's path serves as its key. Each id under tabs has a group of the same id under rows, whose
 * entries pair a visible label with comma-separated keywords, so a renamed tab id must change in
 * both places. Double-brace names such as {{machine}} are slots for values and must keep their
 * spelling when the wording changes. Keys ending in _one and _other are plural pairs chosen by
 * count: 1 gives "Imported 1 login.", 3 gives "Imported 3 logins." The as const keeps keys and
 * strings as readonly literal types.
 */
export const settings = {
  title: 'Settings',
  sectionsLabel: 'Settings sections',
  tabs: {
    appearance: 'Appearance',
    customization: 'Customization',
    terminal: 'Terminal',
    browser: 'Browser',
    transcribe: 'Transcribe',
    paths: 'Paths',
    alarms: 'Alarms',
    shortcuts: 'Shortcuts',
    connections: 'Connections',
    application: 'Application',
  },
  rows: {
    appearance: {
      language: {
        label: 'Language',
        keywords: 'locale, translation, interface language, display language',
      },
      'color-theme': {
        label: 'Color theme',
        keywords: 'theme, dark mode, light mode, appearance',
      },
      'app-scale': {
        label: 'Application scale',
        keywords: 'zoom, ui scale, bigger, smaller',
      },
      'interface-font': {
        label: 'Interface font',
        keywords: 'ui font, typeface',
      },
      'interface-size': {
        label: 'Interface size',
        keywords: 'ui font size, text size',
      },
      'editor-font': {
        label: 'Editor font',
        keywords: 'code font, monospace, typeface',
      },
      'editor-size': {
        label: 'Editor size',
        keywords: 'editor font size, code size',
      },
      'editor-line-height': {
        label: 'Line height',
        keywords: 'editor line height, line spacing',
      },
    },
    customization: {
      'quota-indicator': {
        label: 'Show agent usage in the status bar',
        keywords: 'status bar, quota, rate limit, usage indicator',
      },
      'quota-agent': {
        label: 'Agent',
        keywords: 'status bar agent, quota agent',
      },
      'quota-periods': {
        label: 'Limits',
        keywords: '5 hours, weekly limit, quota period, model limit, model weekly limit',
      },
      'quota-value': {
        label: 'Show',
        keywords: 'used, remaining, quota display',
      },
      agents: {
        label: 'Agents & Resume',
        description: 'Launch commands, + menu, Quick Ask and resume for installed agents',
        keywords: 'agents, agent, resume, launch command, quick ask, new tab, claude, codex, pi',
      },
    },
    terminal: {
      'default-shell': {
        label: 'Default shell',
        keywords: 'shell path, zsh, bash, fish',
      },
      scrollback: {
        label: 'Scrollback lines',
        keywords: 'scroll buffer, history buffer, buffer size',
      },
      font: {
        label: 'Terminal font',
        keywords: 'monospace, typeface',
      },
      'font-size': {
        label: 'Font size',
        keywords: 'terminal font size, text size',
      },
      'line-height': {
        label: 'Line height',
        keywords: 'terminal line height, line spacing',
      },
      cursor: {
        label: 'Cursor',
        keywords: 'cursor style, caret, block, bar, underline',
      },
      'scroll-speed': {
        label: 'Scroll speed',
        keywords: 'mouse wheel, trackpad, scrolling',
      },
      'retain-sessions': {
        label: 'Retain sessions after the last client detaches',
        keywords: 'keep sessions, persistent sessions, background sessions',
      },
    },
    browser: {
      'agent-links': {
        label: 'Open links from agents',
        keywords: 'link destination, default browser, external browser',
      },
      homepage: {
        label: 'Homepage',
        keywords: 'home page, start page, new tab page',
      },
      profiles: {
        label: 'Profiles',
        keywords: 'browser profiles, accounts, cookies, site data',
      },
      'profile-network': {
        label: "Use the machine's network",
        keywords: 'proxy, remote network, internal sites, vpn, intranet',
      },
      'profile-continuation': {
        label: 'Continue sign-ins on other computers',
        keywords: 'login, logins, sign in, sign-in, share sign-ins, sync sign-ins',
      },
      passwords: {
        label: 'Passwords',
        keywords: 'saved passwords, logins, credentials, import from chrome',
      },
      passkeys: {
        label: 'Passkeys',
        keywords: 'webauthn, security keys',
      },
      history: {
        label: 'Browsing history',
        keywords: 'browser history, clear history, visited pages',
      },
      'clear-data': {
        label: 'All browser data',
        keywords: 'clear browser data, cache, cookies, site storage, reset browser',
      },
    },
    transcribe: {
      model: {
        label: 'Whisper Small Multilingual',
        keywords: 'transcription model, speech recognition, voice model, download model',
      },
      language: {
        label: 'Primary language',
        keywords: 'transcription language, dictation language, speech language',
      },
      vocabulary: {
        label: 'Custom vocabulary',
        keywords: 'dictionary, names, terms, words',
      },
      microphone: {
        label: 'Microphone',
        keywords: 'mic, input device, audio input',
      },
      shortcut: {
        label: 'Voice input shortcut',
        keywords: 'dictation, voice, record, transcription shortcut',
      },
    },
    paths: {
      'file-links': {
        label: 'File links',
        keywords: 'open files, default app, file link action',
      },
      'localhost-routing': {
        label: 'Route localhost URLs through the remote server',
        keywords: 'localhost, port forwarding, tunnel, loopback',
      },
    },
    alarms: {
      'task-done': {
        label: 'Task Done',
        keywords: 'terminal completion, command finished, task alarm',
      },
      'agent-done': {
        label: 'Agent Done',
        keywords: 'agent completion, agent finished',
      },
      'agent-attention': {
        label: 'Agent attention and warnings',
        keywords: 'needs input, permission request, agent failure',
      },
      'quillfen-notifications': {
        label: 'Quillfen notifications',
        keywords: 'workflow notifications, quilfen notify',
      },
      delivery: {
        label: 'Delivery',
        keywords: 'notification delivery, when focused, background only',
      },
      sound: {
        label: 'Sound',
        keywords: 'chime, alert sound, notification sound, mute',
      },
      test: {
        label: 'Send test alarm',
        keywords: 'test notification, notification permission',
      },
    },
    shortcuts: {
      keybindings: {
        label: 'Keyboard shortcuts',
        keywords: 'keybindings, keybinding, hotkeys, key bindings',
      },
    },
    connections: {
      'device-access': {
        label: 'Recent device access',
        keywords: 'connection attempts, devices, connected clients',
      },
      'saved-servers': {
        label: 'Saved servers',
        keywords: 'ssh, servers, machines, remote hosts',
      },
      'apple-sync': {
        label: 'Apple profile sync',
        keywords: 'icloud, sync servers, cloudkit',
      },
    },
    application: {
      'usage-data': {
        label: 'Pseudonymous usage data',
        keywords: 'telemetry, analytics, privacy, tracking',
      },
      'file-access': {
        label: 'macOS file access',
        keywords: 'full disk access, file permissions, privacy',
      },
      'file-cache': {
        label: 'Opened remote file cache',
        keywords: 'clear cache, temporary files',
      },
      updates: {
        label: 'Application updates',
        keywords: 'check for updates, upgrade, version',
      },
      'product-guide': {
        label: 'Product guide',
        keywords: 'tutorial, tour, onboarding, help',
      },
      'browser-guide': {
        label: 'Browser guide',
        keywords: 'browser tour, browser tutorial',
      },
      terminate: {
        label: 'Terminate local backend and quit',
        keywords: 'quit, stop service, shut down, kill sessions',
      },
    },
  },
  description: {
    connected: 'App preferences apply to every machine. Terminal settings apply to the connected service.',
    disconnected: 'App preferences remain available while no Machine is connected.',
  },
  units: {
    pixels: '{{value}} px',
  },
  appearance: {
    colorThemes: {
      system: 'Use system setting',
      light: 'Light',
      dark: 'Dark',
    },
  },
  terminal: {
    loading: 'Loading terminal settings…',
    connectToEdit: 'Connect a Machine to edit terminal settings.',
    defaultOption: '{{value}} (Default)',
    originalOption: '{{value}} (Original)',
    cursorStyles: {
      block: 'Block',
      bar: 'Bar',
      underline: 'Underline',
    },
  },
  browser: {
    setupIntro:
      'Set up your browser: choose a homepage and import saved passwords below. Then save to start browsing.',
    setupIntroWithoutImport: 'Set up your browser: choose a homepage below. Then save to start browsing.',
    homepagePlaceholder: 'about:blank or https://example.com',
    homepageHint:
      'Used only for a regular browser opened from the + menu. Routes, review sessions and website popups keep the address they asked for.',
    historyDescription:
      'Pages visited in Quillfen Browser by every profile. Browser panes restore only their last address.',
    clearHistory: 'Clear History',
    historyList: 'Browser history',
    noHistory: 'No browsing history yet.',
    clearDataDescription:
      'Clears the cache, cookies and site storage of every profile on this computer, and the Quillfen browsing history.',
    clearAll: 'Clear All…',
    confirmClearHistory: 'Clear browsing history?',
    confirmClearAll:
      'Clear all browser data of {{machine}}? Every profile is signed out of websites on this computer, and browsing history is cleared.',
    securityTitle: 'Security defaults',
    securityDescription:
      'Remote pages run sandboxed, without access to the app runtime. Website permission requests are denied, and new windows open as Quillfen browser tabs.',
    profiles: {
      sectionLabel: 'Browser profiles',
      description:
        "Each profile keeps its own sign-ins, cookies, and site storage. Switch a tab's profile from the avatar in the browser toolbar. Profiles on {{machine}} belong to that machine, and any computer connected to it sees them.",
      descriptionDisconnected:
        "Each profile keeps its own sign-ins, cookies, and site storage. Switch a tab's profile from the avatar in the browser toolbar. Profiles belong to the machine, and any computer connected to it sees them.",
      add: 'Add Profile',
      connectToManage: 'Connect a Machine to manage its browser profiles.',
      changeColor: 'Change color',
      changeColorOf: 'Change color of {{name}}',
      profileLabel: '{{name}} profile',
      nameOf: 'Name of {{name}}',
      siteData_one: '{{count}} cookie · {{cache}} cache on this computer',
      siteData_other: '{{count}} cookies · {{cache}} cache on this computer',
      readingSiteData: 'Reading site data…',
      clearData: 'Clear Data',
      deleteProfile: 'Delete profile',
      deleteNamed: 'Delete {{name}}',
      networkDescription:
        'From other computers, pages load through {{machine}}, including its internal sites. Its whole network is reachable while such a tab is open.',
      continuationDescription: 'Other computers use the sign-ins of {{machine}}, one computer at a time.',
      turnOnAtMachine: 'Turn this on at {{machine}} itself.',
      continuationNoKeychain:
        'This machine has no supported keychain, so sign-ins cannot continue on other computers.',
      continuationKeychainUnavailable:
        'The Keychain is unavailable, so sign-ins cannot continue on other computers. ({{detail}})',
      continuationKeychainStoreFailed: 'The Keychain could not store the browser sign-in key. ({{detail}})',
      confirmContinuationOn:
        "Let {{name}} sign-ins continue on other computers?\n\n{{machine}} keeps an encrypted copy of this profile's cookies and site storage, protected by its Keychain. Any computer that connects to {{machine}} over SSH can then use these sign-ins, one computer at a time. Only turn this on for machines whose SSH access you control.",
      confirmContinuationOff:
        'Stop continuing {{name}} on other computers? The copy {{machine}} keeps for them is deleted, and other computers return to their own sign-ins for this profile.',
      confirmClearData:
        'Clear cookies, site data, and cache of the {{name}} profile on this computer? You will be signed out of websites in this profile.',
      confirmDelete:
        'Delete the {{name}} profile? Its open tabs move to Default, and its sign-ins and site data on this computer are removed.',
      defaultName: 'Profile {{index}}',
    },
    credentials: {
      passwordsLabel: 'Saved passwords',
      passwordsDescription:
        'Choose a Chrome profile to import saved passwords directly. Passwords stay encrypted on this Mac.',
      importFromChrome: 'Import from Chrome…',
      pleaseWait: 'Please wait…',
      imported_one: 'Imported {{count}} login.',
      imported_other: 'Imported {{count}} logins.',
      noneInChromeProfile: 'No saved passwords were found in this Chrome profile.',
      hint: 'Choose a saved account below a login field. After submitting a login, Quillfen offers to save or update it. Imported passwords are not synced with Chrome.',
      hintWithoutImport:
        'Choose a saved account below a login field. After submitting a login, Quillfen offers to save or update it.',
      savedLogins: 'Saved logins',
      noPasswords: 'No saved passwords yet.',
      noUsername: 'Account without a username',
      deleteLogin: 'Delete login {{username}} for {{origin}}',
      neverSaveSites: 'Sites that never save passwords',
      savingOff: 'Password saving is turned off',
      allowSaving: 'Allow saving',
      passkeyImportNote: 'Chrome password import does not transfer passkeys.',
      passkeyStatus: {
        checking: 'Checking system passkey support…',
        unsupported: 'System passkeys are not supported on this platform.',
        entitlementRequired:
          'This build needs Apple’s browser passkey approval and a signed provisioning profile.',
        permissionRequired:
          'macOS will ask for browser passkey access when you first sign in with a passkey.',
        denied:
          'Passkey access is denied. Allow Quillfen in macOS Settings → Privacy & Security → Passkeys Access for Web Browsers.',
        ready: 'System passkeys are available. Your credential provider keeps the private keys.',
        failed: 'The native passkey component could not be loaded.',
      },
    },
  },
  transcribe: {
    modelDescription: 'Local speech recognition · q4 · approximately 300 MB',
    downloadModel: 'Download model',
    downloadModelLabel: 'Download transcription model',
    deleteModel: 'Delete model',
    deleteModelLabel: 'Delete transcription model',
    vocabularyPlaceholder: "Quillfen, Codex, Claude Code, project names, people's names",
    vocabularyHint:
      'Enter names and frequent terms separated by commas or new lines. They are given to Whisper as contextual vocabulary.',
    systemDefaultMicrophone: 'System default',
    unavailableMicrophone: 'Previously selected microphone (unavailable)',
    numberedMicrophone: 'Microphone {{index}}',
    allowAndRefresh: 'Allow & Refresh',
    microphonesAvailable_one: '{{count}} microphone input available.',
    microphonesAvailable_other: '{{count}} microphone inputs available.',
    noMicrophone:
      'No microphone is currently visible. Connect an input device, then allow access and refresh.',
    shortcutDescription:
      'Press <kbd>⌘E</kbd> to record, <kbd>Enter</kbd> to transcribe and insert, or <kbd>⌘E</kbd>/<kbd>Esc</kbd> to cancel. The model releases its memory after five idle minutes and reloads automatically on the next recording.',
    modelStatus: {
      downloading: 'Downloading {{progress}}%',
      ready: 'Loaded and ready',
      downloaded: 'Downloaded',
      notDownloaded: 'Not downloaded',
    },
    languages: {
      auto: 'Detect automatically',
      ko: 'Korean',
      en: 'English',
      ja: 'Japanese',
      zh: 'Chinese',
      es: 'Spanish',
      fr: 'French',
      de: 'German',
      pt: 'Portuguese',
    },
  },
  paths: {
    openInQuillfen: 'Open in Quillfen',
    openInDefaultApp: 'Open in default app',
    fileLinksHint: 'Applies to file links on this Mac and on remote machines. Folders open in Files.',
    localhostHint:
      'localhost, loopback and wildcard-listener addresses are routed through the remote server. Other web addresses open directly in your browser.',
  },
  alarms: {
    introTitle: 'Desktop alarms',
    introDescription: 'Clicking an alarm opens the workspace, tab, and pane that produced it.',
    taskDoneDescription:
      'Notify when a terminal task finishes or its shell exits, with the observed command or exit code.',
    agentDoneDescription:
      'Notify when an agent completes or exits, with its Agent History title when available.',
    agentAttentionDescription: 'Notify when an agent needs input or permission, or reports a failure.',
    quillfenNotificationsDescription:
      'Notify when a workflow, an agent (quilfen_notify) or the quilfen notify command sends a message. Later messages from the same source within 30 seconds alert together as one summary; exact repeats are dropped.',
    soundDescription: 'Play Quillfen’s short signature chime.',
    openSettings: 'Open System Settings',
    sendingTest: 'Sending test alarm…',
    deliveryOptions: {
      backgroundOnly: 'Only when the app is not focused',
      always: 'Always, even while viewing the app',
    },
    permission: {
      granted: 'Notifications are allowed. Test the Quillfen sound and delivery settings.',
      denied: 'Notifications are blocked in macOS System Settings.',
      default: 'Notification permission has not been requested yet.',
      notGranted:
        'Notification permission was not granted. Allow Quillfen Terminal in macOS System Settings.',
    },
    test: {
      title: 'Quillfen alarm test',
      subtitle: 'Desktop alarms are working',
      body: 'Sound and delivery settings are applied to real terminal and agent alarms.',
    },
  },
  shortcuts: {
    instructions:
      'Click a field and press a shortcut. Commands use direct macOS key combinations; there is no prefix mode.',
  },
  connections: {
    deviceAccessDescription: 'The latest identified connection of each device since the service started.',
    unknownDevice: 'Unknown device',
    unknownClient: 'Unknown client',
    unknownTime: 'Unknown time',
    unknownId: 'unknown',
    connectedNow: 'Connected now',
    disconnected: 'Disconnected',
    rejected: 'Rejected: {{reason}}',
    incompatibleClient: 'incompatible client',
    deviceId: 'ID {{id}}',
    noAttempts: 'No identified device connection attempts yet.',
    savedServersDescription: 'Machines this desktop app can connect to.',
    serverSettings: 'Server Settings',
    noServers: 'No saved remote servers.',
    syncHelperMissing: 'Signed helper not installed',
    checking: 'Checking…',
    syncing: 'Syncing…',
    syncNow: 'Sync now',
  },
  application: {
    usageDataDescription:
      'Shares only a random installation ID, the Quillfen version, operating system, processor architecture and the time of use or update with PostHog in the United States. Terminal, server, file and browser content is never collected. Changes take effect at once.',
    usageDataToggle: 'Share pseudonymous usage data',
    fileAccessDescription:
      'Add Quillfen Service to Full Disk Access so agents in Quillfen can explore and work with your project files. You can run the guided setup again at any time.',
    setUpAccess: 'Set Up Access…',
    fileCacheDescription:
      'Files opened in local apps are reused for 24 hours, then removed when the app next accesses the cache.',
    clearCache: 'Clear Cache',
    fileCacheCleared: 'Opened remote file cache cleared',
    updatesDescription: 'Check the signed release feed and choose whether to download an available update.',
    checking: 'Checking…',
    checkForUpdates: 'Check for Updates…',
    productGuideDescription: 'Walk through servers, workspaces, agents and panes again.',
    showGuide: 'Show Guide',
    browserGuideDescription: 'See what Quillfen Browser can do with your agents.',
    terminateDescription:
      'Permanently terminate every local terminal session, stop the background service and quit.',
    confirmTerminate:
      'Terminate all local terminal sessions, stop the Quillfen background service, and quit the app? Running processes will be permanently terminated.',
    terminating: 'Terminating…',
    terminateAndQuit: 'Terminate and Quit…',
  },
  server: {
    addTitle: 'Add SSH server',
    editTitle: 'Edit SSH server',
    discover: 'Discover on LAN',
    discovering: 'Discovering LAN…',
    name: 'Name',
    host: 'Host',
    port: 'Port',
    username: 'Username',
    identityHeading: '1. Server identity',
    identityDescription: 'Verify that this is the server you intended to reach.',
    verifiedHostKey: 'Verified host key',
    scanHostKeys: 'Scan host keys',
    scanning: 'Scanning…',
    scanAgain: 'Scan again',
    fingerprintHint:
      'Prefer ED25519 when available. Confirm the fingerprint on the server with <code>{{command}}</code> before saving.',
    loginHeading: '2. Login',
    loginDescription: 'Choose how the user above authenticates after the server is verified.',
    identityFile: 'Identity file (this Mac only)',
    proxyJump: 'ProxyJump (this Mac only)',
    credential: 'Credential',
    password: 'Password',
    keepSavedCredential: 'Leave blank to keep the saved credential',
    showPassword: 'Show password',
    hidePassword: 'Hide password',
    privateKey: 'Private key PEM',
    syncKeychain: 'Sync credential with iCloud Keychain',
    syncKeychainUnavailable: 'Sync credential with iCloud Keychain (signed helper unavailable)',
    noHostKeys: 'No supported host keys were returned.',
    rollbackFailed: '{{error}} Credential rollback also failed: {{cleanupError}}',
    credentialKinds: {
      systemAgent: 'System SSH agent / config',
      deviceKey: 'Identity file above',
      keychainPassword: 'Password in Keychain',
      keychainKey: 'Private key in Keychain',
    },
  },
  errors: {
    homepageInvalid: 'Browser homepage must be a valid web address.',
    homepageScheme: 'Browser homepage must use HTTP or HTTPS.',
    homepageTooLong: 'Browser homepage is too long.',
  },
} as const
