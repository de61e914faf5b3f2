import type { RemotePlatform } from './release-manifest'

/** All that is ever run on a machine. Nothing in it varies but two checked digests. */

const SERVICE = '"$HOME/.local/bin/quilfen-service"'
const STAGING = '"$HOME/.cache/quilfen-bootstrap"'

export const BRIDGE_COMMAND = `exec ${SERVICE} bridge --stdio`
export const PROBE_COMMAND = `exec ${SERVICE} probe`

/** Answers in the form of a service's probe. */
export const PLATFORM_COMMAND = [
  'case "$(uname -s)" in Darwin) os=macos ;; Linux) os=linux ;; *) os=unsupported ;; esac',
  `printf '{"productVersion":"","os":"%s","architecture":"%s","protocolMajor":0,"protocolMinor":0}\\n' "$os" "$(uname -m)"`,
].join('; ')

export function uploadCommand(name: 'service-artifact' | 'quilfen-session-keeper'): string {
  return `umask 077 && mkdir -p ${STAGING} && cat > ${STAGING}/${name}`
}

/** Checks both uploads once more, installs them, and prints the probe of the installed service. */
export function remoteInstallCommand(
  os: RemotePlatform['os'],
  serviceDigest: string,
  keeperDigest: string,
): string {
  const check = os === 'macos' ? 'shasum -a 256' : 'sha256sum'
  const install = 'install-user-service "$PWD/quilfen-session-keeper" >&2'
  // It says in its own words when the home folder may hold no programs.
  const onLinux = [`sh "$PWD/service-artifact" ${install}`]
  const onMac = [
    'bundle=$(mktemp -d "$PWD/install.XXXXXX")',
    `trap 'rm -rf "$bundle"' EXIT`,
    'tar -xzf service-artifact -C "$bundle"',
    `"$bundle/Quillfen Service.app/Contents/MacOS/quilfen-service" ${install}`,
    // A shell that is replaced runs no trap.
    'rm -rf "$bundle"',
  ]
  return [
    'set -eu',
    `cd ${STAGING}`,
    `printf '%s  %s\\n' '${serviceDigest}' service-artifact '${keeperDigest}' quilfen-session-keeper | ${check} -c - >/dev/null`,
    'chmod 700 quilfen-session-keeper',
    ...(os === 'macos' ? onMac : onLinux),
    PROBE_COMMAND,
  ].join('; ')
}
