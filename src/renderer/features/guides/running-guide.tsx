/*
 * Runs either tour through the same card, ProductGuide, and differs only in steps and button
 * labels. The card reports back to run-guide, which opens what a step needs and records the end of
 * the tour.
 */
import { useEffect, useMemo } from 'react'
import { BROWSER_GUIDE_STEPS } from '../../../domain/guides/browser-guide'
import { productGuideShortcuts, productGuideSteps } from '../../../domain/guides/product-guide'
import { activeLocale } from '../../../locales/i18n'
import { IS_MAC } from '../../kit/keys/is-mac'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import { ProductGuide } from './product-guide'
import { closeGuide, leaveGuide, showGuideStep, turnToPressedView } from './run-guide'

export function RunningGuide({ guide }: { guide: 'product' | 'browser' }) {
  const { t } = useTranslator()
  const productSteps = useProductSteps()
  // The cleanup also runs when a question or an update hides the tour, so the sidebar goes back
  // then, too.
  useEffect(() => leaveGuide, [])

  return guide === 'product' ? (
    <ProductGuide
      steps={productSteps}
      startLabel={t('guide.card.startTour')}
      finishLabel={t('guide.card.getStarted')}
      onStepChange={showGuideStep}
      onPressBeside={turnToPressedView}
      onClose={closeGuide}
    />
  ) : (
    <ProductGuide
      steps={BROWSER_GUIDE_STEPS}
      startLabel={t('common.actions.next')}
      finishLabel={t('common.actions.done')}
      onStepChange={showGuideStep}
      onPressBeside={turnToPressedView}
      onClose={closeGuide}
    />
  )
}

/** Other ones only when a shortcut that they name has changed. */
function useProductSteps() {
  // Strings compare by value, so a changed preference that leaves these shortcuts alone yields an
  // equal result.
  const shortcuts = useShell(({ preferences }) =>
    JSON.stringify(
      productGuideShortcuts(preferences.keybindings, { isMac: IS_MAC, language: activeLocale() }),
    ),
  )
  // ProductGuide's layout effects depend on the step object, so it must stay the same between
  // renders.
  return useMemo(() => productGuideSteps(JSON.parse(shortcuts)), [shortcuts])
}
