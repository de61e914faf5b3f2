import type { BrowserPageObservation } from '../../domain/browser-automation/page-observation'
import type { BrowserPage } from '../../shell/browser-page'
import type { DownloadEvent } from './browser-downloads'
import type { BrowserUploadStaging, StagedFile, StagedUpload } from './browser-upload-staging'
import type { PageSights } from './page-sights'

export interface BrowserAutomationNavigation {
  /** Where what has been observed stands, even if the page has moved on since. Error pages do not know it. */
  addressOf(observation: BrowserPageObservation): string
  /** From now on its tab follows the page. */
  takeLead(): void
  /** Settles when the page shows it. Rejects with the reason when it cannot. */
  navigate(address: string): Promise<void>
}

/** What an agent has heard of last, in whichever of its pages. */
export interface HeardDocument {
  browserId?: string
  document?: string
  address?: string
  /** The user has had the page since, and given it back. */
  isReturned?: boolean
  /** Why nothing is done until the agent has looked. */
  refusal?: string
}

/** What one command of an agent works with. */
export interface DrivenPage {
  page: BrowserPage
  browserId: string
  heard: HeardDocument
  /** Whether the agent may still act. Every step of a command asks first. */
  active(): boolean
  navigation: BrowserAutomationNavigation
  sights: PageSights
  /** What the agent has not heard of yet. */
  downloads: DownloadEvent[]
  files: BrowserUploadStaging
  /** Keeps files for as long as the page may read them. */
  retain(upload: StagedUpload): void
  tellUploaded(files: readonly StagedFile[]): void
}

export function requireActive({ page, active }: DrivenPage, sentence: string): void {
  if (!active() || page.state.gone) throw new Error(sentence)
}
