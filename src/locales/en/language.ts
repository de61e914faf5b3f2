/**
 * Texts for choosing the interface language and for failed loads or saves; the description borrows
 * its settings labels through $t paths.
 */
export const language = {
  picker: {
    title: 'Choose your language',
    description:
      'Quillfen will use this language for menus, settings and messages. You can change it later in $t(settings.title) → $t(settings.tabs.appearance).',
    listLabel: 'Languages',
    continue: 'Continue',
  },
  errors: {
    save: 'Could not save the language',
    load: 'Could not load the language setting',
  },
} as const
