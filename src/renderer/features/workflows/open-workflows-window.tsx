/*
 * Shows the workflows window while it is opened, and loads its code only when it is first
 * rendered.
 */
import { lazy, Suspense } from 'react'
import { machineId } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { useMachineName } from '../../model/state/use-machine-name'
import { workflowsWindow } from './workflows-shown'

/**
 * React's lazy expects a default export, so the named one is wrapped.
 */
const WorkflowsWindow = lazy(async () => ({
  default: (await import('./workflows-window')).WorkflowsWindow,
}))

export function OpenWorkflowsWindow() {
  const opened = workflowsWindow.use()
  const machine = useShell(machineId)
  const name = useMachineName()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  if (!opened) return null

  // The key changes with the machine and with each opening, so the window starts afresh instead of
  // keeping state from another machine.
  return (
    <Suspense>
      <WorkflowsWindow
        key={`${machine} ${opened.opening}`}
        connected={isConnected}
        machineName={name}
        initialRunId={opened.runId}
        onClose={workflowsWindow.close}
      />
    </Suspense>
  )
}
