/** The lines that an agent reads of a page. Whatever the page has written stands there in quotes. */
import { plainWord, quoted } from '../prompts/quoted'
import {
  type BrowserElementDescriptor,
  type BrowserPageDiff,
  type BrowserPageObservation,
  type BrowserRegionSummary,
  COLLECTION_MAX,
  UNFILLABLE,
} from './page-observation'
import type { SeenChange } from './sight'

const OVERVIEW_MAX_REGIONS = 30
/** Control lines of one dialog. */
const DIALOG_INLINE_MAX = 40
/** Characters of a dialog control's name in a change line. */
const CUE_MAX = 60
const ADDED_MAX = 5
/**
 * `browserChanges` writes this prefix and `isOnlyFocus` looks for it.
 */
const NEW_FOCUS = 'focus → '

/**
 * Stands alone where no change is listed, or as the last line under a list of changes.
 */
const SEEN_CHANGES: Record<SeenChange, string> = {
  none: 'no visible change',
  restless: 'no visible change but in what moves by itself or under the pointer; look shows it',
  some: 'nothing new in controls and texts; look shows what has changed',
  unseen: 'no change found in controls and texts; the page cannot be seen now',
}

/**
 * `url` stands in for the address of the observation and is printed in an overview; the other
 * actions do not use it.
 */
export function formatBrowserObservation(
  observation: BrowserPageObservation,
  url: string = observation.url,
): string {
  const lines = observation.action === 'overview' ? overviewLines(observation, url) : detailLines(observation)
  if (observation.truncated) {
    lines.push(`(collection stopped at ${COLLECTION_MAX} elements; narrow with query)`)
  }
  return lines.join('\n')
}

/**
 * Attention items are printed as they come, so what they take from a page has to be quoted where
 * they are built. An inline overview lists the controls themselves and leaves out regions and
 * dialogs.
 */
function overviewLines(observation: BrowserPageObservation, url: string): string[] {
  const { title, viewport, focus, attention, elements } = observation
  const scroll = `${viewport.scrollY}/${viewport.pageHeight}`
  return [
    `page: ${quoted(title)}  ${quoted(url)}`,
    `viewport ${viewport.width}x${viewport.height} · scroll ${scroll} · focus: ${focus ? formatBrowserElement(focus) : 'none'}`,
    ...(attention.length > 0 ? ['attention:', ...attention.map(item => `  ! ${item}`)] : []),
    ...(observation.inline ? ['elements:', ...elements.map(formatBrowserElement)] : regionLines(observation)),
  ]
}

function regionLines({ regions, dialogs, dialogElements, elements }: BrowserPageObservation): string[] {
  const left = regions.length - OVERVIEW_MAX_REGIONS
  // Sorted just when some will be cut. The sort is stable, so regions in view come first and the
  // given order holds within both groups: of 31 with the last one in view, that one leads and the
  // 30th falls out.
  const shown = left > 0 ? regions.toSorted((a, b) => Number(b.inView) - Number(a.inView)) : regions
  // A dialog without an entry of its own takes the elements of its region; an empty entry stays
  // empty.
  return [
    'regions:',
    ...shown.slice(0, OVERVIEW_MAX_REGIONS).map(region => `  ${formatBrowserRegion(region)}`),
    ...(left > 0 ? [`(${left} more regions; use inspect query)`] : []),
    ...dialogs.flatMap(ref =>
      dialogLines(ref, dialogElements[ref] ?? elements.filter(({ region }) => region === ref)),
    ),
  ]
}

/**
 * With 45 controls, 40 are listed and the note says 5 more.
 */
function dialogLines(ref: string, controls: readonly BrowserElementDescriptor[]): string[] {
  const left = controls.length - DIALOG_INLINE_MAX
  return [
    `dialog ${ref}:`,
    ...controls.slice(0, DIALOG_INLINE_MAX).map(formatBrowserElement),
    ...(left > 0 ? [`(${left} more in this dialog; inspect query)`] : []),
  ]
}

function detailLines(observation: BrowserPageObservation): string[] {
  const { region, elements, remaining, description, html, text, frameTexts = [] } = observation
  const lines = [
    ...(observation.action === 'look' ? lookLines(observation) : []),
    ...(region ? [formatBrowserRegion(region)] : []),
    ...elements.map(formatBrowserElement),
    ...(remaining ? [`(${remaining} more; narrow with query)`] : []),
  ]
  // Decided before the description and html are added, so these do not count as a match; an empty
  // text does.
  if (lines.length === 0 && text === undefined) lines.push('no matches')
  if (description) lines.push(`description: ${quoted(description)}`)
  if (html !== undefined) lines.push(`html: ${quoted(html)}`)
  if (text !== undefined) lines.push(`text: ${quoted(text)}`)
  for (const { host, text } of frameTexts) lines.push(`text in frame ${quoted(host)}: ${quoted(text)}`)
  return lines
}

