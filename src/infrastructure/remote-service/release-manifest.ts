/*
 * Reads the manifest and public key of a release folder, picks the service and the session keeper
 * for one platform, and gives out their bytes only once path, SHA-256 digest and signature have
 * passed. The manifest's form and version are checked before the key or an artifact is read. The
 * service is then dealt with before the keeper, and the first failure throws, so a caller gets
 * both or nothing.
 */
import { subtle, verify } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { isWholeNumber } from '../../domain/whole-number'

/** Every refusal here names the "manifest" or an "artifact": by that the page knows not to try again. */

export interface RemotePlatform {
  os: 'macos' | 'linux'
  architecture: 'arm64' | 'x86_64'
}

interface ReleaseArtifact extends RemotePlatform {
  kind: 'service' | 'session-keeper'
  path: string
  sha256: string
  signature: string
}

interface ReleaseManifest {
  serviceVersion: string
  artifacts: ReleaseArtifact[]
}

/** The very bytes that were checked. The file may have changed since. */
interface VerifiedArtifact {
  bytes: Buffer
  sha256: string
}

/** The service and its keeper for one platform, out of a folder with a manifest and the release's public key. */
export async function loadVerifiedArtifacts(
  artifactRoot: string,
  { os, architecture }: RemotePlatform,
  expectedVersion: string,
): Promise<{ service: VerifiedArtifact; keeper: VerifiedArtifact }> {
  const text = await readFile(join(artifactRoot, 'service-manifest.json'), 'utf8')
  const { serviceVersion, artifacts } = parseReleaseManifest(parseJson(text))
  if (serviceVersion !== expectedVersion) {
    throw new Error('Release manifest product version does not match the app.')
  }
  const publicKey = await readFile(join(artifactRoot, 'release-public-key.pem'), 'utf8')
  // Where two entries have the same kind and platform, the first one counts.
  const load = (kind: ReleaseArtifact['kind']) => {
    const artifact = artifacts.find(
      one => one.kind === kind && one.os === os && one.architecture === architecture,
    )
    if (!artifact) throw new Error(`Release manifest has no ${kind} artifact for ${os}/${architecture}.`)
    return readVerified(resolve(artifactRoot), artifact, publicKey)
  }
  return { service: await load('service'), keeper: await load('session-keeper') }
}

async function readVerified(
  root: string,
  { kind, path, sha256, signature }: ReleaseArtifact,
  publicKey: string,
): Promise<VerifiedArtifact> {
  const absolutePath = resolve(root, path)
  // The separator at the end matters: with the root `/r/rel`, a path that resolves to
  // `/r/rel-old/x` would pass a test for the bare prefix. The root itself, from the path `.`, is
  // refused as well.
  if (!absolutePath.startsWith(root + sep)) throw new Error('Artifact path escapes its release root.')
  const bytes = await readFile(absolutePath)
  // Both run beside the loop that carries the keys of open terminals.
  const digest = Buffer.from(await subtle.digest('SHA-256', bytes)).toString('hex')
  if (digest !== sha256) throw new Error(`${kind} artifact checksum mismatch.`)
  // Null leaves the digest to the type of the key, as Ed25519 requires. A key or signature that
  // makes `verify` fail with an error counts as unsigned, so both cases end in the same refusal,
  // which names the artifact.
  const isSigned = await promisify(verify)(null, bytes, publicKey, Buffer.from(signature, 'base64')).catch(
    () => false,
  )
  if (!isSigned) throw new Error(`${kind} artifact release signature is invalid.`)
  return { bytes, sha256 }
}

function parseReleaseManifest(value: unknown): ReleaseManifest {
  // The two protocol numbers must be there for the manifest to count as valid, but they are not
  // handed on.
  const isCount = (number: unknown) => isWholeNumber(number, 1, Number.POSITIVE_INFINITY)
  if (
    !isPlainRecord(value) ||
    !fits(value.serviceVersion, /^\d+\.\d+\.\d+$/) ||
    !isCount(value.protocolMajor) ||
    !isCount(value.keeperProtocol) ||
    !Array.isArray(value.artifacts)
  ) {
    throw new Error('Release manifest is invalid.')
  }
  const { serviceVersion, artifacts } = value
  if (!artifacts.every(isReleaseArtifact)) throw new Error('Release manifest artifact is invalid.')
  // `every` holds for an empty list, so that case needs a refusal of its own.
  if (artifacts.length === 0) throw new Error('Release manifest contains no artifacts.')
  return { serviceVersion, artifacts }
}

/**
 * The strict form of the digest matters beyond the comparison: it is later put between single
 * quotes in a shell command, where a quote would end the string. An empty signature fits here and
 * fails only when it is verified.
 */
function isReleaseArtifact(value: unknown): value is ReleaseArtifact {
  return (
    isPlainRecord(value) &&
    fits(value.kind, /^(service|session-keeper)$/) &&
    fits(value.os, /^(macos|linux)$/) &&
    fits(value.architecture, /^(arm64|x86_64)$/) &&
    fits(value.path, /^(?!\/)[A-Za-z0-9._/-]+$/) &&
    !value.path.split('/').includes('..') &&
    fits(value.sha256, /^[0-9a-f]{64}$/) &&
    fits(value.signature, /^.{0,4096}$/s)
  )
}

function fits(value: unknown, pattern: RegExp): value is string {
  return typeof value === 'string' && pattern.test(value)
}
