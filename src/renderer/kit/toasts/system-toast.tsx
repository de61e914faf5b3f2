import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { type SystemToast as ShownToast, systemToastDuration } from '../../../domain/toasts/system-toast'
import { useTranslator } from '../localization/use-translator'
import { IconButton } from '../look/icon-button'

const ICONS = { success: CircleCheck, info: Info, warning: TriangleAlert, error: CircleAlert }

/** As long as the style sheet lets it fade. */
export const TOAST_EXIT_MS = 220

interface SystemToastProps {
  toast: ShownToast
  onGone: (toastId: number) => void
}

/**
 * A notice that goes when its time is over. The pointer holds it, and takes it along when it leaves. The keyboard holds
 * it, too, and leaves it its time.
 */
export function SystemToast({ toast, onGone }: SystemToastProps) {
  const { t } = useTranslator()
  const [phase, setPhase] = useState<'shown' | 'held' | 'exiting'>('shown')
  const dismiss = () => setPhase('exiting')

  useEffect(() => {
    if (phase === 'held') return
    const timer =
      phase === 'shown'
        ? setTimeout(() => setPhase('exiting'), systemToastDuration(toast))
        : setTimeout(() => onGone(toast.id), TOAST_EXIT_MS)
    return () => clearTimeout(timer)
  }, [phase, toast, onGone])

  const { tone, title, detail, items = [], action, repeat } = toast
  const Icon = ICONS[tone]
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its buttons can be used without
    <div
      className={`floating system-toast is-${tone} is-${phase}`}
      role={tone === 'error' ? 'alert' : 'status'}
      onPointerEnter={() => setPhase('held')}
      onPointerLeave={dismiss}
      onFocus={() => setPhase('held')}
      onBlur={() => setPhase(phase => (phase === 'held' ? 'shown' : phase))}
    >
      <Icon />
      <div className="system-toast-copy">
        <strong>{repeat > 1 ? `${title} ×${repeat}` : title}</strong>
        {detail && <p>{detail}</p>}
        {items.length > 0 && (
          <details>
            <summary>{t('shell.toast.showItems', { count: items.length })}</summary>
            <ul lang="en">
              {items.map((item, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and may hold one text twice
                <li key={index}>{item}</li>
              ))}
            </ul>
          </details>
        )}
        {action && (
          <button
            type="button"
            className="button"
            onClick={() => {
              action.run()
              dismiss()
            }}
          >
            {action.label}
          </button>
        )}
      </div>
      <IconButton label={t('shell.toast.dismiss')} title={t('common.actions.dismiss')} onClick={dismiss}>
        <X />
      </IconButton>
    </div>
  )
}