function lookLines({ target, name, rect, scale = 1, partial }: BrowserPageObservation): string[] {
  const place = rect ? ` ${rect.width}x${rect.height} css px from @${rect.x},${rect.y}` : ''
  // The inverse of the scale, to three places: 0.64 gives 1.563. A scale within 0.005 of 1 counts
  // as 1 and is not told.
  const ratio = Math.abs(scale - 1) > 0.005 ? ` · 1 image px = ${Math.round(1000 / scale) / 1000} css px` : ''
  const first = `look ${target ?? 'viewport'}${name ? ` ${quoted(name)}` : ''}${place}${ratio}`
  return partial ? [first, partial] : [first]
}

export function formatBrowserElement(element: BrowserElementDescriptor): string {
  const { ref, name, x, y, region } = element
  return [
    ref,
    kindOf(element),
    ...(name ? [quoted(name)] : []),
    ...flagsOf(element),
    `@${x},${y}`,
    ...(region ? [`(${region})`] : []),
  ].join(' ')
}

/**
 * The first match wins, so the order matters. A file input stays `input[file]` even with a role,
 * and a role that just repeats the tag is passed over, so a clickable button reads
 * `button[clickable]`.
 */
function kindOf({ tag, type, role, editable, clickable }: BrowserElementDescriptor): string {
  const shown = formatTag(tag)
  if (tag === 'input' && type === 'file') return 'input[file]'
  if (role && role !== tag) return `${shown}[${role}]`
  if (type && type !== 'text') return `${shown}[${type}]`
  if (editable && tag !== 'textarea') return `${shown}[editable]`
  return clickable ? `${shown}[clickable]` : shown
}

/** Pages can give elements any name. */
export function formatTag(tag: string): string {
  return plainWord(tag) ?? quoted(tag)
}

/**
 * Unset fields can leave undefined, false, an empty string or 0 in the list, and the filter drops
 * all of them. `checked`, `expanded` and `value` are compared with undefined instead, because
 * false and an empty value are worth telling.
 */
function flagsOf(element: BrowserElementDescriptor): string[] {
  const { accept, checked, expanded, type = '', value, valueLength } = element
  return [
    element.hidden && 'hidden',
    accept && `accept=${quoted(accept)}`,
    element.multiple && 'multiple',
    element.disabled && 'disabled',
    element.sensitive && 'sensitive',
    element.focused && 'focused',
    checked !== undefined && `checked=${checked}`,
    expanded !== undefined && `expanded=${expanded}`,
    value !== undefined && `value=${quoted(value)}`,
    valueLength && !UNFILLABLE.includes(type) && `value length=${valueLength}`,
    element.offscreen && 'offscreen',
  ].filter(flag => typeof flag === 'string' && flag !== '') as string[]
}

export function formatBrowserRegion(region: BrowserRegionSummary): string {
  const { ref, tag, name, position, fields, files, disabled, cues } = region
  const counts = [
    plural(region.controls, 'control'),
    ...(fields ? [plural(fields, 'field')] : []),
    ...(files ? [plural(files, 'file input')] : []),
    ...(disabled ? [`${disabled} disabled`] : []),
  ].join(', ')
  const title = name && name !== tag ? ` ${quoted(name)}` : ''
  return [
    `${ref} ${formatTag(tag)}${title} ${position}`,
    counts,
    ...(cues.length > 0 ? [cues.map(quoted).join(', ')] : []),
  ].join(' · ')
}

/** Names what an agent has acted on. */
export function formatBrowserTarget({
  ref,
  role,
  type,
  clickable,
  tag,
  name,
}: BrowserElementDescriptor): string {
  // Unlike in a full line, the role comes first even for a file input, and a type `text` gives way
  // to the tag.
  const kind =
    role || (type && type !== 'text' && type) || (clickable ? `${formatTag(tag)}[clickable]` : formatTag(tag))
  return `${ref} ${kind}${name ? ` ${quoted(name)}` : ''}`
}

