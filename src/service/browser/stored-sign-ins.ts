/*
 * Keeps its bookkeeping in names on the disk: a folder is called by its revision, a file by the
 * offset of its slice before encryption. Writing gathers slices in a separate folder and renames
 * that to the next revision at the end, so reading never meets half a set. The revision and the
 * write position are plain fields without a lock, so calls on one instance must run one after
 * another.
 */
import { existsSync, readdirSync, rmSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { LARGEST_SIGN_INS_BYTES } from '../../domain/browser/profile-lease'
import { SEAL_BYTES, type SealingKey } from '../../shell/secrets/sealing-key'
import { Failure, invalidArgument } from '../requests/failure'

const UNFINISHED = 'unfinished'
const UNREADABLE =
  'The key store of this machine has lost the key of these sign-ins. Turn their continuation off and on again.'

export interface SignInSlice {
  /**
   * Counted without the bytes that sealing adds; 0 when nothing is stored.
   */
  totalSize: number
  revision: number
  content: Uint8Array
}

/**
 * The encrypted sign-ins of one browser profile: a folder that is named by their revision, with a file for each
 * slice, which is named by its offset.
 */
export class StoredSignIns {
  revision: number
  private isThere: boolean
  /**
   * Where the next slice must begin.
   */
  private writtenBytes = 0

  constructor(
    private readonly folder: string,
    private readonly key: SealingKey,
  ) {
    const names = existsSync(folder) ? readdirSync(folder) : []
    const revisions = names.filter(name => name !== UNFINISHED).map(Number)
    this.isThere = revisions.length > 0
    // No number comes back after the sign-ins were deleted: clients recognise by it what they have.
    this.revision = this.isThere ? Math.max(...revisions) : Math.floor(Date.now() / 1000)
    // An interruption can leave an unfinished folder, or the earlier revision beside the new one.
    // Of 7 and 8, only 8 stays.
    for (const name of names) {
      if (name !== String(this.revision)) rmSync(join(folder, name), { recursive: true })
    }
  }

  async read(offset: number): Promise<SignInSlice> {
    const { revision } = this
    if (!this.isThere) return { totalSize: 0, revision, content: new Uint8Array() }
    const folder = this.path(revision)
    const offsets = (await readdir(folder)).map(Number)
    if (!offsets.includes(offset)) throw invalidArgument('The stored sign-ins have no slice at this offset.')
    const last = Math.max(...offsets)
    // With slices at 0 and 1000, and a last file of 500 bytes plus SEAL_BYTES, the total is 1500.
    const totalSize = last + (await stat(join(folder, String(last)))).size - SEAL_BYTES
    return {
      totalSize,
      revision,
      content: await this.unseal(await readFile(join(folder, String(offset)))),
    }
  }

  /** The slices replace what is stored when the last one is there. */
  async write(offset: number, slice: Uint8Array, eof: boolean): Promise<void> {
    const unfinished = this.path(UNFINISHED)
    // Offset 0 starts again at any time and drops what was gathered. Any other offset must
    // continue exactly: after 1000 bytes, only 1000 will do.
    if (offset === 0) {
      await rm(unfinished, { recursive: true, force: true })
      await mkdir(unfinished, { recursive: true, mode: 0o700 })
    } else if (offset !== this.writtenBytes) {
      throw invalidArgument('The slices of sign-ins must follow one another.')
    }
    if (offset + slice.length > LARGEST_SIGN_INS_BYTES)
      throw invalidArgument('The sign-ins are too large to store.')
    const sealed = await this.key.seal(slice)
    // Flushed, so that the content is on the disk before the rename makes it count.
    await writeFile(join(unfinished, String(offset)), sealed, { mode: 0o600, flush: true })
    // Moves on only after the file is written, so a later slice that failed can be sent again at
    // the same offset.
    this.writtenBytes = offset + slice.length
    if (!eof) return
    const earlier = this.path(this.revision)
    // The earlier revision goes only after this. Removing it first could lose both sets.
    await rename(unfinished, this.path(this.revision + 1))
    this.revision++
    this.isThere = true
    this.writtenBytes = 0
    await rm(earlier, { recursive: true, force: true })
  }

  delete(): Promise<void> {
    return rm(this.folder, { recursive: true, force: true })
  }

  private async unseal(sealed: Uint8Array): Promise<Uint8Array> {
    // Stays outside the catch below: a failure to fetch the key keeps its own error and is not
    // reported as a lost key.
    await this.key.fetch()
    return this.key.unseal(sealed).catch(() => {
      throw new Failure('SIGN_INS_UNREADABLE', UNREADABLE)
    })
  }

  private path(name: number | string): string {
    return join(this.folder, String(name))
  }
}
