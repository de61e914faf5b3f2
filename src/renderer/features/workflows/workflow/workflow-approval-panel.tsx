import { ShieldQuestionMark } from 'lucide-react'
import { type MouseEvent, type Ref, useLayoutEffect, useMemo, useRef } from 'react'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { UNSEEN_MS } from '../../../../domain/unseen'
import { diffLines } from '../../../../domain/workflows/line-diff'
import type { WorkflowDetail } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import './workflow-approval-panel.css'

/** So much stays in sight above a change that is scrolled to. */
const CONTEXT_PX = 40

interface WorkflowApprovalPanelProps {
  detail: WorkflowDetail
  busy: boolean
  onApprove: () => void
}

/** What an agent has changed or asked for, until the user agrees. */
export function WorkflowApprovalPanel({ detail, busy, onApprove }: WorkflowApprovalPanelProps) {
  const { t } = useTranslator()
  const { approvedSource, source, enableRequested } = detail
  const isChanged = detail.approval === 'pending'
  const difference = useRef<HTMLElement>(null)
  const changedAt = useRef(0)
  const seenUntil = useRef(0)
  const noteSeen = () => {
    const { scrollTop, clientHeight } = difference.current!
    seenUntil.current = Math.max(seenUntil.current, scrollTop + clientHeight)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever the panel shows is new then
  useLayoutEffect(() => {
    changedAt.current = performance.now()
    seenUntil.current = 0
    if (!difference.current) return
    difference.current.scrollTop = 0
    scrollToChange(difference.current, 0)
    noteSeen()
  }, [approvedSource, source, enableRequested])
  /** Only what somebody has had the time to see. A press before the last change leads on to the next ones. */
  const approve = ({ timeStamp }: MouseEvent) => {
    if (timeStamp - changedAt.current <= UNSEEN_MS) return
    if (difference.current && scrollToChange(difference.current, seenUntil.current))
      changedAt.current = performance.now()
    else onApprove()
  }

  return (
    <section className="workflow-approval">
      <ShieldQuestionMark />
      <div>
        <h3>{t(isChanged ? 'workflows.approval.changedTitle' : 'workflows.approval.enableTitle')}</h3>
        <p>{t(isChanged ? 'workflows.approval.changedBody' : 'workflows.approval.enableBody')}</p>
      </div>
      <button type="button" className="button" disabled={busy || !detail.valid} onClick={approve}>
        {t(enableRequested ? 'workflows.approval.approveAndEnable' : 'workflows.approval.approve')}
      </button>
      {isChanged && (
        <DefinitionDiff ref={difference} before={approvedSource ?? ''} after={source} onScroll={noteSeen} />
      )}
    </section>
  )
}

/** Arabic, Hebrew and the like. */
const LETTERS = '\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc\\u{10800}-\\u{10fff}\\u{1e800}-\\u{1efff}'
const WORDS_FROM_RIGHT = new RegExp(`[${LETTERS}](?:[${LETTERS} ]*[${LETTERS}])?`, 'gu')

/** Letter by letter as it is run: words that are written from the right must not take the signs between them along. */
function shownLine(text: string): string {
  return withUnseenShown(text).replace(WORDS_FROM_RIGHT, words => `\u2068${words}\u2069`)
}

const MARKS = { same: '  ', removed: '- ', added: '+ ' }

/** Scrolls on to the next change that ends below what has been seen. False when there is none. */
function scrollToChange(difference: HTMLElement, seenUntil: number): boolean {
  const top = difference.getBoundingClientRect().top - difference.scrollTop
  const next = [...difference.querySelectorAll('.is-added, .is-removed')]
    .map(line => line.getBoundingClientRect())
    .find(({ bottom }) => bottom - top > seenUntil + 1)
  if (next) difference.scrollTop = Math.max(next.top - top, seenUntil) - CONTEXT_PX
  return next !== undefined
}

interface DefinitionDiffProps {
  ref: Ref<HTMLElement>
  before: string
  after: string
  onScroll: () => void
}

function DefinitionDiff({ ref, before, after, onScroll }: DefinitionDiffProps) {
  const { t } = useTranslator()
  const lines = useMemo(() => diffLines(before, after), [before, after])

  return (
    <section
      ref={ref}
      className="code-block workflow-diff"
      aria-label={t('workflows.approval.changedTitle')}
      lang="en"
      onScroll={onScroll}
    >
      {lines.map(({ kind, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one difference never move
        <span key={index} className={`is-${kind}`}>
          {MARKS[kind] + shownLine(text)}
        </span>
      ))}
    </section>
  )
}
