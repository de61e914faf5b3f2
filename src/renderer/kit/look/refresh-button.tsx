import { RefreshCw } from 'lucide-react'
import { IconButton } from './icon-button'

interface RefreshButtonProps {
  label: string
  /** What stands beside the pointer, if it is not the label. */
  title?: string
  refreshing: boolean
  /** Also while something else runs. */
  disabled?: boolean
  onRefresh: () => void
}

export function RefreshButton(props: RefreshButtonProps) {
  const { label, title = label, refreshing, disabled = refreshing, onRefresh } = props

  return (
    <IconButton label={label} title={title} disabled={disabled} onClick={onRefresh}>
      <RefreshCw className={refreshing ? 'spinner' : undefined} />
    </IconButton>
  )
}
