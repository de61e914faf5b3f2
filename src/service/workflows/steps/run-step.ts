/*
 * Carries out one node of a workflow run, with its retries, and keeps the node's record up to
 * date. `runStep` loops over `tryOnce`, which gives each try its own key and scratch folder,
 * passes it to the code for its kind of node and removes both afterwards. Errors thrown within a
 * try become failures, so they are retried like a bad exit status. Scripts and agents start their
 * programs through the `run` function made here, which ties them to the time limit and to the
 * cancellation of the whole run.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { AgentSettings } from '../../../domain/agents/agent-settings'
import { agentCommandOn } from '../../../domain/agents/agent-settings-projection'
import { launchAgentForProvider } from '../../../domain/agents/launch-agents'
import { errorMessage } from '../../../domain/error-message'
import type { ServiceSettings } from '../../../domain/machines/service-settings'
import type { DefinedNode } from '../../../domain/workflows/definition'
import type { WorkflowRunNode } from '../../../domain/workflows/workflow-records'
import type { AgentPrograms } from '../../agent-commands/agent-programs'
import { requireFolder } from '../../files/require-folder'
import type { StateFile } from '../../state/state-file'
import type { MachineContext } from '../machine-context'
import type { WorkflowConversations } from '../workflow-conversations'
import { type GuardedProcess, startGuarded } from './guarded-process'
import { runAgent } from './run-agent'
import { runScript } from './run-script'
import type { AttemptResult, StepAttempt } from './step-attempt'
import type { StepCaller, StepKeys } from './step-keys'
import type { StepLog } from './step-log'
import type { StepValues } from './step-values'

/** What steps need of the machine. */
export interface StepTools {
  home: string
  programs: AgentPrograms
  agentSettings: StateFile<AgentSettings>
  serviceSettings: StateFile<ServiceSettings>
  context: MachineContext
  conversations: WorkflowConversations
  keys: StepKeys
}

/** What the steps of a run share. */
export interface RunPlace {
  caller: StepCaller
  /**
   * Variables that a step sets itself win over these.
   */
  environment: Record<string, string>
  /** For steps that name no other folder. */
  workFolder: string
  /** For the steps' own files. */
  scratchFolder: string
  /** Also of steps that have ended: what they left in the background may serve the next ones. */
  processes: Set<GuardedProcess>
  cancelled: AbortSignal
}

