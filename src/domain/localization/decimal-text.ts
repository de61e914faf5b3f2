/** A number with as many decimals, as the locale writes them, and unbroken at its thousands. */
export function decimalText(value: number, decimals: number, locale: string): string {
  return value.toLocaleString(locale, {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
    useGrouping: false,
  })
}
