import { execFile } from 'node:child_process'
import type { BigIntStats } from 'node:fs'
import {
  access,
  constants,
  type FileHandle,
  mkdir,
  open,
  readlink,
  realpath,
  rename,
  stat,
} from 'node:fs/promises'
import { platform } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { isSameRevision } from '../../../domain/documents/file-versions'
import type { SaveFileResult } from '../../../domain/files/file-records'
import { InTurnByKey } from '../../../domain/in-turn'
import { findProgram } from '../../../infrastructure/find-program'
import { Confirmations } from '../../requests/confirmations'
import { Failure } from '../../requests/failure'
import { setMode } from '../changes/publish'
import type { Drafts, FileDraft } from '../drafts'
import { requireRegularFile } from '../regular-file'
import { diskMark, isDiskGone, readRevision, revisionOf } from '../revision'
import { undefinedWhenMissing } from '../when-missing'

/** Lists of rights and other notes of a file, which Node.js cannot read. On a Mac the content comes along. */
const COPY_ATTRIBUTES = platform() === 'darwin' ? ['-p'] : ['--attributes-only', '--preserve=all']

/** Replaces a file as a whole, and only in the state that the client has seen or has agreed to overwrite. */
export class Saves {
  private readonly confirmations = new Confirmations()
  /** Of two saves from one revision, the second has to meet the first. */
  private readonly lastSteps = new InTurnByKey()

  constructor(private readonly drafts: Drafts) {}

  async save(
    path: string,
    baseRevision: string,
    content: Uint8Array,
    token: string,
  ): Promise<SaveFileResult> {
    const target = await resolveTarget(path)
    const old = await stat(target, { bigint: true }).catch(undefinedWhenMissing)
    const present = old ? revisionOf(requireRegularFile(old, path)) : ''
    const isExpected = old !== undefined && isSameRevision(present, baseRevision)
    const disk = await diskMark(target)
    // The folder that a drive leaves behind would take the text, and hide it once the drive is back.
    if (!old && (await isDiskGone(baseRevision, target)))
      throw new Failure('ENODEV', `The disk of this file is gone: ${path}`)
    if (!isExpected && !this.confirmations.redeem(token, subject(target, present))) {
      return this.conflict(target, present)
    }
    // A rename asks only the folder for permission.
    if (old) await access(target, constants.W_OK)
    else await mkdir(dirname(target), { recursive: true })

    const draft = await this.drafts.openBeside(target, old ? 0o600 : 0o666).catch(refusal => {
      // Who may write the file may still add nothing to its folder.
      if (old && ['EACCES', 'EPERM'].includes(refusal.code)) return undefined
      throw refusal
    })
    try {
      const isAlike = draft !== undefined && (await fill(draft, content, target, old))
      return await this.lastSteps.run(target, async () => {
        // Writing and flushing take long enough for another program to get in between.
        const latest = await readRevision(target)
        if (latest !== present) return this.conflict(target, latest)
        const isReplaced = isAlike && (await replaces(draft.path, target))
        const saved = isReplaced
          ? await draft.handle.stat({ bigint: true })
          : await writeInPlace(target, content)
        const revision = revisionOf(saved) + disk
        return { conflict: false, confirmationToken: '', revision, resolvedPath: target }
      })
    } finally {
      await draft?.discard()
    }
  }

  private conflict(target: string, revision: string): SaveFileResult {
    const confirmationToken = this.confirmations.give(subject(target, revision))
    return { conflict: true, confirmationToken, revision, resolvedPath: target }
  }
}

function subject(target: string, revision: string): string {
  return `${revision} ${target}`
}

/** As `realpath`, but also for what has vanished: a link to it stays a link. */
async function resolveTarget(path: string, linksLeft = 40): Promise<string> {
  const resolved = await realpath(path).catch(undefinedWhenMissing)
  if (resolved) return resolved
  const folder = await resolveTarget(dirname(path), linksLeft)
  const linked = await readlink(path).catch(() => undefined)
  return linked && linksLeft > 0
    ? resolveTarget(resolve(folder, linked), linksLeft - 1)
    : join(folder, basename(path))
}

/** Whether the draft can take the place of the old file: that has no other name, and would not get another owner. */
async function fill(
  { path, handle }: FileDraft,
  content: Uint8Array,
  target: string,
  old: BigIntStats | undefined,
): Promise<boolean> {
  // Where this is not possible, at least the rights that everybody knows are kept.
  const copy = [...COPY_ATTRIBUTES, '--', target, path]
  if (old) await promisify(execFile)(await findProgram('cp'), copy).catch(() => {})
  await handle.truncate()
  await handle.writeFile(content)
  if (old) await keepOwnerAndMode(handle, old)
  await handle.sync()
  if (!old) return true
  const { uid, gid } = await handle.stat({ bigint: true })
  return old.nlink === 1n && uid === old.uid && gid === old.gid
}

/** False for a file that is mounted by itself, as in containers. */
async function replaces(draft: string, target: string): Promise<boolean> {
  try {
    await rename(draft, target)
    return true
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EBUSY') return false
    throw error
  }
}

/** For a file that no other can take the place of. Should the disk be full, the former content comes back. */
async function writeInPlace(path: string, content: Uint8Array): Promise<BigIntStats> {
  const file = await open(path, 'r+')
  const write = async (bytes: Uint8Array) => {
    for (let at = 0; at < bytes.length; )
      at += (await file.write(bytes, at, bytes.length - at, at)).bytesWritten
    await file.truncate(bytes.length)
    await file.sync()
  }
  try {
    const former = await file.readFile()
    await write(content).catch(async error => {
      await write(former)
      throw error
    })
    return await file.stat({ bigint: true })
  } finally {
    await file.close()
  }
}

async function keepOwnerAndMode(draft: FileHandle, { uid, gid, mode }: BigIntStats): Promise<void> {
  // Only root may give a file away, and only members may give it to a group.
  await draft
    .chown(Number(uid), Number(gid))
    .catch(() => draft.chown(-1, Number(gid)))
    .catch(() => {})
  await setMode(draft, Number(mode) & 0o7777)
}
