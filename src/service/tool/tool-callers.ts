import type { Notifications } from '../notifications/notifications'
import { invalidArgument } from '../requests/failure'
import { stringValue } from '../state/value-readers'
import type { Pane } from '../terminals/pane'
import type { Terminals } from '../terminals/terminals'
import type { StepCaller, StepKeys } from '../workflows/steps/step-keys'
import type { Layout } from '../workspaces/layout'

/** Whom a request has shown itself to be from. */
interface KnownCaller {
  /** The pane whose key the caller has shown. */
  pane: Pane | undefined
  /** The step of a workflow whose key the caller has shown. */
  step?: StepCaller
  /** Throws the reason why there is none. */
  requirePane(): Pane
  seesPictures: boolean
}

export interface ToolCaller extends KnownCaller {
  /** Aborts once nobody waits for the answer any more. */
  gone: AbortSignal
}

const WITHOUT_KEY =
  'This works only in a terminal of Quillfen, with its QUILFEN_PANE_ID and QUILFEN_PANE_KEY, or in tmux while such a terminal shows it.'
const IN_STEP = 'A step of a workflow can only notify the user.'
const UNDER_DAEMON =
  'Codex works in its background server, which cannot tell its panes apart: start it with --no-daemon.'

/** Tells for which pane a request of the tool may act. */
export class ToolCallers {
  private hasToldOfDaemon = false

  constructor(
    private readonly layout: Layout,
    private readonly terminals: Terminals,
    private readonly notifications: Notifications,
    private readonly stepKeys: StepKeys,
  ) {}

  async identify({
    paneId,
    paneKey,
    stepKey,
    isUnderCodexDaemon,
    seesPictures,
  }: Record<string, unknown>): Promise<KnownCaller> {
    const step = this.stepKeys.caller(stringValue(stepKey))
    if (step) return { ...withoutPane(IN_STEP), step }
    if (isUnderCodexDaemon === true && paneId) {
      this.tellOfDaemon()
      return withoutPane(UNDER_DAEMON)
    }
    const pane = this.layout.record.panes.find(({ id }) => id === paneId)
    if (!pane || !(await this.terminals.hasPaneKey(pane, stringValue(paneKey))))
      return withoutPane(WITHOUT_KEY)
    return { pane, requirePane: () => pane, seesPictures: seesPictures === true }
  }

  private tellOfDaemon(): void {
    if (this.hasToldOfDaemon) return
    this.hasToldOfDaemon = true
    this.notifications.post({
      source: 'service',
      title: 'Codex cannot reach its pane',
      body: UNDER_DAEMON,
      actions: [{ kind: 'promptCodexNoDaemon', primary: true }],
    })
  }
}

function withoutPane(reason: string): KnownCaller {
  return {
    pane: undefined,
    seesPictures: false,
    requirePane() {
      throw invalidArgument(reason)
    },
  }
}
