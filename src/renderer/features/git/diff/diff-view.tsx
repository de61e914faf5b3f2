/*
 * Shows one opened diff: a text comparison gets a toolbar, the names of its sides and an editor,
 * and other outcomes get a short message. The text view owns the layout, the folding and a ref,
 * and hands them to the editor host, which fills the ref once its editor stands. The arrows in the
 * toolbar run their commands on the editor in that ref. The layout is read from storage when the
 * view mounts and written back at each choice.
 */
import { goToNextChunk, goToPreviousChunk } from '@codemirror/merge'
import type { Command, EditorView } from '@codemirror/view'
import { ChevronDown, ChevronUp, FileDiff, UnfoldVertical } from 'lucide-react'
import { useRef, useState } from 'react'
import { baseName, joinPath } from '../../../../domain/files/paths'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { FileIcon } from '../../../kit/files/file-icon'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { WordChoice } from '../../../kit/look/word-choice'
import { BarMenuButton } from '../../../kit/popups/bar-menu-button'
import { LineCounts } from '../line-counts'
import type { OpenDiff } from './compare-file'
import type { Comparison } from './compare-texts'
import { DiffEditorHost } from './diff-editor-host'
import { type DiffLayout, loadDiffLayout, saveDiffLayout } from './diff-layout'
import '../git-view.css'
import './diff-view.css'

/** A file as it was committed, against what it is now. */
export function DiffView({ comparison, ...file }: OpenDiff) {
  const { t } = useTranslator()
  // Otherwise it is a word that forms part of the message keys: 'tooLarge' leads to
  // files.diff.tooLarge and files.diff.tooLargeDetail.
  if (typeof comparison === 'object') return <TextDiff {...file} comparison={comparison} />

  return (
    <div className="diff-binary">
      <FileDiff />
      <p>{t(`files.diff.${comparison}`)}</p>
      <p>{t(`files.diff.${comparison}Detail`, { path: withUnseenShown(file.path) })}</p>
    </div>
  )
}

function TextDiff(diff: OpenDiff & { comparison: Comparison }) {
  const { worktreePath, path, onBothSides, newKind, comparison } = diff
  const { t } = useTranslator()
  // Handed over as a function, so storage is read at the first render only.
  const [chosenLayout, setChosenLayout] = useState(loadDiffLayout)
  // Not stored, so a newly mounted view starts folded.
  const [collapsed, setCollapsed] = useState(true)
  // Empty until the host has built its editor, and again between two builds. The host is keyed by
  // path: a new comparison of the same file keeps it, and with it the reader's place.
  const navigable = useRef<EditorView>(null)
  const { oldText, newText, canUnify, added, removed, changes } = comparison
  // A file that cannot be unified is split whatever was chosen, and the choice is hidden. The
  // stored layout stays untouched and applies again to the next file that allows it.
  const layout = canUnify ? chosenLayout : 'split'
  // An empty text does not prove that a file is missing, as it may exist and be empty. Only when
  // it is not on both sides, and something has changed, may emptiness be taken for absence.
  const canLackFile = changes > 0 && !onBothSides
  // A kind that came with the diff wins. Otherwise an empty old text gives 'added' and an empty
  // new one 'deleted'; with letters on both sides the result is false and no status is drawn.
  const status =
    newKind || (canLackFile && (oldText.length === 0 ? 'added' : newText.length === 0 && 'deleted'))

  const go = (toChange: Command) => {
    // The buttons can be pressed before the editor is there.
    if (!navigable.current) return
    // The only change does not move to itself, though it may have been scrolled away.
    if (!toChange(navigable.current)) navigable.current.dispatch({ scrollIntoView: true })
    // The press has moved the keyboard to the button; this gives it back to the text.
    navigable.current.focus()
  }
  // The state changes the open view at once, since storage is not read again while it is mounted.
  const chooseLayout = (chosen: DiffLayout) => {
    setChosenLayout(chosen)
    saveDiffLayout(chosen)
  }

  return (
    <section className="git-view diff-view">
      <header className="view-bar git-view-toolbar">
        <span className="diff-title" title={joinPath(worktreePath, path)}>
          <FileIcon name={baseName(path)} />
          <PathText path={path} />
        </span>
        {status && <span className={`diff-status is-${status}`}>{t(`files.diff.status.${status}`)}</span>}
        <span className="diff-stats" role="img" aria-label={t('files.diff.stats', { added, removed })}>
          <LineCounts additions={added} deletions={removed} />
        </span>
        {changes > 0 && (
          <span className="diff-navigation">
            <IconButton label={t('files.diff.previousChange')} onClick={() => go(goToPreviousChunk)}>
              <ChevronUp />
            </IconButton>
            <span>{t('files.diff.changes', { count: changes })}</span>
            <IconButton label={t('files.diff.nextChange')} onClick={() => go(goToNextChunk)}>
              <ChevronDown />
            </IconButton>
          </span>
        )}
        <IconButton
          className="is-foldable"
          label={t(collapsed ? 'files.diff.showUnchanged' : 'files.diff.hideUnchanged')}
          aria-pressed={!collapsed}
          onClick={() => setCollapsed(!collapsed)}
        >
          <UnfoldVertical />
        </IconButton>
        {canUnify && (
          <WordChoice
            label={t('files.diff.layout')}
            options={(['unified', 'split'] as const).map(value => ({
              value,
              label: t(`files.diff.${value}`),
            }))}
            value={layout}
            onChoose={chooseLayout}
          />
        )}
        <BarMenuButton label={t('files.document.moreActions')} />
      </header>
      <p className={`diff-sides is-${layout}`}>
        <span>HEAD</span>
        {layout === 'unified' && '→'}
        <span>{t('files.diff.workingTree')}</span>
      </p>
      <DiffEditorHost
        key={path}
        path={path}
        comparison={comparison}
        layout={layout}
        collapsed={collapsed}
        navigableRef={navigable}
      />
    </section>
  )
}
