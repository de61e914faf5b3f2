import { mkdirSync, readdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Where the system's manager has left the keeper to divide its group by itself. */
const DELEGATED_GROUP = /^0::(\/.*\/quilfen-session-keeper\.service)/m

/**
 * Many Linux systems end a whole control group when memory runs out (systemd-oomd). In the keeper's own that would be
 * every terminal, so each one has a group within it. Elsewhere this does nothing.
 */
export function giveOwnMemoryGroup(processId: number, name: string, root = '/'): void {
  try {
    const [, path] = DELEGATED_GROUP.exec(readFileSync(join(root, 'proc/self/cgroup'), 'utf8')) ?? []
    if (path === undefined) return
    const folder = join(root, 'sys/fs/cgroup', path)
    removeEmptyGroups(folder)
    mkdirSync(join(folder, name), { recursive: true })
    writeFileSync(join(folder, name, 'cgroup.procs'), String(processId))
    writeFileSync(join(folder, 'cgroup.subtree_control'), '+memory')
  } catch {
    // The system has no such groups, or lets nobody divide them. The terminal is there all the same.
  }
}

/** Programs may run on when their terminal has closed. */
function removeEmptyGroups(folder: string): void {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (!entry.isDirectory()) continue
    try {
      rmdirSync(join(folder, entry.name))
    } catch {
      // Something runs in it.
    }
  }
}
