import { createHash, generateKeyPairSync, randomBytes, sign } from 'node:crypto'

interface LoopbackCertificate {
  key: string
  cert: string
  /** By which Chromium knows the key. */
  keyHash: string
}

/**
 * A certificate for this run alone. Chromium trusts it for its key, whatever it says. The packages that write
 * certificates take a second to load, which here would fall into every start.
 */
export function makeLoopbackCertificate(): LoopbackCertificate {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const publicInfo = publicKey.export({ type: 'spki', format: 'der' })
  const name = sequence()
  const contents = sequence(
    element(0x02, Buffer.concat([Buffer.of(1), randomBytes(8)])),
    ECDSA_WITH_SHA256,
    name,
    sequence(element(0x17, '200101000000Z'), element(0x17, '491231235959Z')),
    name,
    publicInfo,
  )
  const signature = element(0x03, Buffer.concat([Buffer.of(0), sign('sha256', contents, privateKey)]))
  const certificate = sequence(contents, ECDSA_WITH_SHA256, signature)
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
    cert: `-----BEGIN CERTIFICATE-----\n${certificate.toString('base64')}\n-----END CERTIFICATE-----\n`,
    keyHash: createHash('sha256').update(publicInfo).digest('base64'),
  }
}

const ECDSA_WITH_SHA256 = sequence(element(0x06, Buffer.from('2a8648ce3d040302', 'hex')))

/** One element of a certificate: its tag, its length and its content. */
function element(tag: number, content: Buffer | string): Buffer {
  const { length } = Buffer.from(content)
  const lengthBytes =
    length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255]
  return Buffer.concat([Buffer.of(tag, ...lengthBytes), Buffer.from(content)])
}

function sequence(...elements: Buffer[]): Buffer {
  return element(0x30, Buffer.concat(elements))
}
