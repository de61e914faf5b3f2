import type { Program } from './installation'

/** Who starts the programs, and the service again after a fault and at the next start of the machine. */
export interface ServiceManager {
  isRegistered(): boolean
  register(): Promise<void>
  unregister(): void
  start(program: Program): Promise<void>
  /** Ends a program in such a way that it is not started again. */
  stop(program: Program): Promise<void>
  /** What the user's desktop has told it since, such as its display: it may start the service before anybody logs in. */
  variables(): Promise<Record<string, string>>
}