/** What an action has done to the page, line by line. */
export function browserChanges(
  diff: BrowserPageDiff,
  urlBefore: string = diff.before.url,
  urlAfter: string = diff.after.url,
  events: readonly string[] = [],
): string[] {
  const {
    before,
    after,
    region = 'document',
    added,
    removed,
    changed,
    texts,
    goneTexts,
    reordered,
    altered,
  } = diff
  // A new array, so the pushes below do not reach the caller's events, which come first.
  const lines = [...events]
  if (altered) lines.push('the field holds another text than the given one; look shows it')
  if (urlBefore !== urlAfter) lines.push(`url → ${quoted(urlAfter)}`)
  if (before.title !== after.title) lines.push(`title → ${quoted(after.title)}`)
  // Items are compared as whole strings: a progress line going from 10% to 20% gives one `-` and
  // one `!` line.
  const earlier = new Set(before.attention)
  const present = new Set(after.attention)
  for (const item of after.attention) if (!earlier.has(item)) lines.push(newAttentionLine(item, after))
  for (const item of before.attention) if (!present.has(item)) lines.push(`- ${withoutReference(item)}`)
  for (const { element, changes } of changed) {
    lines.push(`~ ${formatBrowserTarget(element)} ${changes.join(' ')}`)
  }
  if (added.length > 0) {
    const shown = added
      .slice(0, ADDED_MAX)
      .map(element => `${formatBrowserTarget(element)} @${element.x},${element.y}`)
    // The count stays that of the whole list: 6 new controls show five and an ellipsis.
    if (added.length > ADDED_MAX) shown.push('…')
    lines.push(`+ ${plural(added.length, 'control')} in ${region}: ${shown.join(' | ')}`)
  }
  if (removed > 0) lines.push(`- ${plural(removed, 'control')} removed from ${region}`)
  // Compared by reference, so a control that keeps the focus but changes otherwise gives no line
  // here.
  if (before.focus?.ref !== after.focus?.ref) {
    lines.push(`${NEW_FOCUS}${after.focus ? formatBrowserTarget(after.focus) : 'none'}`)
  }
  // Has to come after the lines above, since texts found there in quotes are not told twice. Gone
  // texts are named just when no news is left.
  const news = textLines(lines.join('\n'), texts)
  if (news.length > 0) lines.push(...news)
  else if (goneTexts.length > 0) lines.push(`- text: ${goneTexts.map(quoted).join(' | ')}`)
  if (reordered) lines.push('texts stand in another order')
  return lines
}

/** Nothing where all of it has just been told, as the names of controls. */
export function textLines(told: string, texts: readonly string[], name = 'text'): string[] {
  // The quotes are part of the search, so a told "Saved" does not hide the text "Save".
  const news = texts.filter(text => !told.includes(quoted(text)))
  return news.length > 0 ? [`${name}: ${news.map(quoted).join(' | ')}`] : []
}

/** The focus follows every press, whatever else that does. */
export function isOnlyFocus(changes: readonly string[]): boolean {
  // Also true of an empty list.
  return changes.every(line => line.startsWith(NEW_FOCUS))
}

/** `seen` is asked for only where nothing but the focus has changed. */
export function formatBrowserChanges(
  firstLine: string,
  changes: readonly string[],
  seen?: SeenChange,
): string {
  // Without `seen`, no claim is made that the page looks the same.
  if (changes.length === 0) return `${firstLine}\n${SEEN_CHANGES[seen ?? 'unseen']}`
  // 'none' adds nothing, as its sentence would contradict the changes listed.
  const lines = seen && seen !== 'none' ? [...changes, SEEN_CHANGES[seen]] : changes
  return [firstLine, 'changes:', ...lines.map(line => `  ${line}`)].join('\n')
}

function newAttentionLine(item: string, { dialogs, dialogElements }: BrowserPageObservation): string {
  if (!item.startsWith('dialog ')) return `! ${item}`
  // The spaces on both sides keep `k3x:r1` from matching `k3x:r12`.
  const ref = dialogs.find(dialog => item.includes(` ${dialog} `)) ?? ''
  // The dialog can be among its own elements; it is recognised by its role, or by its tag where it
  // has no role.
  const controls = (dialogElements[ref] ?? []).filter(
    ({ role, tag }) => !['dialog', 'alertdialog'].includes(role || tag),
  )
  const names = controls.slice(0, 3).map(({ name }) => quoted(shortName(name)))
  const title = item.replace(' (expanded below)', '')
  return `+ ${title} (${plural(controls.length, 'control')}: ${names.join(', ')})`
}

/**
 * The ellipsis counts: 61 characters become 59 and `…`, which makes 60, while a name of 60 stays
 * whole.
 */
function shortName(name: string): string {
  return name.length > CUE_MAX ? `${name.slice(0, CUE_MAX - 1)}…` : name
}

/** A dialog that has gone has no reference any more. */
function withoutReference(item: string): string {
  // Turns `dialog "Sure?" k3x:r9 (expanded below)` into `dialog "Sure?"`; other items stay as they
  // are.
  return item.startsWith('dialog ') ? item.replace(/ \S+:r\d+ \(expanded below\)$/, '') : item
}

function plural(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? '' : 's'}`
}
