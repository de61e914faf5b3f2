/*
 * Resizes the two sides of a split. A pointer drag sends previews while it lasts and commits once
 * the capture is lost; an arrow key commits directly. The ratio on display comes back in through
 * the props.
 */
import type { KeyboardEvent, PointerEvent } from 'react'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { commitSplitRatio, previewSplitRatio } from '../../model/panes/split-ratios'
import './split-divider.css'

/**
 * Both limits hold for the pointer and the keys alike, so neither side can be shrunk to nothing.
 * They are also announced as 10 and 90 percent.
 */
const MIN_RATIO = 0.1
const MAX_RATIO = 0.9
const KEY_STEP = 0.05

interface SplitDividerProps {
  splitId: string
  /** What it sizes. */
  name: string
  /** "row" between views side by side, "column" between stacked ones. */
  direction: 'row' | 'column'
  /**
   * The share of the first side, with a running preview included: losing the capture commits this
   * value, not the last pointer position.
   */
  ratio: number
  isBetweenPages: boolean
}

/** The line between the two sides of a split, which the pointer and the arrow keys move. */
export function SplitDivider({ splitId, name, direction, ratio, isBetweenPages }: SplitDividerProps) {
  const { t } = useTranslator()
  const follow = (event: PointerEvent<HTMLElement>) => previewSplitRatio(splitId, ratioAt(event, direction))

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot have a value
    <div
      className={classNames('split-divider', { 'is-between-pages': isBetweenPages })}
      role="separator"
      aria-label={t('app.panes.resize', { name })}
      tabIndex={0}
      aria-orientation={direction === 'row' ? 'vertical' : 'horizontal'}
      aria-valuemin={MIN_RATIO * 100}
      aria-valuemax={MAX_RATIO * 100}
      aria-valuenow={Math.round(ratio * 100)}
      onPointerDown={press => {
        // The line is thin and the pointer soon leaves it; the capture keeps the moves coming
        // here. Its loss, by release or by cancelling, is what ends the drag.
        press.currentTarget.setPointerCapture(press.pointerId)
        follow(press)
      }}
      onPointerMove={move => {
        // Plain hovering sends moves too, and must not resize anything.
        if (move.currentTarget.hasPointerCapture(move.pointerId)) follow(move)
      }}
      onLostPointerCapture={() => commitSplitRatio(splitId, ratio)}
      onKeyDown={press => moveByKey(press, splitId, ratio)}
    />
  )
}

/**
 * Measures within the parent, so the divider has to be a direct child of the box it divides. In a
 * row starting at 200 and 800 wide, a pointer at 440 gives 240 / 800 = 0.3, and one at 240 gives
 * 0.05, raised to 0.1.
 */
function ratioAt({ currentTarget, clientX, clientY }: PointerEvent, direction: 'row' | 'column'): number {
  const { left, top, width, height } = currentTarget.parentElement!.getBoundingClientRect()
  return within(direction === 'row' ? (clientX - left) / width : (clientY - top) / height)
}

/**
 * All four arrows work in either direction. From 0.5, ArrowLeft or ArrowUp gives 0.45; at 0.1 they
 * change nothing.
 */
function moveByKey({ key }: KeyboardEvent, splitId: string, ratio: number): void {
  const isBack = key === 'ArrowLeft' || key === 'ArrowUp'
  if (isBack || key === 'ArrowRight' || key === 'ArrowDown') {
    void commitSplitRatio(splitId, within(isBack ? ratio - KEY_STEP : ratio + KEY_STEP))
  }
}

function within(ratio: number): number {
  return Math.min(Math.max(ratio, MIN_RATIO), MAX_RATIO)
}
