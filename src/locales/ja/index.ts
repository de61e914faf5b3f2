/*
 * Gathers the Japanese text of each app area into one catalog object, checked against the same
 * Catalog type that the area modules take their slices from.
 */
import type { Catalog } from '../catalog'
import { agents } from './agents'
import { app } from './app'
import { browser } from './browser'
import { common } from './common'
import { files } from './files'
import { guide } from './guide'
import { language } from './language'
import { main } from './main'
import { settings } from './settings'
import { shell } from './shell'
import { workflows } from './workflows'

/**
 * Shorthand properties make each export name a top-level key, so renaming settings here would also
 * break lookups written as text, such as $t(settings.title) in the language picker.
 */
export const ja: Catalog<'ja'> = {
  common,
  language,
  settings,
  app,
  browser,
  files,
  agents,
  workflows,
  guide,
  shell,
  main,
}
