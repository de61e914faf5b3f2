import type { SiteCaller } from '../page/site-messages'

/** Which connections of a partition a machine takes over: those that would end on its own loopback, or all. */
export type DetourKind = 'loopback' | 'everything'

/** A port of this computer that leads to a machine: to one port there, or to all as a SOCKS proxy. */
export interface MachineWay {
  port: number
  isProxy: boolean
}

/** What the core tells the proxy's process. */
export type ProxyOrder =
  /** Whoever names the partition has to know its password. */
  | { type: 'login'; partition: string; password: string }
  /** Answered with "done" as soon as no connection over the earlier route is left. */
  | { type: 'route'; partition: string; detour: DetourKind | null; id: number }
  /** Answers "asks", with nothing when nothing leads there. */
  | { type: 'led'; id: number; way: MachineWay | null }
  | { type: 'heard'; id: number }
  /** Answers "calls". */
  | { type: 'allowed'; id: number; isAllowed: boolean }
  /** Answers "seeks". */
  | { type: 'found'; id: number; callers: SiteCaller[] }
  /** Comes once all partitions are known: without its route, one would reach this computer in place of its machine. */
  | { type: 'listen'; port: number }

/** What that tells the core. */
export type ProxyNews =
  | { type: 'listening'; port: number }
  | { type: 'done'; id: number }
  /** Where does the partition's machine take a connection with this server? */
  | { type: 'asks'; partition: string; host: string; port: number; id: number }
  /** May a site call the programs of the computer whose pages the partition has? */
  | { type: 'calls'; partition: string; caller: string; id: number }
  /** Who in the partition's pages is asking for this address just now? */
  | { type: 'seeks'; partition: string; method: string; url: string; id: number }
  /** The browser learns of the failure only after the core has "heard" its cause. */
  | { type: 'failed'; partition: string; server: string; cause: ConnectionFailure; id: number }

/** Chromium's names, which it cannot find out itself behind a proxy. */
export type ConnectionFailure =
  | 'ERR_NAME_NOT_RESOLVED'
  | 'ERR_CONNECTION_REFUSED'
  | 'ERR_CONNECTION_TIMED_OUT'
  | 'ERR_ADDRESS_UNREACHABLE'
  | 'ERR_INTERNET_DISCONNECTED'
  | 'ERR_EMPTY_RESPONSE'
  | 'ERR_INVALID_HTTP_RESPONSE'
