const UNITS_MS: Record<string, number> = { s: 1000, m: 60_000, h: 3_600_000, d: 86_400_000 }

/** Milliseconds of a text such as "30s", "60m", "2h" or "14d"; undefined for anything else. */
export function readDuration(text: unknown): number | undefined {
  const match = typeof text === 'string' && /^([1-9]\d{0,5})([smhd])$/.exec(text)
  return match ? Number(match[1]) * UNITS_MS[match[2]!]! : undefined
}
