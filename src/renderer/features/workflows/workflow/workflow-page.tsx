/*
 * Shows one workflow and carries out what the user does with it. The detail is read again for each
 * new revision, and enabling, approving and saving put their newer detail in its place directly.
 * Edits are kept apart from it in a working copy, which both editors show before the saved source
 * until it is saved or reverted. Running, enabling, approving, saving and deleting share one
 * useOperation, and with it one busy state and one error.
 */
import { CodeXml, History, SquarePen } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { isPlainRecord } from '../../../../domain/plain-record'
import type { WorkflowDetail, WorkflowIssue } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WordTabs } from '../../../kit/look/word-tabs'
import { WorkflowVisualEditor } from '../editor/workflow-visual-editor'
import { WorkflowYamlTab } from '../editor/workflow-yaml-tab'
import { setWorkingCopy, useWorkingCopy } from '../editor/working-copies'
import { WorkflowIssueList } from '../pieces/workflow-issue-list'
import { WorkflowFailures, WorkflowNotice } from '../pieces/workflow-notice'
import { useOperation } from '../use-operation'
import { useReply } from '../use-reply'
import { abbreviateHomePath } from '../words/home-path'
import { isAwaitingApproval } from '../words/status-words'
import { saveDefinition } from './save-definition'
import { WorkflowApprovalPanel } from './workflow-approval-panel'
import { WorkflowDeleteDialog } from './workflow-delete-dialog'
import { WorkflowFacts } from './workflow-facts'
import { WorkflowHeader } from './workflow-header'
import './workflow-page.css'

export type WorkflowTab = 'editor' | 'yaml' | 'runs'

interface WorkflowPageProps {
  name: string
  tab: WorkflowTab
  /** Another value for each change of the machine's workflows. */
  revision: number
  /** Why what was done before the page opened has failed in part. */
  failure?: string
  onTab: (tab: WorkflowTab) => void
  onOpenRun: (runId: string) => void
  onDeleted: () => void
  /**
   * Made by the owner and shown as it is on the runs tab.
   */
  runList: ReactNode
}

