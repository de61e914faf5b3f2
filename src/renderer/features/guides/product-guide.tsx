import {
  type KeyboardEvent,
  type MouseEvent,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { guideCardPosition, type Rect } from '../../../domain/guides/guide-card-position'
import type { GuideRow, ProductGuideStep } from '../../../domain/guides/product-guide'
import { TYPING_PAUSE_MS } from '../../../domain/typing-pause'
import type { TextKey, TextValues } from '../../../locales/text-key'
import { AgentStatusIndicator } from '../../kit/agents/agent-status-indicator'
import { ModalLayer } from '../../kit/dialogs/modal-layer'
import { useTranslator } from '../../kit/localization/use-translator'
import { toStylePixels } from '../../kit/look/style-pixels'
import { guideSpotlightRect, sameGuideRect } from './guide-targets'
import './product-guide.css'

interface ProductGuideProps {
  steps: readonly ProductGuideStep[]
  /** What the forward button says on the first step, and on the last one. */
  startLabel: string
  finishLabel: string
  /** Called for the first step, too. */
  onStepChange: (step: ProductGuideStep) => void
  onPressBeside: (press: MouseEvent) => void
  onClose: () => void
}

/** Leads through the window: everything is dark but what the card beside it explains. */
export function ProductGuide({
  steps,
  startLabel,
  finishLabel,
  onStepChange,
  onPressBeside,
  onClose,
}: ProductGuideProps) {
  const { t } = useTranslator()
  const titleId = useId()
  const card = useRef<HTMLDivElement>(null)
  const letterTypedAt = useRef(Number.NEGATIVE_INFINITY)
  const [index, setIndex] = useState(0)
  const step = steps[index]!
  const isLast = index === steps.length - 1
  const spotlight = useSpotlight(step)
  const position = useCardPosition(card, spotlight, step)
  const isPlaced = position !== null
  const text = (key: string, values?: TextValues) => t(key as TextKey, values)

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another step counts, not another record of it
  useEffect(() => onStepChange(step), [step.id])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step takes the keyboard
  useEffect(() => {
    if (isPlaced) card.current!.focus({ preventScroll: true })
  }, [step.id, isPlaced])

  const goForward = () => (isLast ? onClose() : setIndex(index + 1))
  const goBack = () => setIndex(Math.max(0, index - 1))
  const followKeys = (press: KeyboardEvent) => {
    const act = {
      Escape: onClose,
      ArrowRight: goForward,
      ArrowLeft: goBack,
      // The card, which has the keyboard at first, leaves it to its main button.
      Enter: press.target === card.current ? goForward : undefined,
    }[press.key]
    const isTypingOn = performance.now() - letterTypedAt.current < TYPING_PAUSE_MS
    // Whoever types letters means what lies below, also with the end of a word or line.
    if (isTypingOn && (press.key === 'Enter' || press.key === ' ')) press.preventDefault()
    else if (act) {
      press.preventDefault()
      act()
    }
    // Chromium would reload the window at F5, and close it at Control+W.
    else if (press.ctrlKey || press.metaKey || press.altKey || /^F\d/.test(press.key)) press.preventDefault()
    else if (press.key.length === 1 && press.key !== ' ') letterTypedAt.current = performance.now()
  }
  const followPress = (press: MouseEvent) => {
    press.preventDefault()
    if (press.target === press.currentTarget) onPressBeside(press)
  }

  return (
    <ModalLayer
      className="modal-backdrop product-guide"
      aria-labelledby={titleId}
      onKeyDown={followKeys}
      onMouseDown={followPress}
    >
      {spotlight ? (
        <div key="spotlight" className="guide-spotlight" style={inStylePixels(spotlight)} />
      ) : (
        <div key="shade" className="guide-shade" />
      )}
      <div
        // Another element, so that a screen reader says of each step that it has the keyboard.
        key={step.id}
        ref={card}
        className="floating guide-card"
        style={position ? inStylePixels(position) : { visibility: 'hidden' }}
        tabIndex={-1}
      >
        <div
          className="guide-progress"
          role="img"
          aria-label={t('guide.card.progress', { current: index + 1, total: steps.length })}
        >
          {steps.map(({ id }, place) => (
            <i key={id} className={place <= index ? 'is-reached' : ''} />
          ))}
        </div>
        <h2 id={titleId}>{text(step.titleKey)}</h2>
        <p>{text(step.bodyKey, step.bodyValues)}</p>
        {step.rows && (
          <dl>
            {step.rows.map(row => (
              <div key={row.detailKey}>
                <dt>
                  <RowTerm row={row} />
                </dt>
                <dd>{text(row.detailKey)}</dd>
              </div>
            ))}
          </dl>
        )}
        {step.exampleKey && <pre className="code-block">{text(step.exampleKey)}</pre>}
        {step.noteKey && <small>{text(step.noteKey)}</small>}
        <footer>
          {!isLast && (
            <button type="button" className="guide-skip" onClick={onClose}>
              {t('guide.card.skip')}
            </button>
          )}
          {index > 0 && (
            <button type="button" className="button" onClick={goBack}>
              {t('common.actions.back')}
            </button>
          )}
          <button type="button" className="primary-button" onClick={goForward}>
            {isLast ? finishLabel : index === 0 ? startLabel : t('common.actions.next')}
          </button>
        </footer>
      </div>
    </ModalLayer>
  )
}

function RowTerm({ row: { term, keyboard, state } }: { row: GuideRow }) {
  const { t } = useTranslator()
  if (keyboard) return <kbd>{term}</kbd>
  return (
    <>
      {state && <AgentStatusIndicator state={state} />}
      {t(term as TextKey)}
    </>
  )
}

/** Whatever moves the step's targets, the next frame sees it. One that finds them in place draws nothing. */
function useSpotlight(step: ProductGuideStep): Rect | null {
  const [spotlight, setSpotlight] = useState<Rect | null>(null)

  useLayoutEffect(() => {
    let frame: number
    const measure = () => {
      const measured = guideSpotlightRect(step)
      setSpotlight(last => (sameGuideRect(last, measured) ? last : measured))
      frame = requestAnimationFrame(measure)
    }
    measure()
    return () => cancelAnimationFrame(frame)
  }, [step])

  return spotlight
}

/** Null until the card's size is known. */
function useCardPosition(
  card: React.RefObject<HTMLElement | null>,
  spotlight: Rect | null,
  step: ProductGuideStep,
) {
  const [position, setPosition] = useState<{ left: number; top: number } | null>(null)

  useLayoutEffect(() => {
    const place = () => {
      const { width, height } = card.current!.getBoundingClientRect()
      // It has none while the tour waits below another dialog.
      if (width === 0) return
      // The strip with the menus stays above the tour.
      const strip = document.querySelector('.app-shell')?.getBoundingClientRect().top ?? 0
      const target = spotlight && { ...spotlight, top: spotlight.top - strip }
      const room = { width: innerWidth, height: innerHeight - strip }
      const { left, top } = guideCardPosition(target, { width, height }, room, step.placement)
      setPosition({ left, top: top + strip })
    }
    const sizes = new ResizeObserver(place)
    sizes.observe(card.current!)
    addEventListener('resize', place)
    place()
    return () => {
      sizes.disconnect()
      removeEventListener('resize', place)
    }
  }, [card, spotlight, step])

  return position
}

function inStylePixels(box: Partial<Rect>): Partial<Rect> {
  return Object.fromEntries(Object.entries(box).map(([side, length]) => [side, toStylePixels(length)]))
}
