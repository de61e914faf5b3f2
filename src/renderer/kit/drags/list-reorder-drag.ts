import { flushSync } from 'react-dom'
import {
  clampReorderTop,
  type ReorderRow,
  reorderScrollStep,
  reorderShift,
  reorderSlotSize,
  reorderTargetIndex,
} from '../../../domain/workbench/list-reorder'
import { isCalm } from '../look/calm'
import { toStylePixels } from '../look/style-pixels'
import { type DragPress, startPointerDrag } from './pointer-drag'

interface ListReorder {
  /** The scrolling element around the rows. */
  list: HTMLElement
  /** Finds the rows, seen from the list. */
  itemSelector: string
  sourceId: string
  idOf(row: HTMLElement): string | undefined
  onStart(): void
  /** Only called when the row was dropped at another place. */
  onDrop(sourceId: string, targetId: string, before: boolean): void
  onEnd(): void
}

const REORDER_SETTLE_MS = 170
const REORDER_EASING = 'cubic-bezier(.2, 0, 0, 1)'
const REORDER_TRANSITION = `transform ${REORDER_SETTLE_MS}ms ${REORDER_EASING}`

/** Lets the pressed row of a vertical list follow the pointer, while the rows that it passes make room. */
export function startListReorderDrag(press: DragPress, reorder: ListReorder): void {
  const { list, itemSelector, sourceId, idOf } = reorder
  const pressY = press.clientY
  let lifted: LiftedRow | undefined

  startPointerDrag(press, {
    ghost: false,
    start() {
      const rows = [...list.querySelectorAll<HTMLElement>(itemSelector)]
      const sourceIndex = rows.findIndex(row => idOf(row) === sourceId)
      if (sourceIndex < 0) return
      lifted = new LiftedRow(list, rows, sourceIndex, pressY)
      reorder.onStart()
    },
    move: event => lifted?.follow(event.clientY),
    end({ cancelled }) {
      const target = cancelled ? undefined : lifted?.target()
      const targetId = target && idOf(target.row)
      const apply = () => {
        if (target && targetId !== undefined) reorder.onDrop(sourceId, targetId, target.before)
        reorder.onEnd()
      }
      if (lifted) lifted.settle(apply)
      else apply()
    },
  })
}

/** All positions are style pixels within the list's content, so scrolling does not change them. */
class LiftedRow {
  readonly #list: HTMLElement
  readonly #rows: readonly HTMLElement[]
  readonly #slots: readonly ReorderRow[]
  readonly #sourceIndex: number
  readonly #pressPosition: number
  #targetIndex: number

  constructor(list: HTMLElement, rows: readonly HTMLElement[], sourceIndex: number, pressY: number) {
    this.#list = list
    this.#rows = rows
    // Unlike boxes on screen, offsets leave out that a row may still glide to its place after an earlier drag.
    this.#slots = rows.map(({ offsetTop, offsetHeight }) => ({ top: offsetTop, height: offsetHeight }))
    this.#sourceIndex = sourceIndex
    this.#targetIndex = sourceIndex
    this.#pressPosition = this.#contentPosition(pressY)
    for (const row of rows) row.style.transition = row === this.#source ? 'none' : REORDER_TRANSITION
  }

  get #source(): HTMLElement {
    return this.#rows[this.#sourceIndex]!
  }

  follow(pointerY: number): void {
    const { top, bottom } = this.#list.getBoundingClientRect()
    this.#list.scrollTop += reorderScrollStep(pointerY, top, bottom)

    const slot = this.#slots[this.#sourceIndex]!
    const wanted = slot.top + this.#contentPosition(pointerY) - this.#pressPosition
    const sourceTop = clampReorderTop(this.#slots, this.#sourceIndex, wanted)
    shift(this.#source, sourceTop - slot.top)
    this.#makeRoom(reorderTargetIndex(this.#slots, this.#sourceIndex, sourceTop))
  }

  /** The row whose place the lifted one has taken. */
  target(): { row: HTMLElement; before: boolean } | undefined {
    const row = this.#rows[this.#targetIndex]!
    return row === this.#source ? undefined : { row, before: this.#targetIndex < this.#sourceIndex }
  }

  /** Applies the outcome, and lets the row glide from where it was let go to where it stands then. */
  settle(apply: () => void): void {
    const releasedAt = this.#source.getBoundingClientRect().top
    for (const row of this.#rows) {
      row.style.transition = ''
      row.style.transform = ''
    }
    flushSync(apply)
    const distance = toStylePixels(releasedAt - this.#source.getBoundingClientRect().top)
    this.#source.animate([{ transform: `translateY(${distance}px)` }, { transform: 'none' }], {
      duration: isCalm() ? 0 : REORDER_SETTLE_MS,
      easing: REORDER_EASING,
    })
  }

  #makeRoom(targetIndex: number): void {
    if (targetIndex === this.#targetIndex) return
    this.#targetIndex = targetIndex
    const slotSize = reorderSlotSize(this.#slots, this.#sourceIndex)
    this.#rows.forEach((row, index) => {
      if (row !== this.#source) shift(row, reorderShift(index, this.#sourceIndex, targetIndex, slotSize))
    })
  }

  #contentPosition(windowY: number): number {
    return toStylePixels(windowY - this.#list.getBoundingClientRect().top) + this.#list.scrollTop
  }
}

function shift(row: HTMLElement, distance: number): void {
  row.style.transform = distance === 0 ? '' : `translateY(${distance}px)`
}
