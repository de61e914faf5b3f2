export interface ServiceSettings {
  version: string
  shellPath: string
  scrollbackLines: number
  restartRequiredFields: string[]
  retainSessionsAfterLastDetach: boolean
}
