import { QuotaIndicatorSettings } from './quota-indicator-settings'

export function CustomizationSettings() {
  return <QuotaIndicatorSettings />
}
