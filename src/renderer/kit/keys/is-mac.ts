/** Macs have keys of their own for copying, pasting and typing signs. */
export const IS_MAC = globalThis.navigator?.platform.startsWith('Mac') ?? false
