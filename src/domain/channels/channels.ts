import { agentChannels } from './agent-channels'
import { alarmChannels, alarmPushes } from './alarm-channels'
import { applicationChannels, applicationPushes } from './application-channels'
import { browserChannels, browserPushes } from './browser-channels'
import type { PushChannel, RequestChannel } from './channel'
import { documentChannels } from './document-channels'
import { explorerChannels } from './explorer-channels'
import { fileChannels } from './file-channels'
import { gitChannels } from './git-channels'
import { machineChannels, machinePushes } from './machine-channels'
import { openRequestChannels, openRequestPushes } from './open-request-channels'
import { portChannels } from './port-channels'
import { preferenceChannels, preferencePushes } from './preference-channels'
import { previewChannels } from './preview-channels'
import { serverChannels, serverPushes } from './server-channels'
import { terminalChannels } from './terminal-channels'
import { transferChannels, transferPushes } from './transfer-channels'
import { updateChannels, updatePushes } from './update-channels'
import { workspaceChannels } from './workspace-channels'

/** Every request that a main window's page can make, by the name of its bridge member. */
export const requests = {
  ...applicationChannels,
  ...openRequestChannels,
  ...alarmChannels,
  ...preferenceChannels,
  ...machineChannels,
  ...serverChannels,
  ...portChannels,
  ...workspaceChannels,
  ...terminalChannels,
  ...agentChannels,
  ...fileChannels,
  ...explorerChannels,
  ...transferChannels,
  ...gitChannels,
  ...documentChannels,
  ...browserChannels,
  ...previewChannels,
  ...updateChannels,
}

/** Everything the core pushes to main windows, by the name of the bridge member that subscribes to it. */
export const pushes = {
  ...applicationPushes,
  ...openRequestPushes,
  ...alarmPushes,
  ...preferencePushes,
  ...machinePushes,
  ...serverPushes,
  ...transferPushes,
  ...browserPushes,
  ...updatePushes,
}

export type Requests = {
  [Member in keyof typeof requests]: (typeof requests)[Member] extends RequestChannel<infer Call>
    ? Call
    : never
}

export type Pushes = {
  [Member in keyof typeof pushes]: (typeof pushes)[Member] extends PushChannel<infer Value> ? Value : never
}
