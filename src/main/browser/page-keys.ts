import type { AppCommand, Keybindings } from '../../domain/shortcuts/command-registry'
import { isGlobalStroke } from '../../domain/shortcuts/command-stroke'
import type { KeyRule } from '../../shell/keys'

/** What a stroke in a browser page does there. */
export type PageAction =
  | 'close-find'
  | 'developer-tools'
  | 'zoom-in'
  | 'zoom-out'
  | 'actual-size'
  | 'reload'
  | 'reload-fresh'
  | 'find'
  | 'address'
  | 'back'
  | 'forward'

const OWN_KEYS: [PageAction, ...strokes: string[]][] = [
  ['zoom-in', 'Ctrl+=', 'Ctrl+Shift+=', 'Ctrl++', 'Ctrl+Shift++', 'Ctrl+WheelUp'],
  ['zoom-out', 'Ctrl+-', 'Ctrl+WheelDown'],
  ['actual-size', 'Ctrl+0'],
  ['reload', 'Ctrl+R', 'F5'],
  ['reload-fresh', 'Ctrl+Shift+R', 'Ctrl+F5'],
  ['find', 'Ctrl+F'],
  ['address', 'Ctrl+L'],
]

/** The strokes that a browser page takes before its site. Commands of the application go before the page's own. */
export function pageKeys(keybindings: Keybindings, isFinding: boolean): KeyRule[] {
  const rule = (name: PageAction, ...strokes: string[]) =>
    strokes.filter(stroke => !editsText(stroke)).map(stroke => ({ stroke, name }))
  return [
    ...(isFinding ? rule('close-find', 'Escape') : []),
    ...rule('developer-tools', 'F12', 'Meta+Alt+I', 'Ctrl+Shift+I'),
    ...Object.entries(keybindings)
      // A page keeps its own reload key.
      .filter(([command, stroke]) => command !== 'refresh-document' && isGlobalStroke(stroke))
      .map(([command, stroke]) => ({ stroke, name: `${COMMAND}${command}` })),
    ...OWN_KEYS.flatMap(([name, ...strokes]) => [
      ...rule(name, ...strokes),
      ...rule(name, ...strokes.map(stroke => stroke.replace('Ctrl', 'Meta'))),
    ]),
    ...rule('back', 'MouseBack'),
    ...rule('forward', 'MouseForward'),
  ]
}

/** On a Mac, Control with a letter does what it does in a shell. */
function editsText(stroke: string): boolean {
  return process.platform === 'darwin' && /^Ctrl\+(?:Shift\+)?[A-Z]$/.test(stroke)
}

/** All else would act on what its user has turned to, or take the keyboard from there. */
export function concernsPageAlone(name: string): boolean {
  return /^(?:zoom-|actual-size|reload|back|forward)/.test(name)
}

const COMMAND = 'command:'

/** The application's command that a taken stroke stands for, if it is none of the page's own. */
export function commandOf(name: string): AppCommand | undefined {
  return name.startsWith(COMMAND) ? (name.slice(COMMAND.length) as AppCommand) : undefined
}
