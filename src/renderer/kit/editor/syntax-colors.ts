import { HighlightStyle } from '@codemirror/language'
import { tags } from '@lezer/highlight'

/** Removed lines of a diff get no more than colours. There a mark of direction keeps the code in its order. */
const inOrder = { '.cm-deletedLine &::before': { content: '"\\200e"' } }

/** Mixed from the page's own colours, so that they follow its theme. */
export const syntaxColors = HighlightStyle.define([
  { tag: [tags.keyword, tags.self], color: 'color-mix(in oklch, var(--blue) 60%, var(--red))' },
  { tag: [tags.string, tags.regexp, tags.inserted, tags.monospace], color: 'var(--green)' },
  { tag: tags.number, color: 'var(--amber)', ...inOrder },
  {
    tag: [tags.bool, tags.null, tags.atom, tags.escape, tags.attributeName],
    color: 'var(--amber)',
  },
  {
    tag: [
      tags.function(tags.variableName),
      tags.function(tags.propertyName),
      tags.function(tags.definition(tags.variableName)),
      tags.definition(tags.propertyName),
      tags.macroName,
      tags.tagName,
      tags.link,
      tags.url,
    ],
    color: 'var(--blue)',
  },
  {
    tag: [tags.typeName, tags.className, tags.namespace],
    color: 'color-mix(in oklch, var(--blue), var(--green))',
  },
  { tag: [tags.comment, tags.meta], color: 'var(--ink-3)' },
  { tag: [tags.operator, tags.punctuation], color: 'var(--ink-2)', ...inOrder },
  { tag: [tags.deleted, tags.invalid], color: 'var(--red)' },
  { tag: [tags.heading, tags.strong], fontWeight: '600' },
  { tag: tags.emphasis, fontStyle: 'italic' },
  { tag: tags.strikethrough, textDecoration: 'line-through' },
])
