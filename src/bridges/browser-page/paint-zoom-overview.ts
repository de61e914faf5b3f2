/*
 * Draws the zoom card on a canvas that is never attached to the document and returns it as a data
 * URL. The card comes first, then the label and percentage, then the map with the visible part
 * marked on it. Each step builds on the pen's state from the one before, so their order matters.
 */
import { ZOOM_CARD, type ZoomOverviewGeometry } from '../../domain/browser/zoom-overview'
import { htmlElement } from './html-element'

const MAP = { left: 11, top: 33, width: 126, height: 70 }
const RULES = [46, 60, 74, 88, 102]
const FONT = '11px system-ui, sans-serif'

/** A card with the zoom and a small map of the document, as the address of a PNG. */
export function paintZoomOverview(
  { scale, x, y, width, height }: ZoomOverviewGeometry,
  label: string,
): string {
  const { pixelRatio } = ZOOM_CARD
  const canvas = htmlElement('canvas')
  canvas.width = ZOOM_CARD.width * pixelRatio
  canvas.height = ZOOM_CARD.height * pixelRatio
  const pen = canvas.getContext('2d')
  // Without a 2D context there is no picture, and the caller gets an empty string.
  if (!pen) return ''
  const box = (left: number, top: number, boxWidth: number, boxHeight: number, radius: number) => {
    pen.beginPath()
    pen.roundRect(left, top, boxWidth, boxHeight, radius)
  }
  // From here on coordinates are in the card's own units, whatever the pixel ratio.
  pen.scale(pixelRatio, pixelRatio)
  // Room for the shadow.
  pen.translate(12, 12)

  pen.shadowColor = 'rgb(0 0 0 / 0.35)'
  // Canvas shadows ignore the transform, so blur and offset are multiplied by hand.
  pen.shadowBlur = 10 * pixelRatio
  pen.shadowOffsetY = 3 * pixelRatio
  pen.fillStyle = 'rgb(23 29 28 / 0.94)'
  box(0, 0, 148, 114, 9)
  pen.fill()
  // Otherwise the outline, the text and the map would cast shadows, too.
  pen.shadowColor = 'transparent'
  pen.strokeStyle = 'rgb(255 255 255 / 0.14)'
  pen.stroke()

  pen.font = FONT
  pen.fillStyle = 'rgb(230 233 231)'
  pen.fillText(label, 11, 21)
  pen.textAlign = 'right'
  pen.fillText(`${Math.round(scale * 100)}%`, 137, 21)

  box(MAP.left, MAP.top, MAP.width, MAP.height, 3)
  pen.fillStyle = 'rgb(255 255 255 / 0.05)'
  pen.fill()
  pen.stroke()
  // After the stroke, or the inner half of the border alone would show. It keeps the lines and the
  // marked part inside the rounded map.
  pen.clip()
  for (const top of RULES) pen.fillRect(MAP.left, top, MAP.width, 1)

  pen.fillStyle = 'rgb(96 165 250 / 0.28)'
  pen.strokeStyle = 'rgb(96 165 250)'
  pen.lineWidth = 1.5
  pen.beginPath()
  // Position and size are fractions of the document: an x of 0.5 and a width of 0.25 give a left
  // edge of 74 and 31.5 across. In a very long page a height of 0.01 would be 0.7, so at least 2
  // is drawn.
  pen.rect(
    MAP.left + x * MAP.width,
    MAP.top + y * MAP.height,
    Math.max(2, width * MAP.width),
    Math.max(2, height * MAP.height),
  )
  pen.fill()
  pen.stroke()
  return canvas.toDataURL('image/png')
}
