/*
 * Builds what a step can read: its inputs, and a lookup for references to parameters, inputs and
 * the outputs of other nodes. Without inputs of its own, a step gets the output of each node it
 * needs, under that node's name.
 */
import type { DefinedNode } from '../../../domain/workflows/definition'
import { partOf, type Reference, resolveInput } from '../../../domain/workflows/references'
import { invalidArgument } from '../../requests/failure'

export interface StepValues {
  /** What the step reads. */
  inputs: Record<string, unknown>
  valueOf(reference: Reference): unknown
}

/** `outputs` has those of all nodes that the step waited for. */
export function stepValues(
  { needs, inputs }: DefinedNode,
  outputs: ReadonlyMap<string, unknown>,
  params: Record<string, unknown>,
): StepValues {
  const given: Record<string, unknown> = {}
  const values: StepValues = {
    inputs: given,
    valueOf({ source, name, way }) {
      const whole =
        source === 'nodes' ? outputs.get(name) : partOf(source === 'params' ? params : given, [name])
      const value = partOf(whole, way)
      // A bare name without a value gives undefined; a path that leads nowhere is an error.
      if (value === undefined && way.length > 0)
        throw invalidArgument(`The value of "${name}" has no "${way.join('.')}".`)
      return value
    },
  }
  const entries = inputs
    ? Object.entries(inputs).map(([name, input]) => [
        name,
        typeof input === 'string' ? resolveInput(input, values.valueOf) : input,
      ])
    : needs.map(need => [need, outputs.get(need)])
  // Filled last, so `given` is still empty while the inputs are resolved, and one input cannot
  // build on another.
  Object.assign(given, Object.fromEntries(entries))
  return values
}
