import { invalidArgument } from '../../requests/failure'
import { publish, requireFreeName, setMode } from '../changes/publish'
import { atPath } from '../clean-path'
import type { Drafts, FileDraft } from '../drafts'
import type { Transfer } from './transfers'

/** So much is flushed at a time, or the last piece of a large file would wait for all of it. */
const FLUSHED_BYTES = 128 * 1024 * 1024

/** Collects the content under a hidden name, which only its owner can read, and publishes it when it is whole. */
export class Upload implements Transfer {
  private receivedBytes = 0
  private unflushedBytes = 0

  constructor(
    private readonly path: string,
    private readonly size: number,
    private readonly permissions: number,
    private readonly draft: FileDraft,
  ) {}

  static async begin(path: string, size: number, permissions: number, drafts: Drafts): Promise<Upload> {
    if (!Number.isSafeInteger(size)) throw invalidArgument('The size is too large.')
    if (permissions > 0o777) throw invalidArgument('The permissions have more than nine bits.')
    await requireFreeName(path)
    return new Upload(path, size, permissions, await drafts.openBeside(path, 0o600))
  }

  async write(offset: number, content: Uint8Array, eof: boolean): Promise<{ eof: boolean }> {
    const end = offset + content.length
    if (offset !== this.receivedBytes) throw invalidArgument('The offset does not follow the last piece.')
    if (eof ? end !== this.size : end > this.size)
      throw invalidArgument('The content does not have the announced size.')
    const { handle } = this.draft
    await atPath(this.path, async () => {
      await handle.writeFile(content)
      this.receivedBytes = end
      this.unflushedBytes += content.length
      if (eof || this.unflushedBytes >= FLUSHED_BYTES) {
        await handle.sync()
        this.unflushedBytes = 0
      }
      if (!eof) return
      await setMode(handle, this.permissions)
      await publish(this.draft.path, this.path)
    })
    return { eof }
  }

  close(): Promise<void> {
    return this.draft.discard()
  }
}
