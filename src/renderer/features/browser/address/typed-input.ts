import { type BrowserInput, resolveBrowserInput } from '../../../../domain/browser/browser-omnibox'

let isTopLevelDomain: ((name: string) => boolean) | undefined
let isLoading = false

/** What a typed text leads to. The list of domains is loaded with the first one, and until then each name is taken. */
export function typedInput(text: string): BrowserInput {
  if (!isLoading) void loadDomains()
  return resolveBrowserInput(text, isTopLevelDomain)
}

async function loadDomains(): Promise<void> {
  isLoading = true
  const { parse } = await import('tldts')
  isTopLevelDomain = name => parse(`a.${name}`).isIcann === true
}
