import { cloneElement, Fragment, type ReactElement } from 'react'
import { textPieces } from '../../../locales/i18n'
import type { TextKey, ValuesFor } from '../../../locales/text-key'
import type { TextTag } from '../../../locales/text-pattern'
import { useTranslator } from './use-translator'

interface TranslatedTextProps<Key extends TextKey> {
  i18nKey: Key
  values?: ValuesFor<Key>[0]
  /** An empty element for each tag of the text. */
  components: { readonly [Tag in TextTag]?: ReactElement }
}

/** A text with tags, such as `<code>`, each drawn as the element given for it. */
export function TranslatedText<Key extends TextKey>({
  i18nKey,
  values,
  components,
}: TranslatedTextProps<Key>) {
  useTranslator()
  return textPieces(i18nKey, values).map(({ tag, text }, index) => {
    const element = tag && components[tag]
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text never move
    return element ? cloneElement(element, { key: index }, text) : <Fragment key={index}>{text}</Fragment>
  })
}
