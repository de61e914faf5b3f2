import { followSetup } from './setup'

/** One record for the life of the document, so that a value read later is the latest. */
export const presets: Record<string, unknown> = {}

export function followPresets(): void {
  followSetup('presets', values => Object.assign(presets, values))
}
