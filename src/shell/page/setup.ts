import { createEvent } from '../subscription'
import type { PageSetup } from '../window/page-setup'
import { onPush } from './core-connection'

/** The shell puts this document's setup in front of the first script. */
declare const shellSetup: PageSetup

/** Always the latest values. */
export const setup = shellSetup

const setupChanged = createEvent<Partial<PageSetup>>()

export function receiveSetup(): void {
  onPush('shell:setup', changed => {
    Object.assign(setup, changed)
    setupChanged.emit(changed as Partial<PageSetup>)
  })
}

/** Calls the listener with the value of now, and again whenever it changes. */
export function followSetup<Name extends keyof PageSetup>(
  name: Name,
  listener: (value: PageSetup[Name]) => void,
): void {
  listener(setup[name])
  setupChanged.on(changed => {
    if (name in changed) listener(setup[name])
  })
}
