import type { TerminalGrid, TerminalInputEcho } from '../../../../domain/terminals/grid'
import type { TerminalComposition } from '../drawing/composition-layout'
import { hasSameCursorLine } from './cursor-line'
import { BACKSPACE, hasComeTrue, hasVisibleText } from './predicted-edit'
import {
  beginEpoch,
  MAX_PREDICTED_INPUTS,
  type PredictionEpoch,
  projectedOn,
  rebase,
  type TypedInput,
  withInput,
} from './prediction-epoch'

/** Input that shows as it is typed: no control characters, and nothing that joins what stands before it. */
const PLAIN_TEXT = /^(?![\p{M}\u200d])(?:\u200d|[^\p{Cc}\p{Cf}]){1,256}$/u

/** An echo that comes sooner is the better picture: letters would only flash their underline. */
const ECHO_OVERDUE_AFTER_MS = 30

interface ProjectedComposition {
  composition: TerminalComposition
  /** When more of what was typed is to be shown, if its echo has not come by then. */
  showsMoreAt?: number
}

/**
 * Predicts how typed letters will look, and holds that against what the terminal shows and how far its program has
 * got with the input. Any doubt ends a prediction, and the next one begins when the program has caught up.
 */
export class TerminalInputPredictor {
  readonly #streamId: string
  #grid: TerminalGrid | undefined
  #epoch: PredictionEpoch | undefined
  #hasEcho = false
  #wasOwnEchoSeen = false
  #lastSequence = 0n
  #evaluated = 0n
  /** Nothing is predicted before the program has got so far. */
  #boundary = 0n
  /** What was typed meanwhile. */
  #waiting: TypedInput[] = []

  constructor(streamId: string) {
    this.#streamId = streamId
  }

  reset(): void {
    this.#epoch = undefined
    this.#waiting = []
    this.#boundary = this.#lastSequence
  }

