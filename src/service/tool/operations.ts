/*
 * Holds the table of operations from which the command line takes its forms and help, the types
 * take the arguments, and the checks take their rules. `as const satisfies` checks the shape of
 * each entry yet keeps its literal words, and `Given` computes from these which keys an operation
 * needs and what each may hold. At run time `isOperation` admits a name, and `faultIn` then tests
 * the values against the same entry. They go in that order, since `faultIn` looks the name up
 * without a test of its own.
 */
import { BROWSER_ACTIONS } from '../../domain/browser-automation/browser-command'
import { isPlainRecord } from '../../domain/plain-record'
import { WORKFLOW_ACTIONS } from '../../domain/workflows/workflow-operations'

/** Codex gives a tool 60 s. */
export const DEFAULT_WAIT_SECONDS = 45
/**
 * Callers learn this limit from the text of `pane wait`. `faultIn` tests a number for its lower
 * bound alone, so it does not apply this one.
 */
export const LONGEST_WAIT_SECONDS = 600
/**
 * Stands in the text of `pane read`; as with the longest wait, `faultIn` does not compare the
 * number of lines with it.
 */
export const MOST_LINES = 10_000

/**
 * Everything that `quilfen` can ask of the service. Each entry is a command in a terminal and, as `quilfen_…`, a tool
 * of the MCP server, so its texts are read by people and by models.
 */
