import type { Catalog } from './catalog'
import { en } from './en'

/** English with every text in brackets: a second language that anyone can read, for tests. */
export function bracketedCatalog(): Catalog<'de'> {
  return bracketed(en) as Catalog<'de'>
}

function bracketed(group: object): object {
  return Object.fromEntries(
    Object.entries(group).map(([name, text]) => [
      name,
      typeof text === 'string' ? `[${text}]` : bracketed(text),
    ]),
  )
}
