import { versions } from '../../generated/versions'
import { machineIdentity } from '../machine-identity'
import { ownBuild } from './program-folder'

/** What clients compare with their own build before they speak to this service. */
export function probe() {
  const { version, os, architecture } = machineIdentity()
  const { protocols, keeperRuntimeLayout, agentIntegration } = versions
  return {
    productVersion: version,
    os,
    architecture,
    protocolMajor: protocols.service.major,
    protocolMinor: protocols.service.minor,
    keeperProtocol: protocols.keeper,
    keeperRuntimeLayout,
    agentIntegrationVersion: agentIntegration,
    build: ownBuild(),
  }
}
