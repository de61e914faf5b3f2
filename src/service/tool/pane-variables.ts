import { ask, readVariables } from '../keeper/programs/foreground-process'

type Variables = Record<string, string | undefined>

/**
 * The variables of the terminal that shows a program with these ones; none when it is out of sight. What runs in tmux has
 * inherited those of the terminal that started the server, whichever has shown it since.
 */
export async function shownVariables(own: Variables, generations = 3): Promise<Variables> {
  const [socket, , session] = own.TMUX?.split(',') ?? []
  // What runs in a popup has no pane.
  const place = own.TMUX_PANE || (session && `$${session}`)
  if (!place) return own
  if (generations === 0) return {}
  const server = socket ? ['-S', socket] : []
  const clients = await ask('tmux', ...server, 'list-clients', '-t', place, '-F', '#{client_pid}')
  const ids = (clients.match(/\d+/g) ?? []).map(Number)
  // A client may run in tmux itself.
  const all = await Promise.all(ids.map(async id => shownVariables(await readVariables(id), generations - 1)))
  const ours = all.filter(({ QUILFEN_PANE_ID }) => QUILFEN_PANE_ID)
  return ours.find(({ QUILFEN_PANE_ID }) => QUILFEN_PANE_ID === own.QUILFEN_PANE_ID) ?? ours[0] ?? {}
}
