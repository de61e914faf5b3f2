/*
 * Keeps the browser profiles as one document with a revision, and replaces it as a whole when the
 * caller names the revision it has seen. What a client sends is checked by `readProfileDocument`
 * first, since `save` looks at nothing but the revision.
 */
import {
  type BrowserProfiles,
  MAX_BROWSER_PROFILE_NAME,
  MAX_BROWSER_PROFILES,
  readBrowserProfiles,
} from '../../domain/browser/browser-profiles'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { invalidArgument, staleRevision } from '../requests/failure'
import { StateFile } from '../state/state-file'

/** The browser profiles of this machine, which all clients show and change as one document. */
export class BrowserProfileList {
  private readonly file: StateFile<BrowserProfiles>

  constructor(path: string) {
    // The reader takes JSON text, so a stored value is turned back into text to pass the same
    // checks as any other.
    this.file = new StateFile(path, readBrowserProfiles(undefined), stored =>
      readBrowserProfiles(JSON.stringify(stored)),
    )
  }

  get value(): BrowserProfiles {
    return this.file.value
  }

  text(): string {
    return JSON.stringify(this.file.value)
  }

  save({ profiles, defaultPolicy }: BrowserProfiles, expectedRevision: string): void {
    const { revision } = this.file.value
    // No await stands between this check and the change. Of two clients that both expect '3', the
    // first makes it 4 and the second is refused.
    if (expectedRevision !== String(revision)) throw staleRevision()
    this.file.set({ revision: revision + 1, profiles, defaultPolicy })
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

/** What a client wants to save. */
export function readProfileDocument(recordJson: string): BrowserProfiles {
  const record = parseJson(recordJson)
  // Whatever is no record, or does not read as profiles, ends in the same refusal.
  const document = isPlainRecord(record) && readValid(record)
  if (!document) throw invalidArgument('The browser profiles are not valid.')
  const { profiles } = document
  if (profiles.length > MAX_BROWSER_PROFILES) {
    throw invalidArgument(`A machine has at most ${MAX_BROWSER_PROFILES} browser profiles.`)
  }
  // Spreading counts code points, so an emoji like 😀 is one character, where `length` would say
  // two. A name of spaces counts as empty.
  if (profiles.some(({ name }) => name.trim() === '' || [...name].length > MAX_BROWSER_PROFILE_NAME)) {
    throw invalidArgument(`A browser profile's name has 1 to ${MAX_BROWSER_PROFILE_NAME} characters.`)
  }
  // Ids that differ in case alone are the same: 'AB' and 'ab' leave one entry for two profiles.
  if (new Set(profiles.map(({ id }) => id.toLowerCase())).size < profiles.length) {
    throw invalidArgument('Two browser profiles have the same id.')
  }
  return document
}

function readValid(record: object): BrowserProfiles | undefined {
  try {
    // The revision is this service's own.
    return readBrowserProfiles(JSON.stringify({ ...record, revision: 0 }))
  } catch {
    return undefined
  }
}
