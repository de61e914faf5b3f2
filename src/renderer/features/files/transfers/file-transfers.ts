import type { FileTransferProgress } from '../../../../domain/files/file-transfers'
import { t } from '../../../../locales/i18n'
import { askToConfirm, explainedQuestion } from '../../../model/dialogs/ask-to-confirm'
import { featureStore } from '../../../model/state/feature-store'

/** The latest word of each transfer that has a card, in the order in which they began. */
export const fileTransfers = featureStore(() => ({ byId: new Map<string, FileTransferProgress>() }))

/** A fast line reports a hundred times a second, and drawing each report would slow the terminals. */
const REDRAW_MS = 200
const undrawn = new Map<string, FileTransferProgress>()
let redraw: ReturnType<typeof setTimeout> | undefined

/** A transfer's beginning and its end show at once. */
export function followFileTransfer(progress: FileTransferProgress): void {
  undrawn.set(progress.id, progress)
  if (fileTransfers.getState().byId.get(progress.id)?.state !== progress.state) draw()
  else redraw ??= setTimeout(draw, REDRAW_MS)
}

function draw(): void {
  clearTimeout(redraw)
  redraw = undefined
  fileTransfers.setState(({ byId }) => ({ byId: new Map([...byId, ...undrawn]) }))
  undrawn.clear()
}

export function forgetFileTransfer(id: string): void {
  fileTransfers.setState(({ byId }) => ({ byId: new Map([...byId].filter(([other]) => other !== id)) }))
}

export function askToCancelUpload(name: string): Promise<boolean> {
  return askToConfirm({
    ...explainedQuestion(t('files.transfer.confirmCancel', { name })),
    action: t('files.transfer.cancelUpload'),
    refusal: t('files.transfer.keepUploading'),
  })
}
