import { Check, ChevronDown } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { type LaunchAgent, launchAgentKind, launchAgentName } from '../../../domain/agents/launch-agents'
import { AgentKindIcon } from '../../kit/agents/agent-kind-icon'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import './agent-menu.css'

type AgentMenu = ReturnType<typeof useAgentMenu>

/** The choice of whom to ask. The keyboard stays in the search field, whose keys move in the menu while it is open. */
export function useAgentMenu(
  agents: readonly LaunchAgent[],
  chosen: LaunchAgent | null,
  onChoose: (agent: LaunchAgent) => void,
) {
  /** Where the keys and the pointer have got to, null while the menu is closed. */
  const [activeIndex, setActiveIndex] = useState<number | null>(null)
  const close = () => setActiveIndex(null)
  const choose = (index: number) => {
    close()
    onChoose(agents[index]!)
  }
  /** False for a key that is meant for the palette. Any key but the menu's own closes it. */
  const takeKey = (key: string): boolean => {
    if (activeIndex === null) return false
    const step = { ArrowDown: 1, ArrowUp: -1 }[key]
    if (step) setActiveIndex((activeIndex + step + agents.length) % agents.length)
    else if (key === 'Enter') choose(activeIndex)
    else close()
    return step !== undefined || ['Enter', 'Escape', 'ArrowLeft'].includes(key)
  }
  const open = () => setActiveIndex(Math.max(0, chosen ? agents.indexOf(chosen) : 0))
  return { agents, chosen, activeIndex, setActiveIndex, open, close, choose, takeKey }
}

export function AgentChooser({ menu, onOpen }: { menu: AgentMenu; onOpen: () => void }) {
  const { t } = useTranslator()
  const { chosen, activeIndex } = menu
  const toggle = () => {
    if (activeIndex !== null) return menu.close()
    onOpen()
    menu.open()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: only keeps clicks from the row
    <span
      className="agent-chooser"
      onClick={press => press.stopPropagation()}
      onMouseDown={press => press.preventDefault()}
    >
      <button
        type="button"
        aria-label={t('shell.search.ask.agent')}
        aria-haspopup="menu"
        aria-expanded={activeIndex !== null}
        tabIndex={-1}
        onClick={toggle}
      >
        {chosen && <AgentKindIcon kind={launchAgentKind(chosen)} compact />}
        {chosen && launchAgentName(chosen)}
        <ChevronDown />
      </button>
      {activeIndex !== null && <OpenMenu menu={menu} activeIndex={activeIndex} />}
    </span>
  )
}

function OpenMenu({ menu, activeIndex }: { menu: AgentMenu; activeIndex: number }) {
  const { t } = useTranslator()
  const element = useRef<HTMLDivElement>(null)
  // The list of results would cut it off.
  useLayoutEffect(() => element.current!.showPopover(), [])

  return (
    <div
      ref={element}
      popover="manual"
      className="menu agent-chooser-menu"
      role="menu"
      aria-label={t('shell.search.ask.agent')}
    >
      {menu.agents.map((agent, index) => (
        <button
          key={agent}
          type="button"
          className={classNames('row', { 'is-active': index === activeIndex })}
          role="menuitemradio"
          aria-checked={agent === menu.chosen}
          tabIndex={-1}
          onPointerMove={() => menu.setActiveIndex(index)}
          onClick={() => menu.choose(index)}
        >
          <AgentKindIcon kind={launchAgentKind(agent)} compact />
          <span>{launchAgentName(agent)}</span>
          {agent === menu.chosen && <Check />}
        </button>
      ))}
    </div>
  )
}
