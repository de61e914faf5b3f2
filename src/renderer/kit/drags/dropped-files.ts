/** A file or folder of this computer that another program has dropped on the window. */
export interface DroppedFileItem {
  localPath: string
  isDirectory: boolean
}

export function hasDroppedFiles({ types }: DataTransfer): boolean {
  return types.includes('Files')
}

/** The dropped files, each once. Call it during the drop's event: only then can the files be read, though their paths take a moment. */
export async function droppedFiles(drop: DataTransfer): Promise<DroppedFileItem[]> {
  const files = Array.from(drop.items).filter(({ kind }) => kind === 'file')
  const items = await Promise.all(
    files.map(async file => ({
      isDirectory: file.webkitGetAsEntry()?.isDirectory ?? false,
      localPath: await quilfen.getPathForFile(file.getAsFile()!),
    })),
  )
  const byPath = new Map(items.map(item => [item.localPath, item]))
  return [...byPath.values()].filter(({ localPath }) => localPath !== '')
}
