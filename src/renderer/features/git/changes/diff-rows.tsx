/*
 * Draws changed files as rows, with submodules as rows that unfold. An unfolded submodule draws
 * its own changes through the same list component, one level deeper, so repositories can nest to
 * any depth. Clicking a file opens its diff, while clicking a submodule changes the set of
 * expanded paths in the changes store.
 */
import { ChevronDown, ChevronRight, GitBranch } from 'lucide-react'
import { memo, useMemo, useState } from 'react'
import { toggleSetMember } from '../../../../domain/collections'
import { baseName } from '../../../../domain/files/paths'
import type { GitDiffEntry } from '../../../../domain/git/git-records'
import { changesInside, outermostChanges } from '../../../../domain/git/git-status'
import { FileIcon } from '../../../kit/files/file-icon'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { useShell } from '../../../model/state/shell-store'
import { frontDiffPath, openWorktreeDiff } from '../diff/diff-views'
import { LineCounts } from '../line-counts'
import { changes } from './changes-store'

const ROWS_AT_ONCE = 60

interface DiffRowsProps {
  diffs: readonly GitDiffEntry[]
  /** The list in which nested repositories find their files. */
  allDiffs: readonly GitDiffEntry[]
  /**
   * Starts at 0 and grows by 1 with each nested repository. The rows pass it to the stylesheet as
   * a custom property.
   */
  depth: number
}

/** Draws more of its rows whenever the last one is scrolled to, since thousands at once would hold up the keys. */
export function DiffRows({ diffs, allDiffs, depth }: DiffRowsProps) {
  const [drawn, setDrawn] = useState(ROWS_AT_ONCE)
  // A ref callback whose returned function React calls as cleanup. It is a new function at each
  // render, so the old observer is disconnected and the new one knows the current number of rows.
  const drawMoreInSight = (end: HTMLDivElement) => {
    // An observer reports once as soon as it starts, so an end that is still near after a step
    // brings the next one. With 150 rows, 60 become 120 and then 180, and the end marker goes
    // away. The margin draws rows one list height ahead. The root is found by the class set in the
    // change list; without it the viewport would be measured instead.
    const sight = new IntersectionObserver(
      sightings => sightings.some(({ isIntersecting }) => isIntersecting) && setDrawn(drawn + ROWS_AT_ONCE),
      { root: end.closest('.change-list-rows'), rootMargin: '100%' },
    )
    sight.observe(end)
    return () => sight.disconnect()
  }

  return (
    <>
      {diffs
        .slice(0, drawn)
        .map(diff =>
          diff.status === 'submodule' ? (
            <NestedRepository key={diff.path} path={diff.path} allDiffs={allDiffs} depth={depth} />
          ) : (
            <DiffListRow key={diff.path} {...diff} depth={depth} />
          ),
        )}
      {diffs.length > drawn && <div ref={drawMoreInSight} />}
    </>
  )
}

/**
 * The entry is spread into props, so memo compares its fields and not the object, which a new
 * listing brings anew.
 */
const DiffListRow = memo(
  ({ path, status, additions, deletions, depth }: GitDiffEntry & { depth: number }) => {
    const { t } = useTranslator()
    // Selecting a boolean instead of the path spares the other rows: when another diff comes to
    // the front, only rows whose answer changes draw again.
    const isInFront = useShell(state => frontDiffPath(state) === path)

    return (
      <button
        type="button"
        className={classNames('row diff-row', { 'is-active': isInFront })}
        style={{ '--depth': depth }}
        title={path}
        onClick={() => openWorktreeDiff(path)}
      >
        <FileIcon name={baseName(path)} />
        <PathText path={path} />
        {status === 'untracked' ? (
          <small className="diff-new">{t('files.git.new')}</small>
        ) : (
          <LineCounts additions={additions} deletions={deletions} minus="-" />
        )}
      </button>
    )
  },
)

function NestedRepository({ path, allDiffs, depth }: Omit<DiffRowsProps, 'diffs'> & { path: string }) {
  const { t } = useTranslator()
  // Kept in the store and not in the row, so a submodule is still expanded after its row has been
  // unmounted and drawn again.
  const expanded = changes.use(state => state.expandedSubmodules)
  const isExpanded = expanded.has(path)
  const inside = useMemo(() => changesInside(allDiffs, path), [allDiffs, path])

  // The nested list gets the changes inside as its allDiffs, so each level searches a list already
  // narrowed to its repository. The number counts all of them, while the rows are just the
  // outermost, so it can exceed the rows drawn.
  return (
    <>
      <button
        type="button"
        className="row diff-row"
        style={{ '--depth': depth }}
        title={path}
        aria-expanded={isExpanded}
        onClick={() => changes.setState({ expandedSubmodules: toggleSetMember(expanded, path) })}
      >
        {isExpanded ? <ChevronDown /> : <ChevronRight />}
        <GitBranch />
        <PathText path={path} />
        <small>{inside.length}</small>
      </button>
      {isExpanded && <DiffRows diffs={outermostChanges(inside)} allDiffs={inside} depth={depth + 1} />}
      {isExpanded && inside.length === 0 && (
        <p className="empty-note" style={{ '--depth': depth + 1 }}>
          {t('files.sidebar.changes.submoduleClean')}
        </p>
      )}
    </>
  )
}
