import { join } from 'node:path'
import type { ClientBuild } from '../local-service/local-service'
import { nodeProgram } from '../node-program'
import { runProgram } from '../run-program'
import type { RemotePlatform } from './release-manifest'

const MAXIMUM_OUTPUT_BYTES = 4096

/** The folder with the service for other machines. A package brings it along, a checkout makes it at first need. */
export async function provideRemoteArtifacts(
  { packaged, resources }: ClientBuild,
  { os, architecture }: RemotePlatform,
): Promise<string> {
  if (packaged) return join(resources, 'RemoteArtifacts')
  const checkout = join(resources, '../..')
  const words = [join(checkout, 'scripts/remote-artifacts.mjs'), os, architecture]
  const { status, output } = await runProgram(nodeProgram(), words, MAXIMUM_OUTPUT_BYTES, 'drop')
  // By the word "artifact" the page knows not to try again.
  if (status !== 0)
    throw new Error(`The service artifact for ${os}/${architecture} could not be made. ${output}`)
  return join(checkout, 'RemoteArtifacts')
}
