import { mkdir, readdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { InTurn } from '../../domain/in-turn'
import { machineOfRecord, readUnsentRecord } from '../../domain/reviews/unsent-record'
import { isUuid } from '../../domain/uuid'
import { writeWholeFile } from '../files/transfers/write-whole-file'

interface Holder {
  readonly state: { open: boolean }
}

/** What windows hold for agents, in a file each, so that it outlasts the window. */
export class UnsentRecords {
  /** The windows that show them. None for a record of an earlier run. */
  readonly #holders = new Map<string, Holder>()
  readonly #turns = new InTurn()

  constructor(private readonly folder: string) {}

  /** All for a machine that no other open window shows. From now on this one does. */
  async take(machineId: string, knownIds: readonly string[], holder: Holder): Promise<string[]> {
    return this.#turns.run(async () => {
      const names = await readdir(this.folder).catch(() => [])
      const records: string[] = []
      for (const id of names.filter(isUuid)) {
        const present = this.#holders.get(id)
        if (knownIds.includes(id) || (present !== holder && present?.state.open)) continue
        const text = await readFile(join(this.folder, id), 'utf8')
        const record = readUnsentRecord(text)
        if (!record || machineOfRecord(record) !== machineId) continue
        this.#holders.set(id, holder)
        records.push(text)
      }
      return records
    })
  }

  async keep(id: string, record: string, holder: Holder): Promise<void> {
    this.#holders.set(id, holder)
    await this.#turns.run(async () => {
      await mkdir(this.folder, { recursive: true, mode: 0o700 })
      await writeWholeFile(join(this.folder, id), write => write(Buffer.from(record)))
    })
  }

  async forget(id: string): Promise<void> {
    this.#holders.delete(id)
    await this.#turns.run(() => rm(join(this.folder, id), { force: true }))
  }
}
