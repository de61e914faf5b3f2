/*
 * Answers what windows ask of the application and the desktop, such as full screen, clipboard,
 * external addresses and quitting. Most handlers pass straight on to a helper. Contents for the
 * clipboard and addresses are checked first, and a failed check throws before the desktop is
 * touched.
 */
import type { applicationChannels } from '../../domain/channels/application-channels'
import { errorMessage } from '../../domain/error-message'
import { terminateLocalService } from '../../infrastructure/local-service/local-service'
import { computer } from '../../shell/application'
import { clipboard, openAddress } from '../../shell/desktop'
import type { RequestHandlers } from '../hub/answer-requests'
import type { MachineConnector } from '../machines/machine-connector'
import { LOCAL_CONNECTION_KEY } from '../machines/shared-connections'
import { quitWithoutConfirmation } from '../quit/quit-confirmation'
import { showNavigationHUD } from '../windows/navigation-hud'
import { requireClipboardImage, requireClipboardText } from './clipboard-contents'
import { requireExternalAddress } from './external-address'
import { requestMicrophoneAccess } from './microphone-access'

export function applicationRequests(
  connector: MachineConnector,
): RequestHandlers<typeof applicationChannels> {
  return {
    // Toggles from the window's present state, so the page need not know it.
    toggleFullScreen: ({ window }) => window.setFullScreen(!window.state.fullScreen),
    showNavigationHUD: ({ window }, title, label) => showNavigationHUD(window, title, label),
    terminateLocalBackendAndQuit: async () => {
      // Awaited before quitting: if the service cannot be ended, the request fails and the
      // application stays open.
      await connector.endService(LOCAL_CONNECTION_KEY, () => terminateLocalService(computer))
      quitWithoutConfirmation()
    },
    writeClipboardText: (_from, text) => clipboard.writeText(requireClipboardText(text)),
    writeClipboardImage: (_from, data) => writeClipboardImage(requireClipboardImage(data)),
    openExternalURL: (_from, url) => openAddress(requireExternalAddress(url)),
    requestMicrophoneAccess: ({ window }) => requestMicrophoneAccess(window),
  }
}

/**
 * Rewords an error only if its message contains "decode"; any other is thrown on unchanged.
 * Awaiting inside the try is what lets the catch see a rejected write.
 */
async function writeClipboardImage(image: Uint8Array): Promise<void> {
  try {
    await clipboard.writeImage(image)
  } catch (error) {
    // Chromium's own words speak of a "ClipboardItemData".
    throw /decode/.test(errorMessage(error)) ? new Error('Clipboard image could not be decoded.') : error
  }
}
