import { useEffect, useState } from 'react'
import { onWorkflowsChanged } from './on-workflows-changed'

const PAUSE_MS = 400

/** How many workflows of the machine want something of the user. Null stands for no machine. */
export function useWorkflowAttention(machineKey: string | null, isWindowOpen: boolean): number {
  const [count, setCount] = useState(0)
  const [changes, setChanges] = useState(0)
  useEffect(() => onWorkflowsChanged(() => setChanges(before => before + 1)), [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the window's opening and closing may have changed it, too
  useEffect(() => {
    if (machineKey === null) return setCount(0)
    let isWanted = true
    const read = async () => {
      const attention = await quilfen.workflow('list').then(
        list => list.attention,
        () => 0,
      )
      if (isWanted) setCount(attention)
    }
    const timer = setTimeout(read, changes === 0 ? 0 : PAUSE_MS)
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [machineKey, isWindowOpen, changes])
  return count
}
