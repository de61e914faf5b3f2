import type { Session } from '../chromium/protocol'

/**
 * What users know the site by whose document a frame shows. One without an address of its own belongs to the site that has
 * made it, and Chromium tells that also while the document waits for an answer.
 */
export async function hostOfFrame(session: Session, frameId: string): Promise<string> {
  const origin = await session.send('Storage.getStorageKey', { frameId }).then(
    ({ storageKey }) => storageKey,
    // In a sandbox it has none, but shares its process with its site alone.
    async () => (await session.send('Target.getTargetInfo')).targetInfo.url,
  )
  return URL.parse(origin)?.host ?? ''
}
