import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { t } from '../../../locales/i18n'

const DESTINATIONS = [
  'quillfen',
  'external',
  'ask',
] as const satisfies readonly AppPreferences['agentLinkDestination'][]

/** Where links of agents can open, for a select. */
export function agentLinkDestinationOptions() {
  return DESTINATIONS.map(value => ({ value, label: t(`browser.agentLinks.${value}`) }))
}
