/** The text that all editors of a workflow work on. */
export interface EditedDefinition {
  name: string
  source: string
  onChange: (source: string) => void
}

/** Changes the text. False when that was refused, which the editor then shows. */
export type ApplyEdit = (edit: (source: string) => string) => boolean
