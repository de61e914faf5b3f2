/** The choices that settings offer and the preference record accepts. Their order is the order shown. */

export interface FontOption {
  label: string
  /** The font stack that the record keeps. */
  value: string
}

export const UI_FONT_OPTIONS = [
  { label: 'System UI', value: '-apple-system, BlinkMacSystemFont, Segoe UI, sans-serif' },
  { label: 'Inter', value: 'Inter, -apple-system, BlinkMacSystemFont, sans-serif' },
  { label: 'SF Pro', value: 'SF Pro Text, -apple-system, BlinkMacSystemFont, sans-serif' },
  { label: 'Helvetica Neue', value: 'Helvetica Neue, Arial, sans-serif' },
  { label: 'Arial', value: 'Arial, sans-serif' },
] as const satisfies readonly FontOption[]

export const MONO_FONT_OPTIONS = [
  { label: 'SF Mono', value: 'SFMono-Regular, SF Mono, Menlo, monospace' },
  { label: 'Menlo', value: 'Menlo, Monaco, monospace' },
  { label: 'Monaco', value: 'Monaco, Menlo, monospace' },
  { label: 'JetBrains Mono', value: 'JetBrains Mono, Menlo, monospace' },
  { label: 'Fira Code', value: 'Fira Code, Menlo, monospace' },
  { label: 'Cascadia Code', value: 'Cascadia Code, Menlo, monospace' },
] as const satisfies readonly FontOption[]

export const APP_SCALE_OPTIONS = [0.8, 0.85, 0.9, 0.95, 1, 1.05, 1.1, 1.15, 1.2, 1.25]
export const FONT_SIZE_OPTIONS = [10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24]
export const LINE_HEIGHT_OPTIONS = [1, 1.1, 1.2, 1.3, 1.4, 1.5, 1.6, 1.7, 1.8, 1.9, 2]
export const TERMINAL_SCROLL_SPEED_OPTIONS = [0.25, 0.5, 0.75, 1, 1.5, 2, 3]

/** The languages that the speech model is told to expect. */
export const TRANSCRIPTION_LANGUAGE_OPTIONS = (
  ['auto', 'ko', 'en', 'ja', 'zh', 'es', 'fr', 'de', 'pt'] as const
).map(value => ({ value, labelKey: `settings.transcribe.languages.${value}` as const }))
