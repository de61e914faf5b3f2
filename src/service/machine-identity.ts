import { arch, platform } from 'node:os'
import { versions } from '../generated/versions'

/** How this service calls itself, its system and its processor, in the words that clients compare. */
export function machineIdentity() {
  return {
    version: versions.products.desktop,
    os: platform() === 'darwin' ? 'macos' : 'linux',
    architecture: arch() === 'arm64' ? 'arm64' : 'x86_64',
  }
}
