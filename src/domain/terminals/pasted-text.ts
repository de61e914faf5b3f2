/** A text as it is pasted: without control characters, which could act as keys, and marked for programs that ask for it. */
export function pastedText(text: string, bracketedPaste: boolean): string {
  const plain = text.replace(/[^\P{Cc}\t\r\n]/gu, '')
  return bracketedPaste ? `\x1b[200~${plain}\x1b[201~` : plain
}
