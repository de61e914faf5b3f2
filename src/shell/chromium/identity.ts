import { arch } from 'node:os'
import type { Protocol } from 'devtools-protocol'

/** What sites are told about the browser. */
export interface BrowserIdentity {
  userAgent: string
  /** For the hints that Chromium sends along, in their order. */
  brands: { brand: string; version: string }[]
}

const PLATFORMS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'macOS',
  linux: 'Linux',
  win32: 'Windows',
}

export function identityOverride(
  { userAgent, brands }: BrowserIdentity,
  chromiumVersion: string,
): Protocol.Network.SetUserAgentOverrideRequest {
  return {
    userAgent,
    userAgentMetadata: {
      brands,
      fullVersionList: brands.map(({ brand, version }) => ({
        brand,
        version: brand === 'Chromium' ? chromiumVersion : `${version}.0.0.0`,
      })),
      platform: PLATFORMS[process.platform] ?? 'Unknown',
      platformVersion: '',
      architecture: arch().startsWith('arm') ? 'arm' : 'x86',
      bitness: '64',
      model: '',
      mobile: false,
    },
  }
}
