/** A value that a definition names, such as `${{ inputs.collect }}` or a part of it, `${{ inputs.collect.items[0] }}`. */
export interface Reference {
  source: 'inputs' | 'params' | 'nodes'
  name: string
  /** Leads to the part. */
  way: string[]
}

export interface FoundReference {
  start: number
  end: number
  /** As written. */
  text: string
  /** Undefined when it names nothing that there is. */
  reference: Reference | undefined
}

/** Where a reference may stand in a script, with what stands there instead. */
export interface Placement {
  found: FoundReference
  /** More than the reference itself where its quotes go too. */
  start: number
  end: number
  /** Reads the value of that number. */
  expression(value: number): string
  kind?: ValueKind
}

/**
 * A value can run commands also as data: where a shell calculates with it, as an option of some programs, and where one
 * passes it on to another shell. There it has to be a "number", no option ("operand") or "plain". As a "replacement" it
 * is quoted for sed, and by way of a variable it has to be a "word" there.
 */
export type ValueKind = 'text' | 'number' | 'operand' | 'plain' | 'replacement' | 'word'

/** In a comment it means nothing, and must not end it. */
export function placeInComment(found: FoundReference): Placement {
  return { found, start: found.start, end: found.end, expression: () => found.text.replaceAll('\n', ' ') }
}

export function findReferences(text: string): FoundReference[] {
  return [...text.matchAll(/\$\{\{([^{}]*)\}\}/g)].map(match => ({
    start: match.index,
    end: match.index + match[0].length,
    text: match[0],
    reference: readReference(match[1]!.trim()),
  }))
}

/** Puts the values in place. They are not searched for references again. */
export function fillIn(text: string, resolve: (reference: Reference) => unknown): string {
  let filled = ''
  let from = 0
  for (const { start, end, reference } of findReferences(text)) {
    filled += text.slice(from, start) + (reference ? valueAsText(resolve(reference)) : '')
    from = end
  }
  return filled + text.slice(from)
}

/** A text that is nothing but a reference stands for the value itself. */
export function resolveInput(text: string, resolve: (reference: Reference) => unknown): unknown {
  const [only] = findReferences(text)
  return only?.reference && only.text === text.trim() ? resolve(only.reference) : fillIn(text, resolve)
}

/** A text as it stands, anything else as JSON. */
export function valueAsText(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value ?? null)
}

/** Undefined when there is no such part. */
export function partOf(value: unknown, way: readonly string[]): unknown {
  return way.reduce<unknown>(
    (whole, name) =>
      typeof whole === 'object' && whole !== null && Object.hasOwn(whole, name)
        ? (whole as Record<string, unknown>)[name]
        : undefined,
    value,
  )
}

function readReference(text: string): Reference | undefined {
  const [, source, name, way = ''] =
    /^(inputs|params)\.([\w-]+)((?:\.[\w-]+|\[\d+\])*)$/.exec(text) ??
    /^(nodes)\.([\w-]+)\.output((?:\.[\w-]+|\[\d+\])*)$/.exec(text) ??
    []
  return source === undefined ? undefined : ({ source, name, way: way.match(/[\w-]+/g) ?? [] } as Reference)
}
