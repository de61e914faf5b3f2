import { type BrowserStorageScope, isBrowserStorageScope } from '../../domain/browser/browser-profiles'
import type { BrowserBounds } from '../../domain/browser/browser-view'
import { isPlainRecord } from '../../domain/plain-record'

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

export function requireBrowserURL(value: unknown): string {
  if (value === 'about:blank') return value
  if (typeof value === 'string' && /^https?:\/\//i.test(value)) return new URL(value).href
  throw new Error('Only HTTP(S) browser URLs are supported.')
}

export function requireStorageScope(value: unknown): BrowserStorageScope {
  if (!isBrowserStorageScope(value)) throw new Error('Browser profile is invalid.')
  return value
}
