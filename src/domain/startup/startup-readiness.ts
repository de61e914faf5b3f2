export interface StartupProgress {
  preferencesLoaded: boolean
  profilesLoaded: boolean
  /** The first attempt to connect has ended, well or badly, or takes too long. */
  initialConnectionSettled: boolean
  languagePickerOpen: boolean
}

/** Whether the launch screen may lift. The language picker stands behind it and has to be seen. */
export function isStartupReady(progress: StartupProgress): boolean {
  return (
    progress.preferencesLoaded &&
    progress.profilesLoaded &&
    (progress.initialConnectionSettled || progress.languagePickerOpen)
  )
}
