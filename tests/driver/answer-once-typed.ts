import type { DrivenWindow } from './driven-window'

/** From now on, the page's requests of this kind wait until that key has been typed. */
export function answerOnceTyped(window: DrivenWindow, request: string, key = '!'): Promise<unknown> {
  return window.evaluate(`{
    const { ${request}: ask } = quilfen
    const typed = new Promise(resolve => addEventListener('keyup', ({ key }) => key === '${key}' && resolve(), true))
    quilfen.${request} = (...asked) => typed.then(() => ask(...asked))
  }`)
}
