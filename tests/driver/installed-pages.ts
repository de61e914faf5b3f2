import { createHash } from 'node:crypto'
import { cpSync, existsSync, mkdtempSync, renameSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { webAppManifest } from '../../src/shell/chromium/web-app'

/** What Chromium remembers of installed pages, within its profile. */
const PARTS = ['Local State', 'Default/Preferences', 'Default/Sync Data']

/**
 * The icons of the pages. Chromium takes copies for new ones, and calls a dozen programs to tell the desktop. So all
 * homes share the first ones.
 */
const ICONS = 'Default/Web Applications'

/** In the home folder. */
export const PROFILE = '.config/Quilfen Terminal/Chromium'

/** Other features need another installation, and so do other users. */
const KEPT = join(
  tmpdir(),
  `quillfen-installation-${process.getuid?.()}-${createHash('sha256').update(webAppManifest('', '')).digest('hex').slice(0, 16)}`,
)

/** Spares a fresh home the installation of the pages, which costs as much as the rest of a start. */
export function restoreInstallation(home: string): void {
  if (!existsSync(KEPT)) return
  copyParts(KEPT, join(home, PROFILE))
  symlinkSync(join(KEPT, ICONS), join(home, PROFILE, ICONS))
}

/** Keeps the installation of a home that is about to be removed. */
export function keepInstallation(home: string): void {
  const icons = join(home, PROFILE, ICONS)
  if (existsSync(KEPT) || !existsSync(icons)) return
  const copy = mkdtempSync(`${KEPT}-`)
  copyParts(join(home, PROFILE), copy)
  renameSync(icons, join(copy, ICONS))
  try {
    renameSync(copy, KEPT)
  } catch {
    // Another run has been faster.
    rmSync(copy, { recursive: true })
  }
}

function copyParts(from: string, to: string): void {
  for (const part of PARTS) cpSync(join(from, part), join(to, part), { recursive: true })
}
