/** Chromium never answers when the program that has filled the clipboard ends just then. */
const LONGEST_READING_MS = 5000

/** The text in the clipboard, which may be empty. Undefined when it cannot be had. */
export function readClipboardText(): Promise<string | undefined> {
  const text = navigator.clipboard.readText().catch(() => '')
  return Promise.race([text, new Promise<undefined>(end => setTimeout(end, LONGEST_READING_MS))])
}
