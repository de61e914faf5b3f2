/** One request: the channel's name, with the arguments a page sends and the reply it gets as `Call`. */
export interface RequestChannel<Call extends Signature> {
  readonly name: string
  /** What a page is told whose window may not use the channel. */
  readonly refusal?: string
  readonly call?: Call
}

/** One pushed channel, with the value that each message carries. */
export interface PushChannel<Value> {
  readonly name: string
  readonly value?: Value
}

// biome-ignore lint/suspicious/noExplicitAny: the one place that stands for every call
export type Signature = (...args: any[]) => unknown

export function request<Call extends Signature>(name: string, refusal?: string): RequestChannel<Call> {
  return { name, refusal }
}

export function pushed<Value = void>(name: string): PushChannel<Value> {
  return { name }
}
