/*
 * Spanish text for choosing the interface language, with the messages for failing to save or load
 * that choice.
 */
import type { Catalog } from '../catalog'

/**
 * The description borrows two settings labels through $t and reads "Ajustes → Aspecto", so
 * renaming either key there breaks this sentence.
 */
export const language: Catalog<'es'>['language'] = {
  picker: {
    title: 'Elige tu idioma',
    description:
      'Quillfen usará este idioma en menús, ajustes y mensajes. Puedes cambiarlo más adelante en $t(settings.title) → $t(settings.tabs.appearance).',
    listLabel: 'Idiomas',
    continue: 'Continuar',
  },
  errors: {
    save: 'No se ha podido guardar el idioma',
    load: 'No se ha podido cargar el ajuste de idioma',
  },
}
