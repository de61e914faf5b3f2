import { errorMessage } from '../../../../domain/error-message'
import type { CredentialSaveRequest } from '../../../../domain/machines/cloud-sync'
import { storesSecret, validateProfile } from '../../../../domain/machines/connection-profile'
import { validateLocalConnectionOverride } from '../../../../domain/machines/local-connection-override'
import { type SavedServer, type ServerForm, serverFromForm } from '../../../../domain/machines/server-form'
import { t } from '../../../../locales/i18n'

/** Stores the secret, the override and the profile. After a failure, all three are as they were. */
export async function saveServer(form: ServerForm, edited: SavedServer | undefined): Promise<void> {
  const { profile, override } = serverFromForm(form, edited, String(Date.now()), () => crypto.randomUUID())
  validateLocalConnectionOverride(override)
  validateProfile(profile)
  const { connectionId, credentialId, credentialKind: kind } = profile
  const { secret, synchronize } = form
  const credential = storesSecret(kind) && secret ? { credentialId, kind, secret, synchronize } : undefined
  // A secret cannot be read back. So one that replaces another is stored last, when nothing can fail after it.
  const replaces = credentialId === edited?.profile.credentialId
  const added = replaces ? undefined : credential

  if (added) await quilfen.saveCredential(added)
  let isProfileSaved = false
  try {
    await quilfen.saveLocalConnectionOverride(override)
    await quilfen.saveConnectionProfile(profile)
    isProfileSaved = true
    if (credential && replaces) await quilfen.saveCredential(credential)
  } catch (failure) {
    // What made the save fail may well fail these, too, and is what the user needs to hear.
    await Promise.allSettled([
      edited?.override
        ? quilfen.saveLocalConnectionOverride(edited.override)
        : quilfen.removeLocalConnectionOverride(connectionId),
      edited && isProfileSaved && quilfen.saveConnectionProfile(edited.profile),
    ])
    if (added) await takeBack(added, failure)
    throw failure
  }
}

async function takeBack({ credentialId, synchronize }: CredentialSaveRequest, cause: unknown): Promise<void> {
  try {
    await quilfen.removeCredential({ credentialId, synchronize })
  } catch (failure) {
    const messages = { error: errorMessage(cause), cleanupError: errorMessage(failure) }
    throw new Error(t('settings.server.rollbackFailed', messages))
  }
}
