/*
 * Edits the login part of the server form: identity file, jump host, the kind of credential and,
 * for the kinds that store one, the secret and whether it synchronizes. The chosen kind decides
 * which secret field appears. Both secret fields take the same props, which also say whether a
 * blank one is allowed. The status of the sync helper is asked for on mount and decides whether
 * the checkbox can be used.
 */
import { Eye, EyeOff } from 'lucide-react'
import { useEffect, useState } from 'react'
import { type CredentialKind, storesSecret } from '../../../../domain/machines/connection-profile'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { AppSelect } from '../../../kit/popups/app-select'
import { type FormSectionProps, TextField } from './form-section'

/**
 * Each pair holds the form's value and the last part of its translation key. The select shows them
 * in this order.
 */
const KIND_TEXTS = [
  ['system-agent', 'systemAgent'],
  ['device-key', 'deviceKey'],
  ['keychain-password', 'keychainPassword'],
  ['keychain-key', 'keychainKey'],
] as const

/** How ssh gets to the server and logs in there. */
export function LoginSection({ form, change, savedKind }: FormSectionProps & { savedKind?: CredentialKind }) {
  const { t } = useTranslator()
  const canSynchronize = useCloudHelper(change)
  const { credentialKind } = form
  // With a saved keychain-password, that kind may stay blank, and saving then leaves the stored
  // secret alone. Switching to keychain-key makes the field required. A new server has no saved
  // kind, so its secret is always required.
  const isStored = credentialKind === savedKind
  // Choosing another kind empties the secret, so a typed password does not turn up as a private
  // key.
  const secretField = {
    required: !isStored,
    placeholder: isStored ? t('settings.server.keepSavedCredential') : undefined,
    value: form.secret,
    onChange: (secret: string) => change({ secret }),
  }

  return (
    <>
      <div className="server-form-heading">
        <h3>{t('settings.server.loginHeading')}</h3>
        <p>{t('settings.server.loginDescription')}</p>
      </div>
      <TextField
        name="identityFile"
        label={t('settings.server.identityFile')}
        placeholder="/Users/me/.ssh/id_ed25519"
        value={form.identityFile}
        onChange={identityFile => change({ identityFile })}
      />
      <TextField
        name="proxyJump"
        label={t('settings.server.proxyJump')}
        placeholder="user@jump.example.com"
        value={form.proxyJump}
        onChange={proxyJump => change({ proxyJump })}
      />
      <div className="field server-credential">
        <span>{t('settings.server.credential')}</span>
        <AppSelect
          ariaLabel={t('settings.server.credential')}
          options={KIND_TEXTS.map(([value, text]) => ({
            value,
            label: t(`settings.server.credentialKinds.${text}`),
          }))}
          value={credentialKind}
          onChange={credentialKind => change({ credentialKind, secret: '' })}
        />
      </div>
      {credentialKind === 'keychain-password' && <PasswordField {...secretField} />}
      {credentialKind === 'keychain-key' && <PrivateKeyField {...secretField} />}
      {storesSecret(credentialKind) && (
        <label className="server-sync">
          <input
            type="checkbox"
            disabled={!canSynchronize}
            checked={form.synchronize}
            onChange={({ target }) => change({ synchronize: target.checked })}
          />
          {t(canSynchronize ? 'settings.server.syncKeychain' : 'settings.server.syncKeychainUnavailable')}
        </label>
      )}
    </>
  )
}

/** Whether the helper is installed. With it, secrets are shared unless the user says otherwise. */
function useCloudHelper(change: FormSectionProps['change']): boolean {
  // False until the helper has answered, so the checkbox starts disabled.
  const [isAvailable, setAvailable] = useState(false)
  // The caller must pass the same change function on each render. With a new one each time, the
  // effect would ask again, and its answer changes the form and so renders again, without end.
  useEffect(() => {
    quilfen.getAppleSyncStatus().then(
      ({ available }) => {
        setAvailable(available)
        change({ synchronize: available })
      },
      // A helper that cannot be trusted or asked is as good as none.
      () => {},
    )
  }, [change])
  return isAvailable
}

interface SecretFieldProps {
  required: boolean
  placeholder?: string
  value: string
  onChange: (secret: string) => void
}

/**
 * TextField spreads these props after its defaults, so the type given here wins over its plain
 * text type.
 */
function PasswordField(field: SecretFieldProps) {
  const { t } = useTranslator()
  // Kept apart from the form, so the password starts hidden whenever the field is mounted.
  const [isShown, setShown] = useState(false)

  return (
    <div className="field-with-button">
      <TextField
        {...field}
        name="secret"
        label={t('settings.server.password')}
        type={isShown ? 'text' : 'password'}
      />
      <IconButton
        label={t(isShown ? 'settings.server.hidePassword' : 'settings.server.showPassword')}
        aria-pressed={isShown}
        onClick={() => setShown(!isShown)}
      >
        {isShown ? <EyeOff /> : <Eye />}
      </IconButton>
    </div>
  )
}

/**
 * Takes onChange out of the spread because the textarea hands over an event, while the caller
 * expects the text. A textarea keeps the line breaks of a pasted key, which a single-line input
 * would strip.
 */
function PrivateKeyField({ onChange, ...field }: SecretFieldProps) {
  const { t } = useTranslator()

  return (
    <label className="field">
      <span>{t('settings.server.privateKey')}</span>
      <textarea
        {...field}
        name="secret"
        lang="en"
        spellCheck={false}
        autoComplete="off"
        onChange={({ target }) => onChange(target.value)}
      />
    </label>
  )
}
