/*
 * Shows the question whether a machine's service may be installed or updated for as long as the
 * shared question state holds details. The wording is chosen from those details, and either button
 * answers through the same state with true or false, so this component keeps nothing itself.
 */
import { Dialog } from '../../kit/dialogs/dialog'
import { useTranslator } from '../../kit/localization/use-translator'
import { ProductMark } from '../../kit/look/product-mark'
import { serviceUpdateConsent } from './connection-dialogs'
import { serviceUpdateCopy, versionLine } from './service-update-copy'
import './service-update.css'

/** Asks before a machine's service is installed or updated. Return, pressed too early, chooses "Later". */
export function ServiceUpdateConsent() {
  // Called for the hook alone: the texts below come from the copy functions, which use the
  // module's own t and not the one returned here.
  useTranslator()
  const details = serviceUpdateConsent.use()
  // Both hooks have to stand above this return, since React needs the same hooks in the same order
  // on each render.
  if (!details) return null
  const { eyebrow, title, introduction, consequence, laterLabel, confirmLabel } = serviceUpdateCopy(details)

  return (
    <Dialog
      role="alertdialog"
      icon={
        <p className="dialog-eyebrow">
          <ProductMark size={16} />
          {eyebrow}
        </p>
      }
      title={title}
      explanation={introduction}
      footer={
        <>
          <button type="button" className="button" onClick={() => serviceUpdateConsent.answer(false)}>
            {laterLabel}
          </button>
          <button type="button" className="primary-button" onClick={() => serviceUpdateConsent.answer(true)}>
            {confirmLabel}
          </button>
        </>
      }
    >
      <p className="dialog-explanation">{consequence}</p>
      <small className="service-update-version">
        {details.machineName} · {versionLine(details, 'app.serviceUpdate.installVersion')}
      </small>
    </Dialog>
  )
}
