/*
 * Opens the macOS privacy settings with a small guide window beside them, and keeps the window
 * that asked minimized meanwhile. The handlers and the drag listener share one field with the
 * current guide, and compare callers with it. However the guide closes, its closed callback clears
 * that field, tells the asking page and raises its window again.
 */
import {
  APP_DATA_DRAG_STARTED,
  type fileAccessChannels,
  fileAccessPushes,
} from '../../domain/channels/file-access-channels'
import { displayUnder } from '../../domain/display-areas'
import { appDataGuideBounds } from '../../domain/file-access/guide-bounds'
import { InTurn } from '../../domain/in-turn'
import { installedNodePath } from '../../infrastructure/local-service/installed-service'
import { runProgram } from '../../infrastructure/run-program'
import type { AppWindow } from '../../shell/app-window'
import { type Caller, hear, push } from '../../shell/channel'
import { displays, reveal } from '../../shell/desktop'
import { openWindow } from '../../shell/windows'
import type { RequestHandlers } from '../hub/answer-requests'
import type { AppOnboardingStore } from '../preferences/onboarding-store'

const MACOS_FULL_DISK_ACCESS_URL = 'x-apple.systempreferences:com.apple.preference.security?Privacy_AllFiles'
const MAXIMUM_OUTPUT_BYTES = 4096

/** What the guide needs of its system. */
interface MacSystem {
  platform: string
  /** The program that opens things. */
  opener: string
}

/** Leads a Mac's user through the system's settings, in a small window beside them. There is one at a time. */
export class FileAccessGuide {
  /** Whoever asks while the guide is opening gets the same one. */
  readonly #openings = new InTurn()
  /**
   * Set once the window has opened and cleared when it closes, so a value here means that a guide
   * is up.
   */
  #guide: AppWindow | undefined

  constructor(
    private readonly onboarding: AppOnboardingStore,
    private readonly system: MacSystem = { platform: process.platform, opener: '/usr/bin/open' },
  ) {
    hear(APP_DATA_DRAG_STARTED, from => this.#showService(from), { roles: ['guide'] })
  }

  readonly handlers: RequestHandlers<typeof fileAccessChannels> = {
    openLocalAppDataAccessSettings: ({ window }) => this.#openings.run(() => this.#open(window)),
    reopenLocalAppDataAccessSettings: from => {
      if (!this.#isGuide(from)) throw new Error('The app-data permission guide is unavailable.')
      return this.#showSettings()
    },
    finishLocalAppDataAccessGuide: (from, completed = false) => {
      // A late or foreign request to finish is ignored, whereas one to reopen the settings throws.
      if (!this.#isGuide(from)) return
      try {
        // Only a real `true` from the page dismisses the prompt; other truthy values just close
        // the guide.
        if (completed === true) this.onboarding.update({ macOSAppDataAccessPromptDismissed: true })
      } finally {
        // Closes even if the store throws, since closing is what brings the minimized window back.
        this.#guide?.close()
      }
    },
  }

  async #open(source: AppWindow): Promise<void> {
    if (this.system.platform !== 'darwin') {
      throw new Error('App-data privacy settings are only available on macOS.')
    }
    // A second request only brings the settings forward. The closed callback still belongs to the
    // window that asked first.
    if (this.#guide) return this.#showSettings()

    const screens = await displays()
    const { workArea } = displayUnder(source.state.box, screens) ?? screens[0]!
    const guide = await openWindow({
      role: 'guide',
      file: 'guide/index.html',
      box: appDataGuideBounds(workArea),
    })
    this.#guide = guide
    guide.closed(() => {
      this.#guide = undefined
      // The asking window may have been closed while the guide was up, which leaves nothing to
      // tell or raise.
      if (!source.state.open) return
      push(source.windowId, fileAccessPushes.onLocalAppDataAccessGuideClosed)
      source.raise()
    })
    source.minimize()
    try {
      await this.#showSettings()
    } catch (error) {
      // Closing runs the callback above, so a failed start leaves neither a guide nor a minimized
      // window behind.
      guide.close()
      throw error
    }
  }

  /** The settings come last, and so have the keyboard. */
  async #showSettings(): Promise<void> {
    this.#guide?.raise()
    const words = ['-b', 'com.apple.systempreferences', MACOS_FULL_DISK_ACCESS_URL]
    const { status, output } = await runProgram(this.system.opener, words, MAXIMUM_OUTPUT_BYTES, 'drop')
    if (status !== 0) throw new Error(output || 'System Settings could not be opened.')
  }

  /** No page can drag a file into another program. The user can, from the file manager. */
  async #showService(from: Caller): Promise<void> {
    if (this.#isGuide(from)) await reveal(installedNodePath)
  }

  #isGuide({ window }: Caller): boolean {
    return window === this.#guide
  }
}
