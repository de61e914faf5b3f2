/** What the core tells the thread of the proxy. */
export type ProxyOrder =
  /** Whoever names the partition has to know its password. */
  | { type: 'login'; partition: string; password: string }
  /** Answered with "done" as soon as no connection over the earlier route is left. */
  | { type: 'route'; partition: string; socksPort: number | null; id: number }
  | { type: 'heard'; id: number }

/** What the thread tells the core. */
export type ProxyNews =
  | { type: 'listening'; port: number }
  | { type: 'done'; id: number }
  /** The browser learns of the failure only after the core has "heard" its cause. */
  | { type: 'failed'; partition: string; host: string; cause: ConnectionFailure; id: number }

/** Chromium's names, which it cannot find out itself behind a proxy. */
export type ConnectionFailure =
  | 'ERR_NAME_NOT_RESOLVED'
  | 'ERR_CONNECTION_REFUSED'
  | 'ERR_CONNECTION_TIMED_OUT'
  | 'ERR_ADDRESS_UNREACHABLE'
  | 'ERR_INTERNET_DISCONNECTED'
