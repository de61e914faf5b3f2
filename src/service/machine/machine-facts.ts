import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { cpus, platform } from 'node:os'
import { promisify } from 'node:util'

/** What stays the same for as long as the machine runs. Empty where it is not known. */
export interface MachineFacts {
  osVersion: string
  cpuBrand: string
}

export async function readMachineFacts(): Promise<MachineFacts> {
  const osVersion = platform() === 'linux' ? readLinuxVersion() : readMacVersion()
  return { osVersion: await osVersion.catch(() => ''), cpuBrand: cpus()[0]?.model ?? '' }
}

async function readLinuxVersion(): Promise<string> {
  return /^PRETTY_NAME="?(.*?)"?$/m.exec(await readFile('/etc/os-release', 'utf8'))?.[1] ?? ''
}

async function readMacVersion(): Promise<string> {
  const { stdout } = await promisify(execFile)('/usr/bin/sw_vers', ['-productVersion'])
  return `macOS ${stdout.trim()}`
}
