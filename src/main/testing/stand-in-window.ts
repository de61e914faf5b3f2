import { createEvent } from '../../shell/subscription'
import type { Asker } from '../hub/answer-requests'

/** For tests: a window without Chromium, with everything of it that the hub looks at. Its page names the machine. */
export function standInWindow(windowId: number, machineId = 'local') {
  const [loaded, changed, closed] = [createEvent(), createEvent(), createEvent()]
  const box = { x: 0, y: 0, width: 800, height: 600 }
  const state = { open: true, focused: false, minimised: false, fullScreen: false, box }
  const close = () => {
    state.open = false
    closed.emit()
  }
  const window = {
    windowId,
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
    caller: { windowId, window, machineId } as unknown as Asker,
    reload: () => loaded.emit(),
    focus() {
      state.focused = true
      changed.emit()
    },
    close,
  }
}
