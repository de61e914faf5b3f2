/*
 * Registers passkeys kept in software as the browser's own, with a cancel that only logs.
 */
import { registerBrowserPasskeys } from '../../../src/main/passkeys/browser-passkeys'
import { softwarePasskeys } from '../../../src/main/passkeys/testing/software-passkeys'

const passkeys = softwarePasskeys()
registerBrowserPasskeys(() => ({ ...passkeys, cancel: () => console.log('passkeys: cancelled') }))