export const OPERATIONS = {
  notify: {
    about:
      "Puts a notification into this machine's list, where it stays for 14 days and leads back to this terminal. " +
      'The first goes out at once; those of the next 30 seconds follow as one, and exact repeats are dropped.',
    takes: {
      title: { type: 'text', place: 'first', about: 'One line.' },
      text: { type: 'text', place: 'optional', about: 'More, in Markdown.' },
    },
  },
  open: {
    about: 'Shows the user a file in the window that was used last, in the workspace of this terminal.',
    takes: { path: { type: 'path', place: 'first', about: 'The file.' } },
  },
  'review changes': {
    about:
      'Shows the user the files that you have changed, where they comment on the lines. Their comments come later, as ' +
      'a prompt: end your turn after this.',
    takes: {
      title: { type: 'text', place: 'first', about: 'What the change is, in a few words.' },
      files: {
        type: 'places',
        place: 'first',
        about:
          'One line for each change: the file, a colon and its lines as they are now, and what changes there, such as ' +
          '"src/greeting.ts:12-18 Greets by name". A file without lines is shown without marks.',
      },
      summary: { type: 'text', place: 'optional', about: 'One sentence on the whole.' },
    },
  },
  'review terminal': {
    about:
      'Opens a terminal for the user to look at, and answers its id. It stays listed with your own terminal, from where ' +
      'the user can open it again.',
    takes: {
      command: { type: 'text', place: 'optional', about: 'What to run there; else it is a plain shell.' },
      folder: { type: 'path', place: 'option', about: "Where it starts; else this terminal's folder." },
    },
  },
  'review browser': {
    about:
      'Shows the user a web page, where they point at parts of it and comment on them. Their comments come later, as a ' +
      'prompt with pictures: end your turn after this. You see and use the same page with the browser tool.',
    takes: {
      url: {
        type: 'text',
        place: 'first',
        about: 'Such as http://localhost:3000/, as this machine knows it.',
      },
      new: { type: 'switch', place: 'option', about: 'Opens another tab beside the one that you have.' },
    },
  },
  'pane list': {
    about:
      'Lists the workspace of this terminal as JSON: its tabs, and in each the panes with their ids, titles, folders ' +
      'and agents. "own" marks this terminal, "opened" what you have opened from it.',
    takes: {},
  },
  'pane open': {
    about: 'Opens a new tab with a shell, and answers the id of its pane.',
    takes: {
      folder: {
        type: 'path',
        place: 'optional',
        about: "Where the shell starts; else this terminal's folder.",
      },
    },
  },
  'pane split': {
    about: 'Splits a pane in two, starts a shell in the new one, and answers its id.',
    takes: {
      pane: { type: 'text', place: 'optional', about: 'The pane to split; else this terminal.' },
      side: {
        type: ['right', 'down'],
        place: 'option',
        about: 'Where the new pane goes; down if left out.',
      },
    },
  },
  'pane type': {
    about:
      'Types text into another pane, then presses a key there. Without a key nothing is sent: a command needs ' +
      '"enter". Your own terminal cannot be typed into, nor an agent that waits for an answer of the user.',
    takes: {
      pane: { type: 'text', place: 'first', about: 'The id of the pane.' },
      text: { type: 'text', place: 'optional', about: 'Goes in as one paste, also with several lines.' },
      key: {
        type: ['enter', 'escape', 'tab', 'backspace', 'up', 'down', 'left', 'right', 'ctrl+c', 'ctrl+d'],
        place: 'option',
        about: 'Pressed after the text.',
      },
    },
  },
  'pane read': {
    about: 'Answers what a pane shows, as plain text.',
    takes: {
      pane: { type: 'text', place: 'first', about: 'The id of the pane.' },
      lines: {
        type: 'number',
        place: 'option',
        about: `The last lines instead, with what has scrolled away: up to ${MOST_LINES}.`,
      },
    },
  },
  'pane wait': {
    about:
      'Waits for the end of the command that was last typed into a pane, and tells its status if it has failed. ' +
      'Some shells tell none: then type `echo $?`. When it still runs after that time this fails, and you can wait again.',
    takes: {
      pane: { type: 'text', place: 'first', about: 'The id of the pane.' },
      seconds: {
        type: 'number',
        place: 'option',
        about: `How long at most: ${DEFAULT_WAIT_SECONDS} if left out, up to ${LONGEST_WAIT_SECONDS}.`,
      },
    },
  },
  'pane close': {
    about: 'Closes a pane that you have opened, and ends what runs in it, unless the user is at work there.',
    takes: { pane: { type: 'text', place: 'first', about: 'The id of the pane.' } },
  },
  workflow: {
    about: `Manages this machine's workflows: shell commands and agents that run on a schedule, on request or once, also while no window is open. Answers JSON.
Arguments by action, ? is optional: list; get, delete {name}; validate {name, source}; save {name, source, create: true | baseRevision}; set_enabled {name, enabled}; run_start {name, params?}; run_list {name?}; run_get, run_cancel {runId}; run_logs {runId, node, offset?}; run_output {runId, node}; run_acknowledge; once_create {title, runAt, nodes}; once_list; once_cancel, once_delete {id}; context_workspaces; context_agent_history {since?}; context_agent_models {provider}.
A reminder: once_create {"title": "Stand-up", "runAt": "2030-01-31T15:00:00+01:00", "nodes": {"remind": {"shell": "quilfen notify 'Stand-up' 'It begins now.'"}}}
A definition ("source") is YAML:
version: 1
schedule: "0 9 * * 1-5"
nodes:
  collect:
    shell: git log --since=yesterday --oneline
    workspace: Website
  summarize:
    needs: collect
    agent:
      provider: claude
      permission: read-only
      prompt: |
        Summarize this in one sentence: \${{ inputs.collect }}
The user has to approve what you save before schedules run it, and a schedule that you switch on. The skill quilfen-terminal-control tells more.`,
    takes: {
      action: {
        type: WORKFLOW_ACTIONS.filter(action => action !== 'approve'),
        place: 'first',
        about: 'What to do.',
      },
      arguments: { type: 'record', place: 'optional', about: 'A JSON object, as above.' },
    },
  },
  browser: {
    about:
      'Sees and uses the page of the built-in browser that the user has connected to this terminal. Begin with ' +
      'overview: it names what is on the page by references such as "k3f:e12", which the other actions take. Each ' +
      'action answers what it has changed.',
    takes: {
      action: {
        type: BROWSER_ACTIONS,
        place: 'optional',
        about:
          'See: overview, inspect, look (a picture), logs. Go: navigate, back, forward, reload. Act: hover, click, ' +
          'fill, type, key, select, check, scroll, drag, upload. Also wait, and handoff to the user.',
      },
      ref: {
        type: 'text',
        place: 'option',
        about: 'An element of the page, for every action that has a target.',
      },
      region: { type: 'text', place: 'option', about: 'A region of the page, for inspect, look and scroll.' },
      query: {
        type: 'text',
        place: 'option',
        about: 'inspect: finds controls by their names, or else a text.',
      },
      all: { type: 'switch', place: 'option', about: 'inspect: the whole page.' },
      marks: { type: 'switch', place: 'option', about: 'look: references in the picture, unless it is off.' },
      detail: { type: 'text', place: 'option', about: 'look: "high" for a large picture.' },
      x: {
        type: 'measure',
        place: 'option',
        about: 'hover, click and drag: a place in the viewport, as look shows it. scroll: a distance.',
      },
      y: { type: 'measure', place: 'option', about: 'The same, downwards.' },
      to: { type: 'text', place: 'option', about: 'drag: the element to drop on.' },
      button: { type: 'text', place: 'option', about: 'click: "right" for the right button.' },
      count: { type: 'measure', place: 'option', about: 'click: 2 for a double click.' },
      url: { type: 'text', place: 'option', about: 'navigate: a web address.' },
      text: {
        type: 'text',
        place: 'option',
        about:
          'fill: replaces what the field holds. type: goes into the focused field. wait: what to wait for.',
      },
      keys: { type: 'switch', place: 'option', about: 'type: presses a key for each character.' },
      key: {
        type: 'text',
        place: 'option',
        about: 'key: such as Enter, Shift+Tab or Control+a. Letters and digits need a modifier.',
      },
      option: { type: 'text', place: 'option', about: 'select: the label or value to choose.' },
      checked: { type: 'switch', place: 'option', about: 'check: the wanted state.' },
      files: { type: 'paths', place: 'option', about: 'upload: up to 20 files of this machine.' },
      drop: { type: 'switch', place: 'option', about: 'upload: drops the files on the element.' },
      for: {
        type: 'text',
        place: 'option',
        about: 'wait: "text", "gone" (with ref), "navigation", "idle" or "download".',
      },
      timeout: { type: 'measure', place: 'option', about: 'wait: milliseconds, 10000 if left out.' },
      json: { type: 'text', place: 'option', about: 'The whole command as JSON, in place of all of this.' },
    },
  },
} as const satisfies Record<string, Operation>

