import { setDataFolder } from './chromium/profile'
import { startProxy } from './network/proxy'
import { ownFolder } from './single-instance'
import { createPatientEvent } from './subscription'

/** The words of every later start. */
export const laterStarts = createPatientEvent<string[]>()

export let proxyStarted: Promise<number>

/**
 * Makes this process the owner of the data folder, in which the browser lives, too.
 * False when an earlier process owns it and has taken the words: this one leaves with status 0.
 */
export async function claim(folder: string, words: string[]): Promise<boolean> {
  setDataFolder(folder)
  const isOwner = await ownFolder(folder, words, laterStarts.emit)
  // It takes longer to come up than all other steps.
  if (isOwner) proxyStarted = startProxy()
  return isOwner
}
