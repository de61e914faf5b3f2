/** For `catch`: undefined for a path that leads nowhere. Every other error is thrown on. */
export function undefinedWhenMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT' && error.code !== 'ENOTDIR') throw error
}
