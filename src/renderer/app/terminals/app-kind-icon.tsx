/*
 * Maps the kind of app running in a session to an icon. A table groups the kinds by icon, a lookup
 * map is built from it once when the module loads, and the component reads that map on each draw.
 */
import {
  Activity,
  Blocks,
  Bot,
  Container,
  Database,
  FolderTree,
  GitBranch,
  type LucideIcon,
  ShipWheel,
  SquarePen,
  SquareTerminal,
} from 'lucide-react'
import type { AppKind } from '../../../domain/terminals/app-kind'

const FAMILIES: [LucideIcon, readonly AppKind[]][] = [
  [Bot, ['claude', 'codex', 'agy', 'pi', 'opencode', 'gemini', 'aider', 'cursor-agent']],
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
 * Turns each family round into pairs such as ['tig', GitBranch]. A kind listed in two families
 * would take the icon of the later one.
 */
const ICONS = new Map<string, LucideIcon>(
  FAMILIES.flatMap(([icon, kinds]) => kinds.map(kind => [kind, icon] as const)),
)

/** What runs in a session tab: a family of known tools, else a terminal. */
export function AppKindIcon({ appKind }: { appKind: string }) {
  // The prop is a plain string, so it may name a kind outside the table, which then gets the
  // terminal icon.
  const Icon = ICONS.get(appKind) ?? SquareTerminal
  return <Icon />
}
