import { Unicode11Addon } from '@xterm/addon-unicode11'
import type { IUnicodeVersionProvider, Terminal } from '@xterm/headless'

/**
 * Tells the emulator how many cells characters take: as Unicode 11 says, and two for the emoji that have come since,
 * because programs count them so. By itself it gives every emoji one.
 */
export function setCharacterWidths(terminal: Terminal): void {
  terminal.unicode.register(provider)
  terminal.unicode.activeVersion = provider.version
}

/** Beyond are only the rare ideographs, which Unicode 11 knows. */
const TABLE_SIZE = 0x20000
const FIRST_PICTOGRAPH = 0x1f300

const unicode11 = providerOfAddon()
const widths = Uint8Array.from({ length: TABLE_SIZE }, (_, code) =>
  code >= FIRST_PICTOGRAPH && /^\p{Emoji_Presentation}$/u.test(String.fromCodePoint(code))
    ? 2
    : unicode11.wcwidth(code),
)

const provider: IUnicodeVersionProvider = {
  version: '11 with later emoji',
  wcwidth,
  /**
   * The emulator asks for every character that is printed. It wants the width times two, plus one for a character that
   * joins the one before, whose answer it gives.
   */
  charProperties(code, preceding) {
    const width = wcwidth(code)
    if (width > 0) return width << 1
    const joined = preceding >> 1
    return joined === 0 ? 0 : (joined << 1) | 1
  },
}

function wcwidth(code: number): 0 | 1 | 2 {
  return code < TABLE_SIZE ? (widths[code] as 0 | 1 | 2) : unicode11.wcwidth(code)
}

function providerOfAddon(): IUnicodeVersionProvider {
  const registered: IUnicodeVersionProvider[] = []
  const register = (provided: IUnicodeVersionProvider) => registered.push(provided)
  new Unicode11Addon().activate({ unicode: { register } } as never)
  return registered[0]!
}
