/*
 * Passes media requests to one replaceable handler, which answers 404 until serveMedia sets
 * another.
 */
import type { Readable } from 'node:stream'

export interface MediaAnswer {
  status: number
  headers: Record<string, string>
  body?: Readable
}

type MediaWork = (address: string, range: string | null) => Promise<MediaAnswer>

let work: MediaWork = async () => ({ status: 404, headers: {} })

/** Serves the "quillfen-media:" addresses of window pages. */
export function serveMedia(answer: MediaWork): void {
  work = answer
}

/**
 * Reads "work" at each call, so a handler set later counts here, too.
 */
export const answerMedia: MediaWork = (address, range) => work(address, range)
