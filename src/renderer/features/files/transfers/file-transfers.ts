import type { FileTransferProgress } from '../../../../domain/files/file-transfers'
import { t } from '../../../../locales/i18n'
import { askToConfirm } from '../../../model/dialogs/ask-to-confirm'
import { featureStore } from '../../../model/state/feature-store'

/** The latest word of each transfer that has a card, in the order in which they began. */
export const fileTransfers = featureStore(() => ({ byId: new Map<string, FileTransferProgress>() }))

export function followFileTransfer(progress: FileTransferProgress): void {
  fileTransfers.setState(({ byId }) => ({ byId: new Map(byId).set(progress.id, progress) }))
}

export function forgetFileTransfer(id: string): void {
  fileTransfers.setState(({ byId }) => ({ byId: new Map([...byId].filter(([other]) => other !== id)) }))
}

export function askToCancelUpload(name: string): Promise<boolean> {
  const text = t('files.transfer.confirmCancel', { name })
  const gap = text.lastIndexOf('\n\n')
  return askToConfirm({
    title: text.slice(0, gap),
    question: text.slice(gap).trim(),
    action: t('files.transfer.cancelUpload'),
  })
}
