import type { SettingId } from '../../../domain/settings/settings-index'
import { scrollBehavior } from '../../kit/look/calm'

const SETTING_HIGHLIGHT_ATTRIBUTE = 'data-setting-highlight'
/** As long as its animation. */
const SETTING_HIGHLIGHT_MS = 1800

/** Points a row out as soon as it is there, which may take an answer of the service. Returns how to stop. */
export function highlightSetting(content: HTMLElement, settingId: SettingId): () => void {
  let row: Element | null = null
  let timer: number | undefined
  const stop = () => {
    changes.disconnect()
    clearTimeout(timer)
    row?.removeAttribute(SETTING_HIGHLIGHT_ATTRIBUTE)
  }
  const look = () => {
    row = content.querySelector(`[data-setting-id="${settingId}"]`)
    if (!row) return
    changes.disconnect()
    // Scrolling lays the page out, so an animation that has just been stopped begins anew.
    row.scrollIntoView({ block: 'center', behavior: scrollBehavior() })
    row.setAttribute(SETTING_HIGHLIGHT_ATTRIBUTE, '')
    timer = window.setTimeout(stop, SETTING_HIGHLIGHT_MS)
  }

  const changes = new MutationObserver(look)
  changes.observe(content, { childList: true, subtree: true })
  look()
  return stop
}
