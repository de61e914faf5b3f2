import { baseName } from '../files/paths'
import type { Workspace } from './snapshot'

/** What people call a workspace: by its label, else by its folder. */
export function workspaceName({ label, rootPath }: Workspace): string {
  return label || baseName(rootPath)
}
