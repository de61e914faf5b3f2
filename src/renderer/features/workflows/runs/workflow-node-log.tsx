import { memo, type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { inPieces } from '../../../kit/look/in-pieces'
import { followLog, type ReadLog } from './follow-log'
import { readableAgentLog } from './readable-agent-log'
import { isBeginningGone, type LogStretch, type StepLog } from './step-log'
import './workflow-node-log.css'

const NEAR_END_PIXELS = 24

interface WorkflowNodeLogProps {
  runId: string
  nodeId: string
  agent: boolean
  live: boolean
}

export function WorkflowNodeLog({ runId, nodeId, agent, live }: WorkflowNodeLogProps) {
  const { t } = useTranslator()
  const [read, setRead] = useState<ReadLog>({ log: [], offset: 0 })
  const [wantsSteps, setWantsSteps] = useState(true)
  const { log } = read
  const showsSteps = agent && wantsSteps

  const follow = useEffectEvent(() => followLog({ runId, node: nodeId }, read, setRead))
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end of the step is a reason to read at once
  useEffect(() => follow(), [runId, nodeId, live])

  return (
    <>
      {(agent || live) && (
        <div className="workflow-log-bar">
          {agent && (
            <label>
              <input
                type="checkbox"
                role="switch"
                aria-checked={wantsSteps}
                checked={wantsSteps}
                onChange={({ target }) => setWantsSteps(target.checked)}
              />
              {t('workflows.run.readableSteps')}
            </label>
          )}
          {live && <span className="workflow-live">{t('workflows.run.live')}</span>}
        </div>
      )}
      <LogText log={log} showsSteps={showsSteps}>
        {log.length === 0 &&
          !showsSteps &&
          t(live ? 'workflows.run.waitingForOutput' : 'workflows.run.noOutput')}
        {isBeginningGone(log) && <div className="log-step is-text">{t('workflows.run.onlyEnd')}</div>}
      </LogText>
    </>
  )
}

interface LogTextProps {
  log: StepLog
  showsSteps: boolean
  children: ReactNode
}

/** Stays at the end as long as the user does. */
function LogText({ log, showsSteps, children }: LogTextProps) {
  const { t } = useTranslator()
  const view = useRef<HTMLPreElement>(null)
  const content = useRef<HTMLDivElement>(null)
  const isFollowing = useRef(true)
  const top = useRef(0)
  useLayoutEffect(() => {
    // It also grows when a stretch that comes into sight gets its true height.
    const observer = new ResizeObserver(() => {
      if (!isFollowing.current) return
      view.current!.scrollTop = view.current!.scrollHeight
      top.current = view.current!.scrollTop
    })
    observer.observe(content.current!)
    return () => observer.disconnect()
  }, [])
  const noteScroll = (log: HTMLElement) => {
    const { scrollHeight, scrollTop, clientHeight } = log
    // By the time that a jump to the end is told, there may be more below it. Only the user goes up.
    if (scrollHeight - scrollTop - clientHeight < NEAR_END_PIXELS) isFollowing.current = true
    else if (scrollTop < top.current) isFollowing.current = false
    top.current = scrollTop
    // Chromium keeps the lines in their place for who reads them, and would go up itself to do so.
    log.style.overflowAnchor = isFollowing.current ? 'none' : 'auto'
  }

  return (
    <pre
      ref={view}
      className="code-block workflow-log"
      role="log"
      aria-label={t('workflows.run.tabs.log')}
      lang="en"
      // It can be scrolled with the keys.
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the same
      tabIndex={0}
      onScroll={({ currentTarget }) => noteScroll(currentTarget)}
    >
      <div ref={content}>
        {children}
        {log.map(stretch => (
          <Stretch key={stretch.number} stretch={stretch} showsSteps={showsSteps} />
        ))}
      </div>
    </pre>
  )
}

export const Stretch = memo(({ stretch, showsSteps }: { stretch: LogStretch; showsSteps: boolean }) => {
  // The steps are told in the language of the moment.
  useTranslator()
  const { text, beginsInEvents } = stretch

  return (
    <div className="workflow-log-stretch">
      {showsSteps
        ? readableAgentLog(text, beginsInEvents).map(({ kind, text }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the steps of a stretch never move
            <div key={index} className={`log-step is-${kind}`}>
              {inPieces(text)}
            </div>
          ))
        : inPieces(text)}
    </div>
  )
})
