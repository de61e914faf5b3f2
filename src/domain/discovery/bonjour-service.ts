/** Under this type services announce the SSH server that leads to them. */
export const BONJOUR_NAME = 'quilfen-ssh'
export const BONJOUR_TYPE = `_${BONJOUR_NAME}._tcp`
export const BONJOUR_DOMAIN = 'local.'

/** An instance that was seen on the local network. */
export interface BonjourHint {
  /** The index of the network interface; 0 for any. */
  interface: number
  domain: string
  name: string
}

/** Anybody on the network can claim this. Trust comes from the host key that the user pins. */
export interface BonjourService extends BonjourHint {
  hostname: string
  port: number
  serviceId: string
  protocolMajor: number
}
