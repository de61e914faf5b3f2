/*
 * Leads an update from the search to the restart, and keeps all windows told of how far it is. A
 * user's check and the installation from a notice share one operation slot, while the daily check
 * runs outside it and only writes to the stored record. There are two things that windows hear of:
 * the state of a running update, which is held in memory, and the notice of an available version,
 * which is read from the record. Each search first waits for the cleaning that the constructor
 * starts, since that removes the folder into which a release is downloaded.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import { type updateChannels, updatePushes } from '../../domain/channels/update-channels'
import { errorMessage } from '../../domain/error-message'
import {
  type ApplicationUpdateState,
  clearInstalledNotice,
  dropNotice,
  isFirstLaunchOfDay,
  markNoticeSeen,
  recordAvailableVersion,
  skipNoticedVersion,
  type UpdateRecord,
} from '../../domain/updates/application-update'
import { localDayKey } from '../../domain/usage/local-days'
import { versions } from '../../generated/versions'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { quit } from '../../shell/application'
import { push } from '../../shell/channel'
import { question } from '../../shell/front'
import type { RequestHandlers } from '../hub/answer-requests'
import { PRODUCT_NAME } from '../product'
import { allowQuit } from '../quit/quit-confirmation'
import {
  installRelease,
  pruneUpdaterCache,
  releaseArchive,
  releaseFeed,
  startAgainAfterQuit,
} from './installed-package'
import { downloadRelease, findNewerRelease, type Release, type ReleaseFeed } from './release-feed'
import type { UpdateRecordStore } from './update-state'

const AUTOMATIC_CHECK_DELAY_MS = 10_000
/** Leaves the user time to read why the windows are about to close. */
const INSTALL_RESTART_DELAY_MS = 1200

const runningVersion = versions.products.desktop

/** Looks for newer versions of the application, and installs them when the user says so. */
export class UpdateManager {
  readonly #mainWindows: () => AppWindow[]
  readonly #record: UpdateRecordStore
  /** Undefined where the application cannot update itself. */
  readonly #feed = releaseFeed()
  /** Whether the user is offered a look for newer versions. A Mac says where there are some. */
  readonly isOffered = this.#feed !== undefined || process.platform === 'darwin'
  /**
   * Never rejects, as `prune` catches its own failures, so waiting for it cannot spoil a search.
   */
  readonly #pruned: Promise<void>
  /** A check or an installation that the user has asked for. There is one at a time. */
  #operation: Promise<void> | undefined
  #state: ApplicationUpdateState | null = null

  /** `mainWindows` gives the open ones, oldest first. */
  constructor(mainWindows: () => AppWindow[], record: UpdateRecordStore) {
    this.#mainWindows = mainWindows
    this.#record = record
    this.#pruned = this.#feed ? prune() : Promise.resolve()
  }

