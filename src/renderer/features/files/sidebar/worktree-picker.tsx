/*
 * Shows the inspected worktree's branch on a button and opens a list of the repository's worktrees
 * from it. The button's measured rectangle is the one piece of local state: it places the list
 * and, by being null, tells that the list is closed. Both components read the inspected worktree
 * from the shell instead of handing it to each other, and a choice goes back there as a path
 * through `selectWorktree`.
 */
import { Check, ChevronDown, GitBranch } from 'lucide-react'
import { useState } from 'react'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { toStylePixels } from '../../../kit/look/style-pixels'
import { moveInMenu } from '../../../kit/popups/move-in-menu'
import { PopupLayer } from '../../../kit/popups/popup-layer'
import { inspectedWorktree, selectWorktree, worktrees } from '../../../model/folders/repository'
import { useShell } from '../../../model/state/shell-store'
import './worktree-picker.css'

/** Names the worktree that the sidebar looks into, and offers the repository's others. */
export function WorktreePicker() {
  const { t } = useTranslator()
  const inspected = useShell(inspectedWorktree)
  // Measured anew at each click, so an open list keeps its place even if the button moves
  // meanwhile.
  const [anchor, setAnchor] = useState<DOMRect | null>(null)
  // `||` lets an empty branch name fall through to the words for a detached head, which `??` would
  // not. No worktree at all has words of its own.
  const name = inspected ? inspected.branch || t('files.git.detached') : t('files.sidebar.worktree.none')

  return (
    <>
      <button
        type="button"
        className="row worktree-picker"
        title={inspected?.path}
        aria-label={`${t('files.sidebar.worktree.select')}: ${name}`}
        aria-haspopup="listbox"
        aria-expanded={anchor !== null}
        onClick={({ currentTarget }) => setAnchor(currentTarget.getBoundingClientRect())}
      >
        <GitBranch />
        <span>{name}</span>
        <ChevronDown />
      </button>
      {anchor && <WorktreeList anchor={anchor} onClose={() => setAnchor(null)} />}
    </>
  )
}

/**
 * The list starts at the button's left edge and 4 pixels below it: a bottom edge at 40 style
 * pixels gives a `--list-top` of 44px. Moving the pointer over an option focuses it, so pointer
 * and keyboard act on the same option.
 */
function WorktreeList({ anchor, onClose }: { anchor: DOMRect; onClose: () => void }) {
  const { t } = useTranslator()
  const listing = useShell(worktrees)
  // Options are compared with this by identity, so the selector has to hand out the very object
  // that stands in `listing.entries`. An equal copy would leave no option checked, and none would
  // get the focus ref.
  const inspected = useShell(inspectedWorktree)
  const inspectedOption = useInitialFocus<HTMLButtonElement>()
  const choose = (path: string) => {
    onClose()
    selectWorktree(path)
  }

  return (
    <PopupLayer
      label={t('files.sidebar.worktree.inspected')}
      className="worktree-list-layer"
      onClose={onClose}
    >
      <div
        className="menu worktree-list"
        role="listbox"
        aria-label={t('files.sidebar.worktree.inspected')}
        style={{ left: toStylePixels(anchor.left), '--list-top': `${toStylePixels(anchor.bottom) + 4}px` }}
        onKeyDown={moveInMenu}
      >
        {listing?.entries.map(entry => (
          <button
            key={entry.path}
            ref={entry === inspected ? inspectedOption : undefined}
            type="button"
            className="row"
            role="option"
            aria-selected={entry === inspected}
            title={entry.path}
            onPointerMove={({ currentTarget }) => currentTarget.focus()}
            onClick={() => choose(entry.path)}
          >
            {entry === inspected && <Check />}
            <span className="worktree-branch">{entry.branch || t('files.git.detached')}</span>
            {entry.isMain && <small>{t('files.sidebar.worktree.main')}</small>}
            <PathText path={entry.path} />
          </button>
        ))}
      </div>
    </PopupLayer>
  )
}
