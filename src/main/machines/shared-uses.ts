/**
 * What the windows that share a connection ask of its service, such as the frames of a pane. It is given back when
 * the last of them needs it no more.
 */
export class SharedUses {
  private readonly uses = new Map<string, { windowIds: Set<number>; giveBack: () => Promise<void> }>()

  begin(name: string, windowId: number, giveBack: () => Promise<void>): void {
    const use = this.uses.get(name)
    if (use) use.windowIds.add(windowId)
    else this.uses.set(name, { windowIds: new Set([windowId]), giveBack })
  }

  /** Does nothing for a window that has not begun this use. */
  async end(name: string, windowId: number): Promise<void> {
    const use = this.uses.get(name)
    if (!use?.windowIds.delete(windowId) || use.windowIds.size > 0) return
    this.uses.delete(name)
    await use.giveBack()
  }

  /** For a window that is gone, or turns elsewhere. */
  endAll(windowId: number): void {
    for (const name of [...this.uses.keys()]) {
      // A connection that ends meanwhile takes everything with it.
      this.end(name, windowId).catch(() => {})
    }
  }

  windowsOf(name: string): ReadonlySet<number> {
    return this.uses.get(name)?.windowIds ?? NO_WINDOWS
  }
}

const NO_WINDOWS: ReadonlySet<number> = new Set()
