import './line-counts.css'

interface LineCountsProps {
  additions: number
  deletions: number
  /** Rows of files have room for a hyphen only. */
  minus?: '−' | '-'
}

export function LineCounts({ additions, deletions, minus = '−' }: LineCountsProps) {
  return (
    <span className="diff-lines">
      <b>{`+${additions}`}</b> <i>{`${minus}${deletions}`}</i>
    </span>
  )
}
