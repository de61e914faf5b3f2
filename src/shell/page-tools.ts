import type { UserInput } from './page/site-report'
import type { Off, On } from './subscription'

export interface PageFrame {
  id: string
  parent?: string
  processRoot: string
  url: string
}

export interface ProtocolMessage {
  method: string
  params: unknown
  frame?: string
}

export interface FileChooser {
  several: boolean
  give(paths: string[]): Promise<void>
}

/** Looks into a browser page and acts on it. */
export interface PageTools {
  /** Runs code in the named world, or in the site's own. */
  run(code: string, options?: { world?: string; frame?: string; gesture?: boolean }): Promise<unknown>
  frames(): Promise<PageFrame[]>
  send(method: string, params?: object, frame?: string): Promise<unknown>
  protocol: On<ProtocolMessage>
  input(method: string, params: object): Promise<void>
  userInput: On<UserInput>
  pretendFocus(): Off
  nextFileChooser(limitMs: number): Promise<FileChooser | null>
}
