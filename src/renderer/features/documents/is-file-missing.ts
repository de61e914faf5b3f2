/** Whether the shown machine says that nothing is there. One that cannot be asked says nothing. */
export function isFileMissing(path: string): Promise<boolean> {
  return quilfen.resolveTerminalPath([path], '/', 0).then(
    ({ found }) => !found,
    () => false,
  )
}
