import type { TerminalGrid } from '../../../../domain/terminals/grid'
import type { TextOrigin } from '../input/terminal-text-input'
import { hasSameCursorLine } from './cursor-line'
import { hasComeTrue, type PredictedEdit, predictEdit } from './predicted-edit'

export interface TypedInput {
  text: string
  /** The place of its last byte in the pane's input. */
  sequence: bigint
  origin: TextOrigin
  typedAt: number
}

/** A typed text with what the line looks like after it and all before it. */
interface PredictedInput extends TypedInput {
  edit: PredictedEdit
}

/** Predictions on one line, for as long as nothing contradicts them. */
export interface PredictionEpoch {
  /** The last grid that fits, without the predicted inputs. */
  base: TerminalGrid
  /** Nothing left of this column was typed here. */
  floor: number
  confidence: Confidence
  inputs: readonly PredictedInput[]
}

/**
 * Nothing is known of a line until a letter has appeared where it was expected. When the program has had its time and
 * has shown something else, or nothing, nothing more is predicted until that happens again.
 */
type Confidence = 'learning' | 'confirmed' | 'suppressed'

export const MAX_PREDICTED_INPUTS = 128

/** Undefined when an input's outcome is doubtful. */
export function beginEpoch(grid: TerminalGrid, inputs: readonly TypedInput[]): PredictionEpoch | undefined {
  const floor = grid.cursor?.column ?? 0
  return rebase({ base: grid, floor, confidence: 'learning', inputs: [] }, grid, inputs)
}

export function withInput(epoch: PredictionEpoch, input: TypedInput): PredictionEpoch | undefined {
  if (epoch.inputs.length === MAX_PREDICTED_INPUTS) return undefined
  const edit = predictEdit(epoch.base, epoch.floor, input.text, epoch.inputs.at(-1)?.edit)
  return edit && { ...epoch, inputs: [...epoch.inputs, { ...input, edit }] }
}

/** Predicts the given inputs anew on another grid. */
export function rebase(
  epoch: PredictionEpoch,
  base: TerminalGrid,
  inputs: readonly TypedInput[],
): PredictionEpoch | undefined {
  let rebased: PredictionEpoch | undefined = { ...epoch, base, inputs: [] }
  for (const input of inputs) rebased = rebased && withInput(rebased, input)
  return rebased
}

/** The epoch as it holds on a grid that may show some of its inputs already. */
export function projectedOn(epoch: PredictionEpoch, grid: TerminalGrid): PredictionEpoch | undefined {
  if (hasSameCursorLine(grid, epoch.base)) return epoch
  const shown = epoch.inputs.findLastIndex(({ edit }) => hasComeTrue(edit, grid))
  return shown < 0 ? undefined : rebase(epoch, grid, epoch.inputs.slice(shown + 1))
}
