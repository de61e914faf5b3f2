interface TrustedTypes {
  createPolicy(name: string, rules: Record<string, (text: string) => string>): unknown
}

/** Libraries may write markup and start workers from the application's own files; no text becomes a script. */
export function trustOwnFiles(): void {
  const { trustedTypes } = globalThis as unknown as { trustedTypes: TrustedTypes }
  trustedTypes.createPolicy('default', {
    createHTML: markup => markup,
    createScriptURL: address => {
      if (new URL(address, location.href).origin === location.origin) return address
      throw new TypeError(`${address} is not a script of this application.`)
    },
  })
}
