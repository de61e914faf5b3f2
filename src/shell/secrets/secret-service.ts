import { Variant } from '@jellybrick/dbus-next'
import { type BusObject, callBus, hearBus } from '../session-bus'

const UNLOCK_LIMIT_MS = 60_000
/** The path that stands for "none". */
const NOTHING = '/'
const SERVICE = objectAt('/org/freedesktop/secrets', 'Service')

type Secret = [session: string, parameters: Buffer, value: Buffer, contentType: string]
type Names = Record<string, string>

/**
 * The password that the key store of a Linux desktop holds under these names. Where it has none, it takes the
 * proposal. One that is only locked is never replaced.
 */
export async function keepPassword(service: string, account: string, proposal: string): Promise<string> {
  const names = { service, account }
  const plain = ['plain', new Variant('s', '')]
  const [, session] = await callBus<[unknown, string]>(SERVICE, 'OpenSession', 'sv', ...plain)
  try {
    const item =
      (await findItem(names)) ??
      (await createItem(names, [session, Buffer.alloc(0), Buffer.from(proposal), 'text/plain']))
    const [[, , value]] = await callBus<[Secret]>(objectAt(item, 'Item'), 'GetSecret', 'o', session)
    return Buffer.from(value).toString()
  } finally {
    await callBus(objectAt(session, 'Session'), 'Close')
  }
}

async function findItem(names: Names): Promise<string | undefined> {
  const [[unlocked], [locked]] = await callBus<[string[], string[]]>(SERVICE, 'SearchItems', 'a{ss}', names)
  if (unlocked || !locked) return unlocked
  await unlock(locked)
  // Some stores name their items anew when they are unlocked.
  const [[item = locked]] = await callBus<[string[]]>(SERVICE, 'SearchItems', 'a{ss}', names)
  return item
}

async function createItem(names: Names, secret: Secret): Promise<string> {
  const collection = await defaultCollection()
  await unlock(collection)
  // Some stores keep even the names of their items secret while they are locked.
  const hidden = await findItem(names)
  if (hidden) return hidden
  const properties = {
    'org.freedesktop.Secret.Item.Label': new Variant('s', Object.values(names).join(': ')),
    'org.freedesktop.Secret.Item.Attributes': new Variant('a{ss}', names),
  }
  const object = objectAt(collection, 'Collection')
  return madePath(await callBus(object, 'CreateItem', 'a{sv}(oayays)b', properties, secret, false))
}

async function defaultCollection(): Promise<string> {
  const [collection] = await callBus<[string]>(SERVICE, 'ReadAlias', 's', 'default')
  if (collection !== NOTHING) return collection
  const properties = { 'org.freedesktop.Secret.Collection.Label': new Variant('s', 'Default keyring') }
  return madePath(await callBus(SERVICE, 'CreateCollection', 'a{sv}s', properties, 'default'))
}

async function unlock(path: string): Promise<void> {
  const [, prompt] = await callBus<[string[], string]>(SERVICE, 'Unlock', 'ao', [path])
  if (prompt !== NOTHING) await askUser(prompt)
}

/** The store makes a thing at once, or after it has asked the user. */
async function madePath([path, prompt]: [string, string]): Promise<string> {
  return prompt === NOTHING ? path : String(await askUser(prompt))
}

function askUser(path: string): Promise<unknown> {
  const prompt = objectAt(path, 'Prompt')
  let stopHearing = () => {}
  let timer: NodeJS.Timeout
  return new Promise((resolve, reject) => {
    const refuse = () => reject(new Error('The key store stays locked.'))
    timer = setTimeout(refuse, UNLOCK_LIMIT_MS)
    const complete = (dismissed: boolean, result: Variant) => (dismissed ? refuse() : resolve(result.value))
    hearBus(prompt, 'Completed', complete)
      .then(off => {
        stopHearing = off
        return callBus(prompt, 'Prompt', 's', '')
      })
      .catch(reject)
  }).finally(() => {
    clearTimeout(timer)
    stopHearing()
  })
}

function objectAt(path: string, kind: string): BusObject {
  return { destination: 'org.freedesktop.secrets', path, interface: `org.freedesktop.Secret.${kind}` }
}
