import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const KEEPERS_GROUP = /:(\/.*\/quilfen-session-keeper\.service)/

/**
 * Whether programs have outlived their terminals, such as tmux or what nohup has started, and would end with this
 * process: systemd ends all that a unit has started together with its main process.
 */
export function hasOutlivingPrograms(root = '/'): boolean {
  const groupsOf = (processId: string) => {
    try {
      return readFileSync(join(root, 'proc', processId, 'cgroup'), 'utf8')
    } catch {
      // It has ended, or the system has no groups.
      return ''
    }
  }
  const [, group] = KEEPERS_GROUP.exec(groupsOf('self')) ?? []
  if (group === undefined) return false
  const others = readdirSync(join(root, 'proc')).filter(
    name => /^\d+$/.test(name) && name !== `${process.pid}`,
  )
  return others.some(processId => groupsOf(processId).includes(`:${group}`))
}
