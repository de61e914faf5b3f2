/** An image on the screen, which can be copied and dragged. */
export interface ImageSource {
  /** On the window's machine. */
  path: string
  content: Uint8Array
  contentType: string
}
