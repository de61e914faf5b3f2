const PAGE_DIGITS = 3
/** A page can have dozens of frames, and no two may have the same name. */
const FRAME_DIGITS = 6

/** A new name, with which the references of a document begin. */
export function documentName(isFrame: boolean): string {
  const count = isFrame ? FRAME_DIGITS : PAGE_DIGITS
  const digits = Math.random()
    .toString(36)
    .slice(2, 2 + count)
    .padEnd(count, '0')
  return isFrame ? `f${digits}` : digits
}

export function isInFrame(reference: unknown): boolean {
  return RegExp(`^f\\w{${FRAME_DIGITS}}:`).test(String(reference))
}
