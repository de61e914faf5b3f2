import type { Box } from './box'

export interface Display {
  bounds: Box
  /** Without the desktop's own panels. */
  workArea: Box
}
