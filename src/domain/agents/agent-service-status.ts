/** Whether the service that the agents' skills need is there. */
export interface AgentServiceStatus {
  state: 'READY' | 'NOT_INSTALLED' | 'CLIENT_UPDATE_REQUIRED' | 'UPDATE_REQUIRED'
  /** The version that this client needs. */
  targetVersion: string
  installedVersion?: string
  /** A sentence in the user's language. */
  detail: string
}
