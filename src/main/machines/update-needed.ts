/*
 * Turns the probed status of a service into the one update that has to come before a connection,
 * or undefined when none does.
 */
import type { ClientUpdateRequired, ServiceUpdateRequired } from '../../domain/machines/connecting'
import type { ServiceStatus } from '../../infrastructure/local-service/service-probe'

export type UpdateNeeded = ServiceUpdateRequired | ClientUpdateRequired

/** What the user has to settle before a machine can be connected, if anything. */
export function updateNeeded(status: ServiceStatus, installAllowed: boolean): UpdateNeeded | undefined {
  const { currentVersion, targetVersion, temporaryRuntimeMigrationRequired } = status
  // Tested before installAllowed, so a needed client update is reported even where installing is
  // allowed. With a null currentVersion the service's own update is considered instead.
  if (status.clientUpdateRequired && currentVersion !== null) {
    return { clientUpdateRequired: true, serverVersion: currentVersion, clientVersion: targetVersion }
  }
  if (!status.updateRequired || installAllowed) return undefined
  return { updateRequired: true, currentVersion, targetVersion, temporaryRuntimeMigrationRequired }
}
