import type { AppPreferences } from '../preferences/app-preferences'
import type { TerminalAppearance } from './terminal-requests'

export type TerminalThemeName = 'dark' | 'light'

/** The sixteen palette colours of a theme, by their names. */
export interface TerminalPalette {
  black: string
  red: string
  green: string
  yellow: string
  blue: string
  magenta: string
  cyan: string
  white: string
  brightBlack: string
  brightRed: string
  brightGreen: string
  brightYellow: string
  brightBlue: string
  brightMagenta: string
  brightCyan: string
  brightWhite: string
}

export interface TerminalTheme extends TerminalPalette {
  colorScheme: TerminalThemeName
  background: string
  foreground: string
  cursor: string
  /** The character under a block cursor. */
  cursorAccent: string
  /** The only colour with an alpha byte. */
  selectionBackground: string
}

export const TERMINAL_THEMES: Record<TerminalThemeName, TerminalTheme> = {
  dark: {
    colorScheme: 'dark',
    background: '#111111',
    foreground: '#ededed',
    cursor: '#c8c8cc',
    cursorAccent: '#111111',
    selectionBackground: '#69c8c24d',
    black: '#24262b',
    red: '#e66d76',
    green: '#50c98b',
    yellow: '#e7bd57',
    blue: '#82aaf0',
    magenta: '#a998e8',
    cyan: '#69c8c2',
    white: '#dfe1e5',
    brightBlack: '#70747d',
    brightRed: '#f1848b',
    brightGreen: '#6edba2',
    brightYellow: '#f4cf70',
    brightBlue: '#9bbcf6',
    brightMagenta: '#bdb0f1',
    brightCyan: '#84d9d3',
    brightWhite: '#ffffff',
  },
  light: {
    colorScheme: 'light',
    background: '#ffffff',
    foreground: '#242426',
    cursor: '#68686c',
    cursorAccent: '#ffffff',
    selectionBackground: '#046a724d',
    black: '#343842',
    red: '#b4232f',
    green: '#177245',
    yellow: '#8a6100',
    blue: '#245fbd',
    magenta: '#7040a0',
    cyan: '#08767c',
    white: '#d8dce5',
    brightBlack: '#697181',
    brightRed: '#d13b48',
    brightGreen: '#228a58',
    brightYellow: '#a97700',
    brightBlue: '#3975d1',
    brightMagenta: '#8957b7',
    brightCyan: '#168d93',
    brightWhite: '#ffffff',
  },
}

/** What a terminal has to know of the theme, to answer programs that ask for its colours. */
export function terminalAppearance(
  { terminalCursorStyle }: AppPreferences,
  themeName: TerminalThemeName,
): TerminalAppearance {
  const { foreground, background, cursor, colorScheme } = TERMINAL_THEMES[themeName]
  return {
    foreground: rgbValue(foreground),
    background: rgbValue(background),
    cursor: rgbValue(cursor),
    colorScheme,
    defaultCursorStyle: terminalCursorStyle,
  }
}

/** Equal for equal appearances, so that one is sent only when it has changed. */
export function terminalAppearanceKey(
  { terminalCursorStyle }: AppPreferences,
  themeName: TerminalThemeName,
): string {
  return `${themeName}\0${terminalCursorStyle}`
}

/** The number for a colour such as "#1d1f21". */
export function rgbValue(color: string): number {
  if (!/^#[0-9a-f]{6}$/i.test(color)) throw new Error(`Unsupported terminal theme color: ${color}`)
  return Number.parseInt(color.slice(1), 16)
}
