/*
 * Shows a button with the number of things under review and, after a click, a menu that leads to
 * each of them or disconnects it. The connections come from the parent, and both actions hand the
 * whole connection back to review-connections together with the pane id, so nothing about reviews
 * is stored here. The only state is the rectangle of the button: it places the menu, and null
 * means that the menu is closed.
 */
import { ChevronDown, Files, Globe, SquareTerminal, Unlink } from 'lucide-react'
import { useState } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { ChoiceMenu, MenuChoice } from '../../../kit/popups/choice-menu'
import { disconnectReviewConnection, openReviewConnection, type ReviewConnection } from './review-connections'
import './review-menu.css'

/**
 * Looked up by the kind of a connection, so a new kind needs an icon here too.
 */
const ICONS = { terminal: SquareTerminal, browser: Globe, files: Files }

/** Tells what the pane's agent has under review, and leads there. */
export function ReviewMenu({
  paneId,
  connections,
}: {
  paneId: string
  connections: readonly ReviewConnection[]
}) {
  const { t } = useTranslator()
  // Measured at the click and not again, so an open menu stays put when the button changes its
  // width with the count.
  const [place, setPlace] = useState<DOMRect | null>(null)
  const count = connections.length

  return (
    <>
      <button
        type="button"
        className="bar-button review-button"
        title={t('shell.terminal.review.show', { count })}
        aria-haspopup="menu"
        aria-expanded={place !== null}
        onClick={({ currentTarget }) => setPlace(currentTarget.getBoundingClientRect())}
      >
        <span>{t('shell.terminal.review.underReview')}</span>
        <strong>{count}</strong>
        <ChevronDown />
      </button>
      {place && (
        <ChoiceMenu
          label={t('shell.terminal.review.underReview')}
          className="review-menu"
          x={place.right}
          y={place.bottom}
          isRightAligned
          onClose={() => setPlace(null)}
        >
          {connections.map(connection => {
            const { id, kind, title, detail, open } = connection
            const Icon = ICONS[kind]
            return (
              <div key={`${kind} ${id}`} className="review-choice" title={detail}>
                <MenuChoice
                  icon={<Icon />}
                  name={title}
                  description={t(`shell.terminal.review.${open ? 'open' : 'closed'}`, { detail })}
                  onChoose={() => openReviewConnection(paneId, connection)}
                />
                <IconButton
                  label={t('shell.terminal.review.disconnectNamed', { name: title })}
                  title={t('shell.terminal.review.disconnect')}
                  onClick={() => disconnectReviewConnection(paneId, connection)}
                >
                  <Unlink />
                </IconButton>
              </div>
            )
          })}
        </ChoiceMenu>
      )}
    </>
  )
}
