/** Such as "MB", which is "Mo" in French. */
export function sizeUnit(unit: string, locale: string): string {
  return locale === 'fr' ? unit.replace('B', 'o') : unit
}
