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
