import type { Protocol } from 'devtools-protocol'
import type { Target } from '../chromium/browser'
import type { FileChooser } from '../page-tools'
import { createEvent } from '../subscription'
import type { SitePage } from './site-page'

/** Takes the next choice of files out of the user's hands. Null when the site asks for none before the signal. */
export async function nextFileChooser(page: SitePage, signal: AbortSignal): Promise<FileChooser | null> {
  const opened = createEvent<FileChooser | null>()
  const choice = new Promise<FileChooser | null>(resolve => opened.on(resolve))
  const offs: (() => void)[] = []
  const intercept = ({ session }: Target) => {
    session.send('Page.setInterceptFileChooserDialog', { enabled: true })
    const off = session.on('Page.fileChooserOpened', event => opened.emit(chooserOf(session, event)))
    offs.push(() => {
      off()
      session.send('Page.setInterceptFileChooserDialog', { enabled: false })
    })
  }
  page.processes.forEach(intercept)
  offs.push(
    page.processAdded(intercept),
    page.ended.on(() => opened.emit(null)),
  )
  const giveUp = () => opened.emit(null)
  signal.addEventListener('abort', giveUp)
  try {
    return await choice
  } finally {
    signal.removeEventListener('abort', giveUp)
    for (const off of offs) off()
  }
}

function chooserOf(
  session: Target['session'],
  { mode, backendNodeId }: Protocol.Page.FileChooserOpenedEvent,
): FileChooser {
  // By the time of the answer, the number may be that of another site's field.
  const field = session.send('DOM.resolveNode', { backendNodeId })
  return {
    several: mode === 'selectMultiple',
    async give(files) {
      const { objectId } = (await field).object
      await session.send('DOM.setFileInputFiles', { files, objectId })
    },
  }
}
