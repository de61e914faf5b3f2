/**
 * Supplies the English texts for the application menu, native-style dialogs, the quit prompt,
 * update checks, service status, alarms and file transfers. The strings carry no logic: the caller
 * picks a key and passes the values for its double-brace slots, so a slot name here must match the
 * name the caller uses. With name Quillfen and version 2.1.0, updates.available reads "Quillfen
 * 2.1.0 is available." The fullest case is agentService.updateRequired, which needs service, mcp
 * and installed together. The as const keeps each text as a read-only literal type, so the slots
 * stay visible to the type system and assignments to these keys fail to compile.
 */
export const main = {
  menu: {
    about: 'About {{name}}',
    checkForUpdates: 'Check for Updates…',
    hide: 'Hide {{name}}',
    hideOthers: 'Hide Others',
    showAll: 'Show All',
    quit: 'Quit {{name}}',
    file: 'File',
    openAsWorkspace: 'Open File or Folder as Workspace…',
    closeView: 'Close View',
    edit: 'Edit',
    undo: 'Undo',
    redo: 'Redo',
    cut: 'Cut',
    copy: 'Copy',
    paste: 'Paste',
    pasteAndMatchStyle: 'Paste and Match Style',
    delete: 'Delete',
    selectAll: 'Select All',
    view: 'View',
    zoomIn: 'Zoom In',
    zoomOut: 'Zoom Out',
    actualSize: 'Actual Size',
    toggleFullScreen: 'Toggle Full Screen',
    window: 'Window',
    minimize: 'Minimize',
    zoom: 'Zoom',
    bringAllToFront: 'Bring All to Front',
  },
  dialogs: {
    openWorkspaceFailed: {
      title: 'Could not open workspace',
      detail: 'The selected file or folder could not be read.',
    },
    choosePath: {
      replaceQuestion: 'This file already exists. Do you want to replace it?',
    },
    downloadToLocal: {
      title: 'Download to Local',
    },
    uploadToRemote: {
      title: 'Upload to Remote',
      button: 'Upload',
    },
    agentLink: {
      title: 'Open agent link',
      message: 'Where would you like to open this link?',
      quillfenBrowser: 'Quillfen browser',
      defaultBrowser: 'Default browser',
    },
    fileNotFound: {
      title: 'File Not Found',
      message: 'The file could not be found.',
    },
  },
  openElsewhere: '{{name}} is open on another display. Quit it there to open it here.',
  quit: {
    message: 'Quit {{name}}?',
    detail:
      'Terminal sessions keep running in the background service. If macOS is restarting, shutting down or installing an update, every terminal session on this Mac will be closed.',
    transfers: 'File transfers that are under way will be canceled.',
    confirm: 'Quit',
  },
  updates: {
    unsupported: 'Updates are available in packaged macOS builds.',
    notHere: '{{name}} cannot update itself here. Update it the way you installed it.',
    upToDate: '{{name}} is up to date.',
    available: '{{name}} {{version}} is available.',
    availableDetail:
      'The download runs in the background. Your persistent terminal sessions will remain available during restart.',
    download: 'Download Update',
    checkFailed: 'Unable to check for updates.',
    unknownError: 'Unknown update error',
  },
  agentService: {
    connected: 'The connected Quillfen service provides MCP {{mcp}}.',
    notInstalled: 'Install the local Quillfen service before adding agent integrations.',
    clientUpdateRequired:
      'Service {{service}} is newer than Quillfen Terminal {{client}}; update the client first.',
    updateRequired: 'Service {{service}} must be updated for MCP {{mcp}} (installed {{installed}}).',
    legacy: 'legacy',
    readyWithMcp: 'Service {{service}} with MCP {{mcp}} is ready.',
    unverified: 'The installed service version could not be verified.',
    ready: 'Service {{service}} is ready.',
  },
  alarms: {
    suppressed: 'The app is focused, so this alarm was suppressed by the delivery setting.',
    unsupported: 'Native notifications are not supported in this environment.',
    unconfirmed:
      'macOS did not confirm notification delivery. Check notification permission and that the app is code-signed.',
  },
  machines: {
    left: 'The window shows another machine now, so this was not done.',
  },
  transfers: {
    uploadCanceled: 'Upload canceled. The incomplete remote file was removed.',
    destinationExists: 'A file already exists at "{{path}}".',
  },
} as const
