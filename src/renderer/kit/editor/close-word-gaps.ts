import type { Range } from '@codemirror/state'
import { Decoration, type DecorationSet, type EditorView, ViewPlugin, WidgetType } from '@codemirror/view'

/**
 * From sixty columns on: code may be indented nearly as far. What starts a match cannot start another within it, since a line
 * may have a million blanks.
 */
export const WORD_GAP =
  /(?<![\t\p{Zs}\u2800])(?:[\p{Zs}\u2800]{4}|[\p{Zs}\u2800]{0,3}\t){15}[\t\p{Zs}\u2800]*/gu

/** In a line. They fill the width of a window, and thousands would hold it up. */
const MOST_SIGNS = 20

/** Else a line seems to end where its code goes on far to the right. The text itself stays for whoever copies it. */
export const closeWordGaps = ViewPlugin.define(
  view => ({
    signs: signsInSight(view),
    update({ view, docChanged, viewportChanged }) {
      if (docChanged || viewportChanged) this.signs = signsInSight(view)
    },
  }),
  { decorations: ({ signs }) => signs },
)

function signsInSight({ state: { doc }, viewport }: EditorView): DecorationSet {
  const signs: Range<Decoration>[] = []
  for (let line = doc.lineAt(viewport.from); ; line = doc.line(line.number + 1)) {
    for (const { 0: gap, index } of [...line.text.matchAll(WORD_GAP)].slice(0, MOST_SIGNS)) {
      const from = line.from + index
      signs.push(Decoration.replace({ widget: new GapSign(gap) }).range(from, from + gap.length))
    }
    if (line.to >= viewport.to) return Decoration.set(signs)
  }
}

export function signForGap(gap: string): string {
  return ` ␣ × ${gap.length} `
}

class GapSign extends WidgetType {
  constructor(private readonly gap: string) {
    super()
  }

  override toDOM(): HTMLElement {
    const sign = document.createElement('span')
    sign.className = 'cm-specialChar'
    sign.textContent = signForGap(this.gap)
    return sign
  }
}
