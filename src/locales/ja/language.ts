/*
 * Japanese text for choosing the interface language and for failures to save or load that choice.
 */
import type { Catalog } from '../catalog'

/**
 * The $t(...) parts of the picker description pull in other entries by key path, here giving 設定 →
 * 外観, so the sentence follows a relabelled tab but breaks if those keys move.
 */
export const language: Catalog<'ja'>['language'] = {
  picker: {
    title: '言語を選択',
    description:
      'Quillfen のメニュー、設定、メッセージにこの言語が使われます。あとから $t(settings.title) → $t(settings.tabs.appearance) で変更できます。',
    listLabel: '言語',
    continue: '続ける',
  },
  errors: {
    save: '言語を保存できませんでした',
    load: '言語設定を読み込めませんでした',
  },
}
