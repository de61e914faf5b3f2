import type { RequestChannel, Signature } from './channel'
import { terminalChannels } from './terminal-channels'
import { workspaceChannels } from './workspace-channels'

/** Every request that a main window's page can make, by the name of its bridge member. */
export const requests = {
  ...workspaceChannels,
  ...terminalChannels,
}

export type Requests = {
  [Member in keyof typeof requests]: (typeof requests)[Member] extends RequestChannel<infer Call>
    ? Call
    : never
}

export type Reply<Call extends Signature> = ReturnType<Call>
