import type { Caller } from '../../shell/channel'
import { createEvent } from '../../shell/subscription'

/** For tests: a window without Chromium, with everything of it that the hub looks at. */
export function standInWindow(page: number) {
  const [loaded, changed, closed] = [createEvent(), createEvent(), createEvent()]
  const box = { x: 0, y: 0, width: 800, height: 600 }
  const state = { open: true, focused: false, minimised: false, fullScreen: false, box }
  const close = () => {
    state.open = false
    closed.emit()
  }
  const window = {
    page,
    state,
    loaded: loaded.on,
    changed: changed.on,
    closed: closed.on,
    setUnsaved() {},
    minimize() {
      state.minimised = true
    },
    raise() {
      state.minimised = false
    },
    close,
  }
  return {
    caller: { page, window } as unknown as Caller,
    reload: () => loaded.emit(),
    focus() {
      state.focused = true
      changed.emit()
    },
    close,
  }
}
