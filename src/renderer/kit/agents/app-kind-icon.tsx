/*
 * Chooses an icon by the kind of app. The agent catalog is asked before the table of tools, so a
 * kind found in both would show as an agent.
 */
import {
  Activity,
  Blocks,
  Container,
  Database,
  FolderTree,
  GitBranch,
  type LucideIcon,
  ShipWheel,
  SquarePen,
  SquareTerminal,
} from 'lucide-react'
import { AGENT_CATALOG } from '../../../domain/agents/agent-catalog'
import type { AppKind } from '../../../domain/terminals/app-kind'
import { AgentKindIcon } from './agent-kind-icon'

/**
 * Grouped by icon for easy editing. A kind listed twice would get the icon of the later row, as a
 * Map keeps the last entry.
 */
const FAMILIES: [LucideIcon, readonly AppKind[]][] = [
  [Container, ['docker', 'lazydocker']],
  [ShipWheel, ['k9s', 'kubectl']],
  [GitBranch, ['lazygit', 'tig']],
  [SquarePen, ['neovim', 'vim', 'helix', 'nano', 'emacs']],
  [Activity, ['btop', 'htop', 'top']],
  [FolderTree, ['yazi', 'ranger', 'mc']],
  [Blocks, ['npm', 'pnpm', 'yarn', 'bun', 'vite', 'next', 'astro']],
  [Database, ['psql', 'mysql', 'redis', 'sqlite']],
]

/**
 * Turned round once on loading: the first row yields an entry each for "docker" and "lazydocker".
 * The keys are plain strings, so unknown kinds can be looked up too.
 */
const ICONS = new Map<string, LucideIcon>(
  FAMILIES.flatMap(([icon, kinds]) => kinds.map(kind => [kind, icon] as const)),
)

/** What runs in a session tab: an agent, a family of known tools, else a terminal. */
export function AppKindIcon({ appKind }: { appKind: string }) {
  if (AGENT_CATALOG.some(({ kind }) => kind === appKind)) return <AgentKindIcon kind={appKind} compact />
  const Icon = ICONS.get(appKind) ?? SquareTerminal
  return <Icon />
}
