/**
 * What the pages that share a connection ask of its service, such as the frames of a pane. It is given back when
 * the last of them needs it no more.
 */
export class SharedUses {
  private readonly uses = new Map<string, { pages: Set<number>; giveBack: () => Promise<void> }>()

  begin(name: string, page: number, giveBack: () => Promise<void>): void {
    const use = this.uses.get(name)
    if (use) use.pages.add(page)
    else this.uses.set(name, { pages: new Set([page]), giveBack })
  }

  /** Does nothing for a page that has not begun this use. */
  async end(name: string, page: number): Promise<void> {
    const use = this.uses.get(name)
    if (!use?.pages.delete(page) || use.pages.size > 0) return
    this.uses.delete(name)
    await use.giveBack()
  }

  /** For a page that is gone. */
  endAll(page: number): void {
    for (const name of [...this.uses.keys()]) {
      // A connection that ends meanwhile takes everything with it.
      this.end(name, page).catch(() => {})
    }
  }

  pagesOf(name: string): ReadonlySet<number> {
    return this.uses.get(name)?.pages ?? NO_PAGES
  }
}

const NO_PAGES: ReadonlySet<number> = new Set()
