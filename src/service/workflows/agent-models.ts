/*
 * Asks an agent's program for its models and falls back on a fixed list when that brings none.
 * `QUESTIONS` holds for each program the words to start it with, the input to send and a reader
 * for its output. `listAgentModels` runs the program under a time limit and passes the output to
 * that reader, and both readers build their entries with `modelOf`.
 */
import type { AgentSettings } from '../../domain/agents/agent-settings'
import { agentCommandOn } from '../../domain/agents/agent-settings-projection'
import { launchAgentForProvider } from '../../domain/agents/launch-agents'
import { parseJson } from '../../domain/parse-json'
import { fieldsOf } from '../../domain/plain-record'
import type { AgentModelList, WorkflowAgentProvider } from '../../domain/workflows/workflow-records'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import { withinTime } from '../requests/failure'
import { arrayValue, stringValue } from '../state/value-readers'

type Models = AgentModelList['models']

/** A client that waits for twice as long gives the whole connection up. */
const PATIENCE_MS = 15_000

const BUILT_IN: Record<WorkflowAgentProvider, Models> = {
  claude: [
    { id: 'opus', name: 'Opus' },
    { id: 'sonnet', name: 'Sonnet' },
    { id: 'haiku', name: 'Haiku' },
  ],
  codex: [
    { id: 'gpt-6.3-astra', name: 'GPT-6.3-Astra' },
    { id: 'gpt-6.2-sol', name: 'GPT-6.2-Sol' },
  ],
  // It has no known way to list its models.
  agy: [],
}

/** The models that an agent offers to the user of this machine, as its own program tells them. */
export async function listAgentModels(
  provider: WorkflowAgentProvider,
  programs: AgentPrograms,
  settings: AgentSettings,
): Promise<AgentModelList> {
  const builtIn = { models: BUILT_IN[provider], source: 'Quillfen' }
  // Leaves before `QUESTIONS` is consulted, which has no entry for this agent.
  if (provider === 'agy') return builtIn
  const { words, input, read, source } = QUESTIONS[provider]
  const agent = launchAgentForProvider(provider)!
  const asked = programs.run(agent, agentCommandOn(settings, agent), words, input)
  // A run that fails or takes over 15 seconds counts as an empty list. Errors in `read` itself are
  // not caught here, so a reader has to bear whatever the program prints.
  const models = await withinTime(asked, PATIENCE_MS).then(read, () => [])
  return models.length > 0 ? { models, source, fetchedAt: new Date().toISOString() } : builtIn
}

const QUESTIONS = {
  claude: {
    words: [
      '-p',
      '--input-format=stream-json',
      '--output-format=stream-json',
      '--verbose',
      '--no-session-persistence',
    ],
    input: '{"type":"control_request","request_id":"1","request":{"subtype":"initialize"}}\n',
    source: 'Claude Code',
    // Each line is parsed on its own, and the first with something at `response.response.models`
    // holds the answer. Other lines come out as records without it.
    read(output: string): Models {
      const answers = output.split('\n').map(line => recordAt(parseJson(line), 'response', 'response'))
      return (
        arrayValue(answers.find(({ models }) => models)?.models)
          .map(model => recordAt(model))
          // Without a model it takes the default anyway.
          .filter(({ value }) => value !== 'default')
          .map(({ value, displayName, description }) => modelOf(value, displayName, description))
      )
    },
  },
  codex: {
    words: ['debug', 'models'],
    input: '',
    source: 'Codex',
    // Here the whole output is one JSON value, and models not marked for listing are left out.
    read: (output: string): Models =>
      arrayValue(recordAt(parseJson(output)).models)
        .map(model => recordAt(model))
        .filter(({ visibility }) => visibility === 'list')
        .map(({ slug, display_name, description }) => modelOf(slug, display_name, description)),
  },
}

/**
 * Without a name the id serves as one, and an empty description is left out.
 */
function modelOf(id: unknown, name: unknown, description: unknown): Models[number] {
  const more = stringValue(description)
  return { id: stringValue(id), name: stringValue(name ?? id), ...(more ? { description: more } : {}) }
}

/** What lies there, or an empty record. */
function recordAt(value: unknown, ...way: string[]): Record<string, unknown> {
  // Each name goes one level down, and a missing level turns into an empty record instead of an
  // error.
  return way.reduce((outer, name) => fieldsOf(outer[name]), fieldsOf(value))
}
