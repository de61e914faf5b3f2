import { EndText } from './end-text'
import './address-text.css'

const WITH_HOST = /^([a-z][a-z0-9+.-]*:\/\/)([^/?#]*)(.*)$/is

/** An address that is only read. Its host says whose page it is, so that its end is the last to be cut off. */
export function AddressText({ value }: { value: string }) {
  const [, scheme = '', host = value, rest = ''] = WITH_HOST.exec(value) ?? []
  return (
    <span className="address-text">
      <EndText>
        {scheme}
        <strong>{host}</strong>
      </EndText>
      <span>{rest}</span>
    </span>
  )
}
