import { execFile } from 'node:child_process'

const FRONT = '$.NSWorkspace.sharedWorkspace.frontmostApplication'
const OTHERS =
  '$.NSWorkspace.sharedWorkspace.runningApplications.js.filter(other => other.activationPolicy == 0 && !other.active)'

const SCRIPTS = {
  hide: `${FRONT}.hide`,
  hideOthers: `${OTHERS}.forEach(other => other.hide)`,
  showAll: `${OTHERS}.forEach(other => other.unhide)`,
}

/** On macOS only. The application in front is ours, since its menu has just been used. */
export function hideApplications(action: keyof typeof SCRIPTS): void {
  const script = `ObjC.import('AppKit'); ${SCRIPTS[action]}`
  execFile(
    '/usr/bin/osascript',
    ['-l', 'JavaScript', '-e', script],
    error => error && console.error(error.message),
  )
}
