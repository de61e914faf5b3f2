import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../domain/as-one'
import { t } from '../../../locales/i18n'
import { showErrorToast } from '../toasts/show-toast'

const TYPING_PAUSE_MS = 400
/** Some type on for minutes without any rest. */
const LONGEST_UNWRITTEN_MS = 3000
const RETRY_AFTER_MS = 5000

interface Journal<Copy> {
  /** All that has to outlast the page now, by a key that stays the same. */
  unsaved: () => ReadonlyMap<string, Copy>
  keep: (key: string, copy: Copy) => Promise<void>
  forget: (key: string) => Promise<void>
}

/** Keeps a journal of the core in step with what is neither saved nor sent in this page. */
export class JournalWriter<Copy extends object> {
  /** What the journal has of this page. Another window's entries are not its business. Undefined after a failure. */
  readonly #kept = new Map<string, Copy | undefined>()
  #latest: ReadonlyMap<string, Copy> = new Map()
  #pause: ReturnType<typeof setTimeout> | undefined
  /** Since when there is something to write. */
  #unwrittenSince: number | undefined
  #retry: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly journal: Journal<Copy>) {}

  /** Writes shortly after the typing rests, or while it goes on for long, but at once what has been saved, sent or discarded. */
  follow(store: { subscribe: (listener: () => void) => () => void }): () => void {
    addEventListener('beforeunload', this.write)
    return asOne(
      store.subscribe(() => this.#writeSoon()),
      () => removeEventListener('beforeunload', this.write),
      () => clearTimeout(this.#pause),
      () => clearTimeout(this.#retry),
      () => this.#kept.clear(),
    )
  }

  readonly write = (): void => {
    clearTimeout(this.#pause)
    this.#unwrittenSince = undefined
    const unsaved = this.journal.unsaved()
    for (const [key, copy] of unsaved) {
      if (!shallow(this.#kept.get(key), copy)) void this.#put(key, copy)
    }
    // Last, since what has moved must not be missing meanwhile.
    for (const key of this.keys()) {
      if (!unsaved.has(key)) void this.#put(key, undefined)
    }
  }

  /** Those of the entries that this page has written or restored. */
  keys(): string[] {
    return [...this.#kept.keys()]
  }

  /** An entry that the page restores is its own from now on. */
  adopt(key: string, copy: Copy): void {
    this.#kept.set(key, copy)
  }

  #writeSoon(): void {
    const unsaved = this.journal.unsaved()
    // No crash may bring it back.
    if ([...this.#kept].some(([key, copy]) => copy && !unsaved.has(key))) this.write()
    // Other changes must not put the writing off: a program may write an open file many times a second.
    if (isSame(unsaved, this.#latest)) return
    this.#latest = unsaved
    clearTimeout(this.#pause)
    const now = performance.now()
    this.#unwrittenSince ??= now
    const leftMs = this.#unwrittenSince + LONGEST_UNWRITTEN_MS - now
    this.#pause = setTimeout(this.write, Math.min(TYPING_PAUSE_MS, leftMs))
  }

  /** A full disk may have room again. It is told of once for each text. */
  async #put(key: string, copy: Copy | undefined): Promise<void> {
    const hasFailed = this.#kept.has(key) && this.#kept.get(key) === undefined
    if (copy) this.#kept.set(key, copy)
    else this.#kept.delete(key)
    try {
      await (copy ? this.journal.keep(key, copy) : this.journal.forget(key))
    } catch (failure) {
      if (this.#kept.get(key) === copy) this.#kept.set(key, undefined)
      const title = copy ? t('app.errors.saveRecovery') : t('app.errors.discardRecovery')
      if (!hasFailed) showErrorToast(title, failure)
      clearTimeout(this.#retry)
      this.#retry = setTimeout(this.write, RETRY_AFTER_MS)
    }
  }
}

function isSame<Copy>(one: ReadonlyMap<string, Copy>, other: ReadonlyMap<string, Copy>): boolean {
  return one.size === other.size && [...one].every(([key, copy]) => shallow(copy, other.get(key)))
}
