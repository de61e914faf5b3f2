import { homedir } from 'node:os'
import { formatBrowserFileSize } from '../../domain/browser-automation/browser-diagnostics'
import { quoted } from '../../domain/prompts/quoted'
import type { BrowserPage } from '../../shell/browser-page'
import { downloads } from '../../shell/partitions'

export interface DownloadEvent {
  line: string
  /** The download has ended with it. */
  done: boolean
}

const MAX_EVENTS = 100

/**
 * Keeps what a page gives the user to save, in words for its agent. An event stays until the agent hears of it, since
 * a download can end between two commands.
 */
export function bindBrowserDownloads(page: BrowserPage): { untold: DownloadEvent[]; release(): void } {
  const untold: DownloadEvent[] = []
  const add = (line: string, done: boolean) => {
    untold.push({ line, done })
    if (untold.length > MAX_EVENTS) untold.shift()
  }
  const started = new Set<string>()
  const release = downloads(download => {
    if (download.page !== page || download.state === 'started') return
    const { id, name, size, path } = download
    // The size is not known earlier.
    if (!started.has(id)) {
      started.add(id)
      add(`↓ download started ${quoted(name)} (${formatBrowserFileSize(size)})`, false)
    }
    if (download.state === 'running') return
    started.delete(id)
    const hasFinished = download.state === 'completed'
    const line = hasFinished
      ? `↓ download finished ${quoted(name)}${path ? ` → ${quoted(fromHome(path))}` : ''}`
      : `↓ download failed ${quoted(name)} (${download.state})`
    add(line, true)
  })
  return { untold, release }
}

function fromHome(path: string): string {
  const home = homedir()
  return path.startsWith(`${home}/`) ? `~${path.slice(home.length)}` : path
}
