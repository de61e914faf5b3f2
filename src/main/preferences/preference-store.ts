import { existsSync, renameSync } from 'node:fs'
import { fieldsOf } from '../../domain/plain-record'
import { type AppPreferences, DEFAULT_APP_PREFERENCES } from '../../domain/preferences/app-preferences'
import { storedPreferences, validatePreferences } from '../../domain/preferences/validate-preferences'
import { readStoreFile, writeStoreFile } from '../../infrastructure/store-file'
import { t } from '../../locales/i18n'

/** Keeps the preference record in a file. Nothing is held in memory: every read sees the last write. */
export class AppPreferenceStore {
  constructor(private readonly path: string) {}

  /** False until the first write, which only comes when the user has chosen something. */
  exists(): boolean {
    return existsSync(this.path)
  }

  /** The defaults when the file is missing or anything in it is wrong. */
  read(): AppPreferences {
    try {
      return this.readStored()
    } catch {
      return structuredClone(DEFAULT_APP_PREFERENCES)
    }
  }

  /** Leaves all that is not named as it is stored, each keyboard shortcut by itself. */
  change(changes: unknown): AppPreferences {
    const { keybindings, ...others } = fieldsOf(changes)
    const present = this.read()
    return this.write({
      ...present,
      ...others,
      keybindings: { ...present.keybindings, ...fieldsOf(keybindings) },
    })
  }

  /**
   * Throws the sentence for the user, and keeps the file, when the record is refused. The returned record
   * still carries the submitted commands and folders of agents, which the file never holds.
   */
  write(submitted: unknown): AppPreferences {
    const preferences = validatePreferences(submitted, t)
    try {
      if (this.exists()) this.readStored()
    } catch {
      // The user may still get something out of it.
      renameSync(this.path, `${this.path}.unreadable-${Date.now()}`)
    }
    writeStoreFile(this.path, storedPreferences(preferences))
    return preferences
  }

  private readStored(): AppPreferences {
    return storedPreferences(validatePreferences(readStoreFile(this.path), t))
  }
}
