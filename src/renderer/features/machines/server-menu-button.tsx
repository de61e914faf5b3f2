/*
 * Draws the ellipsis button of a saved server and, while a position is set, its context menu. A
 * click measures the button and stores where the menu belongs; that one piece of state also
 * decides whether the menu is mounted and what aria-expanded says, and closing the menu clears it.
 * The entries call the parent's opener or pass this profile on to the server actions.
 */
import { Ellipsis } from 'lucide-react'
import { type MouseEvent, useState } from 'react'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { ContextMenu } from '../../kit/popups/context-menu'
import { forgetServer, openServerSettings } from './server-actions'

/** From the button's upper right corner to the menu's upper left one. */
const MENU_OFFSET = { x: -170, y: -103 }

/** Opens the menu of one saved server. */
export function ServerMenuButton({ profile, onOpen }: { profile: ConnectionProfile; onOpen: () => void }) {
  const { t } = useTranslator()
  const [place, setPlace] = useState<{ x: number; y: number } | null>(null)
  const label = t('app.sidebar.serverActions', { name: profile.displayName })
  const showMenu = ({ currentTarget }: MouseEvent) => {
    const { right, top } = currentTarget.getBoundingClientRect()
    // Neither coordinate may fall below 8, so a button near the left or upper edge does not push
    // the menu out of the window. A button with right 250 and top 600 puts it at x 80 and y 497;
    // with right 100, x would be -70 and becomes 8.
    setPlace({ x: Math.max(8, right + MENU_OFFSET.x), y: Math.max(8, top + MENU_OFFSET.y) })
  }

  return (
    <>
      <IconButton
        className="machine-menu-button"
        role="menuitem"
        label={label}
        aria-haspopup="menu"
        aria-expanded={place !== null}
        onClick={showMenu}
      >
        <Ellipsis />
      </IconButton>
      {place && (
        <ContextMenu
          {...place}
          label={label}
          className="machine-menu"
          items={[
            { label: t('common.actions.open'), run: onOpen },
            { label: t('app.sidebar.serverSettings'), run: () => openServerSettings(profile) },
            { label: t('app.sidebar.forgetServer'), run: () => forgetServer(profile), isDangerous: true },
          ]}
          onClose={() => setPlace(null)}
        />
      )}
    </>
  )
}
