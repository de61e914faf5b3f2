/** A menu item as the page draws it. What it does stays with the shell, under the item's number. */
export type MenuEntry =
  'line' | { id: number; label: string; detail?: string; off?: boolean; items?: MenuEntry[] }
