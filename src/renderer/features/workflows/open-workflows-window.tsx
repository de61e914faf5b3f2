import { lazy, Suspense } from 'react'
import { machineId, machineName } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { workflowsWindow } from './workflows-shown'

const WorkflowsWindow = lazy(async () => ({
  default: (await import('./workflows-window')).WorkflowsWindow,
}))

export function OpenWorkflowsWindow() {
  const opened = workflowsWindow.use()
  const machine = useShell(machineId)
  const name = useShell(machineName)
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  if (!opened) return null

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
