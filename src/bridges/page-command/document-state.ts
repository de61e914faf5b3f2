import { documentName } from '../../domain/browser-automation/document-name'
import { REFERENCE_EXPIRED } from '../../domain/browser-automation/page-observation'
import { isOwned } from './element-tests'
import { plain } from './plain-element'

/** What lasts from one command to the next, as long as the document lives. */
interface DocumentState {
  /** Tells the references of this document from those of others. */
  generation: string
  counter: number
  elements: Map<string, WeakRef<Element>>
  refs: WeakMap<Element, string>
  regionRefs: WeakMap<Element, string>
}

declare global {
  var quillfenBrowser: DocumentState | undefined
}

function documentState(): DocumentState {
  if (!globalThis.quillfenBrowser) throw new Error('The document has no state yet.')
  return globalThis.quillfenBrowser
}

export function beginDocumentState(isFrame: boolean): void {
  globalThis.quillfenBrowser ??= {
    generation: documentName(isFrame),
    counter: 0,
    elements: new Map(),
    refs: new WeakMap(),
    regionRefs: new WeakMap(),
  }
}

/** An application that redraws its lists all day leaves nothing behind here. */
const collected = new FinalizationRegistry<string>(ref => documentState().elements.delete(ref))

/** The reference by which an agent names the element as a control. */
export function reference(element: Element): string {
  return referenceIn(documentState().refs, 'e', element)
}

/** The reference of the region that the element stands for. */
export function regionReference(element: Element): string {
  return referenceIn(documentState().regionRefs, 'r', element)
}

function referenceIn(refs: WeakMap<Element, string>, kind: 'e' | 'r', element: Element): string {
  const known = refs.get(element)
  if (known !== undefined) return known
  const state = documentState()
  const ref = `${state.generation}:${kind}${++state.counter}`
  refs.set(element, ref)
  state.elements.set(ref, new WeakRef(element))
  collected.register(element, ref)
  return ref
}

/** The element of a reference, if it still stands in the document. */
export function connectedElement(ref: unknown): Element | undefined {
  const element = documentState().elements.get(String(ref))?.deref()
  return element && plain(element).isConnected ? element : undefined
}

export function resolve(ref: unknown): Element {
  if (ref === undefined) throw new Error('Name an element by its ref.')
  const element = connectedElement(ref)
  if (!element || isOwned(element)) throw new Error(REFERENCE_EXPIRED)
  return element
}

/** Whether this document has ever given the reference, also for an element that has gone since. */
export function wasIssued(ref: unknown): boolean {
  const { generation, counter } = documentState()
  const [, issuer, number] = /^(\w+):[er](\d+)$/.exec(String(ref)) ?? []
  return issuer === generation && Number(number) >= 1 && Number(number) <= counter
}
