/** The tabs of the settings dialog, in the order shown. */
export const SETTINGS_TABS = [
  'appearance',
  'customization',
  'terminal',
  'browser',
  'transcribe',
  'paths',
  'alarms',
  'shortcuts',
  'connections',
  'application',
] as const

/** The tabs of agent management, in the order shown. What stands here can be searched for. */
export const AGENT_MANAGEMENT_TABS = ['usage', 'skills', 'rules', 'skill', 'resume', 'activity'] as const

export type SettingsTab = (typeof SETTINGS_TABS)[number]
export type AgentManagementTab = (typeof AGENT_MANAGEMENT_TABS)[number]

type SettingsPage = { window: 'settings'; tab: SettingsTab } | { window: 'agents'; tab: AgentManagementTab }

/** Where a page leads that a service names, such as "settings.terminal". A newer service's names lead somewhere, too. */
export function resolveSettingsPage(page: string): SettingsPage {
  const [window, name] = page.split('.')
  if (window === 'agents') return { window, tab: AGENT_MANAGEMENT_TABS.find(tab => tab === name) ?? 'usage' }
  const tab = window === 'settings' ? SETTINGS_TABS.find(tab => tab === name) : undefined
  return { window: 'settings', tab: tab ?? 'appearance' }
}
