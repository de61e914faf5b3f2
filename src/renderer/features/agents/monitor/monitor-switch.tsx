/*
 * Holds the switch for the monitor preference and a short notice that follows turning it on. The
 * two share the `activation` store, so the switch can raise a notice that is rendered elsewhere. A
 * notice goes from 'hidden' to 'visible', then to 'leaving' while it fades, and back to 'hidden'.
 */
import { Radar } from 'lucide-react'
import { useEffect } from 'react'
import { isInside } from '../../../kit/keys/is-inside'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { changePreferencesOrRestore } from '../../../model/preferences/change-preferences'
import { featureStore } from '../../../model/state/feature-store'
import { useShell } from '../../../model/state/shell-store'
import './monitor-switch.css'

const ACTIVATION_NOTICE_MS = 2200
/** As long as the style sheet lets it fade. */
const FADE_MS = 180

const activation = featureStore<{ notice: 'hidden' | 'visible' | 'leaving' }>(() => ({ notice: 'hidden' }))

export function setLiveAgentMonitorEnabled(enabled: boolean): void {
  changePreferencesOrRestore({ liveAgentMonitorEnabled: enabled })
  // Turning the monitor off hides the notice at once, without the fade. Turning it on during a
  // fade makes it visible again, and the effect's cleanup then drops the fade timer.
  activation.setState({ notice: enabled ? 'visible' : 'hidden' })
}

/** Turns the Live Agent Monitor on and off. */
export function MonitorSwitch() {
  const { t } = useTranslator()
  const isOn = useShell(({ preferences }) => preferences.liveAgentMonitorEnabled)

  return (
    <label
      className="agent-monitor-compact-toggle"
      title={isOn ? t('app.sidebar.turnOffMonitor') : t('app.sidebar.turnOnMonitor')}
    >
      <Radar />
      <input
        type="checkbox"
        role="switch"
        aria-label={t('app.sidebar.liveAgentMonitor')}
        aria-checked={isOn}
        checked={isOn}
        onChange={({ target }) => setLiveAgentMonitorEnabled(target.checked)}
      />
    </label>
  )
}

/** Says for a moment what has just been turned on. */
export function MonitorActivationNotice() {
  const { t } = useTranslator()
  const notice = activation.use(({ notice }) => notice)

  useEffect(() => {
    if (notice === 'hidden') return
    const goOn = () => activation.setState({ notice: notice === 'visible' ? 'leaving' : 'hidden' })
    // Each phase has its own timer: 2200 ms visible, then 180 ms leaving, so an undisturbed notice
    // is gone after 2380 ms.
    const timer = setTimeout(goOn, notice === 'visible' ? ACTIVATION_NOTICE_MS : FADE_MS)
    return () => clearTimeout(timer)
  }, [notice])

  // A press elsewhere starts the fade early. It listens only while the notice is visible, as a
  // press during the fade would have nothing to change.
  useEffect(() => {
    if (notice !== 'visible') return
    const leave = (press: PointerEvent) => {
      if (!isInside(press, OWN_ELEMENTS)) activation.setState({ notice: 'leaving' })
    }
    // Capturing on the window sees the press even where a handler further in stops it from
    // bubbling.
    addEventListener('pointerdown', leave, true)
    return () => removeEventListener('pointerdown', leave, true)
  }, [notice])

  if (notice === 'hidden') return null
  return (
    <div
      className={classNames('floating live-monitor-activation-notice', {
        'is-leaving': notice === 'leaving',
      })}
      role="status"
    >
      <strong>{t('app.sidebar.monitorOnTitle')}</strong>
      <p>{t('app.sidebar.monitorOnDetail')}</p>
    </div>
  )
}

/**
 * The switch counts as the notice's own, so pressing it does not start a fade just before its
 * change handler sets the notice itself.
 */
const OWN_ELEMENTS = '.live-monitor-activation-notice, .agent-monitor-compact-toggle'
