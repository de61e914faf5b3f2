/*
 * Supplies the French wording for the language picker, plus the error texts for failing to save or
 * load the language choice.
 */
import type { Catalog } from '../catalog'

/**
 * The $t(...) references pull in other catalog entries, so the description ends with "Réglages →
 * Apparence", taken from settings.title and settings.tabs.appearance. Rewording those entries
 * updates this sentence too, while renaming their keys breaks the references.
 */
export const language: Catalog<'fr'>['language'] = {
  picker: {
    title: 'Choisissez votre langue',
    description:
      'Quillfen utilisera cette langue pour les menus, les réglages et les messages. Vous pourrez la modifier plus tard dans $t(settings.title) → $t(settings.tabs.appearance).',
    listLabel: 'Langues',
    continue: 'Continuer',
  },
  errors: {
    save: 'Impossible d’enregistrer la langue',
    load: 'Impossible de charger le réglage de langue',
  },
}
