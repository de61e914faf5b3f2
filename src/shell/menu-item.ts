export type EditAction =
  'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'pasteAndMatchStyle' | 'delete' | 'selectAll'

/** What a menu does to the window that it stands in, without the core. */
export type WindowAction = 'toggleFullScreen' | 'minimize' | 'zoom' | 'bringAllToFront'

export type Item =
  | 'line'
  | {
      label: string
      /** Shown behind the label, in place of the stroke. */
      detail?: string
      /** Acts on presses that pages and key rules have left alone. */
      stroke?: string
      off?: boolean
      does?: EditAction | WindowAction | (() => void)
      /** The items of a menu in the menu bar. */
      items?: Item[]
    }
