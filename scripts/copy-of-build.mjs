// A window loads much of its code only when that is first used, and may be open for weeks. So it runs from a copy, which
// no later build replaces.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { constants, cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'

/** A browser's processes alone can have a megabyte of arguments. */
const LARGEST_OUTPUT_BYTES = 64 * 1024 * 1024

/** The folder with a copy of what is built in the checkout. Each build is copied once. */
export function copyOfBuild(checkout) {
  const built = readFileSync(join(checkout, 'dist/.built.json'))
  const copy = join(checkout, `dist-${createHash('sha256').update(built).digest('hex').slice(0, 8)}`)
  if (existsSync(copy)) return copy
  removeUnusedCopies(checkout)
  const unfinished = `${copy}-unfinished`
  for (const name of ['app', 'resources']) {
    const options = { recursive: true, verbatimSymlinks: true, mode: constants.COPYFILE_FICLONE }
    cpSync(join(checkout, 'dist', name), join(unfinished, name), options)
  }
  renameSync(unfinished, copy)
  return copy
}

function removeUnusedCopies(checkout) {
  const options = { encoding: 'utf8', maxBuffer: LARGEST_OUTPUT_BYTES }
  const { status, stdout } = spawnSync('ps', ['-A', '-ww', '-o', 'args='], options)
  if (status !== 0) return
  for (const name of readdirSync(checkout).filter(name => name.startsWith('dist-'))) {
    const copy = join(checkout, name)
    if (!stdout.includes(join(copy, 'app/core'))) rmSync(copy, { recursive: true })
  }
}
