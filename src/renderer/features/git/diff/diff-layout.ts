export type DiffLayout = 'unified' | 'split'

const DIFF_LAYOUT_KEY = 'quilfen.diff-layout.v1'

export function loadDiffLayout(): DiffLayout {
  try {
    return localStorage.getItem(DIFF_LAYOUT_KEY) === 'split' ? 'split' : 'unified'
  } catch {
    return 'unified'
  }
}

export function saveDiffLayout(layout: DiffLayout): void {
  try {
    localStorage.setItem(DIFF_LAYOUT_KEY, layout)
  } catch {
    // The choice then holds for the open view alone.
  }
}
