type Field = HTMLInputElement | HTMLTextAreaElement

/** Where the user is in the middle of a text, until another key or a press ends that. */
let written: Field | null = null
/** Whoever has pressed Enter there waits for what comes of it, and types on for that. */
let sent: EventTarget | null = null

export function followWriting(): void {
  addEventListener('keydown', follow, true)
  addEventListener('pointerdown', () => (written = sent = null), true)
}

/** One that goes now does so without its user's doing. */
export function isWrittenIn(field: EventTarget | null): boolean {
  return field !== null && field === written
}

/** Whether the user has just pressed Enter there. */
export function isSentFrom(field: EventTarget | null): boolean {
  return field !== null && field === sent
}

function follow({ key, target, ctrlKey, metaKey }: KeyboardEvent): void {
  const isCommand = ctrlKey || metaKey
  const isLineEnd = key === 'Enter' && target instanceof HTMLTextAreaElement && !isCommand
  if (key === 'Enter' && !isLineEnd) sent = target
  else if (target !== sent) sent = null
  const isText = isLineEnd || !(isCommand || ['Enter', 'Escape', 'Tab'].includes(key))
  written = isText && target !== sent && isField(target) ? target : null
}

function isField(target: EventTarget | null): target is Field {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
}
