import { useTranslator } from '../../kit/localization/use-translator'

/** Where the tokens of the machine's agents went, and what is left of their limits. */
export function UsageDashboard() {
  const { t } = useTranslator()

  return (
    <header>
      <h3>{t('agents.usage.title')}</h3>
      <p>{t('agents.usage.description')}</p>
    </header>
  )
}
