/*
 * Draws anew from the map of transfers and renders nothing while that is empty. Keying by transfer
 * id lets each card keep its exit state and timer as new progress for it comes in.
 */
import { useTranslator } from '../../../kit/localization/use-translator'
import { FileTransferCard } from './file-transfer-card'
import { fileTransfers } from './file-transfers'
import './file-transfer-center.css'

/** One card for each upload and download of this window. */
export function FileTransferCenter() {
  const { t } = useTranslator()
  const transfers = fileTransfers.use(({ byId }) => byId)
  if (transfers.size === 0) return null

  return (
    <section className="file-transfers" aria-label={t('files.transfer.label')} aria-live="polite">
      {Array.from(transfers, ([id, transfer]) => (
        <FileTransferCard key={id} transfer={transfer} />
      ))}
    </section>
  )
}