  readonly handlers: RequestHandlers<typeof updateChannels> = {
    getApplicationUpdateState: () => this.#state,
    checkForApplicationUpdates: () => this.check(),
    dismissApplicationUpdate: () => {
      // Progress cannot be dismissed, only a failure.
      if (this.#state?.phase === 'failed') this.#publishState(null)
    },
    getApplicationUpdateNotice: () => this.#record.read().notice,
    installNoticedApplicationUpdate: async () => {
      // Does nothing while an operation runs, unlike `check`, which joins it.
      if (this.#feed && !this.#operation) await this.#operate(this.#installNoticed(this.#feed))
    },
    skipNoticedApplicationUpdate: () => this.#changeRecord(skipNoticedVersion),
    markApplicationUpdateNoticeSeen: () => this.#changeRecord(markNoticeSeen),
  }

  /** Tells the user what it finds. While another operation runs, it joins that. */
  check(): Promise<void> {
    return this.#operation ?? this.#operate(this.#checkForUser())
  }

  /** Looks once a day for a newer version, of which the windows then tell. To be called when one is open. */
  scheduleAutomaticCheck(): void {
    try {
      this.#changeRecord(record => clearInstalledNotice(record, runningVersion))
    } catch (error) {
      // A record that cannot be changed must not keep the daily check from being scheduled.
      console.error('The notice of an installed update could not be removed', error)
    }
    const today = localDayKey(new Date())
    if (!this.#feed || !isFirstLaunchOfDay(this.#record.read(), today)) return
    // The day is fixed before the delay, so a check that starts just after midnight still counts
    // for the day before. The timer does not keep the process alive.
    setTimeout(() => this.#checkDaily(today), AUTOMATIC_CHECK_DELAY_MS).unref()
  }

  /** May run beside a check of the user's. */
  async #checkDaily(day: string): Promise<void> {
    // The day is not recorded here, nor when the search fails.
    if (this.#operation || !this.#feed) return
    try {
      const release = await this.#findRelease(this.#feed)
      // Read only after the search, so that what the user has changed meanwhile, such as skipping
      // a version, is not overwritten.
      const checked = { ...this.#record.read(), lastAutomaticCheckDay: day }
      const { record, announce } = release
        ? recordAvailableVersion(checked, release.version, new Date())
        : { record: checked, announce: false }
      // Has to come before the notice is published, which reads it from the record again.
      this.#record.write(record)
      if (announce) this.#publishNotice(announce)
    } catch (error) {
      console.warn('Daily update check failed', error)
    }
  }

  async #checkForUser(): Promise<void> {
    if (!this.isOffered) return tell('info', t('main.updates.notHere', { name: PRODUCT_NAME }))
    // Reached only on a Mac without a feed, since `isOffered` is true there all the same.
    if (!this.#feed) return tell('info', t('main.updates.unsupported'))
    try {
      const release = await this.#findRelease(this.#feed)
      if (!release) return await tell('info', t('main.updates.upToDate', { name: PRODUCT_NAME }))
      // `#install` reports its own failures to the windows, so the catch below is left with those
      // of the search and of the questions.
      if (await offer(release)) await this.#install(this.#feed, release)
    } catch (error) {
      console.error('Application update failed', error)
      await tell('error', t('main.updates.checkFailed'), failureText(error))
    }
  }

  /** Installs what the feed offers by now, which may be newer than what the notice names. */
  async #installNoticed(feed: ReleaseFeed): Promise<void> {
    try {
      const release = await this.#findRelease(feed)
      // When nothing newer is offered any more, the notice has lost its object and goes.
      if (release) await this.#install(feed, release)
      else this.#changeRecord(dropNotice)
    } catch (error) {
      this.#fail(this.#record.read().notice?.version ?? null, error)
    }
  }

  /** Ends with the application, or tells every window why not. */
  async #install(feed: ReleaseFeed, release: Release): Promise<void> {
    const { version, size } = release
    try {
      const nothing = { transferred: 0, total: 0, bytesPerSecond: 0 }
      this.#publishState({ phase: 'downloading', version, percent: 0, ...nothing })
      const archive = releaseArchive()
      await downloadRelease(feed, release, archive, progress => {
        // With a size of 300,000 and 150,000 bytes transferred this gives 50. Progress is not
        // reported beyond the size, so it stays within 100.
        const percent = (100 * progress.transferred) / size
        this.#publishState({ phase: 'downloading', version, percent, ...progress })
      })
      this.#publishState({ phase: 'installing', version })
      // The message stays for at least 1.2 seconds, however fast the installation is. A failed
      // installation rejects at once, without waiting for the rest of the delay.
      await Promise.all([installRelease(archive), sleep(INSTALL_RESTART_DELAY_MS)])
      await restart()
    } catch (error) {
      // Takes away the unpacked folder too, which `installRelease` creates anew and which would
      // make a second attempt fail if it were still there.
      await prune()
      this.#fail(version, error)
    }
  }

  async #findRelease(feed: ReleaseFeed): Promise<Release | undefined> {
    await this.#pruned
    return findNewerRelease(feed, runningVersion)
  }

  #operate(operation: Promise<void>): Promise<void> {
    // The slot is freed on success and on failure alike. What is kept is the promise that includes
    // this step, so whoever joins waits until the slot is free.
    this.#operation = operation.finally(() => {
      this.#operation = undefined
    })
    return this.#operation
  }

  #changeRecord(rule: (record: UpdateRecord) => UpdateRecord): void {
    const before = this.#record.read()
    const after = rule(before)
    // A rule says that nothing has changed by returning the very record it was given; an equal
    // copy would be written.
    if (after === before) return
    this.#record.write(after)
    // Other fields may change without the windows hearing of it.
    if (!isDeepStrictEqual(after.notice, before.notice)) this.#publishNotice(false)
  }

  /** Only one window announces, so that the user is alerted once. */
  #publishNotice(announce: boolean): void {
    const { notice } = this.#record.read()
    const windows = this.#mainWindows()
    // The focused window announces, or else the oldest. Without any window the loop below has
    // nothing to do.
    const announcer = windows.find(({ state }) => state.focused) ?? windows[0]
    for (const window of windows) {
      const change = { notice, announce: announce && window === announcer }
      push(window.windowId, updatePushes.onApplicationUpdateNotice, change)
    }
  }

  #fail(version: string | null, error: unknown): void {
    console.error('Application update failed', error)
    // Stays the current state until it is dismissed or the next installation replaces it.
    this.#publishState({ phase: 'failed', version, message: failureText(error) })
  }

  #publishState(state: ApplicationUpdateState | null): void {
    // Kept as well as pushed, so that a window opened later can ask for it.
    this.#state = state
    for (const { windowId } of this.#mainWindows())
      push(windowId, updatePushes.onApplicationUpdateState, state)
  }
}

async function restart(): Promise<void> {
  // The successor has to be waiting before this process quits, as nothing could start it
  // afterwards.
  const callOff = await startAgainAfterQuit()
  const askAgain = allowQuit()
  try {
    await quit()
  } catch (error) {
    // Without this the waiting process would start the application again after a later, ordinary
    // quit.
    callOff()
    askAgain()
    throw error
  }
}

async function prune(): Promise<void> {
  try {
    await pruneUpdaterCache()
  } catch (error) {
    console.warn('Unable to prune application update cache', error)
  }
}

async function offer({ version }: Release): Promise<boolean> {
  const answer = await question({
    tone: 'info',
    message: t('main.updates.available', { name: PRODUCT_NAME, version }),
    detail: t('main.updates.availableDetail'),
    buttons: [t('main.updates.download'), t('common.actions.later')],
    enter: 0,
    escape: 1,
  })
  // The answer is the index of the button: 0 downloads, while 1, which Escape also gives, leaves
  // it for later.
  return answer === 0
}

async function tell(tone: 'info' | 'error', message: string, detail?: string): Promise<void> {
  // Settles when the user has answered, so an open message still counts as a running operation,
  // and another check joins it.
  await question({ tone, message, detail, buttons: [t('common.actions.ok')], enter: 0, escape: 0 })
}

function failureText(error: unknown): string {
  return error instanceof Error ? errorMessage(error) : t('main.updates.unknownError')
}
