import { removeWorkbenchLeaf } from '../../domain/workbench/split-tree'
import type { ControlLeases } from '../terminals/control-leases'
import type { Pane } from '../terminals/pane'
import type { Terminals } from '../terminals/terminals'
import type { Layout } from './layout'
import type { TabLayout } from './layout-record'

/** Takes panes and tabs out of the layout, and ends what runs in them. */
export class Closing {
  constructor(
    private readonly layout: Layout,
    private readonly terminals: Terminals,
    private readonly leases: ControlLeases,
  ) {}

  /** Answers what is left of the pane's tab, which goes with its last pane. */
  closePane(pane: Pane): TabLayout | undefined {
    const tab = this.layout.tabWith(pane.id)
    const remaining = removeWorkbenchLeaf(tab.root, pane.id)
    if (!remaining) {
      this.closeTabs([tab])
      return undefined
    }
    this.closePanes([pane])
    return this.layout.changeTree(tab, remaining)
  }

  closeTabs(tabs: readonly TabLayout[]): void {
    this.closePanes(tabs.flatMap(tab => this.layout.panesOf(tab)))
    for (const tab of tabs) this.leases.forget(tab.id)
    this.layout.change({ tabs: this.layout.record.tabs.filter(tab => !tabs.includes(tab)) })
  }

  private closePanes(panes: readonly Pane[]): void {
    for (const pane of panes) this.terminals.end(pane)
    this.layout.change({ panes: this.layout.record.panes.filter(pane => !panes.includes(pane)) })
  }
}
