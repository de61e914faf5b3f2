import { goToNextChunk, goToPreviousChunk } from '@codemirror/merge'
import type { Command, EditorView } from '@codemirror/view'
import { ChevronDown, ChevronUp, FileDiff, UnfoldVertical } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { baseName } from '../../../../domain/files/paths'
import type { GitFileDiff } from '../../../../domain/git/git-records'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { FileIcon } from '../../../kit/files/file-icon'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { WordChoice } from '../../../kit/look/word-choice'
import { BarMenuButton } from '../../../kit/popups/bar-menu-button'
import { LineCounts } from '../line-counts'
import { compareTexts, hasTooManyLines, textsOf } from './compare-texts'
import { DiffEditorHost } from './diff-editor-host'
import { type DiffLayout, loadDiffLayout, saveDiffLayout } from './diff-layout'
import '../git-view.css'
import './diff-view.css'

/** The unified layout draws a removed line whole, which for that of a bundle holds the window for many seconds. */
const LONGEST_UNIFIED_LINE = 100_000

/** A file as it was committed, against what it is now. */
export function DiffView({ diff }: { diff: GitFileDiff }) {
  const { t } = useTranslator()
  const tooLarge = useMemo(() => diff.tooLarge || hasTooManyLines(diff.oldContent, diff.newContent), [diff])
  if (!diff.binary && !tooLarge) return <TextDiff {...diff} />
  const reason = tooLarge ? 'tooLarge' : 'binary'

  return (
    <div className="diff-binary">
      <FileDiff />
      <p>{t(`files.diff.${reason}`)}</p>
      <p>{t(`files.diff.${reason}Detail`, { path: withUnseenShown(diff.path) })}</p>
    </div>
  )
}

function TextDiff({ path, oldContent, newContent }: GitFileDiff) {
  const { t } = useTranslator()
  const [chosenLayout, setChosenLayout] = useState(loadDiffLayout)
  const [collapsed, setCollapsed] = useState(true)
  const navigable = useRef<EditorView>(null)
  const comparison = useMemo(() => {
    const [committed = '', present = ''] = textsOf(oldContent, newContent)
    return compareTexts(committed, present)
  }, [oldContent, newContent])
  const { oldText, newText, added, removed, changes } = comparison
  const canUnify = useMemo(
    () => [...oldText.iterLines()].every(line => line.length <= LONGEST_UNIFIED_LINE),
    [oldText],
  )
  const layout = canUnify ? chosenLayout : 'split'
  const status = changes > 0 && (oldText.length === 0 ? 'added' : newText.length === 0 && 'deleted')

  const go = (toChange: Command) => {
    if (!navigable.current) return
    // The only change does not move to itself, though it may have been scrolled away.
    if (!toChange(navigable.current)) navigable.current.dispatch({ scrollIntoView: true })
    navigable.current.focus()
  }
  const chooseLayout = (chosen: DiffLayout) => {
    setChosenLayout(chosen)
    saveDiffLayout(chosen)
  }

  return (
    <section className="git-view diff-view">
      <header className="view-bar git-view-toolbar">
        <span className="diff-title" title={path}>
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
        path={path}
        comparison={comparison}
        layout={layout}
        collapsed={collapsed}
        navigableRef={navigable}
      />
    </section>
  )
}
