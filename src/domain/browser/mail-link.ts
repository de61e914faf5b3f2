const ADDRESS_FIELDS = ['to', 'cc', 'bcc']
const TEXT_FIELDS = ['subject', 'body']

/**
 * What a site may hand to the user's mail program: addresses, a subject and a text. Some programs would also add files,
 * or take what stands behind a comma or a quote for further orders.
 */
export function mailLink(link: string): string | undefined {
  const [, to, fields = ''] = /^mailto:([^?#]*)(?:\?([^#]*))?/i.exec(link) ?? []
  if (to === undefined) return undefined
  const kept = fields.split('&').flatMap(field => {
    const [, name = '', value = ''] = /^([a-z]+)=(.*)$/i.exec(field) ?? []
    const key = name.toLowerCase()
    const text = ADDRESS_FIELDS.includes(key) ? addressesIn(value) : encode(decode(value))
    const isKept = text && [...ADDRESS_FIELDS, ...TEXT_FIELDS].includes(key)
    return isKept ? [`${key}=${text}`] : []
  })
  return `mailto:${addressesIn(to)}${kept.length > 0 ? '?' : ''}${kept.join('&')}`
}

function addressesIn(list: string): string {
  const addresses = decode(list).split(',')
  return addresses
    .map(address => address.trim())
    .filter(address => /^[^\s"\\=;<>@]+@[^\s"'\\=;<>@]+$/.test(address))
    .map(address => encode(address).replace('%40', '@'))
    .join(',')
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}

function encode(text: string): string {
  return encodeURIComponent(text).replaceAll("'", '%27')
}
