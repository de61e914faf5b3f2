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

/** The name under which a service is announced. It has one for each user of its machine. */
export function announcedName(user: string, machine: string): string {
  return `${announcedUser(user)}@${machine}`
}

/** A browser on Linux would cut the name at a dot. */
export function announcedUser(user: string): string {
  return user.replaceAll('.', '-')
}

/** Anybody on the network can claim this. Trust comes from the host key that the user pins. */
export interface BonjourService extends BonjourHint {
  hostname: string
  port: number
  serviceId: string
  protocolMajor: number
}

export function userOf({ name }: BonjourHint): string {
  return name.slice(0, name.indexOf('@'))
}
