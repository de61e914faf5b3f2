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

/** The texts in the language they are first written in. Every other catalog has the same keys. */
export const en = {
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
} as const
