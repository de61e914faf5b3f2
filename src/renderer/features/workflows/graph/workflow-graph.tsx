/*
 * Draws the steps of a workflow as boxes in a grid with curves between them. The graph is laid out
 * in columns and rows, each step gets a pixel place kept by its id, and both the SVG curves and
 * the boxes look their places up in that one map, so they always meet. Statuses colour a curve by
 * the step it leaves. Selection is held by the caller: clicks only report an id or a wish to
 * clear.
 */
import { type MouseEvent, useMemo } from 'react'
import { layoutWorkflowGraph } from '../../../../domain/workflows/graph-layout'
import type { WorkflowGraphNode, WorkflowNodeStatus } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { useShell } from '../../../model/state/shell-store'
import { WorkflowKindBadge } from '../pieces/workflow-kind-badge'
import { WorkflowStatusIcon } from '../pieces/workflow-status-icon'
import { workflowNodeStatusLabel } from '../words/status-words'
import {
  edgePath,
  graphSize,
  nodePlace,
  WORKFLOW_NODE_HEIGHT,
  WORKFLOW_NODE_TEXT,
  WORKFLOW_NODE_WIDTH,
} from './graph-geometry'
import './workflow-graph.css'

const COMPACT_SCALE = 0.78

interface WorkflowGraphProps {
  graph: readonly WorkflowGraphNode[]
  /** How the steps of a run stand. */
  statuses?: ReadonlyMap<string, WorkflowNodeStatus>
  selected?: string | null
  onSelect?: (id: string) => void
  /** For a click beside the steps. */
  onClear?: () => void
  /** A small preview. */
  compact?: boolean
}

export function WorkflowGraph(props: WorkflowGraphProps) {
  const { graph, statuses, selected, onSelect, onClear, compact = false } = props
  const { t } = useTranslator()
  const textSize = useShell(({ preferences }) => preferences.uiFontSize)
  // Keyed on the array itself, so a caller that builds a new array on each render has the layout
  // worked out anew each time.
  const layout = useMemo(() => layoutWorkflowGraph(graph), [graph])
  // Edges name their ends by id, and the lookups below assert that they succeed: the layout must
  // hold a node for each step and for both ends of each edge.
  const places = useMemo(() => new Map(layout.nodes.map(node => [node.id, nodePlace(node)])), [layout])
  // Stands after the hooks, which must run in the same order on each render, whether the graph is
  // empty or not.
  if (graph.length === 0) {
    return (
      <p className="workflows-empty">{t(compact ? 'workflows.graph.pending' : 'workflows.graph.empty')}</p>
    )
  }

  const { width, height } = graphSize(layout)
  // Text beyond 17 would not fit a box of fixed size, so it stops there and the scale makes up the
  // rest. A text size of 20 gives a font of 17 and a scale of 20 / 17, about 1.18; a size of 14
  // stays 14 at scale 1.
  const fontSize = Math.min(textSize, WORKFLOW_NODE_TEXT)
  // Above that size, all of the drawing grows with the text.
  const scale = (textSize / fontSize) * (compact ? COMPACT_SCALE : 1)
  // Clicks on the steps bubble up to the section too. The search through the ancestors tells them
  // apart even when the icon or the text inside a step was hit.
  const clearBesideSteps = (click: MouseEvent) => {
    if (!(click.target as Element).closest('.workflow-graph-node')) onClear?.()
  }
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the steps themselves are there for the keyboard
    <section
      className={classNames('workflow-graph', { 'is-compact': compact })}
      aria-label={t('workflows.runs.columns.nodes')}
      onClick={clearBesideSteps}
    >
      <div className="workflow-graph-room" style={{ width: width * scale, height: height * scale }}>
        <div className="workflow-graph-drawing" style={{ width, height, fontSize, scale: String(scale) }}>
          <svg width={width} height={height} aria-hidden>
            {layout.edges.map(({ from, to }) => (
              <path
                key={`${from} ${to}`}
                className={`status-${statuses?.get(from) ?? 'none'}`}
                d={edgePath(places.get(from)!, places.get(to)!)}
              />
            ))}
          </svg>
          {graph.map(node => {
            // Undefined without a map or for a step missing from it; the box then gets the class
            // status-none and no status icon.
            const status = statuses?.get(node.id)
            const place = places.get(node.id)!
            // Shared by the button and the plain box, so a step looks and sits the same whether or
            // not it can be chosen.
            const step = {
              className: classNames(`workflow-graph-node status-${status ?? 'none'}`, {
                'is-selected': node.id === selected,
              }),
              style: {
                left: place.x,
                top: place.y,
                width: WORKFLOW_NODE_WIDTH,
                height: WORKFLOW_NODE_HEIGHT,
              },
              title: node.detail,
            }
            const content = (
              <>
                <WorkflowKindBadge kind={node.kind} />
                <span>
                  <b>{node.id}</b>
                  <small lang="en">{node.detail || node.kind}</small>
                </span>
                {status && (
                  <>
                    <WorkflowStatusIcon status={status} />
                    <span className="only-spoken">{workflowNodeStatusLabel(status)}</span>
                  </>
                )}
              </>
            )
            return onSelect ? (
              <button
                key={node.id}
                type="button"
                aria-pressed={node.id === selected}
                onClick={() => onSelect(node.id)}
                {...step}
              >
                {content}
              </button>
            ) : (
              <div key={node.id} {...step}>
                {content}
              </div>
            )
          })}
        </div>
      </div>
    </section>
  )
}
