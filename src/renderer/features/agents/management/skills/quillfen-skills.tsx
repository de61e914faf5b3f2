/*
 * Lays out the skills tab: actions in the heading, examples of what to ask, the last error, the
 * service card and a row for each skill. Most of it hangs on the service state in the management
 * store. READY brings the rows and frees the button that installs everything, while any other
 * state puts a note in place of the rows. The actions run one at a time and put their results back
 * into the store, from which the tab is drawn again.
 */
import { Download, ShieldCheck } from 'lucide-react'
import {
  AGENT_INTEGRATION_SKILLS,
  type AgentIntegrationSkill,
} from '../../../../../domain/agents/agent-integration'
import { AgentStatusIndicator } from '../../../../kit/agents/agent-status-indicator'
import { ModalError } from '../../../../kit/dialogs/modal-error'
import { TranslatedText } from '../../../../kit/localization/translated-text'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { RefreshButton } from '../../../../kit/look/refresh-button'
import { ManagementHeading } from '../management-heading'
import { installAllSkills, management, refresh } from '../operations'
import { ManagedSkillRow } from './managed-skill-row'
import { ServiceCard } from './service-card'
import './quillfen-skills.css'

/**
 * The satisfies clause makes the compiler demand a text for each skill, so a skill added to the
 * type without an entry here does not compile. With as const the values stay exact translation
 * keys and do not widen to string.
 */
const DESCRIPTIONS = {
  'quilfen-terminal-control': 'agents.management.skills.descriptions.terminalControl',
  'quilfen-browser-control': 'agents.management.skills.descriptions.browserControl',
  'quilfen-browser-review': 'agents.management.skills.descriptions.browserReview',
  'quilfen-change-review': 'agents.management.skills.descriptions.changeReview',
} as const satisfies Record<AgentIntegrationSkill, string>

/** What people can ask of an agent that has the skills. */
const EXAMPLES = [
  'agents.management.skills.examples.pane',
  'agents.management.skills.examples.browser',
  'agents.management.skills.examples.changes',
] as const

/** Our own skills for agents, with the service that they need. */
export function QuillfenSkills() {
  const { t } = useTranslator()
  // service is null until the first status has arrived. The optional access below treats that like
  // a service that is not ready, so the note shows and installing everything is disabled.
  const { service, busy, error } = management.use(state => state)
  // Chooses only the icon and the text of the button. What disables it is any running operation,
  // whichever it is.
  const isInstalling = busy === 'install-all'

  // Refreshing needs no ready service, only that nothing else runs, so the user can ask for the
  // state again after it has changed. The error goes when the next operation starts, because
  // operate clears it then.
  return (
    <>
      <ManagementHeading
        title={t('agents.management.skills.title')}
        description={t('agents.management.skills.description')}
      >
        <button
          type="button"
          className="primary-button"
          disabled={busy !== null || service?.state !== 'READY'}
          onClick={installAllSkills}
        >
          {isInstalling ? <AgentStatusIndicator state="WORKING" /> : <Download />}
          {t(isInstalling ? 'agents.management.skills.installingAll' : 'agents.management.skills.installAll')}
        </button>
        <RefreshButton
          label={t('agents.management.skills.refresh')}
          refreshing={busy === 'refresh'}
          disabled={busy !== null}
          onRefresh={refresh}
        />
      </ManagementHeading>
      <section className="skill-capabilities" aria-label={t('agents.management.skills.capabilities')}>
        <div>
          <h4>{t('agents.management.skills.whatAgentsCanDo')}</h4>
          <p>{t('agents.management.skills.whatAgentsCanDoDetail')}</p>
        </div>
        <div>
          <h4>{t('agents.management.skills.tryAsking')}</h4>
          {EXAMPLES.map(example => (
            <p key={example}>{t(example)}</p>
          ))}
        </div>
      </section>
      <ModalError text={error} />
      <ServiceCard />
      {service?.state === 'READY' ? (
        AGENT_INTEGRATION_SKILLS.map(skill => (
          <ManagedSkillRow key={skill} skill={skill} description={t(DESCRIPTIONS[skill])} />
        ))
      ) : (
        <p className="skill-note">
          <TranslatedText
            i18nKey="agents.management.service.unavailable"
            components={{ strong: <strong /> }}
          />
        </p>
      )}
      <p className="skill-note">
        <ShieldCheck />
        {t('agents.management.skills.securityNote')}
      </p>
    </>
  )
}
