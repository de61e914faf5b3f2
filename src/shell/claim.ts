import { setDataFolder } from './chromium/profile'
import { startProxy } from './network/proxy'
import { ownFolder } from './single-instance'
import { createPatientEvent } from './subscription'
import { wantedDisplay } from './wanted-display'

/** The words of every later start. */
export const laterStarts = createPatientEvent<string[]>()

export let proxyStarted: Promise<number>

/**
 * Makes this process the owner of the data folder, in which the browser lives, too. Otherwise this one leaves: an earlier
 * process owns the folder and has taken the words, or has its windows elsewhere, on another display.
 */
export async function claim(folder: string, words: string[]): Promise<'owner' | 'taken' | 'elsewhere'> {
  setDataFolder(folder)
  const outcome = await ownFolder(folder, [...words, ...wantedDisplay()], laterStarts.emit)
  // It takes longer to come up than all other steps.
  if (outcome === 'owner') proxyStarted = startProxy()
  return outcome
}
