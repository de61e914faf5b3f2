interface TrustedTypes {
  createPolicy(name: 'default', rules: { createScriptURL: (address: string) => string }): unknown
}

/** The runtime starts further threads, which a worker may do only by a policy of its own. */
export function trustOwnScripts(): void {
  const { trustedTypes } = globalThis as unknown as { trustedTypes: TrustedTypes }
  trustedTypes.createPolicy('default', {
    createScriptURL: address => {
      if (new URL(address, location.href).origin === location.origin) return address
      throw new TypeError(`${address} is not a script of this application.`)
    },
  })
}
