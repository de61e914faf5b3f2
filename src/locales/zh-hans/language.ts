/*
 * Holds the Simplified Chinese texts for choosing the interface language and for failures to load
 * or save that choice.
 */
import type { Catalog } from '../catalog'

/**
 * The description points to 设置 → 外观 through two settings paths, so it depends on the keys title
 * and tabs.appearance there.
 */
export const language: Catalog<'zh-Hans'>['language'] = {
  picker: {
    title: '选择语言',
    description:
      'Quillfen 会在菜单、设置和消息中使用此语言。你稍后可以在“$t(settings.title) → $t(settings.tabs.appearance)”中更改。',
    listLabel: '语言',
    continue: '继续',
  },
  errors: {
    save: '无法保存语言',
    load: '无法载入语言设置',
  },
}
