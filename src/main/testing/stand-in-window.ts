import type { Caller } from '../../shell/channel'
import { createEvent } from '../../shell/subscription'

/** For tests: a window without Chromium, with everything of it that the hub looks at. */
export function standInWindow(page: number) {
  const [loaded, changed, closed] = [createEvent(), createEvent(), createEvent()]
  const state = { open: true, focused: false, minimised: false, fullScreen: false }
  const window = { page, state, loaded: loaded.on, changed: changed.on, closed: closed.on, setUnsaved() {} }
  return {
    caller: { page, window } as unknown as Caller,
    reload: () => loaded.emit(),
    focus() {
      state.focused = true
      changed.emit()
    },
    close() {
      state.open = false
      closed.emit()
    },
  }
}
