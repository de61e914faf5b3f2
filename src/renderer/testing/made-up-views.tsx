import { createRoot } from 'react-dom/client'
import { startPage } from '../app/startup/start-page'
import { MainWindow } from '../app/window/main-window'
import { VIEW_KINDS } from '../app/workbench/view-kind-list'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { showCoveringView } from '../model/selection/front-view'
import { giveKeyboardToFront } from '../model/selection/leaf-keyboard'
import { showLeaf } from '../model/selection/workbench-groups'
import { featureStore } from '../model/state/feature-store'
import type { CoveringKind, LeafKind } from '../model/views/view-kinds'
import '../../bridges/install-quilfen'

const notes = featureStore<{ ids: string[] }>(() => ({ ids: JSON.parse(sessionStorage.notes ?? '[]') }))
notes.subscribe(({ ids }) => sessionStorage.setItem('notes', JSON.stringify(ids)))

const NOTES: LeafKind = {
  // Layouts store no kind that they do not know.
  kind: 'browser',
  store: notes,
  items: () => notes.getState().ids.map(id => ({ kind: 'browser', id })),
  Surface: ({ leafId }) => <textarea className="note" aria-label={leafId} />,
  Icon: () => null,
  title: (_, leafId) => leafId,
  close: leafId => notes.setState(({ ids }) => ({ ids: ids.filter(id => id !== leafId) })),
}

const poster = featureStore(() => ({ isOpen: false }))

const POSTER: CoveringKind = {
  kind: 'poster',
  store: poster,
  tabs: () => (poster.getState().isOpen ? ['poster'] : []),
  View: () => <p className="poster">Poster</p>,
  Icon: () => null,
  title: () => 'poster',
  close: () => poster.setState({ isOpen: false }),
}

/** Starts the main window's page with one more leaf kind and one more covering kind. */
export async function startWithMadeUpViews(): Promise<void> {
  VIEW_KINDS.leaves = [...VIEW_KINDS.leaves.filter(({ kind }) => kind !== NOTES.kind), NOTES]
  VIEW_KINDS.coverings = [...VIEW_KINDS.coverings, POSTER]
  await startWindowLocalization(quilfen)
  const started = startPage()
  createRoot(document.getElementById('root')!).render(<MainWindow />)
  await started
}

export function openNote(id: string): void {
  notes.setState(({ ids }) => ({ ids: [...ids, id] }))
  showLeaf(id)
  giveKeyboardToFront()
}

export function openPoster(): void {
  poster.setState({ isOpen: true })
  showCoveringView('poster')
}
