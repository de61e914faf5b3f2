/** One module for each file, so that a document loads only what it needs. */
const RESOURCES = import.meta.glob<string>(
  '/../../node_modules/pdfjs-dist/{cmaps/*.bcmap,standard_fonts/*.{pfb,ttf},wasm/{jbig2,openjpeg}.wasm}',
  { query: '?url&inline', import: 'default', exhaustive: true },
)

const FOLDERS: Record<string, string> = {
  cMapUrl: 'cmaps',
  standardFontDataUrl: 'standard_fonts',
  wasmUrl: 'wasm',
}

/** Gives the renderer the character maps, fonts and decoders that come with the application. */
export class PdfResourceFactory {
  async fetch({ kind, filename }: { kind: string; filename: string }): Promise<Uint8Array> {
    const path = Object.keys(RESOURCES).find(path => path.endsWith(`/${FOLDERS[kind]}/${filename}`))
    if (path === undefined) throw new Error(`PDF resource ${filename} is not bundled.`)
    const address = await RESOURCES[path]!()
    return Uint8Array.from(atob(address.slice(address.indexOf(',') + 1)), letter => letter.charCodeAt(0))
  }
}
