/** Chromium's element for a site in an application's page, as far as it is used here. */
export interface ControlledFrame extends HTMLElement {
  partition: string
  src: string
  readonly request: {
    createWebRequestInterceptor(options: {
      urlPatterns: string[]
      resourceTypes?: ('main-frame' | 'sub-frame')[]
      blocking?: true
    }): EventTarget
  }
  reload(): void
  getZoom(): Promise<number>
  clearData(options: { since: number }, types: Record<string, boolean>): Promise<void>
}

export interface NewWindowEvent extends Event {
  targetUrl: string
  partition: string
  windowOpenDisposition: string
  window: { attach(frame: ControlledFrame): void; discard(): void }
}

export interface LoadAbortEvent extends Event {
  url: string
  code: number
  reason: string
  isTopLevel: boolean
}

export interface SiteDialogEvent extends Event {
  /** Of the document that asks. */
  url: string
  messageType: 'alert' | 'confirm' | 'prompt'
  messageText: string
  defaultPromptText: string
  dialog: { ok(text?: string): void; cancel(): void }
}

export interface SiteRequestEvent extends Event {
  request: { id: string; url: string; method: string; type: string }
  /** 0 for the whole page. */
  frameId: number
  parentFrameId: number
  frameType: string
  /** Of the document that asks. One that is still to come into its place has none. */
  documentLifecycle?: string
}

/** A server, or the proxy on the way to it, wants a login before it answers. */
export interface AuthRequiredEvent extends SiteRequestEvent {
  response: { auth: { isProxy: boolean } }
  setCredentials(
    login: Promise<{ username: string; password: string }>,
    options: { signal: AbortSignal },
  ): void
}

export interface SitePermissionRequest {
  /** The address of the document that asks. */
  url: string
  allow(): void
  deny(): void
}

export interface SitePermissionEvent extends Event {
  permission: string
  request: SitePermissionRequest
}

declare global {
  interface HTMLElementTagNameMap {
    controlledframe: ControlledFrame
  }
}
