/*
 * Fills in the fingerprint by which the server will be recognised. At first it is a text field. A
 * scan that finds keys puts a select in its place and chooses the first key, and picking or typing
 * another writes to the same form value. The text below names a command that prints the
 * fingerprint on the server itself, to compare with.
 */
import { useState } from 'react'
import type { HostKeyFingerprint } from '../../../../domain/machines/connection-profile'
import { TranslatedText } from '../../../kit/localization/translated-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AppSelect } from '../../../kit/popups/app-select'
import { type FormSectionProps, TextField, useWork } from './form-section'

/**
 * Prints the fingerprint of the server's Ed25519 host key.
 */
const FINGERPRINT_COMMAND = 'ssh-keygen -lf /etc/ssh/ssh_host_ed25519_key.pub'

/** The key by which the server is known: typed, or chosen from those that it offers. */
export function HostKeySection({ form, change, showFailure }: FormSectionProps) {
  const { t } = useTranslator()
  const [keys, setKeys] = useState<HostKeyFingerprint[]>([])
  const host = form.host.trim()
  // Clears the previous failure first, so an old message does not stand beside a new result.
  const [isScanning, scan] = useWork(async () => {
    showFailure(null)
    // A blank jump host is passed as undefined and not as an empty string.
    const offered = await quilfen.scanSSHHostKeys(host, Number(form.port), form.proxyJump.trim() || undefined)
    // Thrown before any state changes, so an empty scan leaves the earlier keys and the chosen
    // fingerprint as they were. The work hook hands the error to showFailure.
    if (!offered[0]) throw new Error(t('settings.server.noHostKeys'))
    setKeys(offered)
    change({ fingerprint: offered[0].fingerprint })
  }, showFailure)
  const label = t('settings.server.verifiedHostKey')
  // Stays true after the first successful scan, because the keys are only ever replaced by a list
  // that has at least one.
  const hasKeys = keys.length > 0
  const scanText = t(hasKeys ? 'settings.server.scanAgain' : 'settings.server.scanHostKeys')
  const pin = (fingerprint: string) => change({ fingerprint })

  return (
    <>
      <div className="server-form-heading">
        <h3>{t('settings.server.identityHeading')}</h3>
        <p>{t('settings.server.identityDescription')}</p>
      </div>
      <div className="field-with-button server-host-key">
        {hasKeys ? (
          <div className="field">
            <span>{label}</span>
            <AppSelect
              ariaLabel={label}
              options={keys.map(key => ({
                value: key.fingerprint,
                label: `${key.algorithm} · ${key.fingerprint}`,
              }))}
              value={form.fingerprint}
              onChange={pin}
            />
          </div>
        ) : (
          <TextField
            name="fingerprint"
            label={label}
            required
            placeholder="SHA256:…"
            value={form.fingerprint}
            onChange={pin}
          />
        )}
        <button
          type="button"
          className="button"
          disabled={!hasKeys && !host}
          aria-disabled={isScanning}
          onClick={scan}
        >
          {isScanning ? t('settings.server.scanning') : scanText}
        </button>
      </div>
      <small className="fingerprint-hint">
        <TranslatedText
          i18nKey="settings.server.fingerprintHint"
          values={{ command: FINGERPRINT_COMMAND }}
          components={{ code: <code lang="en" /> }}
        />
      </small>
    </>
  )
}
