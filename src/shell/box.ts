/** A rectangle in window pixels, as `getBoundingClientRect` gives it in a window's page. */
export interface Box {
  x: number
  y: number
  width: number
  height: number
}
