/** What disks answer that have no links or no modes, and Linux for a hard link to another user's file. */
export function isRefusal(failure: unknown): boolean {
  const { code = '' } = failure as { code?: string }
  return ['EPERM', 'ENOTSUP', 'ENOSYS', 'EMLINK'].includes(code)
}