export function WorkflowPage(props: WorkflowPageProps) {
  const { name, tab, revision, failure = null, onTab, onOpenRun, onDeleted, runList } = props
  const { t } = useTranslator()
  // The key is the revision alone, so a new name by itself starts no reading. An adopted detail
  // also overtakes a reading under way, whose older answer is then dropped.
  const [{ reply: detail, error: readError }, setDetail] = useReply(revision, () =>
    quilfen.workflow('get', { name }),
  )
  // The failure is taken only as the first error. The next operation clears it, and a later change
  // of the prop is not shown.
  const { busy, error, operate } = useOperation<'run' | 'save' | 'enable' | 'approve' | 'delete'>(failure)
  const [copy, copyPlace] = useWorkingCopy(name)
  const [saveIssues, setSaveIssues] = useState<readonly WorkflowIssue[]>([])
  const [notices, setNotices] = useState<readonly string[]>([])
  // Kept as typed, so that half-written JSON does no harm until a run is started.
  const [parameters, setParameters] = useState('')
  const [isDeleting, setDeleting] = useState(false)
  // Without a detail, each copy counts as an edit. Otherwise the effect below could drop the
  // user's text before there is a saved source to compare it with.
  const isDirty = copy !== undefined && copy.source !== detail?.source
  useEffect(() => {
    // Saved, or edited back to what is saved, it is no edit any more.
    if (copy && !isDirty) setWorkingCopy(copyPlace, undefined)
  }, [copy, copyPlace, isDirty])
  // One that somebody has deleted is still there as the user has edited it.
  if (!detail && (readError === null || !copy)) {
    // Only before the first detail. Later failures leave the last one in place, and their reason
    // appears above the tabs.
    return readError === null ? (
      <p className="empty-note appears-late">{t('common.states.loading')}</p>
    ) : (
      <WorkflowNotice tone="error">{readError}</WorkflowNotice>
    )
  }

  // An emptied text still wins over the saved one, as ?? passes over only null and undefined.
  const source = copy?.source ?? detail?.source ?? ''
  const definition = {
    name,
    source,
    // The order of the spread matters. A first edit takes the revision now shown, but an existing
    // copy puts its own over it: with the detail at r2 and a copy begun on r1, r1 stays, and the
    // save can be told as stale. The new text comes last to replace the old.
    onChange: (text: string) =>
      setWorkingCopy(copyPlace, { baseRevision: detail?.revision ?? '', ...copy, source: text }),
  }

  const run = () =>
    operate('run', async () => {
      // Parsed within the operation, so that invalid JSON ends as its error. A blank field sends
      // no parameters at all.
      const params = parameters.trim() ? JSON.parse(parameters) : undefined
      onOpenRun((await quilfen.workflow('run_start', { name, params })).id)
    })
  const enable = (enabled: boolean) =>
    operate('enable', async () => {
      const changed = await quilfen.workflow('set_enabled', { name, enabled })
      setDetail(changed)
      // Replaces earlier notices; an empty list clears them.
      setNotices(changed.warnings)
    })
  // This is the revision of the detail that the panel showed, not the page's counter of changes.
  // So the request names the text that the user has agreed to.
  const approve = (revision: string) =>
    operate('approve', async () => {
      setDetail(await quilfen.workflow('approve', { name, revision }))
      setNotices([])
    })
  const save = () =>
    operate('save', async () => {
      if (!copy) return
      setSaveIssues([])
      const { result, detail } = await saveDefinition(name, copy, copyPlace)
      // There is no detail when the definition was refused, or when another machine is shown by
      // then. In both cases the shown detail and the copy stay as they are.
      if (!detail) return setSaveIssues(result.issues)
      // A copy equal to the saved source is no longer dirty now, and the effect above drops it.
      // Text typed during the save still differs and stays.
      setDetail(detail)
      setNotices(result.message ? [result.message] : [])
    })
  const revert = () => {
    setWorkingCopy(copyPlace, undefined)
    setSaveIssues([])
  }
  const remove = async () => {
    await operate('delete', async () => {
      await quilfen.workflow('delete', { name })
      // Reached only once the workflow is deleted. A failure skips this and the leaving, so the
      // edits are kept.
      setWorkingCopy(copyPlace, undefined)
      onDeleted()
    })
    // operate catches the failure, so the dialog closes either way and the error shows on the page
    // beneath.
    setDeleting(false)
  }

  return (
    <article className="workflow-page">
      {detail ? (
        <>
          <WorkflowHeader
            detail={detail}
            isDirty={isDirty}
            busy={busy !== null}
            onEnable={enable}
            onRun={run}
            onDelete={() => setDeleting(true)}
          />
          <WorkflowFacts detail={detail} onOpenRun={onOpenRun} />
          {hasParameters(detail) && (
            <label className="field">
              <span>{t('workflows.pane.params')}</span>
              <input
                type="text"
                placeholder='{"page": "..."}'
                spellCheck={false}
                value={parameters}
                onChange={({ target }) => setParameters(target.value)}
              />
            </label>
          )}
          {isAwaitingApproval(detail) && (
            <WorkflowApprovalPanel
              detail={detail}
              busy={busy !== null}
              onApprove={() => approve(detail.revision)}
            />
          )}
        </>
      ) : (
        <h2>{name}</h2>
      )}
      {notices.map(notice => (
        <WorkflowNotice key={notice} tone="warning">
          {notice}
        </WorkflowNotice>
      ))}
      <WorkflowFailures reasons={[error, readError]} />
      <WordTabs
        tabs={[
          { tab: 'editor', name: t('workflows.pane.tabs.editor'), icon: <SquarePen /> },
          { tab: 'yaml', name: 'YAML', icon: <CodeXml /> },
          { tab: 'runs', name: t('workflows.pane.tabs.runs'), icon: <History /> },
        ]}
        shown={tab}
        onShow={onTab}
      >
        {isDirty && tab !== 'runs' && <span>{t('workflows.pane.unsaved')}</span>}
      </WordTabs>
      {tab === 'editor' && <WorkflowVisualEditor {...definition} />}
      {tab === 'yaml' && <WorkflowYamlTab {...definition} />}
      {tab === 'runs' && runList}
      {tab !== 'runs' && (
        <>
          <WorkflowIssueList issues={saveIssues} />
          {copy?.overtakenBy !== undefined && (
            <section>
              <WorkflowNotice tone="warning">{t('workflows.pane.overtaken')}</WorkflowNotice>
              <pre className="code-block">{copy.overtakenBy}</pre>
            </section>
          )}
          <footer>
            <small title={detail?.path}>{detail && abbreviateHomePath(detail.path)}</small>
            <button type="button" className="button" disabled={!isDirty || busy !== null} onClick={revert}>
              {t('workflows.pane.revert')}
            </button>
            <button
              type="button"
              className="primary-button"
              disabled={!isDirty || busy !== null}
              onClick={save}
            >
              {t('common.actions.save')}
            </button>
          </footer>
        </>
      )}
      {isDeleting && (
        <WorkflowDeleteDialog
          name={name}
          busy={busy !== null}
          onDelete={remove}
          onClose={() => setDeleting(false)}
        />
      )}
    </article>
  )
}

function hasParameters({ definition }: WorkflowDetail): boolean {
  // The definition may be missing and its params may have another shape, so they are checked
  // before their keys are counted. An empty record brings up no field.
  return isPlainRecord(definition?.params) && Object.keys(definition.params).length > 0
}
