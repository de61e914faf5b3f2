import { announcedUser, type BonjourService, userOf } from '../discovery/bonjour-service'
import { type ConnectionProfile, type CredentialKind, storesSecret } from './connection-profile'
import { defaultOverride, type LocalConnectionOverride } from './local-connection-override'

/** A saved machine, with this device's choices about it if there are any. */
export interface SavedServer {
  profile: ConnectionProfile
  override?: LocalConnectionOverride
}

/** What the user has entered about a server. */
export interface ServerForm {
  name: string
  host: string
  port: string
  username: string
  fingerprint: string
  identityFile: string
  proxyJump: string
  credentialKind: CredentialKind
  /** Empty to keep the stored one. */
  secret: string
  synchronize: boolean
  /** What was picked from the local network. */
  discovered?: BonjourService
}

export function serverForm({ profile, override }: Partial<SavedServer> = {}): ServerForm {
  return {
    name: profile?.displayName ?? '',
    host: profile?.hostnames[0] ?? '',
    port: String(profile?.sshPort ?? 22),
    username: profile?.sshUsername ?? '',
    fingerprint: profile?.hostKeyFingerprints[0] ?? '',
    identityFile: override?.identityReference ?? '',
    proxyJump: override?.proxyJump ?? '',
    credentialKind: profile?.credentialKind ?? 'system-agent',
    secret: '',
    synchronize: false,
  }
}

/** The records to store, not yet checked. `newId` gives a random UUID. */
export function serverFromForm(
  form: ServerForm,
  edited: SavedServer | undefined,
  nowUnixMs: string,
  newId: () => string,
): Required<SavedServer> {
  const before = edited?.profile
  const connectionId = before?.connectionId ?? newId()
  const profile: ConnectionProfile = {
    ...before,
    connectionId,
    serviceId: expectedServiceId(form, before),
    displayName: form.name.trim(),
    sshUsername: form.username.trim(),
    sshPort: Number(form.port),
    hostnames: withFirst(form.host.trim(), before?.hostnames),
    hostKeyFingerprints: withFirst(form.fingerprint.trim(), before?.hostKeyFingerprints),
    credentialId: storesSecret(form.credentialKind) ? before?.credentialId || newId() : '',
    credentialKind: form.credentialKind,
    operatingSystem: before?.operatingSystem ?? '',
    architecture: before?.architecture ?? '',
    lastKnownServiceVersion: before?.lastKnownServiceVersion ?? '',
    createdAtUnixMs: before?.createdAtUnixMs ?? nowUnixMs,
    updatedAtUnixMs: nowUnixMs,
  }
  const {
    identityReference: _file,
    proxyJump: _jump,
    ...others
  } = edited?.override ?? defaultOverride(connectionId)
  const identityReference = form.identityFile.trim()
  const proxyJump = form.proxyJump.trim()
  return {
    profile,
    override: { ...others, ...(identityReference && { identityReference }), ...(proxyJump && { proxyJump }) },
  }
}

/** The form shows only the first entry of a list. The others belong to that one. */
function withFirst(first: string, list: string[] = []): string[] {
  return first === list[0] ? list : [first]
}

/**
 * Connects refuse any other service than this. Another account has a service of its own, and so has a machine with
 * another key, at whatever address.
 */
function expectedServiceId(form: ServerForm, before: ConnectionProfile | undefined): string {
  const { discovered, host, port, username, fingerprint } = form
  const isAsFound =
    discovered?.hostname === host.trim() &&
    discovered.port === Number(port) &&
    userOf(discovered) === announcedUser(username.trim())
  if (isAsFound) return discovered.serviceId
  const isSame =
    before?.sshUsername === username.trim() && before.hostKeyFingerprints.includes(fingerprint.trim())
  return isSame ? before.serviceId : ''
}
