/*
 * Tells in what state the agent service is, and installs it on this computer. The status has two
 * routes: with a client, one successful request is enough for READY, and without one the local
 * service is inspected and localStatus turns the findings into a state. Installation judges by
 * what the installer returns and does not inspect again.
 */
import type { AgentServiceStatus } from '../../domain/agents/agent-service-status'
import { versions } from '../../generated/versions'
import {
  inspectLocalService,
  installLocalServiceForCurrentBuild,
  type LocalServiceStatus,
} from '../../infrastructure/local-service/local-service'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { t } from '../../locales/i18n'
import { computer } from '../../shell/application'

const AGENT_INTEGRATION_VERSION = versions.agentIntegration

/** Of the machine that a window shows, or of this computer when it shows none. */
export async function agentServiceStatus(client: ServiceClient | undefined): Promise<AgentServiceStatus> {
  const targetVersion = versions.products.desktop
  if (!client) return localStatus(await inspectLocalService(targetVersion))
  // Any answer says that the service is there.
  await client.getAgentSettings()
  // Reached only when the request above succeeded. If it fails, the caller gets the rejection and
  // no status.
  const detail = t('main.agentService.connected', { mcp: AGENT_INTEGRATION_VERSION })
  return { state: 'READY', targetVersion, installedVersion: targetVersion, detail }
}

export async function installAgentService(): Promise<AgentServiceStatus> {
  const service = await installLocalServiceForCurrentBuild(computer)
  const { targetVersion, updateRequired } = service
  const installedVersion = service.currentVersion ?? undefined
  // A version that is still unknown after the installation counts like a required update, so READY
  // from here carries a version.
  if (updateRequired || installedVersion === undefined) {
    const detail = t('main.agentService.unverified')
    return { state: 'UPDATE_REQUIRED', targetVersion, installedVersion, detail }
  }
  const detail = t('main.agentService.ready', { service: installedVersion })
  return { state: 'READY', targetVersion, installedVersion, detail }
}

/**
 * The order of the tests decides when several apply: a missing service comes first, then a client
 * that needs an update, then a service that needs one.
 */
function localStatus(service: LocalServiceStatus): AgentServiceStatus {
  const { targetVersion, currentVersion, currentAgentIntegrationVersion } = service
  if (currentVersion === null) {
    return { state: 'NOT_INSTALLED', targetVersion, detail: t('main.agentService.notInstalled') }
  }
  const found = { targetVersion, installedVersion: currentVersion }
  if (service.clientUpdateRequired) {
    // Hides the imported versions inside this block; these are just the values for the text.
    const versions = { service: currentVersion, client: targetVersion }
    return {
      ...found,
      state: 'CLIENT_UPDATE_REQUIRED',
      detail: t('main.agentService.clientUpdateRequired', versions),
    }
  }
  const versionsFound = { service: currentVersion, mcp: AGENT_INTEGRATION_VERSION }
  if (service.updateRequired) {
    // Here mcp is the integration version of this build, and installed is the one found, or a
    // translated word when none was reported.
    const installed = currentAgentIntegrationVersion ?? t('main.agentService.legacy')
    const detail = t('main.agentService.updateRequired', { ...versionsFound, installed })
    return { ...found, state: 'UPDATE_REQUIRED', detail }
  }
  return { ...found, state: 'READY', detail: t('main.agentService.readyWithMcp', versionsFound) }
}
