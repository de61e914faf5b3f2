import type { ReactNode } from 'react'
import './in-pieces.css'

/** Each line, or as much of it as makes a piece, which ends at a blank where it can. */
const PIECES = /(?=.{5000})(.{1,4999} |.{5000})|.+/gu

/**
 * For a text of any length. To lay out a single line, Chromium may need a time that grows with the square of its length,
 * as for Thai, or for many accents on one letter: a very long one becomes several boxes.
 */
export function inPieces(text: string): ReactNode {
  const drawn: ReactNode[] = []
  let end = 0
  for (const { index, 1: piece } of text.matchAll(PIECES)) {
    if (piece === undefined) continue
    drawn.push(
      text.slice(end, index),
      <span key={index} className="text-piece">
        {piece}
      </span>,
    )
    end = index + piece.length
  }
  return end === 0 ? text : [...drawn, text.slice(end)]
}
