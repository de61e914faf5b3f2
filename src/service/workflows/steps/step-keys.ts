import { randomUUID } from 'node:crypto'

/** Whose step speaks. */
export interface StepCaller {
  runId: string
  /** As notifications name it. */
  source: string
}

/** The secrets of running steps. Each allows its step to notify the user, and nothing else. */
export class StepKeys {
  private readonly callers = new Map<string, StepCaller>()

  give(caller: StepCaller): string {
    const key = randomUUID()
    this.callers.set(key, caller)
    return key
  }

  caller(key: string): StepCaller | undefined {
    return this.callers.get(key)
  }

  end(key: string): void {
    this.callers.delete(key)
  }
}
