/*
 * Lets the user try languages before settling on one. Highlighting an option switches the whole
 * interface at once, this dialog included, while nothing is handed to onChoose until the form is
 * submitted or an option is double-clicked. Both ways lead through the same function, which lets
 * one choice run at a time.
 */
import { Check, Languages } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { LanguageCode } from '../../../domain/localization/languages'
import { AVAILABLE_LANGUAGES, switchLanguage } from '../../../locales/i18n'
import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import './language-picker.css'

interface LanguagePickerProps {
  suggested: LanguageCode
  /** Ends when the choice is stored or has failed. */
  onChoose: (code: LanguageCode) => Promise<void>
}

/** Asks for the language of the interface, and shows each one in its own words. It has to be answered. */
export function LanguagePicker({ suggested, onChoose }: LanguagePickerProps) {
  const { t } = useTranslator()
  const [highlighted, setHighlighted] = useState(suggested)
  const [isBusy, setIsBusy] = useState(false)
  const suggestedOption = useInitialFocus<HTMLInputElement>()

  // Runs on mount as well, so the interface speaks the suggested language even if nothing is
  // touched.
  useEffect(() => void switchLanguage(highlighted), [highlighted])

  const choose = async () => {
    // The disabled button does not stop a double click on an option, so a second choice is turned
    // away here.
    if (isBusy) return
    setIsBusy(true)
    await onChoose(highlighted)
    // onChoose also ends after a failure, and the button must then work for another try.
    setIsBusy(false)
  }

  return (
    <Dialog
      icon={<Languages />}
      title={t('language.picker.title')}
      explanation={t('language.picker.description')}
      onSubmit={choose}
      footer={
        <button type="submit" className="primary-button" disabled={isBusy}>
          {t('language.picker.continue')}
        </button>
      }
    >
      <div className="language-list" role="radiogroup" aria-label={t('language.picker.listLabel')}>
        {AVAILABLE_LANGUAGES.map(({ code, nativeName }) => (
          <label key={code} lang={code} onDoubleClick={choose}>
            <input
              ref={code === suggested ? suggestedOption : undefined}
              type="radio"
              name="language"
              checked={code === highlighted}
              onChange={() => setHighlighted(code)}
            />
            {nativeName}
            {code === highlighted && <Check />}
          </label>
        ))}
      </div>
    </Dialog>
  )
}
