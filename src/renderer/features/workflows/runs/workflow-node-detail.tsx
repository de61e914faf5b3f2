/*
 * Shows one step of a run under a header of facts, with a tab each for its log, input and output.
 * The log tab hands over to `WorkflowNodeLog`, which reads on by itself, while the other two share
 * `NodeValue`, which asks for the step's values once it is shown. The chosen tab and the chosen
 * form of the output are held in the outer component, so they outlast a change of tab.
 */
import { useState } from 'react'
import type { WorkflowRun } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { inPieces } from '../../../kit/look/in-pieces'
import { WordChoice } from '../../../kit/look/word-choice'
import { WordTabs } from '../../../kit/look/word-tabs'
import { Markdown } from '../../../kit/markdown/markdown'
import { ElapsedTime } from '../pieces/elapsed-time'
import { WorkflowKindBadge } from '../pieces/workflow-kind-badge'
import { useReply } from '../use-reply'
import { workflowNodeStatusLabel } from '../words/status-words'
import { nodeOutputText } from './node-output-text'
import { appendToLog } from './step-log'
import { Stretch, WorkflowNodeLog } from './workflow-node-log'
import './workflow-node-detail.css'

/**
 * The order here is the order of the tabs. Each name is also part of a translation key, and
 * "input" and "output" name fields of the reply as well.
 */
const TABS = ['log', 'input', 'output'] as const
type Tab = (typeof TABS)[number]

/** To format more, such as all that a command has printed, would hold the window up for seconds. */
const MOST_FORMATTED_CHARACTERS = 32 * 1024

interface WorkflowNodeDetailProps {
  run: WorkflowRun
  nodeId: string
  /**
   * Becomes part of the key under which `NodeValue` reads the step's values.
   */
  revision: number
}

/** One step of a run: what it has printed, what it got and what it gave. */
export function WorkflowNodeDetail({ run, nodeId, revision }: WorkflowNodeDetailProps) {
  const { t } = useTranslator()
  // The id must belong to a node of this run, or reading `node.status` throws. `WorkflowRunView`
  // checks this before it draws the detail.
  const node = run.nodes.find(({ id }) => id === nodeId)!
  // A step that the graph does not hold counts as "shell", so its log is drawn without the switch
  // for readable steps.
  const kind = run.graph.find(({ id }) => id === nodeId)?.kind ?? 'shell'
  // The status counts only at the first drawing: a step that succeeds while its log is open stays
  // on the log. Another step starts afresh, because `WorkflowRunView` uses the node's id as the
  // key.
  const [tab, setTab] = useState<Tab>(node.status === 'success' ? 'output' : 'log')
  // It cannot live in `NodeValue`, which is gone while the log is shown and would come back with
  // the first choice.
  const [outputView, setOutputView] = useState<'text' | 'json'>('text')

  return (
    <section className="workflow-node-detail">
      <header>
        <WorkflowKindBadge kind={kind} />
        <b>{nodeId}</b>
        <span className={`node-${node.status}`}>{workflowNodeStatusLabel(node.status)}</span>
        {node.attempts > 1 && <span>{t('workflows.run.attempts', { count: node.attempts })}</span>}
        {node.exitCode !== null && node.status !== 'success' && (
          <span>{t('workflows.run.exitCode', { code: node.exitCode })}</span>
        )}
        <ElapsedTime start={node.startedAt} end={node.finishedAt} />
        {node.agentSessionId && (
          <code title={t('workflows.run.providerSession')}>
            {node.agentProvider} · {node.agentSessionId.slice(0, 8)}
          </code>
        )}
        {node.reusedFrom && (
          <span>{t('workflows.run.reusedFrom', { run: node.reusedFrom.slice(0, 8) })}</span>
        )}
        <WordTabs
          tabs={TABS.map(tab => ({ tab, name: t(`workflows.run.tabs.${tab}`) }))}
          shown={tab}
          onShow={setTab}
        />
      </header>
      {node.error && <p className="workflow-node-error">{inPieces(node.error)}</p>}
      {tab === 'log' ? (
        <WorkflowNodeLog
          runId={run.id}
          nodeId={nodeId}
          agent={kind === 'agent'}
          live={node.status === 'running' || node.status === 'queued'}
        />
      ) : (
        <NodeValue
          runId={run.id}
          nodeId={nodeId}
          side={tab}
          revision={revision}
          view={outputView}
          onView={setOutputView}
        />
      )}
    </section>
  )
}

interface NodeValueProps {
  runId: string
  nodeId: string
  side: 'input' | 'output'
  revision: number
  view: 'text' | 'json'
  onView: (view: 'text' | 'json') => void
}

function NodeValue({ runId, nodeId, side, revision, view, onView }: NodeValueProps) {
  const { t } = useTranslator()
  // One call brings both sides. The key holds the side and the revision, such as "output 3".
  const [{ reply }] = useReply(`${side} ${revision}`, () =>
    quilfen.workflow('run_output', { runId, node: nodeId }),
  )
  if (!reply) return <p className="empty-note appears-late">{t('common.states.loading')}</p>

  // Null for an input, and for an output without words. There is then nothing to choose between,
  // and JSON is shown whatever `view` says.
  const text = side === 'output' ? nodeOutputText(reply.output) : null
  // There are three forms: JSON, plain stretches for a text of more than 32,768 characters, and
  // Markdown for the rest. The plain form borrows `appendToLog`, so control sequences are removed
  // and only the last 2,000,000 characters remain. A missing side is printed as "null", since
  // `JSON.stringify` gives no string for undefined.
  return (
    <>
      {text !== null && (
        <WordChoice
          label={t('workflows.run.outputView')}
          options={[
            { value: 'text', label: t('workflows.run.text') },
            { value: 'json', label: 'JSON' },
          ]}
          value={view}
          onChoose={onView}
        />
      )}
      <section className="workflow-node-value" aria-label={t(`workflows.run.tabs.${side}`)}>
        {text === null || view === 'json' ? (
          <pre lang="en">{inPieces(JSON.stringify(reply[side] ?? null, null, 2))}</pre>
        ) : text.length > MOST_FORMATTED_CHARACTERS ? (
          <pre lang="en">
            {appendToLog([], text).map(stretch => (
              <Stretch key={stretch.number} stretch={stretch} showsSteps={false} />
            ))}
          </pre>
        ) : (
          <Markdown text={text} />
        )}
      </section>
    </>
  )
}
