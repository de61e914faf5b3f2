import { readFileSync } from 'node:fs'

const sources = new Map<string, string>()

type InjectedScript =
  | 'first-script'
  | 'panel-script'
  | 'frame-script'
  | 'site-script'
  | 'site-wishes'
  | 'worker-script'
  | 'browser-page-script'
  | 'browser-page-command'
  | 'passkey-calls'
  | 'passkey-relay'

/** A script of the page half that runs in documents without being part of them. The build puts it beside the core. */
export function injectedScript(name: InjectedScript): string {
  const source = sources.get(name) ?? readFileSync(new URL(`../shell/${name}.js`, import.meta.url), 'utf8')
  sources.set(name, source)
  return source
}
