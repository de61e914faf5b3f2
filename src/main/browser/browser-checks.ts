import { type BrowserStorageScope, isBrowserStorageScope } from '../../domain/browser/browser-profiles'
import { LONGEST_REVIEW_SELECTOR, MOST_REVIEW_SELECTORS } from '../../domain/browser/browser-review-geometry'
import type { BrowserBounds } from '../../domain/browser/browser-view'
import { fieldsOf, isPlainRecord } from '../../domain/plain-record'

/** Checks of what panes send. Each gives the value back, or throws the sentence with which the request fails. */

export function requireBrowserId(value: unknown): string {
  if (typeof value !== 'string' || !/^[0-9a-f-]{36}$/i.test(value)) throw new Error('Browser id is invalid.')
  return value
}

export function requireBounds(value: unknown): BrowserBounds {
  if (isPlainRecord(value)) {
    const { x, y, width, height } = value
    if (isCoordinate(x) && isCoordinate(y) && isCoordinate(width) && isCoordinate(height)) {
      if (width > 0 && height > 0) return { x, y, width, height }
    }
  }
  throw new Error('Browser bounds are invalid.')
}

export function isCoordinate(value: unknown): value is number {
  return typeof value === 'number' && Math.abs(value) < 100_000
}

/** Takes the named fields alone. */
export function requireWheel<Field extends string>(
  value: unknown,
  fields: readonly Field[],
  refusal: string,
): Record<Field, number> {
  const given = fieldsOf(value)
  if (!fields.every(field => isCoordinate(given[field]))) throw new Error(refusal)
  return Object.fromEntries(fields.map(field => [field, given[field]])) as Record<Field, number>
}

export function requireReviewSelectors(value: unknown): string[] {
  const isValid =
    Array.isArray(value) &&
    value.length <= MOST_REVIEW_SELECTORS &&
    value.every(selector => typeof selector === 'string' && selector.length <= LONGEST_REVIEW_SELECTOR)
  if (!isValid) throw new Error('Browser review selectors are invalid.')
  return value
}

export function requireBrowserURL(value: unknown): string {
  if (value === 'about:blank') return value
  if (typeof value === 'string' && /^https?:\/\//i.test(value)) return new URL(value).href
  throw new Error('Only HTTP(S) browser URLs are supported.')
}

export function requireStorageScope(value: unknown): BrowserStorageScope {
  if (!isBrowserStorageScope(value)) throw new Error('Browser profile is invalid.')
  return value
}
