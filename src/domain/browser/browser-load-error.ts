import { quoted } from '../prompts/quoted'

/** Why a page has not come, in Chromium's words. */
export interface BrowserLoadError {
  /** A negative number. */
  code: number
  description: string
}

export type LoadFailure =
  | 'connectionRefused'
  | 'nameNotResolved'
  | 'timedOut'
  | 'offline'
  | 'unreachable'
  | 'insecure'
  | 'formAnswer'
  | 'failed'

const FAILURES: Record<string, LoadFailure> = {
  ERR_CONNECTION_REFUSED: 'connectionRefused',
  ERR_NAME_NOT_RESOLVED: 'nameNotResolved',
  ERR_NAME_RESOLUTION_FAILED: 'nameNotResolved',
  ERR_TIMED_OUT: 'timedOut',
  ERR_CONNECTION_TIMED_OUT: 'timedOut',
  ERR_INTERNET_DISCONNECTED: 'offline',
  ERR_ADDRESS_UNREACHABLE: 'unreachable',
  ERR_NETWORK_UNREACHABLE: 'unreachable',
  // Going back sends no form again by itself.
  ERR_CACHE_MISS: 'formAnswer',
}

/** What kind of failure Chromium's words name, and its identifier in one form. The texts are those of the kind. */
export function describeBrowserLoadError(description: string): { kind: LoadFailure; technicalCode: string } {
  const named = description
    .trim()
    .toUpperCase()
    .replaceAll(/[\s-]+/g, '_')
  const technicalCode = /^ERR_[A-Z0-9_]+$/.test(named) ? named : 'ERR_FAILED'
  const isInsecure = /^ERR_(CERT|SSL)_/.test(technicalCode)
  return { kind: isInsecure ? 'insecure' : (FAILURES[technicalCode] ?? 'failed'), technicalCode }
}

/** Asks an agent why a page has not come. The address is the one that the agent's machine knows. */
export function loadErrorPrompt(url: string, { code, description }: BrowserLoadError): string {
  const { technicalCode } = describeBrowserLoadError(description)
  return [
    'Quillfen Browser could not load a page. Please investigate the root cause and report back.',
    '',
    `URL: ${quoted(url)}`,
    `Error: ${technicalCode} (${code})`,
    `Browser message: ${quoted(description)}`,
    '',
    'Check the relevant server process, listening port, logs, network route, and SSH forwarding when applicable. Do not change files or restart services unless I explicitly approve it.',
  ].join('\n')
}
