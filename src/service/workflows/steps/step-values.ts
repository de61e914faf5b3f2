import type { DefinedNode } from '../../../domain/workflows/definition'
import { type Reference, resolveInput } from '../../../domain/workflows/references'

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
    valueOf({ source, name }) {
      if (source === 'nodes') return outputs.get(name)
      const named = source === 'params' ? params : given
      return Object.hasOwn(named, name) ? named[name] : undefined
    },
  }
  const entries = inputs
    ? Object.entries(inputs).map(([name, input]) => [
        name,
        typeof input === 'string' ? resolveInput(input, values.valueOf) : input,
      ])
    : needs.map(need => [need, outputs.get(need)])
  Object.assign(given, Object.fromEntries(entries))
  return values
}
