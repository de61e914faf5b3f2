import type { Session } from '../chromium/protocol'

/** Frames in a window's page show what the application gives them. Their way to the web is refused. */
export function keepFramesFromWeb(session: Session): void {
  session.on('Fetch.requestPaused', ({ requestId }) => {
    // Every other reason would put an error page in place of the frame's document.
    session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
  })
  session.send('Fetch.enable', { patterns: [{ urlPattern: 'http*', resourceType: 'Document' }] })
}
