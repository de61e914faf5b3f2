/*
 * Shows one agent with its command or installation state, a switch for each of two menus, and a
 * pencil that opens the command editor. Only whether the editor is open is kept here. The command
 * and the menus come from the preferences, and a half-typed command lives in the management store,
 * so closing the editor does not lose it.
 */
import { Pencil } from 'lucide-react'
import { useState } from 'react'
import {
  type LaunchAgent,
  type LaunchAgentMenus,
  launchAgentKind,
  launchAgentName,
} from '../../../../../domain/agents/launch-agents'
import { AgentKindIcon } from '../../../../kit/agents/agent-kind-icon'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { classNames } from '../../../../kit/look/class-names'
import { IconButton } from '../../../../kit/look/icon-button'
import { changePreferencesOrRestore } from '../../../../model/preferences/change-preferences'
import { shell, useShell } from '../../../../model/state/shell-store'
import { LaunchCommandEditor } from './launch-command-editor'

interface LaunchAgentRowProps {
  agent: LaunchAgent
  /** Undefined until the machine has told. */
  isInstalled: boolean | undefined
}

export function LaunchAgentRow({ agent, isInstalled }: LaunchAgentRowProps) {
  const { t } = useTranslator()
  const command = useShell(({ preferences }) => preferences.agentResumeCommands[agent])
  const [isEditing, setEditing] = useState(false)
  const name = launchAgentName(agent)
  // The template string turns the status into one of three property names, undefined included. A
  // plain truth test would show an agent that is still being checked as not installed.
  const state = {
    true: command,
    false: t('agents.management.resume.notInstalled'),
    undefined: t('agents.management.resume.checking'),
  }[`${isInstalled}`]

  return (
    <div className={classNames('launch-agent', { 'is-missing': isInstalled === false })}>
      <AgentKindIcon kind={launchAgentKind(agent)} compact />
      <span className="launch-agent-name">
        {name}
        <small title={command}>{state}</small>
      </span>
      <MenuSwitch
        agent={agent}
        menu="newTab"
        label={t('agents.management.resume.columnNewTab')}
        isInstalled={isInstalled}
      />
      <MenuSwitch
        agent={agent}
        menu="quickAsk"
        label={t('agents.management.resume.columnQuickAsk')}
        isInstalled={isInstalled}
      />
      <IconButton
        label={t('agents.management.resume.edit', { agent: name })}
        aria-expanded={isEditing}
        onClick={() => setEditing(!isEditing)}
      >
        <Pencil />
      </IconButton>
      {isEditing && <LaunchCommandEditor agent={agent} />}
    </div>
  )
}

interface MenuSwitchProps extends LaunchAgentRowProps {
  menu: keyof LaunchAgentMenus
  label: string
}

/**
 * The default makes an unknown status count as not installed, so the switch stays off and disabled
 * until the machine has told.
 */
function MenuSwitch({ agent, menu, label, isInstalled = false }: MenuSwitchProps) {
  const isOffered = useShell(({ preferences }) => preferences.launchAgentMenus[agent][menu])
  const change = (isOn: boolean) => {
    // The patch carries the menus of all agents, so both levels are copied. Switching quickAsk off
    // for one agent keeps its newTab and the other agents' entries as they are.
    const { launchAgentMenus } = shell.getState().preferences
    const menus = { ...launchAgentMenus[agent], [menu]: isOn }
    changePreferencesOrRestore({ launchAgentMenus: { ...launchAgentMenus, [agent]: menus } })
  }

  // For an agent that is not installed the switch shows off whatever the preference says. The
  // preference itself is untouched and shows again once the agent is there.
  return (
    <input
      type="checkbox"
      role="switch"
      aria-label={`${launchAgentName(agent)} · ${label}`}
      disabled={!isInstalled}
      aria-checked={isInstalled && isOffered}
      checked={isInstalled && isOffered}
      onChange={({ target }) => change(target.checked)}
    />
  )
}
