import { agentChannels } from './agent-channels'
import {
  agentMonitorChannels,
  agentMonitorFeedChannels,
  agentMonitorFeedPushes,
  agentMonitorPushes,
} from './agent-monitor-channels'
import { alarmChannels, alarmPushes } from './alarm-channels'
import { applicationChannels, applicationPushes } from './application-channels'
import { browserChannels, browserPushes } from './browser-channels'
import type { PushChannel, RequestChannel } from './channel'
import { documentChannels } from './document-channels'
import { explorerChannels } from './explorer-channels'
import { fileAccessChannels, fileAccessPushes } from './file-access-channels'
import { fileChannels } from './file-channels'
import { gitChannels } from './git-channels'
import { machineChannels, machinePushes } from './machine-channels'
import { openRequestChannels, openRequestPushes } from './open-request-channels'
import { passwordChannels } from './password-channels'
import { portChannels } from './port-channels'
import { preferenceChannels, preferencePushes } from './preference-channels'
import { previewChannels } from './preview-channels'
import { reviewChannels, reviewPushes } from './review-channels'
import { serverChannels, serverPushes } from './server-channels'
import { telemetryChannels, telemetryPushes } from './telemetry-channels'
import { terminalChannels } from './terminal-channels'
import { transferChannels, transferPushes } from './transfer-channels'
import { updateChannels, updatePushes } from './update-channels'
import { workflowChannels } from './workflow-channels'
import { workspaceChannels } from './workspace-channels'

/** Every request that a main window's page can make, by the name of its bridge member. */
export const requests = {
  ...applicationChannels,
  ...telemetryChannels,
  ...fileAccessChannels,
  ...openRequestChannels,
  ...alarmChannels,
  ...preferenceChannels,
  ...machineChannels,
  ...serverChannels,
  ...portChannels,
  ...workspaceChannels,
  ...terminalChannels,
  ...agentChannels,
  ...agentMonitorFeedChannels,
  ...fileChannels,
  ...explorerChannels,
  ...transferChannels,
  ...gitChannels,
  ...documentChannels,
  ...reviewChannels,
  ...browserChannels,
  ...passwordChannels,
  ...previewChannels,
  ...updateChannels,
  ...workflowChannels,
}

/** Everything the core pushes to main windows, by the name of the bridge member that subscribes to it. */
export const pushes = {
  ...applicationPushes,
  ...telemetryPushes,
  ...fileAccessPushes,
  ...openRequestPushes,
  ...alarmPushes,
  ...preferencePushes,
  ...machinePushes,
  ...agentMonitorFeedPushes,
  ...serverPushes,
  ...transferPushes,
  ...reviewPushes,
  ...browserPushes,
  ...updatePushes,
}

/**
 * What the page of each kind of window may ask for, and what it is told. A request on any other channel is refused, and
 * a push does not reach it.
 */
export const channelsByWindow = {
  main: [requests, pushes],
  panel: [agentMonitorChannels, agentMonitorPushes],
  guide: [preferenceChannels, fileAccessChannels, preferencePushes, telemetryPushes],
} as const

/** The kinds of windows whose pages use a channel. */
export function windowsUsing(channel: string): (keyof typeof channelsByWindow)[] {
  const kinds = Object.keys(channelsByWindow) as (keyof typeof channelsByWindow)[]
  return kinds.filter(kind =>
    channelsByWindow[kind].some(channels => Object.values(channels).some(({ name }) => name === channel)),
  )
}

export type Requests = {
  [Member in keyof typeof requests]: (typeof requests)[Member] extends RequestChannel<infer Call>
    ? Call
    : never
}

export type Pushes = {
  [Member in keyof typeof pushes]: (typeof pushes)[Member] extends PushChannel<infer Value> ? Value : never
}
