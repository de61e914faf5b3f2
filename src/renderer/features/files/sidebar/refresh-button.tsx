/*
 * Draws an icon button that asks for a full refresh, and that is disabled with a spinning icon
 * while one is under way.
 */
import { RefreshCw } from 'lucide-react'
import { IconButton } from '../../../kit/look/icon-button'
import type { SidebarRefresh } from './sidebar-section'

export function RefreshButton({ label, refreshing, onRefresh }: SidebarRefresh & { label: string }) {
  return (
    <IconButton label={label} disabled={refreshing} onClick={onRefresh}>
      <RefreshCw className={refreshing ? 'spinner' : undefined} />
    </IconButton>
  )
}
