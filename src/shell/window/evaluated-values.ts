import type { Protocol } from 'devtools-protocol'

/** What documents have answered. One that has gone meanwhile says nothing. */
export async function valuesOf(
  answers: readonly Promise<Protocol.Runtime.EvaluateResponse>[],
): Promise<unknown[]> {
  const settled = await Promise.allSettled(answers)
  return settled.flatMap(answer => (answer.status === 'fulfilled' ? [answer.value.result.value] : []))
}
