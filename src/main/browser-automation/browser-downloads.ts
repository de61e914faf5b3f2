import { homedir } from 'node:os'
import { formatBrowserFileSize } from '../../domain/browser-automation/browser-diagnostics'
import { quoted } from '../../domain/prompts/quoted'
import type { BrowserPage } from '../../shell/browser-page'
import { downloads } from '../../shell/partitions'
import { EventLog, type EventLogLease } from './event-log'

interface DownloadEvent {
  line: string
  /** The download has ended with it. */
  done: boolean
}

export type BrowserDownloadLog = EventLog<DownloadEvent>

/** Keeps what a page gives the user to save, in words for its agent. */
export function bindBrowserDownloads(page: BrowserPage): EventLogLease<DownloadEvent> {
  const state: BrowserDownloadLog = new EventLog()
  const started = new Set<string>()
  const release = downloads(download => {
    if (download.page !== page || download.state === 'started') return
    const { id, name, size, path } = download
    // The size is not known earlier.
    if (!started.has(id)) {
      started.add(id)
      state.add({ line: `↓ download started ${quoted(name)} (${formatBrowserFileSize(size)})`, done: false })
    }
    if (download.state === 'running') return
    started.delete(id)
    const hasFinished = download.state === 'completed'
    const line = hasFinished
      ? `↓ download finished ${quoted(name)}${path ? ` → ${quoted(fromHome(path))}` : ''}`
      : `↓ download failed ${quoted(name)} (${download.state})`
    state.add({ line, done: true })
  })
  return { state, release }
}

function fromHome(path: string): string {
  const home = homedir()
  return path.startsWith(`${home}/`) ? `~${path.slice(home.length)}` : path
}