/**
 * The table is checked against this with `satisfies` and not annotated with it. An annotation
 * would widen each `place` to the whole union, and `Given` could no longer tell which parameters
 * are needed.
 */
export interface Operation {
  about: string
  /** In the order of the words on the command line. */
  takes: Record<string, Parameter>
}

/**
 * The `type` decides how a word of the command line is converted, what `faultIn` accepts and which
 * TypeScript type `Given` shows. A new kind therefore needs an entry in `Values`, or its type
 * becomes never, and a branch in `faultIn` unless a plain string will do.
 */
export interface Parameter {
  /**
   * A list has the words to choose from. A path may start at the caller's folder, and so may each of the lines that are
   * places. A number counts something, and a measure may be any.
   */
  type: 'text' | 'path' | 'paths' | 'places' | 'number' | 'measure' | 'switch' | 'record' | readonly string[]
  /** An optional word may be left out; an option is given by its name. Only what comes first is always needed. */
  place: 'first' | 'optional' | 'option'
  /**
   * The help prints it after the name of the parameter and a colon. Line breaks in it are kept,
   * and longer lines are wrapped.
   */
  about: string
}

/**
 * Follows the keys of the table, so a new entry becomes a valid name without a change here.
 */
export type OperationName = keyof typeof OPERATIONS

type Takes<Name extends OperationName> = (typeof OPERATIONS)[Name]['takes']

/**
 * What each kind of parameter holds once it is converted. Lists of choices are absent, because
 * `ValueOf` takes their type from their own words. `places` is one string with a place on each
 * line, whereas `paths` is a real array.
 */
interface Values {
  text: string
  path: string
  paths: string[]
  places: string
  record: Record<string, unknown>
  /**
   * The types cannot tell a number from a measure, but `faultIn` does: 0, -300 and -0.5 pass as
   * measures and are refused as numbers.
   */
  number: number
  measure: number
  switch: boolean
}

/**
 * A named kind is looked up in `Values`. A list is no key there and falls to the second branch,
 * which infers the union of its words: `['right', 'down']` becomes 'right' | 'down'. This works
 * because `as const` has kept the words as literals.
 */
