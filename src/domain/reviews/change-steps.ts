/** One change of one file, both by their indexes. */
export interface ChangePlace {
  file: number
  change: number
}

/** The next or the previous change. Behind the last one of a file comes the first one of the next file. */
export function stepToChange(
  changeCounts: readonly number[],
  { file, change }: ChangePlace,
  step: 1 | -1,
): ChangePlace {
  const next = change + step
  if (next >= 0 && next < changeCounts[file]!) return { file, change: next }
  const nextFile = (file + step + changeCounts.length) % changeCounts.length
  return { file: nextFile, change: step > 0 ? 0 : Math.max(0, changeCounts[nextFile]! - 1) }
}
