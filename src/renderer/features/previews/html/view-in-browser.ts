import { openWebAddress } from '../../browser/open-web-address'

/** Shows an HTML file as a web page, together with what it refers to. */
export async function viewInBrowser(path: string): Promise<void> {
  await openWebAddress(await quilfen.htmlPreviewURL(path), { previewedPath: path })
}
