/*
 * Holds the German texts for choosing the display language, and the messages for when that choice
 * cannot be saved or loaded.
 */
import type { Catalog } from '../catalog'

/**
 * The description borrows its path from the settings texts and reads "Einstellungen →
 * Erscheinungsbild", so it follows any rewording of those two labels.
 */
export const language: Catalog<'de'>['language'] = {
  picker: {
    title: 'Sprache auswählen',
    description:
      'Quillfen verwendet diese Sprache für Menüs, Einstellungen und Meldungen. Du kannst sie später unter $t(settings.title) → $t(settings.tabs.appearance) ändern.',
    listLabel: 'Sprachen',
    continue: 'Weiter',
  },
  errors: {
    save: 'Sprache konnte nicht gesichert werden',
    load: 'Spracheinstellung konnte nicht geladen werden',
  },
}
