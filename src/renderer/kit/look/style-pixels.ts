/**
 * Pointer positions and measured boxes are in pixels of the window. Lengths in styles are magnified by the
 * application's scale, so a measured length has to pass through here before it places or sizes something.
 */
export function toStylePixels(windowPixels: number): number {
  return windowPixels / document.body.currentCSSZoom
}
