/*
 * Fills a home folder with a git repository, the settings of five agents and a shell profile that
 * points them at one model address. The checks come before the first write, so a refused run
 * leaves the folder as it was. The repository's path then goes into the settings that mark it as
 * trusted, and the variables go into the profile, which a login shell reads.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { dirname, join } from 'node:path'
import { testEnvironment } from '../../src/service/testing/test-environment'

/**
 * The variables and the approved keys in `.claude.json` must hold the same value, so both take it
 * from here.
 */
const KEY = 'made-up-key'

/** In the home folder: a repository that every agent trusts. */
export const PROJECT = 'project'

/** What a person types to start each agent, to begin a new conversation, and to leave. */
export const REAL_AGENTS = {
  claude: { start: 'claude', clear: '/clear', exit: '/exit' },
  codex: { start: 'codex --no-daemon', clear: '/clear', exit: '/exit' },
  gemini: { start: 'gemini', clear: '/clear', exit: '/quit' },
  opencode: { start: 'opencode', clear: '/new', exit: '/exit' },
  pi: { start: 'pi', clear: '/new', exit: '/quit' },
}

export type RealAgent = keyof typeof REAL_AGENTS

/** Sets a home folder up so that its shells find the pinned agents, which ask nothing and talk to the scripted model. */
export function prepareAgentHome(home: string, modelUrl: string): void {
  const programs = process.env.QUILLFEN_TEST_AGENTS
  // A machine with only loopback addresses passes; a single address on another interface makes
  // this false.
  const isAlone = Object.values(networkInterfaces()).every(addresses =>
    addresses?.every(({ internal }) => internal),
  )
  if (!programs || !isAlone) throw new Error('Real agents run only through `npm run test:agents`.')

  const environment = testEnvironment(home)
  const project = join(home, PROJECT)
  execFileSync('git', ['init', '-q', '-b', 'main', project], { env: environment })
  // PATH comes after the spread and starts with the pinned programs, so they are found before
  // others of the same name.
  const variables = { ...agentVariables(modelUrl), PATH: `${programs}:${environment.PATH}` }
  // Single quotes keep the shell from expanding anything in a value, which must therefore contain
  // no single quote itself.
  const profile = Object.entries(variables).map(([name, value]) => `export ${name}='${value}'\n`)
  const files = { ...agentSettings(project, modelUrl), '.profile': profile.join('') }
  for (const [path, content] of Object.entries(files)) {
    // Several paths are nested, such as `.pi/agent/models.json`, and `recursive` also accepts a
    // folder that an earlier file has created.
    mkdirSync(dirname(join(home, path)), { recursive: true })
    writeFileSync(join(home, path), typeof content === 'string' ? content : JSON.stringify(content))
  }
}

function agentVariables(modelUrl: string): Record<string, string> {
  return {
    ANTHROPIC_BASE_URL: modelUrl,
    ANTHROPIC_API_KEY: KEY,
    ENABLE_TOOL_SEARCH: 'false',
    DISABLE_AUTOUPDATER: '1',
    DISABLE_TELEMETRY: '1',
    DISABLE_ERROR_REPORTING: '1',
    STAND_IN_KEY: KEY,
    GOOGLE_GEMINI_BASE_URL: modelUrl,
    GEMINI_API_KEY: KEY,
    OPENCODE_DISABLE_AUTOUPDATE: '1',
    OPENCODE_DISABLE_MODELS_FETCH: '1',
    npm_config_offline: 'true',
    PI_OFFLINE: '1',
    PI_TELEMETRY: '0',
  }
}

function agentSettings(project: string, modelUrl: string): Record<string, object | string> {
  return {
    '.claude.json': {
      hasCompletedOnboarding: true,
      hasSeenAutoDefaultNudge: true,
      customApiKeyResponses: { approved: [KEY] },
      projects: { [project]: { hasTrustDialogAccepted: true } },
    },
    '.claude/settings.json': { permissions: { defaultMode: 'default' } },
    '.codex/config.toml': `model_provider = "stand-in"
check_for_update_on_startup = false
analytics.enabled = false
[model_providers.stand-in]
name = "Stand-in"
base_url = "${modelUrl}/v1"
env_key = "STAND_IN_KEY"
[projects."${project}"]
trust_level = "trusted"
`,
    '.gemini/settings.json': {
      security: { auth: { selectedType: 'gemini-api-key' } },
      general: { enableAutoUpdate: false, enableAutoUpdateNotification: false },
      privacy: { usageStatisticsEnabled: false },
      model: { name: 'gemini-2.5-pro' },
    },
    '.gemini/trustedFolders.json': { [project]: 'TRUST_FOLDER' },
    '.config/opencode/opencode.json': {
      model: 'anthropic/claude-sonnet-4-5',
      permission: { bash: 'ask' },
      provider: { anthropic: { options: { baseURL: `${modelUrl}/v1`, apiKey: KEY } } },
    },
    // Or OpenCode would spend much of its start on an attempt to install this package.
    '.config/opencode/package-lock.json': {
      packages: { '': { dependencies: { '@opencode-ai/plugin': '*' } } },
    },
    '.config/opencode/node_modules/.keep': '',
    '.pi/agent/models.json': { providers: { anthropic: { baseUrl: modelUrl } } },
  }
}
