/** Shows an HTML file as a web page, together with what it refers to. */
export async function viewInBrowser(path: string): Promise<void> {
  await quilfen.openExternalURL(await quilfen.htmlPreviewURL(path))
}
