import { rgbValue, type TerminalPalette, type TerminalTheme } from './terminal-themes'

/**
 * The colour in which a theme shows a program's colour. Palette colours take the theme's own; others are adapted,
 * since most are chosen for dark terminals and would be pale on white.
 */
export function resolveTerminalColor(
  value: number,
  isDefault: boolean,
  role: 'foreground' | 'background',
  theme: TerminalTheme,
): string {
  if (isDefault) return theme[role]
  const isLight = theme.colorScheme === 'light'
  const name = ANSI_PALETTE_RGB.get(value)
  if (name !== undefined) {
    const isWhiteText = role === 'foreground' && isWhite(name)
    return isLight && isWhiteText ? theme.foreground : theme[name]
  }
  if (role === 'foreground') return isLight ? adaptLightForeground(value, theme) : hexColor(value)
  return isLight
    ? adaptLightBackground(value, theme.background)
    : adaptDarkBackground(value, theme.background)
}

/**
 * Programs put black or white text on the palette's colours, as in the bars of htop. In the light theme those colours
 * are dark, and so are its black and its text for white.
 */
export function readableTextColor(text: string, behindText: string, theme: TerminalTheme): string {
  const isDarkText = theme.colorScheme === 'light' && (text === theme.black || text === theme.foreground)
  // Text in the very colour of its background is meant to be hidden.
  if (!isDarkText || behindText === theme.background || behindText === text) return text
  return NAMES_BUT_WHITE.some(name => theme[name] === behindText) ? theme.background : text
}

/** The dark theme shows light backgrounds dark, apart from those of the palette. */
export function isDarkenedBackground(value: number, theme: TerminalTheme): boolean {
  return theme.colorScheme === 'dark' && !ANSI_PALETTE_RGB.has(value) && hslOf(value).lightness > 0.5
}

/** Dark text was chosen for the light background, and turns light where it is better read so. */
export function foregroundOnDarkened(foreground: string, background: string): string {
  const value = rgbValue(foreground)
  const { lightness } = hslOf(value)
  if (lightness > 0.5) return foreground
  const lightened = withLightness(value, Math.max(1 - lightness, LEAST_LIGHTENED))
  return contrast(lightened, background) > contrast(foreground, background) ? lightened : foreground
}

const LEAST_LIGHTENED = 0.7

function contrast(one: string, other: string): number {
  const ratio = (luminance(rgbValue(one)) + 0.05) / (luminance(rgbValue(other)) + 0.05)
  return Math.max(ratio, 1 / ratio)
}

function luminance(value: number): number {
  const channel = (shift: number) => (((value >> shift) & 0xff) / 255) ** 2.2
  return 0.2126 * channel(16) + 0.7152 * channel(8) + 0.0722 * channel(0)
}

/** The values that the service sends for the sixteen palette colours, in the order in which programs count them. */
export const ANSI_PALETTE_RGB: ReadonlyMap<number, keyof TerminalPalette> = new Map([
  [0x1d1f21, 'black'],
  [0xcc6666, 'red'],
  [0xb5bd68, 'green'],
  [0xf0c674, 'yellow'],
  [0x81a2be, 'blue'],
  [0xb294bb, 'magenta'],
  [0x8abeb7, 'cyan'],
  [0xc5c8c6, 'white'],
  [0x666666, 'brightBlack'],
  [0xd54e53, 'brightRed'],
  [0xb9ca4a, 'brightGreen'],
  [0xe7c547, 'brightYellow'],
  [0x7aa6da, 'brightBlue'],
  [0xc397d8, 'brightMagenta'],
  [0x70c0b1, 'brightCyan'],
  [0xeaeaea, 'brightWhite'],
])

const NAMES_BUT_WHITE = [...ANSI_PALETTE_RGB.values()].filter(name => !isWhite(name))

function isWhite(name: keyof TerminalPalette): boolean {
  return name === 'white' || name === 'brightWhite'
}

const GREY_SATURATION = 0.16
const BACKGROUND_BLEND = 0.5
const HUES = ['red', 'yellow', 'green', 'cyan', 'blue', 'magenta'] as const

/** Dark colours stay. Light greys turn dark by as much as they were light, and light colours take the theme's hue. */
function adaptLightForeground(value: number, theme: TerminalTheme): string {
  const { hue, saturation, lightness } = hslOf(value)
  if (lightness < 0.5) return hexColor(value)
  if (saturation < GREY_SATURATION) {
    return blend(rgbValue(theme.brightBlack), rgbValue(theme.foreground), (lightness - 0.5) * 2)
  }
  let nearest: string = theme.red
  let smallest = Number.POSITIVE_INFINITY
  for (const name of HUES) {
    const distance = Math.abs(hslOf(rgbValue(theme[name])).hue - hue)
    const aroundCircle = Math.min(distance, 360 - distance)
    if (aroundCircle < smallest) {
      smallest = aroundCircle
      nearest = theme[name]
    }
  }
  return nearest
}

function adaptLightBackground(value: number, themeBackground: string): string {
  const { lightness } = hslOf(value)
  const mirrored = Math.max(lightness, 1 - lightness)
  return withLightness(value, towardsTheme(mirrored, 1 - 2 * lightness, themeBackground))
}

function adaptDarkBackground(value: number, themeBackground: string): string {
  const { lightness } = hslOf(value)
  const mirrored = Math.min(lightness, 1 - lightness)
  return withLightness(value, towardsTheme(mirrored, 2 * lightness - 1, themeBackground))
}

function towardsTheme(lightness: number, excess: number, themeBackground: string): number {
  if (excess <= 0) return lightness
  return lightness + (hslOf(rgbValue(themeBackground)).lightness - lightness) * BACKGROUND_BLEND * excess
}

function withLightness(value: number, lightness: number): string {
  const color = hslOf(value)
  return color.lightness === lightness ? hexColor(value) : hslColor({ ...color, lightness })
}

interface Hsl {
  /** In degrees, below 360. */
  hue: number
  saturation: number
  lightness: number
}

function hslOf(value: number): Hsl {
  const red = value >> 16
  const green = (value >> 8) & 0xff
  const blue = value & 0xff
  const largest = Math.max(red, green, blue)
  const smallest = Math.min(red, green, blue)
  const spread = largest - smallest
  const lightness = (largest + smallest) / 510
  if (spread === 0) return { hue: 0, saturation: 0, lightness }
  const saturation = spread / 255 / (1 - Math.abs(2 * lightness - 1))
  const sixth =
    largest === red
      ? (green - blue) / spread + (green < blue ? 6 : 0)
      : largest === green
        ? (blue - red) / spread + 2
        : (red - green) / spread + 4
  return { hue: sixth * 60, saturation, lightness }
}

function hslColor({ hue, saturation, lightness }: Hsl): string {
  const amplitude = saturation * Math.min(lightness, 1 - lightness)
  const channel = (offset: number) => {
    const position = (offset + hue / 30) % 12
    return Math.round(255 * (lightness - amplitude * Math.max(-1, Math.min(position - 3, 9 - position, 1))))
  }
  return hexColor((channel(0) << 16) | (channel(8) << 8) | channel(4))
}

function blend(from: number, to: number, share: number): string {
  const channel = (shift: number) => {
    const start = (from >> shift) & 0xff
    return Math.round(start + (((to >> shift) & 0xff) - start) * share) << shift
  }
  return hexColor(channel(16) | channel(8) | channel(0))
}

function hexColor(value: number): string {
  return `#${value.toString(16).padStart(6, '0')}`
}
