/** What the user can let a site do, in the order in which it is listed. */
export const BROWSER_PERMISSIONS = ['microphone', 'camera', 'screen', 'location', 'notifications'] as const

export type BrowserPermission = (typeof BROWSER_PERMISSIONS)[number]

export function isBrowserPermission(value: unknown): value is BrowserPermission {
  return BROWSER_PERMISSIONS.some(permission => permission === value)
}

export interface BrowserPermissionStatus {
  id: BrowserPermission
  /** The present document has asked for it. */
  requested: boolean
  allowed: boolean
  /** What the system lets the application do; null where it does not ask. */
  systemStatus: string | null
}

/** How a page was reached, and what it may do. */
export interface BrowserSiteInfo {
  url: string
  /** Both ends of the way to a page that only its machine can reach. */
  route: { localOrigin: string; remoteOrigin: string } | null
  security: 'secure' | 'insecure' | 'unknown'
  certificate: SiteCertificate | null
  permissions: BrowserPermissionStatus[]
}

export interface SiteCertificate {
  subject: string
  issuer: string
  /** Both in seconds since 1970. */
  validFrom: number
  validTo: number
  protocol: string
  cipher: string
}
