import { join } from 'node:path'
import { chromiumBrandList, chromiumUserAgent } from '../domain/browser/browser-identity'
import { versions } from '../generated/versions'
import { launch } from '../shell/launch'
import { storedTheme } from './preferences/stored-theme'
import { PRODUCT_NAME } from './product'
import { removeStalePartitions } from './sign-ins/held-profile-notes'
import { MAIN_PAGE } from './windows/main-page'

export async function launchChromium(dataFolder: string, pages: string): Promise<void> {
  await removeStalePartitions(dataFolder).catch(error =>
    console.error('Browser continuation cleanup failed', error),
  )
  await launch({
    name: PRODUCT_NAME,
    version: versions.products.desktop,
    pages,
    recordingPage: MAIN_PAGE,
    scheme: storedTheme(join(dataFolder, 'preferences.json')),
    identity: (userAgent, chromiumVersion) => ({
      userAgent: chromiumUserAgent(userAgent),
      brands: chromiumBrandList(Number.parseInt(chromiumVersion, 10)),
    }),
  })
}
