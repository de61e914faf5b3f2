import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { build, type Rolldown } from 'vite'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from './driven-window'

/** The main window with modules of `src`: their styles hold there, and its `page` has what they export. */
export async function windowWithModules(app: DrivenApp, ...modules: string[]): Promise<DrivenWindow> {
  const window = await app.mainWindow()
  await window.evaluate(await scriptOf(modules))
  return window
}

export async function scriptOf(modules: string[]): Promise<string> {
  const source = fileURLToPath(new URL('../../src/', import.meta.url))
  const entry = modules.map(module => `export * from '${source}${module}'`).join('\n')
  const result = (await build({
    configFile: false,
    logLevel: 'warn',
    define: { 'process.env.NODE_ENV': '"production"' },
    // Else it follows the test runner's mode.
    oxc: { jsx: { runtime: 'automatic', development: false } },
    plugins: [
      react(),
      {
        name: 'entry',
        resolveId: (_id, importer) => (importer ? null : 'entry'),
        load: id => (id === 'entry' ? entry : null),
      },
      {
        // A single script would hold their whole text, which is more than a page can be handed.
        name: 'no workers',
        enforce: 'pre',
        load: id => (/\?(worker|url)(&\w+)?$/.test(id) ? 'export default class {}' : null),
      },
    ],
    build: { write: false, minify: false, lib: { entry: 'entry', formats: ['iife'], name: 'page' } },
  })) as Rolldown.RolldownOutput[]
  const output = result.flatMap(({ output }) => output)
  const styles = output.flatMap(file => (file.type === 'asset' ? [file.source] : [])).join('\n')
  const script = output.flatMap(file => (file.type === 'chunk' ? [file.code] : [])).join('\n')
  return `${script}
    globalThis.page = page
    document.adoptedStyleSheets = [new CSSStyleSheet()]
    document.adoptedStyleSheets[0].replaceSync(${JSON.stringify(styles)})`
}
