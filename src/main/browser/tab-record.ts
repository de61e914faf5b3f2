import { type BrowserSessionRecord, readBrowserSessions } from '../../domain/browser/browser-session'
import { browserTabTitle } from '../../domain/browser/browser-tab'
import { parseWebAddress } from '../../domain/web-address'
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { previewedPath } from '../previews/html-preview-server'

/** A site can make new ones of two million letters all the time, and each goes to all clients, also over slow lines. */
const LONGEST_ADDRESS = 100_000

/**
 * Keeps a page in step with the record of its tab, which the machine's service shares with all clients. Where the page
 * has gone here is saved before anybody leads it elsewhere.
 */
export class TabRecord {
  /** As the service has told it last. */
  #known: BrowserSessionRecord | undefined
  #url: string
  #isSaved = true
  #isSaving = false

  constructor(
    private readonly id: string,
    url: string,
    private client: ServiceClient | undefined,
    private readonly lead: (url: string) => void,
  ) {
    this.#url = url
  }

  /** Where the tab has led the page, or the page has taken the tab. */
  get url(): string {
    return this.#url
  }

  receive({ browserSessionsJson }: ServiceSnapshot, client: ServiceClient): void {
    this.client = client
    const text = browserSessionsJson.find(other => other.includes(this.id))
    const [record] = text === undefined ? [] : readBrowserSessions([text])
    if (record?.id === this.id && record.revision > (this.#known?.revision ?? 0)) this.#known = record
    // Records also have addresses as they were typed.
    const url = this.#known && (parseWebAddress(this.#known.url)?.href ?? this.#known.url)
    if (!this.#isSaved) void this.#save()
    else if (url !== undefined && url !== this.#url && mayBeTabs(url)) {
      this.#url = url
      this.lead(url)
    }
  }

  /** The page has gone there by itself. */
  save(url: string): void {
    if (!mayBeTabs(url) || url.length > LONGEST_ADDRESS) return
    this.#url = url
    this.#isSaved = false
    void this.#save()
  }

  async #save(): Promise<void> {
    if (this.#isSaving || !this.client) return
    this.#isSaving = true
    try {
      if (!this.#known) await this.client.getSnapshot()
      // A tab that has only just been opened gets its record a moment later.
      while (!this.#isSaved && this.#known && !this.#known.closed) await this.#saveOver(this.#known)
    } catch {
      // The machine is away. Its next snapshot has this go on.
    } finally {
      this.#isSaving = false
    }
  }

  async #saveOver(known: BrowserSessionRecord): Promise<void> {
    const [url, client] = [this.#url, this.client!]
    if (known.url !== url) {
      const title = browserTabTitle(url)
      const record = { ...known, url, title, reviewStateJson: '', previewedPath: previewedPath(url) }
      try {
        await client.saveBrowserSession(record, known.revision)
      } catch (error) {
        await client.getSnapshot()
        // Unless somebody else was faster, it would fail again.
        if (this.#known === known) throw error
        return
      }
    }
    this.#isSaved = url === this.#url
  }
}

/** A site may try any address, and a machine as well: "javascript:" would run in the site that the page shows. */
function mayBeTabs(url: string): boolean {
  return /^(https?:|about:blank$)/i.test(url)
}
