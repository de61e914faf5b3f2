/** Flags are present only when they are true, and other optional fields only where they apply. */
export interface BrowserElementDescriptor {
  ref: string
  tag: string
  role: string | null
  clickable?: true
  type?: string
  editable?: true
  name: string
  hidden?: true
  accept?: string
  multiple?: true
  disabled?: true
  sensitive?: true
  focused?: true
  checked?: string
  expanded?: string
  selected?: string
  connected: boolean
  valueLength?: number
  /** It holds or shows another value than when the agent last heard of it. */
  hasOtherValue?: true
  value?: string
  /** The centre, in CSS pixels of the viewport. */
  x: number
  y: number
  offscreen?: true
  region?: string
}

export interface PageBox {
  x: number
  y: number
  width: number
  height: number
}

export interface BrowserRegionSummary {
  ref: string
  box: PageBox
  tag: string
  name: string
  /** One of several parts of what belongs together. */
  split: boolean
  position: string
  inView: boolean
  controls: number
  fields: number
  files: number
  disabled: number
  cues: string[]
}

export interface PageViewport {
  width: number
  height: number
  scrollX: number
  scrollY: number
  pageHeight: number
}

export interface BrowserPageObservation {
  action: string
  url: string
  title: string
  viewport: PageViewport
  regions: BrowserRegionSummary[]
  attention: string[]
  dialogs: string[]
  dialogElements: Record<string, BrowserElementDescriptor[]>
  focus?: BrowserElementDescriptor
  truncated: boolean
  /** How many embedded documents are large enough to matter. */
  frames: number
  elements: BrowserElementDescriptor[]
  inline?: boolean
  /** The agent has heard nothing of this document yet. */
  isNew?: boolean
  /** What a reader sees of the document itself, piece by piece. */
  texts?: readonly string[]
  /** What of that has come since the agent last heard of the document. */
  meanwhile?: readonly string[]
  region?: BrowserRegionSummary
  remaining?: number
  text?: string
  /** The texts of embedded documents. */
  frameTexts?: { host: string; text: string }[]
  description?: string
  html?: string
  target?: string
  name?: string
  rect?: PageBox
  partial?: string
  /** Pixels of the delivered picture for one CSS pixel. */
  scale?: number
}

export interface ElementChange {
  element: BrowserElementDescriptor
  changes: string[]
}

export interface BrowserPageDiff {
  before: BrowserPageObservation
  after: BrowserPageObservation
  region?: string
  added: BrowserElementDescriptor[]
  removed: number
  changed: ElementChange[]
  /** What can be read now and could not before. */
  texts: string[]
  /** What could be read before and cannot now. */
  goneTexts: string[]
  /** What had come before the action, and after the agent had last heard of the page. */
  meanwhile: readonly string[]
  /** The same texts stand in another order. */
  reordered: boolean
  /** The field that has been filled holds another text than it was given. */
  altered: boolean
  /** What embedded documents have done. */
  events?: string[]
}

/** The document has been replaced since. */
export interface PageNavigated {
  navigated: true
  /** What a reader sees there now. */
  texts?: readonly string[]
}

export interface PageSettleState {
  lastMutation: number
  mutations: number
  busy: boolean
  /** Something else had come to the place that was pressed, and has heard nothing of it. */
  hasMissed: boolean
}

/** The types of inputs that take no text. */
export const UNFILLABLE = 'file hidden checkbox radio button submit reset image color range'.split(' ')

/** An overview lists up to this many controls by themselves. */
export const INLINE_MAX_CONTROLS = 60
export const INSPECT_QUERY_MAX = 20
export const INSPECT_ALL_MAX = 500

/** Of one document. */
export const COLLECTION_MAX = 2000

export const REFERENCE_EXPIRED = 'Element reference expired. Run overview or inspect again.'
export const NO_VISIBLE_AREA = 'Target has no visible area.'
