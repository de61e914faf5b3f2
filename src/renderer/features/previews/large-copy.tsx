/*
 * Decides whether a file's content is drawn at once or only after a press of the button. A local
 * machine, a size within the limit or an earlier press leads straight to the children; otherwise a
 * notice with the name and size stands in their place, and the children are not called.
 */
import { type ReactNode, useState } from 'react'
import type { FileContent } from '../../../domain/files/file-records'
import { MOST_UNASKED_BYTES } from '../../../domain/files/file-transfers'
import { shownName } from '../../../domain/files/shown-name'
import { formatTransferSize } from '../../../domain/files/transfer-size'
import { activeLocale } from '../../../locales/i18n'
import { useTranslator } from '../../kit/localization/use-translator'
import { isRemoteMachine } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import './preview-failure.css'

interface LargeCopyProps {
  file: FileContent
  /**
   * Gets false when no question was needed, and true once the user has pressed the button.
   */
  children: (isAskedFor: boolean) => ReactNode
}

/** A machine can open tabs by itself, so what would fill this computer's disk waits for its user. */
export function LargeCopy({ file: { logicalPath, size }, children }: LargeCopyProps) {
  const { t } = useTranslator()
  const isRemote = useShell(isRemoteMachine)
  const [isAskedFor, setAskedFor] = useState(false)
  // The size is text, so it is turned into a number first. A file of exactly MOST_UNASKED_BYTES
  // still passes.
  if (isAskedFor || !isRemote || Number(size) <= MOST_UNASKED_BYTES) return children(isAskedFor)

  return (
    <div className="structured-data-failure">
      <p>
        {t('files.media.largeCopy', {
          name: shownName(logicalPath),
          size: formatTransferSize(Number(size), activeLocale()),
        })}
      </p>
      <button type="button" className="button" onClick={() => setAskedFor(true)}>
        {t('common.actions.download')}
      </button>
    </div>
  )
}
