export interface AgentIntegrationStatus {
  provider: string
  installedSkills: string[]
}
