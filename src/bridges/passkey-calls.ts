/**
 * Runs in the world of a site whose page may use the system's passkeys, before the site does. All that it gives the
 * site is a way to ask. The keys stay with the system, and the core finds out by itself who is asking.
 */
import { installBrowserPasskeyAPI } from './passkeys/install-browser-passkey-api'
import { createPasskeyBridge } from './passkeys/passkey-bridge'

if (top === self && isSecureContext && globalThis.PublicKeyCredential) {
  const bridge = createPasskeyBridge()
  Object.defineProperty(globalThis, '__quillfenPasskeys', { value: bridge })
  installBrowserPasskeyAPI(bridge)
}