type ValueOf<Taken> = Taken extends { type: keyof Values }
  ? Values[Taken['type']]
  : Taken extends { type: readonly (infer Choice)[] }
    ? Choice
    : never

/**
 * Maps each key to itself or to never, then reads all the values as one union, from which never
 * vanishes. For `pane type` the map is pane: 'pane', text: never, key: never, and the result is
 * 'pane'. An operation that needs nothing gives never.
 */
type Needed<Taken> = {
  [Key in keyof Taken]: Taken[Key] extends { place: 'first' } ? Key : never
}[keyof Taken]

/** What an operation is given. Paths are absolute. */
export type Given<Name extends OperationName> = {
  /**
   * Two mapped types are joined because the question mark applies to a whole mapped type and
   * cannot depend on the key. For `notify` this gives a required `title` and an optional `text`;
   * for `pane split` the first half is empty and both keys are optional.
   */
  [Key in Needed<Takes<Name>>]: ValueOf<Takes<Name>[Key]>
} & { [Key in Exclude<keyof Takes<Name>, Needed<Takes<Name>>>]?: ValueOf<Takes<Name>[Key]> }

export function isOperation(name: unknown): name is OperationName {
  // Looks at own keys alone. With `in`, inherited names such as "toString" would pass, and reading
  // their `takes` would give undefined, on which `faultIn` would throw.
  return typeof name === 'string' && Object.hasOwn(OPERATIONS, name)
}

/** The sentence that says what is wrong with what an operation is given, if anything. */
export function faultIn(name: OperationName, given: Record<string, unknown>): string | undefined {
  // The wider type lets one loop read the parameters of whichever operation was named, by keys
  // known only at run time.
  const takes: Record<string, Parameter> = OPERATIONS[name].takes
  // Comes before the search for missing values, so that a misspelt key is named itself: `notify`
  // with "titel" answers that there is no "titel" here, not that the title is missing. `readCall`
  // builds its values from the keys of `takes`, so its calls pass this test.
  const unknown = Object.keys(given).find(key => !Object.hasOwn(takes, key))
  if (unknown !== undefined) return `There is no "${unknown}" here.`
  // Follows the order of `takes` and stops at the first fault, so a caller with several mistakes
  // hears of one at a time.
  for (const [key, { type, place }] of Object.entries(takes)) {
    const value = given[key]
    // Only undefined counts as left out. A null, which JSON can carry, goes on to the checks of
    // its type: as a text it is told that it must be text.
    if (value === undefined) {
      if (place === 'first') return `The ${key} is missing.`
    } else if (type === 'number') {
      // `isSafeInteger` does not convert, so "5", NaN and 1.5 all fail, as does 0 by the second
      // test. By then the value is a number, and `Number` is there for the compiler, to which it
      // is still unknown.
      if (!Number.isSafeInteger(value) || Number(value) < 1) return `The ${key} must be a whole number.`
    } else if (type === 'record') {
      // A word from the command line that could not be read as JSON arrives here as the plain
      // string, and gets this sentence.
      if (!isPlainRecord(value)) return `The ${key} must be a JSON object.`
    } else if (type === 'measure') {
      // Refuses NaN, which `readWord` makes of a word such as "abc", as well as Infinity and
      // digits in a string.
      if (!Number.isFinite(value)) return `The ${key} must be a number.`
    } else if (type === 'switch') {
      if (typeof value !== 'boolean') return `The ${key} must be true or false.`
    } else if (type === 'paths') {
      // An empty list passes, since `every` holds for no elements. Each path is tested because the
      // list may come from JSON with mixed content.
      const isList = Array.isArray(value) && value.every(path => typeof path === 'string')
      if (!isList) return `The ${key} must be a list of paths.`
    } else if (typeof value !== 'string') {
      // Serves text, path, places and the lists of choices alike. The last branch depends on it:
      // there the value is known to be a string and can be looked for among the words.
      return `The ${key} must be text.`
    } else if (typeof type === 'object' && !type.includes(value)) {
      // Of all the kinds just the lists are objects, the others being strings themselves. For
      // `pane split`, "left" as the side answers "The side must be one of right, down."
      return `The ${key} must be one of ${type.join(', ')}.`
    }
  }
  return undefined
}