  submit(input: TypedInput): void {
    this.#lastSequence = input.sequence
    if (input.text !== BACKSPACE && !PLAIN_TEXT.test(input.text)) this.reset()
    else if (!this.#hasEcho || !this.#grid?.cursor) return
    else if (this.#evaluated < this.#boundary) this.#wait(input)
    else this.#follow(this.#epoch ? withInput(this.#epoch, input) : beginEpoch(this.#grid, [input]))
  }

  observe(grid: TerminalGrid, echo: TerminalInputEcho | undefined): void {
    const previous = this.#grid
    const isOwnEcho = echo?.streamId === this.#streamId
    this.#grid = grid
    this.#hasEcho = echo !== undefined
    if (isOwnEcho) this.#evaluated = BigInt(echo.evaluatedSequence)
    if (!previous || !grid.cursor || !echo || !hasSameModes(previous, grid)) {
      this.reset()
    } else if (isOwnEcho) {
      this.#wasOwnEchoSeen = true
      this.#compare(previous, grid, BigInt(echo.writtenSequence))
    } else if (this.#wasOwnEchoSeen) {
      // Somebody else types here, too.
      this.reset()
    }
  }

  /** Puts what is predicted in front of what an input method composes. */
  project(native: TerminalComposition, now: number): ProjectedComposition {
    const epoch = this.#epoch && this.#grid && projectedOn(this.#epoch, this.#grid)
    const showsAt = epoch ? timeToShow(epoch, this.#evaluated) : undefined
    if (!epoch || showsAt === undefined || showsAt > now) {
      return { composition: this.#anchored(native), ...(showsAt !== undefined && { showsMoreAt: showsAt }) }
    }
    const { text, eraseBefore } = epoch.inputs.at(-1)!.edit
    const { length } = text
    const predicted = {
      rangeStart: 0,
      rangeEnd: length,
      underlineStyle: 'dotted',
      underlineThickness: 'thin',
    }
    return {
      composition: {
        text: text + native.text,
        selectionStart: native.selectionStart + length,
        selectionEnd: native.selectionEnd + length,
        formats: [
          predicted,
          ...native.formats.map(format => ({
            ...format,
            rangeStart: format.rangeStart + length,
            rangeEnd: format.rangeEnd + length,
          })),
        ],
        eraseBefore,
        predictedLength: length,
      },
    }
  }

  #wait(input: TypedInput): void {
    if (this.#waiting.length === MAX_PREDICTED_INPUTS) this.reset()
    else this.#waiting.push(input)
  }

  #follow(epoch: PredictionEpoch | undefined): void {
    if (epoch) this.#epoch = epoch
    else this.reset()
  }

  #compare(previous: TerminalGrid, grid: TerminalGrid, written: bigint): void {
    const isOnItsWay = ({ sequence }: TypedInput) => sequence > written
    if (!this.#epoch && this.#waiting.length > 0 && this.#evaluated >= this.#boundary) {
      // What the program has already got shows by itself.
      const waiting = this.#waiting.filter(isOnItsWay)
      this.#waiting = []
      this.#follow(beginEpoch(grid, waiting))
    }
    const epoch = this.#epoch
    if (!epoch) return
    const isLineSame = hasSameCursorLine(grid, epoch.base)
    const shown = epoch.inputs.findLastIndex(input => !isOnItsWay(input) && hasComeTrue(input.edit, grid))
    if (shown >= 0) {
      const isProven = !isLineSame && hasVisibleText(epoch.inputs[shown]!.edit)
      const confidence = isProven ? 'confirmed' : epoch.confidence
      this.#follow(rebase({ ...epoch, confidence }, grid, epoch.inputs.slice(shown + 1)))
      this.#suppressIfWrong()
    } else if (epoch.inputs.length === 0) {
      this.#epoch = hasSameCursorLine(grid, previous) ? { ...epoch, base: grid } : undefined
    } else if (!isLineSame && this.#isAnyEvaluated(epoch)) {
      this.#follow(beginEpoch(grid, epoch.inputs.filter(isOnItsWay)))
    } else {
      if (isLineSame) this.#epoch = rebase(epoch, grid, epoch.inputs)
      this.#suppressIfWrong()
    }
  }

  /** The program has had its time for an input, and has not shown it. */
  #suppressIfWrong(): void {
    if (this.#epoch && this.#isAnyEvaluated(this.#epoch)) {
      this.#epoch = { ...this.#epoch, confidence: 'suppressed' }
    }
  }

  #isAnyEvaluated({ inputs }: PredictionEpoch): boolean {
    return inputs.some(({ sequence }) => sequence <= this.#evaluated)
  }

  /** What is composed behind letters that are not shown yet stands where it will stand with them. */
  #anchored(native: TerminalComposition): TerminalComposition {
    const last = this.#epoch?.inputs.at(-1)
    const cursor = this.#grid?.cursor
    if (native.text === '' || !last || !cursor || cursor.row !== this.#epoch?.base.cursor?.row) return native
    return { ...native, anchor: { row: cursor.row, column: last.edit.caretColumn } }
  }
}

/** Undefined while there is nothing to show, or no reason to trust it. */
function timeToShow({ inputs, confidence }: PredictionEpoch, evaluated: bigint): number | undefined {
  const isJustComposed = inputs.every(
    ({ origin, sequence }) => origin === 'composition' && sequence > evaluated,
  )
  const isTrusted = confidence === 'confirmed' || (confidence === 'learning' && isJustComposed)
  if (inputs.length === 0 || !isTrusted) return undefined
  // What was composed is on the screen already and must not vanish for a moment.
  return Math.min(
    ...inputs.map(({ origin, typedAt }) => (origin === 'composition' ? 0 : typedAt + ECHO_OVERDUE_AFTER_MS)),
  )
}

function hasSameModes(one: TerminalGrid, other: TerminalGrid): boolean {
  return (
    one.columns === other.columns &&
    one.rows === other.rows &&
    one.screen === other.screen &&
    MODES.every(mode => one.input[mode] === other.input[mode])
  )
}

const MODES = [
  'applicationCursor',
  'bracketedPaste',
  'focusReporting',
  'wheelRouting',
  'mouseTracking',
  'mouseEncoding',
] as const
