import { readFileSync } from 'node:fs'
import { delimiter } from 'node:path'

/** The environment in which the user has typed "npm start". The service, and so every terminal, inherits it. */
export function userEnvironment() {
  if (!process.env.npm_lifecycle_event) return { ...process.env }
  return environmentOfNpm() ?? withoutWhatNpmAdds(process.env)
}

/** Linux remembers what a process was started with. Between npm and this script there may be a shell. */
function environmentOfNpm() {
  try {
    const parent = environmentOf(process.ppid)
    if (!parent.npm_lifecycle_event) return parent
    const npm = environmentOf(/^PPid:\s*(\d+)/m.exec(readFileSync(`/proc/${process.ppid}/status`, 'utf8'))[1])
    return npm.npm_lifecycle_event ? undefined : npm
  } catch {
    // There is no /proc, or it keeps this to itself.
    return undefined
  }
}

function environmentOf(processId) {
  const entries = readFileSync(`/proc/${processId}/environ`, 'utf8').matchAll(/([^=\0]+)=([^\0]*)/g)
  return Object.fromEntries([...entries].map(([, name, value]) => [name, value]))
}

/** Cannot tell whether the user has set one of these, too. "vi" is the editor of those who have named none. */
function withoutWhatNpmAdds({ COLOR, INIT_CWD, NODE, EDITOR, PATH, ...others }) {
  const isNpms = folder => /\/(node_modules\/\.bin|node-gyp-bin)$/.test(folder)
  return {
    ...Object.fromEntries(Object.entries(others).filter(([name]) => !name.startsWith('npm_'))),
    ...(EDITOR !== 'vi' && { EDITOR }),
    PATH: PATH.split(delimiter)
      .filter(folder => !isNpms(folder))
      .join(delimiter),
  }
}
