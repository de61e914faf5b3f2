/*
 * Builds the files of our plug-in as texts by relative path, and leaves the writing to the caller.
 * All agents get the same manifest and skill files, but each looks for the manifest in another
 * place. Codex and Claude Code also get an MCP server entry, and a marketplace file that points to
 * the plug-in.
 */
import {
  AGENT_INTEGRATION_PLUGIN_NAME,
  type AgentIntegrationProvider,
  type AgentIntegrationSkill,
} from '../../domain/agents/agent-integration'
import { versions } from '../../generated/versions'
import browserControl from './skills/quilfen-browser-control.md?raw'
import browserReview from './skills/quilfen-browser-review.md?raw'
import changeReview from './skills/quilfen-change-review.md?raw'
import terminalControl from './skills/quilfen-terminal-control.md?raw'

export const MARKETPLACE = 'quilfen'
/**
 * Names the plug-in in its manifest and also its folder, so both change together.
 */
export const PLUG_IN = AGENT_INTEGRATION_PLUGIN_NAME

/**
 * Keyed by the skill type: a new skill without a text here does not compile.
 */
export const SKILL_TEXTS: Readonly<Record<AgentIntegrationSkill, string>> = {
  'quilfen-terminal-control': terminalControl,
  'quilfen-browser-control': browserControl,
  'quilfen-browser-review': browserReview,
  'quilfen-change-review': changeReview,
}

/** What Codex leaves out of an MCP server's variables unless it is named. */
const PANE_VARIABLES = ['QUILFEN_PANE_ID', 'QUILFEN_PANE_KEY', 'TMUX', 'TMUX_PANE']

/** Texts by their paths in the plug-in's folder. `tool` is the absolute path of `quilfen`. */
export function plugInFiles(
  provider: AgentIntegrationProvider,
  skills: readonly AgentIntegrationSkill[],
  tool: string,
): Record<string, string> {
  const manifest = {
    name: PLUG_IN,
    version: versions.agentIntegration,
    description:
      'Lets agents use the terminals and web pages of Quillfen Terminal, and have their work reviewed there.',
  }
  const server = { command: tool, args: ['mcp'] }
  const texts = skills.map(skill => [skillFile(skill), SKILL_TEXTS[skill]])
  const own: Record<AgentIntegrationProvider, Record<string, object>> = {
    codex: {
      '.codex-plugin/plugin.json': manifest,
      '.mcp.json': { mcpServers: { quilfen: { ...server, env_vars: PANE_VARIABLES } } },
    },
    'claude-code': {
      '.claude-plugin/plugin.json': manifest,
      '.mcp.json': { mcpServers: { quilfen: server } },
    },
    agy: { 'plugin.json': manifest },
  }
  const records = Object.entries(own[provider]).map(([path, record]) => [path, asText(record)])
  // For 'agy' with only 'quilfen-terminal-control' this gives two files: 'plugin.json' and
  // 'skills/quilfen-terminal-control/SKILL.md'.
  return Object.fromEntries([...records, ...texts])
}

/** The list of plug-ins through which the two agents install ours, in a folder around that of the plug-in. */
export function marketplaceFiles(provider: 'codex' | 'claude-code'): Record<string, string> {
  // Relative to the marketplace's folder, so the plug-in has to be laid out directly below it
  // under this name.
  const source = `./${PLUG_IN}`
  return provider === 'codex'
    ? {
        '.agents/plugins/marketplace.json': asText({
          name: MARKETPLACE,
          plugins: [{ name: PLUG_IN, source: { source: 'local', path: source } }],
        }),
      }
    : {
        '.claude-plugin/marketplace.json': asText({
          name: MARKETPLACE,
          owner: { name: 'Quillfen Terminal' },
          plugins: [{ name: PLUG_IN, source }],
        }),
      }
}

/**
 * Also used to read an installed skill back. The folder must bear the skill's exact name, because
 * installed skills are recognised by the names of these folders.
 */
export function skillFile(skill: AgentIntegrationSkill): string {
  return `skills/${skill}/SKILL.md`
}

function asText(record: object): string {
  return `${JSON.stringify(record, undefined, 2)}\n`
}
