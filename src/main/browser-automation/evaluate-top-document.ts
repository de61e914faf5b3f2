import type { PageCommand } from '../../domain/browser-automation/page-command'
import { TOP_WORLD } from '../../domain/browser-automation/page-names'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import { runPageCommand } from './run-page-command'

/** The names of the documents that have answered last. */
const answered = new WeakMap<BrowserPage, string>()

export function answeredDocument(page: BrowserPage): string | undefined {
  return answered.get(page)
}

/** Runs a page command in the page itself. Without `active` it runs also when the agent's control has ended. */
export async function evaluateTopDocument<Value>(
  page: BrowserPage,
  command: PageCommand,
  active?: () => boolean,
): Promise<Value> {
  requireControl(page, active)
  const { answer, generation } = await runPageCommand(command, code =>
    pageTools(page).run(code, { world: TOP_WORLD }),
  )
  answered.set(page, generation)
  requireControl(page, active)
  if ('error' in answer) throw new Error(answer.error)
  return answer.value as Value
}

export function requireControl(page: BrowserPage, active: (() => boolean) | undefined): void {
  if (active && (!active() || page.state.gone)) {
    throw new Error('Browser control stopped during the command.')
  }
}
