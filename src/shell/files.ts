import type { Readable } from 'node:stream'
import { notAvailable } from './not-available'

export interface MediaAnswer {
  status: number
  headers: Record<string, string>
  body?: Readable
}

/** Serves the "quillfen-media:" addresses of window pages. */
export function serveMedia(_work: (address: string, range: string | null) => Promise<MediaAnswer>): void {
  notAvailable()
}
