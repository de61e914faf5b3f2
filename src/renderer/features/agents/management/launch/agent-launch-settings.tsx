/*
 * Lists the launch agents by what is known of their installation: installed ones first, those
 * still being checked next, and the missing ones folded away under their count. Each row changes
 * its own agent's command and menus. Below them, a select picks the agent for quick ask from those
 * that are offered there. List and select read the same installation status, so a new answer can
 * move a row and change the options.
 */
import { ChevronRight } from 'lucide-react'
import { LAUNCH_AGENTS, launchAgentName } from '../../../../../domain/agents/launch-agents'
import { launchAgentsFor, preferredLaunchAgent } from '../../../../../domain/agents/offered-agents'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { AppSelect } from '../../../../kit/popups/app-select'
import { changePreferencesOrRestore } from '../../../../model/preferences/change-preferences'
import { useShell } from '../../../../model/state/shell-store'
import { useInstalledAgentStatus } from '../../launch/installed-agents'
import { ManagementHeading } from '../management-heading'
import { LaunchAgentRow } from './launch-agent-row'
import './agent-launch-settings.css'

/** The commands that start the machine's agents, and where each agent is offered. */
export function AgentLaunchSettings() {
  const { t } = useTranslator()
  const isLoaded = useShell(({ preferencesLoaded }) => preferencesLoaded)
  const installed = useInstalledAgentStatus()
  // A status is true, false or undefined while it is not known. The comparison with false matters:
  // a plain negation would also count the unknown agents as missing.
  const missing = LAUNCH_AGENTS.filter(agent => installed[agent] === false)
  // Two passes put the installed agents before the unknown ones, and each keeps the order of
  // LAUNCH_AGENTS. If the first agent is unknown, the second installed and the third missing, the
  // list is second, first.
  const listed = [
    ...LAUNCH_AGENTS.filter(agent => installed[agent]),
    ...LAUNCH_AGENTS.filter(agent => installed[agent] === undefined),
  ]
  if (!isLoaded) return <p className="empty-note">{t('agents.management.resume.loading')}</p>

  return (
    <>
      <ManagementHeading
        title={t('agents.management.resume.title')}
        description={t('agents.management.resume.description')}
      />
      <div className="launch-agents">
        <div className="launch-agent-columns" aria-hidden>
          <span>{t('agents.management.resume.columnAgent')}</span>
          <span>{t('agents.management.resume.columnNewTab')}</span>
          <span>{t('agents.management.resume.columnQuickAsk')}</span>
        </div>
        {listed.map(agent => (
          <LaunchAgentRow key={agent} agent={agent} isInstalled={installed[agent]} />
        ))}
      </div>
      {missing.length > 0 && (
        <details className="launch-agents-missing">
          <summary className="row">
            <ChevronRight />
            {t('agents.management.resume.notInstalledCount', { count: missing.length })}
          </summary>
          <div className="launch-agents">
            {missing.map(agent => (
              <LaunchAgentRow key={agent} agent={agent} isInstalled={false} />
            ))}
          </div>
        </details>
      )}
      <QuickAskAgent />
    </>
  )
}

/** An agent that is not offered gives way to the first that is, and stays the user's choice. */
function QuickAskAgent() {
  const { t } = useTranslator()
  const { quickAskAgent, agentResumeCommands, launchAgentMenus } = useShell(({ preferences }) => preferences)
  const installed = useInstalledAgentStatus()
  // Unknown agents stay possible here, so the select need not wait for each check to end.
  const possible = LAUNCH_AGENTS.filter(agent => installed[agent] !== false)
  const offered = launchAgentsFor('quickAsk', agentResumeCommands, launchAgentMenus, possible)
  // The fallback is worked out for this render and not written back. Only a choice in the select
  // changes the preference.
  const shown = preferredLaunchAgent(quickAskAgent, offered)
  // With no agent to show, the whole select is left out.
  if (!shown) return null

  return (
    <div className="quick-ask-agent">
      {t('agents.management.resume.quickAskAgent')}
      <AppSelect
        ariaLabel={t('agents.management.resume.quickAskAgent')}
        options={offered.map(agent => ({ value: agent, label: launchAgentName(agent) }))}
        value={shown}
        onChange={agent => changePreferencesOrRestore({ quickAskAgent: agent })}
      />
    </div>
  )
}