/** Tries until the step succeeds, has no try left or is cancelled. `tell` hears of every change of the record. */
export async function runStep(
  node: DefinedNode,
  record: WorkflowRunNode,
  values: StepValues,
  log: StepLog,
  place: RunPlace,
  tools: StepTools,
  tell: () => void,
): Promise<unknown> {
  const word = node.kind === 'agent' ? node.provider : node.kind
  // `retries` counts the tries after the first: with 2, the third try is the last, since 3 > 2.
  for (record.attempts = 1; ; record.attempts++) {
    log.say(`${word} · attempt ${record.attempts}`)
    const result = await tryOnce()
    Object.assign(record, { exitCode: result.exitCode })
    // Asked before the result is looked at, so a step that succeeds while the run is being
    // cancelled still counts as cancelled.
    if (place.cancelled.aborted) {
      record.status = 'cancelled'
      return undefined
    }
    if (!result.failure) {
      record.status = 'success'
      // An earlier try may have left its error here.
      delete record.error
      return result.output
    }
    log.say(result.failure)
    record.error = result.failure
    if (record.attempts > node.retries) {
      record.status = 'failed'
      return undefined
    }
    tell()
  }

  async function tryOnce(): Promise<AttemptResult> {
    const key = tools.keys.give(place.caller)
    const scratch = await mkdtemp(join(place.scratchFolder, 'step-'))
    // Set by the timer inside `run` and read after `perform`, because the ended program's result
    // does not tell why it ended.
    let isLate = false
    try {
      const folder = await folderOfStep()
      const result = await perform({
        scratch,
        folder,
        values,
        log,
        timeoutMs: node.timeoutMs,
        async run(words, variables, input, heard) {
          const environment = { ...place.environment, ...variables }
          // A folder for each start, so that several programs of one try do not share their
          // streams.
          const streams = await mkdtemp(join(scratch, 'run-'))
          const running = await startGuarded(words, folder, streams, environment, key, input, heard)
          place.processes.add(running)
          const end = () => void running.end()
          // The time starts with the program. Looking for the folder or the agent does not count.
          const timer = setTimeout(() => {
            isLate = true
            end()
          }, node.timeoutMs)
          place.cancelled.addEventListener('abort', end)
          // The run may have been cancelled while the process was starting. An abort that has
          // already happened does not call a listener added later.
          if (place.cancelled.aborted) end()
          // Without this, a timer left over from an ended program could still mark the try as
          // late.
          return running.ended.finally(() => {
            clearTimeout(timer)
            place.cancelled.removeEventListener('abort', end)
          })
        },
      })
      // The time limit replaces any other failure, and also a success: a program that answers its
      // ending with status 0 has still failed.
      return isLate ? { ...result, failure: 'The step took longer than its time limit.' } : result
    } catch (error) {
      return { exitCode: null, failure: errorMessage(error) }
    } finally {
      // Runs on success and failure alike, so the key does not outlive its try. A scratch folder
      // that cannot be removed does not change the result.
      tools.keys.end(key)
      await rm(scratch, { recursive: true, force: true }).catch(() => {})
    }
  }

  function perform(attempt: StepAttempt): Promise<AttemptResult> {
    switch (node.kind) {
      case 'shell':
        return runScript(node, tools.serviceSettings.value.shellPath, attempt)
      case 'agent':
        return performAgent(node, attempt)
      case 'builtin':
        return performBuiltin(node)
    }
  }

  async function performAgent(task: Extract<DefinedNode, { kind: 'agent' }>, attempt: StepAttempt) {
    const agent = launchAgentForProvider(task.provider)!
    const found = await tools.programs.find(agent, agentCommandOn(tools.agentSettings.value, agent))
    // Some agents need an interpreter that lies beside them.
    const variables = { PATH: found.environment.PATH!, ...found.variables }
    const tool = join(tools.home, '.local/bin/quilfen')
    // `||` rather than `??`, so that an empty variable also leads to the folder in the home.
    const claudeFolder = found.environment.CLAUDE_CONFIG_DIR || join(tools.home, '.claude')
    // Called with the session's id while the try is still going on, so the record names the
    // conversation before the agent is done. A later try with a new session overwrites it.
    return runAgent(task, { path: found.path, variables, claudeFolder }, tool, attempt, sessionId => {
      tools.conversations.add(task.provider, sessionId)
      Object.assign(record, { agentSessionId: sessionId, agentProvider: task.provider })
      tell()
    })
  }

  // Starts no program, so there is no exit status, and neither the time limit nor a cancellation
  // interrupts it. `runStep` notices the cancellation afterwards.
  async function performBuiltin({ builtin, sinceMs }: Extract<DefinedNode, { kind: 'builtin' }>) {
    const output =
      builtin === 'quillfen.workspaces'
        ? tools.context.workspaces()
        : await tools.context.agentHistory(sinceMs)
    return { exitCode: null, output }
  }

  async function folderOfStep(): Promise<string> {
    // A workspace goes before `cwd`, and `cwd` before the run's folder. A leading "~" counts when
    // it stands alone or before a slash: with the home "/home/u", "~/src" becomes "/home/u/src",
    // while "~other/src" stays as it is.
    const folder = node.workspace
      ? tools.context.workspaceFolder(node.workspace)
      : (node.cwd?.replace(/^~(?=\/|$)/, tools.home) ?? place.workFolder)
    await requireFolder(folder)
    return folder
  }
}
