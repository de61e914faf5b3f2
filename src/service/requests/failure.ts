import { DISK_FAILURES } from '../../domain/error-message'

/** What a client is told when a request fails. Clients know some of them by their code and words. */
export class Failure extends Error {
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

export const entityNotFound = () => new Failure('ENTITY_NOT_FOUND', 'The entity was not found.')
export const staleLayout = () => new Failure('STALE_ENTITY_VERSION', 'The layout version is stale.')
export const staleRevision = () =>
  new Failure('STALE_REVISION', 'This was changed elsewhere. Reload it and try again.')
export const leaseRequired = () => new Failure('CONTROL_LEASE_REQUIRED', 'The control lease is required.')
export const leaseStale = () => new Failure('CONTROL_LEASE_STALE', 'The control lease is stale.')
export const invalidConfirmation = () =>
  new Failure('INVALID_CONFIRMATION', 'The confirmation is no longer valid. Try again.')
export const invalidArgument = (sentence: string) => new Failure('INVALID_ARGUMENT', sentence)
export const commandNotFound = (word: string) =>
  new Failure('COMMAND_NOT_FOUND', `This machine does not know the command: ${word}`)
export const timedOut = () => new Failure('TIMED_OUT', 'This took too long on the machine.')
export const replyTooLarge = () => new Failure('REPLY_TOO_LARGE', 'The answer is too large to send.')
export const notAvailable = (operation: string) =>
  new Failure('NOT_AVAILABLE', `This service cannot do this yet: ${operation}`)

const FILE_ERRORS: Record<string, string> = {
  ...DISK_FAILURES,
  ENOENT: 'No such file or directory',
  EEXIST: 'Destination already exists',
  EIO: 'The disk or the connection to it has failed',
  ENOTCONN: 'The connection to the disk has ended',
  ESTALE: 'The connection to the disk has ended',
  EACCES: 'Permission denied',
  EPERM: 'Permission denied',
  EISDIR: 'Is a directory',
  ELOOP: 'Too many links lead to one another',
  EFBIG: 'The file is too large for the disk',
  ENAMETOOLONG: 'The path or a name in it is too long',
  ENOTEMPTY: 'Directory not empty',
  ENOTDIR: 'Not a directory',
}

/** What became of an attempt to use a file, in words. Anything but an error of the system is handed through. */
export function fileFailure(error: unknown, path: string): unknown {
  if (error instanceof Failure) return error
  const code = (error as NodeJS.ErrnoException).code
  if (code === 'ETIMEDOUT') return timedOut()
  const words = code && FILE_ERRORS[code]
  if (!words) return error
  return new Failure(code, `${code === 'ENOENT' ? whyMissing(path, words) : words}: ${path}`)
}

/** Nothing has such a name once it has been made into text. */
export function whyMissing(path: string, otherwise: string): string {
  return path.includes('\ufffd') ? 'The name is not valid text' : otherwise
}

/** Rejects when an answer does not come in time. Whatever comes later is dropped. */
export function withinTime<Value>(answer: Promise<Value>, milliseconds: number): Promise<Value> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(timedOut()), milliseconds)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
