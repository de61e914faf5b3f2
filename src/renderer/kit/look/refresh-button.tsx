import { RefreshCw } from 'lucide-react'
import { IconButton } from './icon-button'

interface RefreshButtonProps {
  label: string
  refreshing: boolean
  /** Also while something else runs. */
  disabled?: boolean
  onRefresh: () => void
}

export function RefreshButton({ label, refreshing, disabled = refreshing, onRefresh }: RefreshButtonProps) {
  return (
    <IconButton label={label} disabled={disabled} onClick={onRefresh}>
      <RefreshCw className={refreshing ? 'spinner' : undefined} />
    </IconButton>
  )
}
