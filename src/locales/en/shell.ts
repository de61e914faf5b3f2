/**
 * Holds the English text shown around the main workspace, from connection failures and terminal
 * panes to search, notifications and folder picking, as readonly literals grouped by area.
 * Connection problems pair a title with a detail, and {{machine}} is filled in wherever the text
 * names the host. Plural pairs need both the _one and _other key even where the wording matches,
 * as in minutes, where counts of 1 and 5 give "1m" and "5m"; dropping one leaves that count
 * without its own form. Some strings carry strong or code tags around a value or command, so the
 * tags must stay balanced when the text is edited.
 */
export const shell = {
  connection: {
    connecting: 'Connecting to {{machine}}…',
    reconnecting: 'Reconnecting to {{machine}}…',
    detachedSessions: 'Terminals and agents keep running on the machine and reattach after reconnecting.',
    retryingAutomatically: 'Retrying automatically in the background.',
    notConnected: {
      title: 'Not connected to {{machine}}',
      detail:
        'Connect again to continue. Terminals and agents keep running on the machine and reattach after reconnecting.',
    },
    lockedKey: {
      title: 'SSH key is locked',
      detail:
        'The SSH key is protected by a passphrase, and no SSH agent holds it. Unlock it with ssh-add in a terminal on this computer, then try again.',
    },
    authentication: {
      title: 'SSH authentication failed',
      detail:
        'The saved endpoint was reached, but its SSH credential was rejected. Choose or sync another credential.',
    },
    hostKey: {
      title: 'SSH host identity changed',
      detail:
        'Connection was blocked. Verify the old and new fingerprints through a trusted channel before updating this profile.',
    },
    otherService: {
      title: '{{machine}} answers with another service',
      detail:
        'The server has probably been set up anew, or another machine has its address now. If you expected that, forget the server and add it again.',
    },
    install: {
      title: 'Remote service install required',
      detail:
        'The signed service artifact is missing, incompatible, or could not be installed for this host.',
    },
    appUpdate: {
      title: 'Quillfen Terminal update required',
      detail:
        'This machine runs a newer service. Update the app, then connect again; the service is never downgraded.',
    },
    notInstalled: {
      title: '{{machine}} has no Quillfen service',
      detail: 'Your terminals and agents there run in this program. Connect again to install it.',
    },
    serviceUpdate: {
      title: 'Service update required',
      detail: 'The app and service versions do not match. Connect again to review the update.',
    },
    credential: {
      title: 'Credential unavailable',
      detail: 'The profile is available, but its Keychain credential has not arrived on this Mac yet.',
    },
    offline: {
      title: '{{machine}} is offline',
      detail:
        'The SSH or service bridge is unavailable. Terminals and agents keep running on the machine and reattach after reconnecting.',
    },
  },
  windowFailure: {
    title: '{{machine}} cannot be shown',
    detail:
      'The window ran into something that it cannot draw. Terminals and agents keep running on the machine. Try again, or choose another machine.',
  },
  terminal: {
    missingPath: 'No file at this path',
    openLinkFailed: 'Could not open link',
    awaitingFolder: "Waiting for this terminal's folder to respond…",
    fitFailed: 'Could not fit terminal',
    dragToMove: 'Drag to move {{name}}',
    maximize: 'Maximize terminal pane',
    maximizeWithShortcut: 'Maximize terminal pane ({{shortcut}})',
    closePane: 'Close terminal pane',
    inputLabel: 'Terminal input for {{name}}',
    scrollToLatest: 'Scroll to latest output',
    scrollToLatestLabel: 'Scroll to latest terminal output',
    untitledTab: 'Tab',
    dropUpload: {
      titleOne: 'Upload “{{name}}” to this server?',
      titleMany_one: 'Upload {{count}} file to this server?',
      titleMany_other: 'Upload {{count}} files to this server?',
      detail:
        'This terminal runs on the server and cannot open files on this computer. Quillfen uploads what you dropped first, then types the server paths.',
      temporary: 'Temporary folder',
      temporaryDetail: 'A private folder on the server. Its files are deleted after 24 hours.',
      pane: 'Pane folder',
      paneDetail:
        'The folder this pane opened in. A file with the same name is not replaced; the upload stops instead.',
      paneUnavailable: "This pane's folder is unknown.",
      uploadToPane: 'Upload to Pane Folder',
      uploadToTemporary: 'Upload to Temporary Folder',
      failed: 'Could not upload dropped files',
      foldersSkipped_one: '{{count}} folder was not uploaded',
      foldersSkipped_other: '{{count}} folders were not uploaded',
      foldersSkippedDetail: 'Only files can be uploaded. Drop the files inside the folder instead.',
    },
    search: {
      label: 'Search terminal output',
      placeholder: 'Find',
      previous: 'Previous match',
      next: 'Next match',
      close: 'Close search',
    },
    review: {
      show_one: 'Show {{count}} connected review surface',
      show_other: 'Show {{count}} connected review surfaces',
      underReview: 'Under review',
      open: '{{detail}} · Open',
      closed: '{{detail}} · Closed',
      disconnect: 'Disconnect review',
      disconnectNamed: 'Disconnect {{name}}',
      disconnected: 'This terminal is disconnected from its reviewing agent.',
    },
  },
  launch: {
    starting: 'Quillfen Terminal is starting',
    taglineFirst: 'Your work, agents, and terminals.',
    taglineSecond: 'All in one place.',
    preparing: 'Preparing your workspace',
  },
  transcription: {
    reminder: 'Recording is limited to 10 minutes.',
    endingSoon: 'Recording will end automatically in 1 minute.',
    limitReached: '10-minute limit reached. Transcribing the recording…',
    failed: 'Transcription failed.',
    unloaded: 'Transcription model was unloaded.',
    downloadFailed: 'Model download failed.',
    downloadFirst: 'Download Whisper Small in Settings › Transcribe first.',
    loadingModel: 'Loading speech model…',
    preparingMicrophone: 'Preparing microphone…',
    transcribing: 'Transcribing…',
    microphoneBlocked: 'Microphone access is blocked in macOS Privacy & Security settings.',
    noMicrophone: 'No microphone was found. Connect one or choose another input in Settings › Transcribe.',
    allowMicrophone:
      'Microphone access is blocked. Allow Quillfen Terminal in macOS Privacy & Security settings.',
    microphoneFailed: 'Could not access the microphone.',
    tooShort: 'Recording is too short.',
    noSpeech: 'No speech was detected.',
    inputLevel: 'Microphone input level',
    insert: 'Insert',
    transcribeAndInsert: 'Transcribe and insert',
    cancel: 'Cancel transcription',
  },
  search: {
    placeholder: 'Search sessions, history, files and settings',
    searchingFiles: 'Searching files…',
    topHit: 'Top hit',
    noMatches: 'No matches',
    nothingOpen: 'No open sessions or recent conversations',
    notConnected: 'Connect a Machine to search sessions and files',
    untitledConversation: 'Untitled conversation',
    terminalSubtitle: 'Terminal · {{workspace}}',
    agentTab: 'Agents › {{tab}}',
    serverConnected: 'Connected · {{detail}}',
    ask: {
      subtitle: 'Ask {{agent}} · new session in {{workspace}}',
      notInstalled:
        'No coding agent is installed on this machine · Set one up in Agent management › Agents & Resume',
      notEnabled: 'No agent is turned on for Quick Ask · Turn one on in Agent management › Agents & Resume',
      checking: 'Checking installed agents…',
      agent: 'Agent',
    },
    groups: {
      session: 'Sessions',
      server: 'Servers',
      history: 'Agent history',
      file: 'Files',
      command: 'Commands & settings',
      web: 'Web & Ask',
    },
    hints: {
      resume: 'Resume',
      run: 'Run',
      goTo: 'Go to',
      search: 'Search',
      ask: 'Ask',
      connect: 'Connect',
    },
    footer: {
      open: '↵ Open',
      nextGroup: '⇥ Next group',
      prefixes: {
        command: 'commands',
        session: 'sessions',
        history: 'history',
        file: 'files',
      },
    },
  },
  toast: {
    stack: 'System messages',
    showItems_one: 'Show {{count}} item',
    showItems_other: 'Show {{count}} items',
    dismiss: 'Dismiss message',
  },
  serviceUpdate: {
    install: {
      eyebrow: 'Quillfen service',
      title: 'Install Quillfen service',
      introduction:
        '{{machine}} does not have the Quillfen service yet. Your terminals and agents there run in this program.',
      consequence: 'It is installed into your home folder, for your account alone.',
      confirm: 'Install service',
      progressTitle: 'Installing Quillfen service',
      progressDetail:
        'Installing the service on {{machine}} and connecting. Over a slow line this takes a few minutes.',
    },
    migration: {
      title: 'Terminal session storage needs to change',
      introduction:
        'We’re sorry. Earlier Quillfen versions stored terminal connection files in macOS temporary storage, where the system can remove them while a session is still running.',
      consequence:
        'Updating {{machine}} moves every surviving session connection into Quillfen’s protected application storage before reconnecting. Existing terminals and agents remain active. Sessions whose temporary files were already removed cannot be recovered.',
      confirm: 'Update and move sessions',
    },
    normal: {
      title: 'Update Quillfen service',
      introduction: '{{machine}} requires a Quillfen service update before this app can connect.',
      consequence: 'Running terminals and agents will remain active while the service reconnects.',
      confirm: 'Update service',
    },
  },
  notifications: {
    update: {
      title: 'A new version is available',
      body: 'Quillfen {{version}} is ready to install.',
      source: 'Quillfen update',
      install: 'Update',
      skip: 'Skip This Version',
    },
    loadFailed: 'Could not load notifications. Please try again.',
    markFailed: 'Could not load or mark notifications as read. Please try again.',
    view: 'View notifications',
    dismiss: 'Dismiss notification',
    paneClosed: 'Pane closed',
    merged_one: '{{label}} · +{{count}} more',
    merged_other: '{{label}} · +{{count}} more',
    today: 'Today',
    yesterday: 'Yesterday',
    closedPane: {
      title: 'This pane is no longer open',
      detail: 'The pane this notification links to was closed.',
    },
    source: {
      workflow: 'Workflow · {{name}}',
      agent: 'Agent',
    },
    actions: {
      openPane: 'Open pane',
      openRun: 'Open run',
      openSettings: 'Open settings',
      addNoDaemon: 'Add --no-daemon',
    },
    missed: {
      title_one: '{{count}} Quillfen notification',
      title_other: '{{count}} Quillfen notifications',
      subtitle: 'Unread notifications',
      body: 'You have missed notifications. Open notifications to review them.',
    },
    time: {
      justNow: 'now',
      minutes_one: '{{count}}m',
      minutes_other: '{{count}}m',
      hours_one: '{{count}}h',
      hours_other: '{{count}}h',
    },
    history: {
      title: 'Notifications',
      subtitle: '{{machine}} · last 14 days',
      close: 'Close notifications',
      empty: 'No notifications',
      emptyDetail:
        'Workflows, agents and <code>quilfen notify</code> messages from the last 14 days appear here.',
    },
  },
  workspaceFolder: {
    chooseOn: 'Choose workspace on {{machine}}',
    changeOn: 'Change workspace folder on {{machine}}',
    changeFor: 'Change folder for {{name}}',
    newWorkspace: 'New workspace',
    nameFirst: 'Name the workspace before choosing its main directory.',
    browsingOn: 'Browsing directories on <strong>{{machine}}</strong>',
    close: 'Close directory picker',
    nameLabel: 'Workspace name',
    namePlaceholder: 'e.g. API redesign',
    chooseDirectory: 'Choose main directory',
    mainDirectory: 'Main directory',
    noDirectory: 'Choose a directory',
    creating: 'Creating…',
    useFolder: 'Use this folder',
    create: 'Create workspace',
    recovery: {
      title: 'Workspace folder not found',
      detail:
        'The folder for <strong>{{name}}</strong> is no longer available. Choose a new folder to continue, or remove this workspace.',
      delete: 'Delete workspace',
      choose: 'Choose new folder',
    },
  },
  permissionGuide: {
    windowTitle: 'Quillfen Permissions',
    title: 'Add Quillfen Service',
    permission: 'Full Disk Access',
    dragInstruction: 'Drag the card below onto the app list in Settings on the right.',
    dragHint: 'Drag and drop',
    dropHere: 'Here',
    toggleInstruction: 'Once it is in the list, turn on its switch.',
    reopenSettings: 'Reopen Settings',
    done: 'Done Setting Up',
  },
} as const
