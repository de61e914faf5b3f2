/*
 * Turns a finished command into one line in the past tense for its report. The command's action
 * picks the wording, the name says what it was done to, and the result is read only for scroll,
 * check and upload, each of which expects its own shape. Uploads go through a helper that
 * describes the field and lists the files with their sizes.
 */
import { quoted } from '../prompts/quoted'
import type { BrowserAutomationCommand } from './browser-command'
import { formatBrowserFileSize } from './browser-diagnostics'
import { formatTag } from './browser-observation-format'
import type { BrowserElementDescriptor } from './page-observation'

/** Says what an agent has done. `name` is that of what it was done to. */
export function actionLine(
  command: BrowserAutomationCommand,
  name: string,
  target: BrowserElementDescriptor | undefined,
  result: unknown,
): string {
  const { action, text, key, option, checked } = command
  // An empty name drops out, so that "clicked" stands without a trailing space.
  const named = (verb: string) => [verb, name].filter(Boolean).join(' ')
  // Only the length of a text is told, not the text itself. A missing text counts as 0 chars.
  const length = `${String(text ?? '').length} chars`
  switch (action) {
    case 'navigate':
      return named('navigated')
    case 'back':
      return 'went back'
    case 'forward':
      return 'went forward'
    case 'reload':
      return 'reloaded'
    case 'hover':
      return named('hovered')
    case 'click':
      return named('clicked')
    case 'fill':
      return `${named('filled')} (${length})`
    case 'type':
      return `typed ${length}`
    case 'key':
      return `pressed ${key}`
    case 'scroll': {
      // The cast checks nothing: a scroll without a result object throws here.
      const { x, y } = result as { x: number; y: number }
      return `scrolled to ${x},${y}`
    }
    case 'select':
      return `selected ${quoted(option)}`
    case 'check': {
      const { already, gone } = result as { already?: boolean; gone?: boolean }
      // This comes first, since a box that already had the wanted state was not clicked. When the
      // element is gone, its state is not claimed, only the click.
      if (already) return `already checked=${checked}`
      return gone ? `${named('clicked')}, which the page has replaced since` : named('checked')
    }
    case 'drag':
      return named('dragged')
    case 'upload':
      return uploadLine(command, target, result as readonly UploadedFile[])
    default:
      return named('waited')
  }
}

interface UploadedFile {
  name: string
  size: number
}

function uploadLine(
  { ref }: BrowserAutomationCommand,
  target: BrowserElementDescriptor | undefined,
  files: readonly UploadedFile[],
): string {
  // A file input is named as such even if it has a role. Otherwise the role comes before the tag,
  // and an empty role counts as none.
  const kind = target && (target.type === 'file' ? 'input[file]' : target.role || formatTag(target.tag))
  // Without a descriptor only the command's reference is left to name the place. With one, an
  // empty name is dropped.
  const place = target
    ? [target.ref, kind, target.name && quoted(target.name)].filter(Boolean).join(' ')
    : String(ref)
  const list = files.map(({ name, size }) => `${name} (${formatBrowserFileSize(size)})`).join(', ')
  return `uploaded ${files.length} file${files.length === 1 ? '' : 's'} to ${place}: ${list}`
}
