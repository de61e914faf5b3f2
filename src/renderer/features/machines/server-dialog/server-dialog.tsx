/*
 * Holds the whole server form in one state and hands its sections the same form, change function
 * and failure handler. Submitting saves through saveServer, and a failure there or in a section
 * shows in the one error text at the end. How the dialog closes decides what happens to a new
 * server's entries: cancelling or saving clears the draft, while closing it in another way keeps
 * them for the next opening.
 */
import { useCallback, useState } from 'react'
import { errorMessage } from '../../../../domain/error-message'
import { type SavedServer, type ServerForm, serverForm } from '../../../../domain/machines/server-form'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../../kit/localization/use-translator'
import { connectIfLost } from '../connect-machine'
import { DiscoverySection } from './discovery-section'
import { TextField, useWork } from './form-section'
import { HostKeySection } from './host-key-section'
import { LoginSection } from './login-section'
import { saveServer } from './save-server'
import './server-dialog.css'

/** A new server's form, left to look up what belongs there. It is kept until it is saved or given up. */
let draft: ServerForm | undefined

/** Adds an SSH server, or edits a saved one. It stays open until that has succeeded. */
export function ServerDialog({ edited, onClose }: { edited?: SavedServer; onClose: () => void }) {
  const { t } = useTranslator()
  const nameField = useInitialFocus<HTMLInputElement>()
  // An edited server ignores the draft and starts from its saved values. A new one takes the draft
  // if there is one, or else an empty edit's form.
  const [form, setForm] = useState(() => (edited ? undefined : draft) ?? serverForm(edited))
  const [error, setError] = useState<string | null>(null)
  // Merges into the latest form, so two changes before a render both count. Its identity stays the
  // same, which the effect in the login section relies on.
  const change = useCallback((changes: Partial<ServerForm>) => setForm(form => ({ ...form, ...changes })), [])
  // Null must not reach errorMessage, as it means that there is no failure to show.
  const showFailure = (failure: unknown) => setError(failure === null ? null : errorMessage(failure))
  // Only a new server's form touches the draft, so editing a saved server in between leaves it in
  // place.
  const closeWith = (left: ServerForm | undefined) => {
    if (!edited) draft = left
    onClose()
  }
  const giveUp = () => closeWith(undefined)
  // A failed save rejects here and skips the rest, so the dialog keeps its entries and useWork
  // shows the reason. The reconnect comes after the save, so that it does not run ahead of the new
  // settings.
  const saveAndClose = async () => {
    await saveServer(form, edited)
    giveUp()
    if (edited) connectIfLost(edited.profile)
  }
  const [isSaving, save] = useWork(saveAndClose, showFailure)
  const section = { form, change, showFailure }

  // A press outside closes the dialog only for a new server, whose entries the draft keeps. An
  // edit has no draft, so such a press would lose its changes.
  return (
    <Dialog
      title={t(edited ? 'settings.server.editTitle' : 'settings.server.addTitle')}
      closesOnOutsidePress={!edited}
      onSubmit={save}
      onClose={() => closeWith(form)}
      footer={
        <>
          <button type="button" className="button" onClick={giveUp}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button" aria-busy={isSaving}>
            {t('common.actions.save')}
          </button>
        </>
      }
    >
      <div className="server-form">
        <DiscoverySection {...section} />
        <TextField
          ref={nameField}
          name="name"
          label={t('settings.server.name')}
          required
          value={form.name}
          onChange={name => change({ name })}
        />
        <div className="server-address">
          <TextField
            name="host"
            label={t('settings.server.host')}
            required
            value={form.host}
            onChange={host => change({ host })}
          />
          <TextField
            name="port"
            label={t('settings.server.port')}
            required
            inputMode="numeric"
            value={form.port}
            onChange={port => change({ port })}
          />
        </div>
        <TextField
          name="username"
          label={t('settings.server.username')}
          required
          value={form.username}
          onChange={username => change({ username })}
        />
        <HostKeySection {...section} />
        <LoginSection {...section} savedKind={edited?.profile.credentialKind} />
      </div>
      <ModalError text={error} />
    </Dialog>
  )
}
