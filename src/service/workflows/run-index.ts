import { appendFile, readFile } from 'node:fs/promises'
import { InTurn } from '../../domain/in-turn'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { undefinedWhenMissing } from '../files/when-missing'
import { replaceFile } from '../state/replace-file'
import { inShortTurns } from './in-short-turns'
import type { RunSummary } from './stored-run'

/**
 * The summaries of runs that will not change any more, a line for each, so that a service need not open thousands of
 * records when it starts. Whatever is missing here is read from its record.
 */
export class RunIndex {
  private readonly writes = new InTurn()

  constructor(private readonly path: string) {}

  async read(): Promise<Map<string, RunSummary>> {
    const lines = (await readFile(this.path, 'utf8').catch(undefinedWhenMissing)) ?? ''
    const found = new Map<string, RunSummary>()
    await inShortTurns(lines.split('\n'), line => {
      const summary = parseJson(line)
      if (isPlainRecord(summary)) found.set(String(summary.id), summary as unknown as RunSummary)
    })
    return found
  }

  async add(summary: RunSummary): Promise<void> {
    // The line before may have been cut off by a sudden end.
    const line = `\n${JSON.stringify(summary)}`
    await this.write(() => appendFile(this.path, line, { mode: 0o600 }))
  }

  async replace(summaries: readonly RunSummary[]): Promise<void> {
    await this.write(async () => {
      const lines: string[] = []
      await inShortTurns(summaries, summary => lines.push(JSON.stringify(summary)))
      await replaceFile(this.path, lines.join('\n'))
    })
  }

  /** Without it, the next start only takes longer. */
  private async write(task: () => Promise<void>): Promise<void> {
    await this.writes.run(() =>
      task()
        .catch(undefinedWhenMissing)
        .catch(error => console.error(`Cannot write ${this.path}:`, error)),
    )
  }
}
