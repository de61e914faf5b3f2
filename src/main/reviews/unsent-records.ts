import { mkdir, readdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { InTurn } from '../../domain/in-turn'
import {
  machineOfRecord,
  readUnsentRecord,
  titleOfRecord,
  type UnsentRecord,
} from '../../domain/reviews/unsent-record'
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
    const isFree = (id: string) => {
      const present = this.#holders.get(id)
      return !knownIds.includes(id) && (present === holder || !present?.state.open)
    }
    return this.#turns.run(async () => {
      const records = await this.#recordsOf(machineId, isFree)
      for (const { id } of records) this.#holders.set(id, holder)
      return records.map(({ text }) => text)
    })
  }

  async titles(machineId: string): Promise<string[]> {
    const records = await this.#turns.run(() => this.#recordsOf(machineId))
    return records.map(({ record }) => titleOfRecord(record)).filter(title => title !== undefined)
  }

  /** For a machine that the user has given up. */
  async discardMachine(machineId: string): Promise<void> {
    for (const { id } of await this.#turns.run(() => this.#recordsOf(machineId))) await this.forget(id)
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

  async #recordsOf(machineId: string, isWanted: (id: string) => boolean = () => true) {
    const names = await readdir(this.folder).catch(() => [])
    const found: { id: string; text: string; record: UnsentRecord }[] = []
    for (const id of names.filter(isUuid).filter(isWanted)) {
      const text = await readFile(join(this.folder, id), 'utf8')
      const record = readUnsentRecord(text)
      if (record && machineOfRecord(record) === machineId) found.push({ id, text, record })
    }
    return found
  }
}
