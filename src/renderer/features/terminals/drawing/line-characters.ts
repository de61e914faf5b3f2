/*
 * Draws box lines as up to four arms, each a filled bar or two from the cell's edge to its centre.
 * A table gives the weight of each arm, and the arms beside and opposite decide how far one
 * reaches past the centre or stops short of it, so that corners close and double lines stay open
 * inside. Rounded corners are not in the table and are stroked as arcs.
 */
import type { CellBox } from './cell-box'

/** For each character, its lines up, right, down and left from the cell's centre. Dots stand for those without any. */
const LINES = `
  0101 0202 1010 2020 .... .... .... .... .... .... .... .... 0110 0210 0120 0220
  0011 0012 0021 0022 1100 1200 2100 2200 1001 1002 2001 2002 1110 1210 2110 1120
  2120 2210 1220 2220 1011 1012 2011 1021 2021 2012 1022 2022 0111 0112 0211 0212
  0121 0122 0221 0222 1101 1102 1201 1202 2101 2102 2201 2202 1111 1112 1211 1212
  2111 1121 2121 2112 2211 1122 1221 2212 1222 2122 2221 2222 .... .... .... ....
  0303 3030 0310 0130 0330 0013 0031 0033 1300 3100 3300 1003 3001 3003 1310 3130
  3330 1013 3031 3033 0313 0131 0333 1303 3101 3303 1313 3131 3333 .... .... ....
  .... .... .... .... 0001 1000 0100 0010 0002 2000 0200 0020 0201 1020 0102 2010`
  .trim()
  .split(/\s+/)
  .map(lines => Array.from(lines, Number))

const LIGHT = 1
const HEAVY = 2
const DOUBLE = 3
const FIRST = 0x2500
const FIRST_CORNER = 0x256d

/** U+2500 to U+257F. False for dashed and slanted lines, which are left to the font. */
export function drawLines(context: CanvasRenderingContext2D, code: number, box: CellBox): boolean {
  // A cell 20 pixels high gets lines of 1 pixel, one of 40 gets 3.
  const thickness = Math.max(1, Math.round(box.height / 16))
  // Has to come before the table, where these four have dots and would be left to the font.
  const corner = code - FIRST_CORNER
  if (corner >= 0 && corner < 4) {
    drawRoundedCorner(context, corner, box, thickness)
    return true
  }
  // U+2514 is entry 20, "1100": light lines up and right. A code outside the table's range would
  // fail on the next line.
  const lines = LINES[code - FIRST]!
  // Dots turn into NaN when the table is read.
  if (Number.isNaN(lines[0])) return false
  for (const direction of [0, 1, 2, 3]) drawLine(context, lines, direction, box, thickness)
  return true
}

function drawLine(
  context: CanvasRenderingContext2D,
  lines: readonly number[],
  direction: number,
  box: CellBox,
  thickness: number,
): void {
  const isHorizontal = direction % 2 === 1
  const length = isHorizontal ? box.width : box.height
  const breadth = isHorizontal ? box.height : box.width
  const isForward = direction === 1 || direction === 2
  /** `start` is the distance from the centre, `aside` the one from the middle line. */
  const fill = (start: number, aside: number, width: number) => {
    // With a length of 9 and a thickness of 1 the centre is pixel 4: a forward arm covers 4 to 9,
    // the other 0 to 5, so both include the middle. A negative `start` reaches beyond it.
    const centre = Math.floor((length - thickness) / 2)
    const from = isForward ? centre + start : 0
    const to = isForward ? length : centre + thickness - start
    const across = Math.floor((breadth - thickness) / 2) + aside
    if (isHorizontal) context.fillRect(box.left + from, across, to - from, width)
    else context.fillRect(box.left + across, from, width, to - from)
  }

  const opposite = lines[(direction + 2) % 4]!
  // The arms at right angles: `before` is the one above or to the left, `after` the one below or
  // to the right, matching negative and positive `aside`.
  const [before, after] = isHorizontal ? [lines[0]!, lines[2]!] : [lines[3]!, lines[1]!]
  // A heavy line grows by this on both sides, so a thickness of 1 becomes 3.
  const extra = Math.max(1, Math.floor(thickness / 2))
  switch (lines[direction]) {
    case DOUBLE:
      fill(doubleStart(before, after, thickness), -thickness, thickness)
      fill(doubleStart(after, before, thickness), thickness, thickness)
      break
    case HEAVY:
      fill(singleStart(opposite, before, after, thickness, extra), -extra, thickness + 2 * extra)
      break
    case LIGHT:
      fill(singleStart(opposite, before, after, thickness, extra), 0, thickness)
      break
  }
}

/** Where a line of two strands begins on one side: behind the strand that it meets there, or around the corner. */
function doubleStart(side: number, otherSide: number, thickness: number): number {
  // For ╔, the right arm has nothing above and a double line below: its upper strand starts at
  // -thickness to close the outer corner, its lower one at +thickness, where the inner corner is.
  if (side === DOUBLE) return thickness
  return side === 0 && otherSide === DOUBLE ? -thickness : 0
}

function singleStart(
  opposite: number,
  before: number,
  after: number,
  thickness: number,
  extra: number,
): number {
  // A line that goes on at the other side simply meets its other half. One that ends here stops at
  // the near strand of a double line running through, but reaches the far strand if the double
  // line ends here too, and the far edge of a heavy one.
  if (opposite > 0) return 0
  if (before === DOUBLE && after === DOUBLE) return thickness
  if (before === DOUBLE || after === DOUBLE) return -thickness
  return before === HEAVY || after === HEAVY ? -extra : 0
}

/** In the order of the characters: ╭ ╮ ╯ ╰. */
function drawRoundedCorner(
  context: CanvasRenderingContext2D,
  corner: number,
  box: CellBox,
  thickness: number,
): void {
  // A stroke spreads to both sides of its path, so half the thickness is added to cover the same
  // pixels as the straight lines of neighbouring cells.
  const x = box.left + Math.floor((box.width - thickness) / 2) + thickness / 2
  const y = Math.floor((box.height - thickness) / 2) + thickness / 2
  const vertical = corner < 2 ? box.height : 0
  const horizontal = corner === 0 || corner === 3 ? box.left + box.width : box.left
  context.beginPath()
  context.moveTo(x, vertical)
  // `arcTo` also draws the straight piece before the arc. In a cell of 8 by 18 the radius is 4, so
  // the arc fills half the width and the rest of the height stays straight.
  context.arcTo(x, y, horizontal, y, Math.min(box.width, box.height) / 2)
  context.lineTo(horizontal, y)
  context.strokeStyle = context.fillStyle
  context.lineWidth = thickness
  context.stroke()
}
