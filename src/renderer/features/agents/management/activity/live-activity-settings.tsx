/*
 * Shows the settings of the Live Agent Monitor: a switch, a display mode and a list of machines.
 * The values come from the preferences in the shell store and the controls keep no copy of their
 * own, so a control shows a change once the store holds it. Each change goes out as a patch that
 * names just the preference concerned. The machine list is the one control that works out its new
 * value from the old one.
 */
import type { AppPreferences } from '../../../../../domain/preferences/app-preferences'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { classNames } from '../../../../kit/look/class-names'
import { AppSelect } from '../../../../kit/popups/app-select'
import { changePreferencesOrRestore } from '../../../../model/preferences/change-preferences'
import { LOCAL_MACHINE_ID } from '../../../../model/state/selectors'
import { shell, useShell } from '../../../../model/state/shell-store'
import { ManagementHeading } from '../management-heading'
import './live-activity-settings.css'

/**
 * The select offers the modes in this order. Each mode also ends a translation key under
 * displayModes, so a new one needs a text there.
 */
const DISPLAY_MODES: readonly AppPreferences['liveAgentMonitorDisplayMode'][] = ['activity', 'summary']

/** Whether the Live Agent Monitor is there, what it shows, and of which machines. */
export function LiveActivitySettings() {
  const { t } = useTranslator()
  const isLoaded = useShell(({ preferencesLoaded }) => preferencesLoaded)
  const preferences = useShell(({ preferences }) => preferences)
  // The controls wait for the loaded preferences, so that no choice is made against values that
  // have not arrived. The return stands below the hooks because React needs the same hooks in the
  // same order on each render.
  if (!isLoaded) return <p className="empty-note">{t('agents.management.activity.loading')}</p>

  return (
    <>
      <ManagementHeading
        title={t('agents.management.activity.title')}
        description={t('agents.management.activity.description')}
      />
      <div className="live-activity-settings">
        <label className="live-activity-row">
          <span>
            {t('agents.management.activity.monitor')}
            <small>{t('agents.management.activity.monitorDetail')}</small>
          </span>
          <input
            type="checkbox"
            role="switch"
            aria-label={t('agents.management.activity.monitor')}
            aria-checked={preferences.liveAgentMonitorEnabled}
            checked={preferences.liveAgentMonitorEnabled}
            onChange={({ target }) => changePreferencesOrRestore({ liveAgentMonitorEnabled: target.checked })}
          />
        </label>
        <div className="live-activity-row">
          {t('agents.management.activity.display')}
          <AppSelect
            ariaLabel={t('agents.management.activity.display')}
            options={DISPLAY_MODES.map(mode => ({
              value: mode,
              label: t(`agents.management.activity.displayModes.${mode}`),
            }))}
            value={preferences.liveAgentMonitorDisplayMode}
            onChange={mode => changePreferencesOrRestore({ liveAgentMonitorDisplayMode: mode })}
          />
        </div>
        <MonitoredMachines />
      </div>
    </>
  )
}

function MonitoredMachines() {
  const { t } = useTranslator()
  const profiles = useShell(({ connectionProfiles }) => connectionProfiles)
  const selected = useShell(({ preferences }) => preferences.liveAgentMonitorMachineIds)
  // This machine is put in front by hand, so the list has one row even when there are no
  // connection profiles.
  const machines = [
    { id: LOCAL_MACHINE_ID, name: t('common.labels.thisMac') },
    ...profiles.map(({ connectionId, displayName }) => ({ id: connectionId, name: displayName })),
  ]

  return (
    <fieldset className="live-activity-machines">
      <legend>{t('agents.management.activity.machines')}</legend>
      {machines.map(({ id, name }) => (
        <label key={id} className={classNames('row', { 'is-active': selected.includes(id) })}>
          <input
            type="checkbox"
            checked={selected.includes(id)}
            onChange={({ target }) => selectMachine(id, target.checked)}
          />
          <span title={name}>{name}</span>
        </label>
      ))}
      <small>{t('agents.management.activity.machinesNote')}</small>
    </fieldset>
  )
}

/** The monitor shows the machines in the order in which they were chosen. */
function selectMachine(machineId: string, isSelected: boolean): void {
  // Read from the store at the moment of the click and not passed in from the render, which may be
  // older than the last change.
  const { liveAgentMonitorMachineIds } = shell.getState().preferences
  // Taking the id out first keeps it from being listed twice and settles its place. From [a, b,
  // c], clearing a gives [b, c], and choosing it again gives [b, c, a].
  const others = liveAgentMonitorMachineIds.filter(id => id !== machineId)
  changePreferencesOrRestore({
    liveAgentMonitorMachineIds: isSelected ? [...others, machineId] : others,
  })
}
