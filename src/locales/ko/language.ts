/*
 * Holds the Korean text of the language picker and its load and save errors.
 */
import type { Catalog } from '../catalog'

/**
 * The description's nested lookups give "설정 → 모양", so the path follows the settings labels.
 */
export const language: Catalog<'ko'>['language'] = {
  picker: {
    title: '언어 선택',
    description:
      '메뉴, 설정, 메시지에 이 언어를 사용합니다. 나중에 $t(settings.title) → $t(settings.tabs.appearance)에서 변경할 수 있습니다.',
    listLabel: '언어',
    continue: '계속',
  },
  errors: {
    save: '언어를 저장할 수 없습니다',
    load: '언어 설정을 불러올 수 없습니다',
  },
}
