/*
 * Draws three marks as inline SVG on the same 20 by 20 grid, which `size` scales to a square. They
 * are hidden from screen readers, so whoever shows one has to supply its name. The gradients use
 * the grid's own coordinates, so a colour depends on the place in the picture and not on the
 * bounds of the shape being painted.
 */
import { useId } from 'react'

/** The agents' own marks. Each gives its gradient an id of its own, since one page may show several. */

export function ClaudeMark({ size }: { size: number }) {
  // An id counts for the whole page, so with a fixed one a second mark would take its colours from
  // the first. Rays and disc share this gradient: it runs from y = 1 to 19, so the disc, from 7.1
  // to 12.9, shows only its middle, about 34 to 66 percent.
  const gradient = useId()
  return (
    <svg width={size} height={size} viewBox="0 0 20 20" aria-hidden>
      <defs>
        <linearGradient id={gradient} x1="0" y1="1" x2="0" y2="19" gradientUnits="userSpaceOnUse">
          <stop stopColor="#ee9a72" />
          <stop offset="1" stopColor="#cf6440" />
        </linearGradient>
      </defs>
      <path
        d="M10 6.6L10 1.4M11.58 6.99L13.53 3.27M12.8 8.07L17.08 5.11M13.38 9.59L17.54 9.08M13.18 11.21L18.04 13.05M12.25 12.54L15.04 15.69M10.81 13.3L12.06 18.35M9.19 13.3L8.18 17.38M7.75 12.54L4.3 16.44M6.82 11.21L2.89 12.69M6.62 9.59L1.46 8.96M7.2 8.07L3.75 5.68M8.42 6.99L6 2.39"
        stroke={`url(#${gradient})`}
        strokeWidth="1.7"
        strokeLinecap="round"
      />
      <circle cx="10" cy="10" r="2.9" fill={`url(#${gradient})`} />
    </svg>
  )
}

export function CodexMark({ size }: { size: number }) {
  // Used by the body alone. The white strokes have fixed colours and must follow the body, since
  // SVG paints in document order and the body would cover them.
  const gradient = useId()
  return (
    <svg width={size} height={size} viewBox="0 0 20 20" aria-hidden>
      <defs>
        <linearGradient id={gradient} x1="0" y1="2" x2="0" y2="18" gradientUnits="userSpaceOnUse">
          <stop stopColor="#86a9ee" />
          <stop offset="1" stopColor="#5579cf" />
        </linearGradient>
      </defs>
      <path
        d="M6.2 4.6A4.6 4.6 0 0 1 14.3 5.8 4.4 4.4 0 0 1 16.6 13 4.5 4.5 0 0 1 9.8 16.6 4.5 4.5 0 0 1 3.1 13.2 4.4 4.4 0 0 1 3 7 4.3 4.3 0 0 1 6.2 4.6Z"
        fill={`url(#${gradient})`}
        stroke="#b9cdf7"
        strokeWidth=".8"
      />
      <path
        d="M6.6 7.8 8.8 10l-2.2 2.2M10.6 12.4h3"
        fill="none"
        stroke="#fff"
        strokeWidth="1.6"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

export function AgyMark({ size }: { size: number }) {
  // This gradient runs aslant, from (4, 2) to (16, 18). The white shape lies inside the coloured
  // one and therefore has to be painted after it.
  const gradient = useId()
  return (
    <svg width={size} height={size} viewBox="0 0 20 20" aria-hidden>
      <defs>
        <linearGradient id={gradient} x1="4" y1="2" x2="16" y2="18" gradientUnits="userSpaceOnUse">
          <stop stopColor="#5b9cf0" />
          <stop offset="1" stopColor="#8a78e0" />
        </linearGradient>
      </defs>
      <path
        d="M10 2 17.6 17.4 10 13.8 2.4 17.4Z"
        fill={`url(#${gradient})`}
        stroke="#c3d2f8"
        strokeWidth=".8"
        strokeLinejoin="round"
      />
      <path d="M10 7.6 12.4 12.6 10 11.4 7.6 12.6Z" fill="#fff" />
    </svg>
  )
}
