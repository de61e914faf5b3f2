/*
 * Draws the card of a single transfer and takes it away when its time is over. Direction, state,
 * message and failure kind are reduced to one kind, whose entry in the table gives the icon, the
 * tone and the time the card stays. Leaving takes two steps: the card first gets its exit class,
 * and `TOAST_EXIT_MS` later it is dropped from the store of transfers.
 */
import { CircleCheck, Download, TriangleAlert, Upload, X } from 'lucide-react'
import { memo, useEffect, useState } from 'react'
import { type FileTransferProgress, transferPercentage } from '../../../../domain/files/file-transfers'
import { shownName } from '../../../../domain/files/shown-name'
import { formatTransferSize } from '../../../../domain/files/transfer-size'
import { activeLocale } from '../../../../locales/i18n'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { TOAST_EXIT_MS } from '../../../kit/toasts/system-toast'
import { askToCancelUpload, forgetFileTransfer } from './file-transfers'

/** How each kind of card looks, and how long it stays by itself. */
const KINDS = {
  upload: { Icon: Upload, tone: 'info', staysMs: undefined },
  download: { Icon: Download, tone: 'info', staysMs: undefined },
  completed: { Icon: CircleCheck, tone: 'success', staysMs: 3000 },
  incomplete: { Icon: TriangleAlert, tone: 'warning', staysMs: undefined },
  canceled: { Icon: X, tone: 'quiet', staysMs: 3000 },
  failed: { Icon: TriangleAlert, tone: 'error', staysMs: undefined },
  'destination-exists': { Icon: TriangleAlert, tone: 'warning', staysMs: 6000 },
}

export const FileTransferCard = memo(({ transfer }: { transfer: FileTransferProgress }) => {
  const { t } = useTranslator()
  const { id, direction, state, fileName, failureKind, transferredBytes, totalBytes } = transfer
  // A batch tells whole paths, of which only the beginning would fit.
  const name = shownName(fileName)
  const kind = kindOf(transfer)
  const { Icon, tone, staysMs } = KINDS[kind]
  const [isLeaving, setLeaving] = useState(false)

  // One effect serves both steps of leaving. A completed card waits 3000 ms and sets `isLeaving`,
  // which runs the effect again and starts the exit timer. A kind without `staysMs` gets no timer
  // until its dismiss button sets `isLeaving`. Progress that leaves `staysMs` as it was does not
  // restart the wait.
  useEffect(() => {
    if (!isLeaving && staysMs === undefined) return
    const timer = isLeaving
      ? setTimeout(() => forgetFileTransfer(id), TOAST_EXIT_MS)
      : setTimeout(() => setLeaving(true), staysMs)
    return () => clearTimeout(timer)
  }, [id, isLeaving, staysMs])

  const title = t(failureKind ? 'files.transfer.exists' : `files.transfer.${direction}.${state}`, { name })
  const percentage = transferPercentage(transfer)
  // A cancellable transfer with a total of 0 shows no sizes, as they would be set against a total
  // of nothing.
  const isBatchSummary = transfer.cancellable && totalBytes === 0
  const sizes = isBatchSummary
    ? ''
    : [transferredBytes, totalBytes].map(bytes => formatTransferSize(bytes, activeLocale())).join(' / ')
  // The transfer's own message goes first, and an empty one counts as none. The sizes are left for
  // running and completed transfers.
  const detail =
    transfer.message || (state === 'failed' || state === 'canceled' ? t('files.transfer.failed') : sizes)
  const dismissal =
    kind === 'incomplete'
      ? t('common.actions.dismiss')
      : t(`files.transfer.${failureKind ? 'dismissWarning' : 'dismissFailure'}`, { name })

  return (
    <div
      className={classNames(`floating system-toast file-transfer is-${tone}`, { 'is-exiting': isLeaving })}
    >
      <Icon />
      <div className="system-toast-copy">
        <header>
          <strong title={fileName}>{title}</strong>
          {!failureKind && <span aria-live="off">{percentText(percentage / 100)}</span>}
        </header>
        {!failureKind && (
          <progress
            max={100}
            value={percentage}
            aria-label={t(`files.transfer.${direction}.running`, { name })}
          />
        )}
        <footer>
          {/* Every step would be read out until the end. */}
          <p aria-live={state === 'running' ? 'off' : undefined}>{detail}</p>
          {state === 'running' && <CancelButton transfer={transfer} />}
        </footer>
      </div>
      {(state === 'failed' || kind === 'incomplete') && (
        <IconButton label={dismissal} onClick={() => setLeaving(true)}>
          <X />
        </IconButton>
      )}
    </div>
  )
})

/**
 * The order of the checks matters. `upload` and `download` stand for running transfers only, and a
 * completed one with a message becomes `incomplete`, which stays until it is dismissed. After that
 * a failure kind outranks the state: `failed` with `destination-exists` gives
 * `destination-exists`, so that card leaves by itself after 6000 ms, while a plain `failed` stays.
 */
function kindOf({ direction, state, message, failureKind }: FileTransferProgress): keyof typeof KINDS {
  if (state === 'running') return direction
  return state === 'completed' && message ? 'incomplete' : (failureKind ?? state)
}

function CancelButton({
  transfer: { id, direction, fileName, cancellable },
}: {
  transfer: FileTransferProgress
}) {
  const { t } = useTranslator()
  const [isCanceling, setCanceling] = useState(false)
  if (direction === 'download' && !cancellable) return null

  // A download is canceled without a question, an upload only after a confirmation. The button is
  // disabled from the confirmation on, and comes back when the cancellation answers false or
  // fails. An answer of true leaves it disabled until the transfer stops running and the button
  // goes.
  const cancel = async () => {
    if (direction === 'download') return quilfen.cancelFileOperations(id)
    if (!(await askToCancelUpload(fileName))) return
    setCanceling(true)
    setCanceling(await quilfen.cancelFileTransfer(id).catch(() => false))
  }

  return (
    <button type="button" className="button" disabled={isCanceling} onClick={cancel}>
      {t(isCanceling ? 'files.transfer.canceling' : 'common.actions.cancel')}
    </button>
  )
}
