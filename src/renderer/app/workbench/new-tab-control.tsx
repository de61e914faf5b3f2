/*
 * Offers new tabs: a click opens a terminal at once, a right click opens a menu of kinds. The
 * menu's place is the only local state, and it also says whether the menu is open. The entries
 * come from a table of components, each of which draws its own choices and handles them.
 */
import { Plus, SquareTerminal } from 'lucide-react'
import type { ComponentType, MouseEvent } from 'react'
import { useState } from 'react'
import { NewAgentChoices } from '../../features/agents/launch/new-agent-choices'
import { NewBrowserChoice } from '../../features/browser/setup/new-browser-choice'
import { newTab } from '../../features/workspaces/new-terminal-tab'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { ChoiceMenu, MenuChoice } from '../../kit/popups/choice-menu'
import { frontLeafId } from '../../model/selection/front-view'
import { useShell } from '../../model/state/shell-store'

/** What a new tab can be. Each draws its entries of the menu, as `MenuChoice`. */
const NEW_TAB_KINDS: Record<string, ComponentType> = {
  terminal: NewTerminalChoice,
  browser: NewBrowserChoice,
  agents: NewAgentChoices,
}

/** The menu's width, and a margin. */
const MENU_ROOM = 226

/** The button after the tabs. A right click offers the other kinds of tab. */
export function NewTabControl() {
  const { t } = useTranslator()
  // Null means closed. Otherwise these are window coordinates, spread into ChoiceMenu as its x and
  // y.
  const [menuPlace, setMenuPlace] = useState<{ x: number; y: number } | null>(null)
  // A front leaf is enough even without a selected workspace; the button goes away only when both
  // are missing.
  const isAnythingShown = useShell(state => state.selectedWorkspaceId !== null || frontLeafId(state) !== null)
  if (!isAnythingShown) return null

  const closeMenu = () => setMenuPlace(null)
  const openMenu = (press: MouseEvent) => {
    // Without this the platform's own context menu would open as well.
    press.preventDefault()
    // The menu hangs from the button's box, not from the pointer, so it opens at the same place
    // wherever the button was pressed.
    const { left, bottom } = press.currentTarget.getBoundingClientRect()
    // Keeps the menu within the right edge. In a window 1000 wide, a button at 900 gives 774,
    // while one at 300 stays at 300.
    setMenuPlace({ x: Math.min(left, innerWidth - MENU_ROOM), y: bottom + 5 })
  }

  return (
    <div className="new-tab-control">
      <IconButton
        className="new-tab-button"
        label={t('app.sidebar.newTerminal')}
        title={t('app.toolbar.newTerminalMore')}
        aria-haspopup="menu"
        aria-expanded={menuPlace !== null}
        data-guide="new-tab"
        onClick={newTab}
        onContextMenu={openMenu}
      >
        <Plus />
      </IconButton>
      {menuPlace && (
        <ChoiceMenu
          {...menuPlace}
          label={t('app.toolbar.newTerminalMore')}
          className="new-tab-kind-menu"
          onClose={closeMenu}
        >
          {Object.entries(NEW_TAB_KINDS).map(([kind, Choices]) => (
            <Choices key={kind} />
          ))}
        </ChoiceMenu>
      )}
    </div>
  )
}

/**
 * Choosing this does the same as a plain click on the button. It must stay a function declaration,
 * since NEW_TAB_KINDS names it further up.
 */
function NewTerminalChoice() {
  const { t } = useTranslator()
  return (
    <MenuChoice
      icon={<SquareTerminal />}
      name={t('app.labels.terminal')}
      description={t('app.toolbar.newShellTab')}
      onChoose={newTab}
    />
  )
}
