const WITH_HOST = /^([a-z][a-z0-9+.-]*:\/\/)([^/?#]*)(.*)$/is

/** An address that is only read. Its host says whose page it is. */
export function AddressDisplay({ value }: { value: string }) {
  const [, scheme = '', host = value, rest = ''] = WITH_HOST.exec(value) ?? []
  return (
    <span className="browser-address-display" aria-hidden="true">
      {scheme}
      <strong>{host}</strong>
      {rest}
    </span>
  )
}
