const GREASE_SIGNS = [' ', '(', ':', '-', '.', '/', ')', ';', '=', '?', '_']
const GREASE_VERSIONS = ['8', '99', '24']

/** The words with which applications on top of Chromium name themselves. */
const SHELL_TOKEN = /(?<=\(KHTML, like Gecko\))(?: (?!Chrome\/)[^\s/]+\/\S+)+/

/** What sites see is the browser that the pages run in, not the application around it. */
export function chromiumUserAgent(userAgent: string): string {
  // Without a window Chromium calls itself otherwise. Taken for a strange name, its version would be lost.
  return userAgent.replace('HeadlessChrome/', 'Chrome/').replace(SHELL_TOKEN, '')
}

/**
 * The brands that a Chromium of this version names in its hints. The made-up one keeps sites from relying on an exact
 * list.
 */
export function chromiumBrandList(majorVersion: number): { brand: string; version: string }[] {
  const sign = (index: number) => GREASE_SIGNS[index % GREASE_SIGNS.length]
  const grease = {
    brand: `Not${sign(majorVersion)}A${sign(majorVersion + 1)}Brand`,
    version: GREASE_VERSIONS[majorVersion % GREASE_VERSIONS.length]!,
  }
  const chromium = { brand: 'Chromium', version: String(majorVersion) }
  return majorVersion % 2 === 0 ? [grease, chromium] : [chromium, grease]
}
