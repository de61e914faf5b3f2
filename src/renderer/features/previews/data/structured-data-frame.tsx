/*
 * Puts a header, the find bar and a place for the preview itself into one section, and lays a
 * dialog over it while there is a `detail` text. It holds no state about the search or the detail,
 * since both come from the parent. Closing the dialog only calls `onCloseDetail`, so the dialog
 * stays until the parent passes null.
 */
import { type ReactNode, useRef } from 'react'
import { Dialog } from '../../../kit/dialogs/dialog'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { FindBar } from '../../../kit/find/find-bar'
import type { FindControl } from '../../../kit/find/find-control'
import { useFindShortcut } from '../../../kit/find/use-find-shortcut'
import { withOwnKeys } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { inPieces } from '../../../kit/look/in-pieces'
import './structured-data.css'

interface StructuredDataFrameProps {
  summary: string
  search: FindControl
  actions?: ReactNode
  /** The whole text of the value that the user looks at. */
  detail: string | null
  onCloseDetail: () => void
  children: ReactNode
}

/** What all previews of data have around them: a summary, the find bar, and a dialog for one whole value. */
export function StructuredDataFrame({
  summary,
  search,
  actions,
  detail,
  onCloseDetail,
  children,
}: StructuredDataFrameProps) {
  const { t } = useTranslator()
  const frame = useRef<HTMLElement>(null)
  // The section's ref and the search go in here, and what comes out goes on to the find bar, so
  // the ref has to sit on the outermost element.
  const focusRequest = useFindShortcut(frame, search)

  // `detail` is compared with null rather than tested for truth, so that the empty text of a cell
  // opens the dialog too.
  return (
    <section ref={frame} className="structured-data-preview">
      <header className="structured-data-header">
        <span>{summary}</span>
        <small>{withOwnKeys(t('files.data.hint'))}</small>
        {actions}
      </header>
      <FindBar search={search} focusRequest={focusRequest} />
      {children}
      {detail !== null && <ValueDetail text={detail} onClose={onCloseDetail} />}
    </section>
  )
}

/**
 * The button has no click handler: as a submit button it closes through `onSubmit`, which is the
 * same callback as `onClose`.
 */
function ValueDetail({ text, onClose }: { text: string; onClose: () => void }) {
  const { t } = useTranslator()
  const closeButton = useInitialFocus<HTMLButtonElement>()

  return (
    <Dialog
      title={t('files.data.fullValue')}
      footer={
        <button ref={closeButton} type="submit" className="primary-button">
          {t('common.actions.close')}
        </button>
      }
      onSubmit={onClose}
      onClose={onClose}
      closesOnOutsidePress
    >
      <section
        className="structured-value-detail"
        aria-label={t('files.data.fullValueText')}
        // It can be scrolled with the keys.
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the same
        tabIndex={0}
      >
        {inPieces(text)}
      </section>
    </Dialog>
  )
}
