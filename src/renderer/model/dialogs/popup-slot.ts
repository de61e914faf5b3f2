import { featureStore } from '../state/feature-store'

/** Holds what one dialog or menu is open for, null while it is closed. Each has its own, so none replaces another. */
export function popupSlot<Subject>() {
  const store = featureStore<{ subject: Subject | null }>(() => ({ subject: null }))
  return {
    open: (subject: Subject): void => store.setState({ subject }),
    close: (): void => store.setState({ subject: null }),
    /** For after a wait, during which it may have been opened for something else. */
    closeFor(subject: Subject): void {
      if (store.getState().subject === subject) store.setState({ subject: null })
    },
    current: () => store.getState().subject,
    use: () => store.use(({ subject }) => subject),
  }
}

const machineSlots: { close(): void }[] = []

/** The same for what concerns something on the shown machine: on another one it would be about something else. */
export function machinePopupSlot<Subject>() {
  const slot = popupSlot<Subject>()
  machineSlots.push(slot)
  return slot
}

export function closeMachinePopups(): void {
  for (const slot of machineSlots) slot.close()
}
