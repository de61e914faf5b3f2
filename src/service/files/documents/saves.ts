import type { BigIntStats } from 'node:fs'
import { access, constants, type FileHandle, mkdir, readlink, realpath, rename, stat } from 'node:fs/promises'
import { dirname, resolve } from 'node:path'
import type { SaveFileResult } from '../../../domain/files/file-records'
import { InTurnByKey } from '../../../domain/in-turn'
import { Confirmations } from '../../requests/confirmations'
import { setMode } from '../changes/publish'
import type { Drafts } from '../drafts'
import { requireRegularFile } from '../regular-file'
import { readRevision, revisionOf } from '../revision'
import { undefinedWhenMissing } from '../when-missing'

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
    const isExpected = old !== undefined && present === baseRevision
    if (!isExpected && !this.confirmations.redeem(token, subject(path, present))) {
      return this.conflict(path, present)
    }
    // A rename asks only the folder for permission.
    if (old) await access(target, constants.W_OK)
    else await mkdir(dirname(target), { recursive: true })

    const draft = await this.drafts.openBeside(target, old ? 0o600 : 0o666)
    const { handle } = draft
    try {
      await handle.writeFile(content)
      if (old) await keepOwnerAndMode(handle, old)
      await handle.sync()
      return await this.lastSteps.run(target, async () => {
        // Writing and flushing take long enough for another program to get in between.
        const latest = await readRevision(target)
        if (latest !== present) return this.conflict(path, latest)
        await rename(draft.path, target)
        const revision = revisionOf(await handle.stat({ bigint: true }))
        return { conflict: false, confirmationToken: '', revision }
      })
    } finally {
      await draft.discard()
    }
  }

  private conflict(path: string, revision: string): SaveFileResult {
    return { conflict: true, confirmationToken: this.confirmations.give(subject(path, revision)), revision }
  }
}

function subject(path: string, revision: string): string {
  return `${revision} ${path}`
}

/** As `realpath`, but also for what has vanished: a link to it stays a link. */
async function resolveTarget(path: string, linksLeft = 40): Promise<string> {
  const resolved = await realpath(path).catch(undefinedWhenMissing)
  if (resolved) return resolved
  const folder = await realpath(dirname(path)).catch(undefinedWhenMissing)
  const linked = await readlink(path).catch(() => undefined)
  return folder && linked && linksLeft > 0 ? resolveTarget(resolve(folder, linked), linksLeft - 1) : path
}

async function keepOwnerAndMode(draft: FileHandle, { uid, gid, mode }: BigIntStats): Promise<void> {
  // Only root may give a file away, and only members may give it to a group.
  await draft
    .chown(Number(uid), Number(gid))
    .catch(() => draft.chown(-1, Number(gid)))
    .catch(() => {})
  await setMode(draft, Number(mode) & 0o7777)
}
