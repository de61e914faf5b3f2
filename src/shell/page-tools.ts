import type { UserInput } from './page/site-report'
import type { Off, On } from './subscription'

/** A call that the page, or all of Chromium, can no longer answer. */
export class CallCutOff extends Error {}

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

/** Where the pointer is in a page, and in the frame whose own process draws that place. */
export interface PointerPlace {
  x: number
  y: number
  inFrame?: { frame: string; x: number; y: number }
}

/** A command of the protocol's Input domain. */
export type PageInput = readonly [method: string, params: object, inFrame?: PointerPlace['inFrame']]

/** Looks into a browser page and acts on it. */
export interface PageTools {
  /** Gives the value of an expression in a named world, which the site cannot see. */
  run(code: string, options: { world: string; frame?: string }): Promise<unknown>
  frames(): Promise<PageFrame[]>
  send(method: string, params?: object, frame?: string): Promise<unknown>
  protocol: On<ProtocolMessage>
  /**
   * Sends input to the page alone, as from a person, until the user presses something there. What the user types
   * meanwhile goes where it would have gone, and the page's key rules and the menus pay no heed to the keys.
   */
  input(...events: PageInput[]): Promise<void>
  userInput: On<UserInput>
  /** Tells of each press or key that the page gets by `input`. What the user has forestalled is none. */
  agentPresses: On
  pretendFocus(): Off
  /** Of the page itself, and none of its frames. Null when the signal comes first. */
  nextFileChooser(signal: AbortSignal): Promise<FileChooser | null>
}
