/*
 * Turns the candidates into absolute paths, asks the disk about them at the same time, and picks
 * by their order and not by which answer comes first.
 */
import { stat } from 'node:fs/promises'
import { resolve } from 'node:path'
import type { TerminalPathResolution } from '../../domain/terminals/terminal-requests'
import { askDisk } from '../../infrastructure/ask-disk'
import { invalidArgument } from '../requests/failure'

/** Finds the file that a word on the screen means: the first candidate that exists, else the preferred one. */
export async function resolveTerminalPath(
  candidates: readonly string[],
  workingDirectory: string,
  preferredIndex: number,
  home: string,
): Promise<TerminalPathResolution> {
  // A tilde stands for home only alone or before a slash, so ~/a is expanded and ~x/a is taken as
  // a name in the working directory.
  const paths = candidates.map(candidate => resolve(workingDirectory, candidate.replace(/^~(?=\/|$)/, home)))
  const preferred = paths[preferredIndex]
  if (preferred === undefined) throw invalidArgument('The preferred index must name one of the candidates.')
  const exist = await Promise.all(paths.map(exists))
  const first = exist.indexOf(true)
  if (first < 0) return { candidateIndex: preferredIndex, path: preferred, found: false }
  return { candidateIndex: first, path: paths[first]!, found: true }
}

/**
 * Any failure counts as absent, be it a missing file or a folder that may not be entered.
 */
function exists(path: string): Promise<boolean> {
  return askDisk(path, () => stat(path)).then(
    () => true,
    () => false,
  )
}
