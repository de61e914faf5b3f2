let query = ''

/** What was searched for last, in whichever terminal or document. */
export function lastFindQuery(): string {
  return query
}

export function rememberFindQuery(text: string): void {
  if (text !== '') query = text
}
