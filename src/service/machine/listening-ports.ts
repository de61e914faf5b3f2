/*
 * Finds the listening ports from the kernel's socket tables on Linux and through systeminformation
 * on macOS. A port that is open for both IPv4 and IPv6 turns up twice, so duplicates are dropped
 * before sorting.
 */
import { readFile } from 'node:fs/promises'
import { platform } from 'node:os'

/** The TCP ports on which programs wait for connections, each once. */
export async function listListeningPorts(): Promise<number[]> {
  const ports = platform() === 'linux' ? await readLinuxPorts() : await readMacPorts()
  return [...new Set(ports)].sort((one, other) => one - other)
}

async function readLinuxPorts(): Promise<number[]> {
  // A kernel without IPv6 has no such file.
  const tables = await Promise.all(
    ['tcp', 'tcp6'].map(name => readFile(`/proc/net/${name}`, 'latin1').catch(() => '')),
  )
  // Remote port 0000 and state 0A mark a listening socket. The captured local port is hexadecimal:
  // 1F90 becomes 8080.
  const LISTENING = /^ *\d+: [0-9A-F]+:([0-9A-F]{4}) [0-9A-F]+:0000 0A /gm
  return [...tables.join('').matchAll(LISTENING)].map(([, port]) => parseInt(port!, 16))
}

async function readMacPorts(): Promise<number[]> {
  const { networkConnections } = await import('systeminformation/darwin/network-connections')
  return (await networkConnections())
    .filter(({ protocol, state }) => protocol.startsWith('tcp') && state === 'LISTEN')
    .map(({ localPort }) => Number(localPort))
}
