import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { BrowserSessionRecord } from '../../domain/browser/browser-session'
import { replaceFile } from '../state/replace-file'

const NO_REVIEW = '{}'

/**
 * The reviews of browser tabs, each in a file of its own that is written when it has changed. Their pictures can take
 * megabytes, and the list of tabs is written whenever somebody visits another page.
 */
export class ReviewFiles {
  /** What the files hold, by their paths. */
  private readonly written = new Map<string, string>()

  constructor(private readonly folder: string) {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
  }

  /** Completes a tab of the stored list. Former versions kept the reviews there. */
  withReview(session: BrowserSessionRecord): BrowserSessionRecord {
    if (session.reviewStateJson !== '') return session
    const path = this.pathOf(session)
    try {
      const reviewStateJson = readFileSync(path, 'utf8')
      this.written.set(path, reviewStateJson)
      return { ...session, reviewStateJson }
    } catch (error) {
      console.error(`Cannot read the review of ${session.url}:`, error)
      return { ...session, reviewStateJson: NO_REVIEW }
    }
  }

  /** Gives the list as it is to be stored, once the files have the rest. */
  async listText(sessions: readonly BrowserSessionRecord[]): Promise<string> {
    const reviews = new Map<string, string>()
    const list = sessions.map(session => {
      if (session.reviewStateJson === NO_REVIEW) return session
      reviews.set(this.pathOf(session), session.reviewStateJson)
      return { ...session, reviewStateJson: '' }
    })
    for (const [path, text] of reviews) {
      if (this.written.get(path) === text) continue
      await replaceFile(path, text)
      this.written.set(path, text)
    }
    for (const path of this.written.keys()) {
      if (reviews.has(path)) continue
      await rm(path, { force: true })
      this.written.delete(path)
    }
    return JSON.stringify(list)
  }

  /** Clients choose the ids. */
  private pathOf({ id }: BrowserSessionRecord): string {
    return join(this.folder, createHash('sha256').update(id).digest('hex'))
  }
}
