import { rmSync } from 'node:fs'
import { join } from 'node:path'

/** Where the things that ssh is lent lie in the data folder. */
export function sshFolders(dataFolder: string) {
  return {
    trust: join(dataFolder, 'ssh-trust'),
    agents: join(dataFolder, 'ssh-agents'),
    adapters: join(dataFolder, 'credential-adapters'),
    brokerSocket: join(dataFolder, 'run/credential-broker.sock'),
  }
}

/** Removes what an application that was killed has left. */
export function clearSSHLeases(dataFolder: string): void {
  const { trust, agents } = sshFolders(dataFolder)
  for (const folder of [trust, agents]) rmSync(folder, { recursive: true, force: true })
}
