const LONGEST_TARGET = 4096
/** In characters. A terminal keeps two generations. */
const GENERATION_SIZE = 1_000_000
/** What an entry costs beside its text. */
const ENTRY_SIZE = 50

/** The targets of one terminal's hyperlinks, which its cells name by a number. The oldest links become plain text. */
export class LinkTargets {
  private ids = new Map<string, number>()
  private targets = new Map<number, string>()
  private older = new Map<number, string>()
  private size = 0
  private lastId = 0

  /** 0 stands for no link. */
  add(target: string): number {
    if (target.length > LONGEST_TARGET) return 0
    const known = this.ids.get(target)
    if (known) return known
    if (this.size > GENERATION_SIZE) {
      this.older = this.targets
      this.targets = new Map()
      this.ids = new Map()
      this.size = 0
    }
    // A piece of a text keeps the whole alive, here with parameters of any length.
    const copy = Buffer.from(target).toString()
    this.lastId += 1
    this.ids.set(copy, this.lastId)
    this.targets.set(this.lastId, copy)
    this.size += copy.length + ENTRY_SIZE
    return this.lastId
  }

  find(id: number): string {
    return this.targets.get(id) ?? this.older.get(id) ?? ''
  }
}
