/*
 * Carries out one upload command: it inspects the target, stages the files and hands them over by
 * a drop, by filling the input directly or by answering the chooser that a click opens. Each way
 * calls `retain` just before the page gets the paths. Until then a failure releases the files
 * here, and afterwards the driven page keeps them. Control can end during any wait, so it is asked
 * for again between the steps.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import type { BrowserAutomationCommand } from '../../domain/browser-automation/browser-command'
import { isInFrame } from '../../domain/browser-automation/document-name'
import type { Point } from '../../domain/browser-automation/frame-offset'
import { UPLOAD_TARGET_ATTRIBUTE } from '../../domain/browser-automation/page-names'
import { type FileInputRules, requireAcceptedFiles } from '../../domain/browser-automation/upload-rules'
import { pageTools } from '../../shell/browser-pages'
import type { FileChooser } from '../../shell/page-tools'
import { clickInPage } from './agent-pointer'
import { moveBrowserAgentCursor } from './browser-agent-cursor'
import type { EvaluatePage } from './browser-page-evaluator'
import type { StagedFile, StagedUpload } from './browser-upload-staging'
import { type DrivenPage, requireActive } from './driven-page'

const CHOOSER_WAIT_MS = 3000
/**
 * Serves both the watch during staging and the wait for a chooser, which thus looks about 120
 * times at most in its 3 seconds.
 */
const ACTIVE_CHECK_MS = 25
const STOPPED = 'Browser control stopped during upload.'

type UploadTarget = { direct: false } | ({ direct: true } & FileInputRules)

/** Gives files of the agent's machine to a page, and answers which. */
export async function uploadBrowserFiles(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<readonly StagedFile[]> {
  const { ref, files: paths, drop } = command
  // An empty list passes here, since `every` holds for it, and is refused by the staging.
  const areTexts = Array.isArray(paths) && paths.every(path => typeof path === 'string')
  if (!areTexts || (drop !== undefined && typeof drop !== 'boolean')) {
    throw new Error('Upload requires file paths and an optional boolean drop.')
  }
  if (isInFrame(ref)) {
    throw new Error(
      'Uploading into an embedded frame is not supported. Ask the user to attach the file there.',
    )
  }
  // Asked before staging, so that a ref the page cannot answer for costs no copy or download.
  const target = await evaluate<UploadTarget>({ action: 'upload-target', ref })
  const upload = await stageWhileActive(driven, paths)
  let isRetained = false
  /** The page may read the files whenever it likes from now on. */
  const retain = () => {
    // Comes first, because throwing here leaves `isRetained` false and the files are then released
    // below.
    requireActive(driven, STOPPED)
    isRetained = true
    driven.retain(upload)
    return upload.files.map(({ path }) => path)
  }
  try {
    // Control may have ended after the last tick of the watch, while staging still succeeded.
    requireActive(driven, STOPPED)
    // An explicit drop wins even where the target is a file input.
    if (drop) await dropFiles(driven, command, evaluate, retain)
    else if (target.direct) {
      // Refuses unsuitable names before the page is touched. `fillInput` checks again, by the
      // rules the input has then.
      requireAcceptedFiles(namesOf(upload), target)
      await fillInput(driven, command, evaluate, upload, retain)
    } else await answerChooser(driven, command, evaluate, upload, retain)
    // Told before the last check, so the upload is on record even if control ends right after the
    // page got the files.
    driven.tellUploaded(upload.files)
    requireActive(driven, STOPPED)
    return upload.files
  } finally {
    if (!isRetained) await upload.release()
  }
}

async function stageWhileActive(driven: DrivenPage, paths: readonly string[]): Promise<StagedUpload> {
  const canceller = new AbortController()
  const watch = setInterval(() => {
    if (!driven.active() || driven.page.state.gone) canceller.abort(new Error(STOPPED))
  }, ACTIVE_CHECK_MS)
  try {
    // The `await` matters: returning the bare promise would run `finally` at once and stop the
    // watch before staging is done.
    return await driven.files.stage(paths, canceller.signal)
  } finally {
    clearInterval(watch)
  }
}

async function dropFiles(
  driven: DrivenPage,
  { ref }: BrowserAutomationCommand,
  evaluate: EvaluatePage,
  retain: () => string[],
): Promise<void> {
  const { page, active } = driven
  await moveBrowserAgentCursor(page, await evaluate<Point>({ action: 'hover', ref }), active)
  requireActive(driven, STOPPED)
  // The target may have moved while the cursor travelled, so its position is asked for again, this
  // time without scrolling.
  const { x, y } = await evaluate<Point>({ action: 'hover', ref, scroll: false })
  // The very first drag event already carries the paths, so the files are kept even if the drop
  // itself is never reached.
  const data = { items: [], files: retain(), dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop']) {
    requireActive(driven, STOPPED)
    await pageTools(page).input(['Input.dispatchDragEvent', { type, x, y, data }])
  }
}

async function fillInput(
  { page }: DrivenPage,
  { ref }: BrowserAutomationCommand,
  evaluate: EvaluatePage,
  upload: StagedUpload,
  retain: () => string[],
): Promise<void> {
  const tools = pageTools(page)
  const nonce = randomUUID()
  let objectId: string | undefined
  try {
    // Staging can take long and the page may have changed meanwhile. The target is therefore
    // inspected anew, and marked with the nonce in the same step.
    const target = await evaluate<UploadTarget>({ action: 'upload-target', ref, nonce })
    if (!target.direct) {
      throw new Error('Upload target is no longer a file input. Inspect the region again.')
    }
    requireAcceptedFiles(namesOf(upload), target)
    // Setting files takes a handle to the element, which the evaluated page command does not
    // supply. The mark lets this second evaluation find the same input.
    const found = (await tools.send('Runtime.evaluate', {
      expression: findingCode(nonce),
    })) as Protocol.Runtime.EvaluateResponse
    objectId = found.result.objectId
    // A search without a match yields `undefined`, which comes back without an object id.
    if (!objectId) throw new Error('Upload input disappeared. Inspect the region again.')
    await tools.send('DOM.setFileInputFiles', { files: retain(), objectId })
  } finally {
    // Removes the mark and the handle after success and failure alike. Errors are swallowed here,
    // as they would otherwise replace the one that explains the failure.
    if (!page.state.gone) {
      await evaluate({ action: 'upload-unmark', ref, nonce }).catch(() => {})
      if (objectId) await tools.send('Runtime.releaseObject', { objectId }).catch(() => {})
    }
  }
}

/** Finds the marked input, also inside open shadow roots. */
function findingCode(nonce: string): string {
  // `querySelectorAll` does not look into shadow roots, so the search calls itself for each one it
  // meets. The nonce is a UUID and needs no escaping within the quotes.
  return `(function find(root) {
    for (const element of root.querySelectorAll('*')) {
      if (element.getAttribute('${UPLOAD_TARGET_ATTRIBUTE}') === '${nonce}') return element
      const inner = element.shadowRoot && find(element.shadowRoot)
      if (inner) return inner
    }
  })(document)`
}

async function answerChooser(
  driven: DrivenPage,
  { ref }: BrowserAutomationCommand,
  evaluate: EvaluatePage,
  upload: StagedUpload,
  retain: () => string[],
): Promise<void> {
  const canceller = new AbortController()
  let chooser: FileChooser | null | undefined
  // Waiting starts before the click, or a chooser that opens at once could be missed.
  const opened = pageTools(driven.page).nextFileChooser(canceller.signal)
  // The answer is only noted, for the loop below to find. A rejection, such as after the abort, is
  // handled here and does not surface as unhandled.
  opened.then(
    answer => {
      chooser = answer
    },
    () => {},
  )
  try {
    await clickInPage(driven, { ref }, evaluate)
    for (
      const end = Date.now() + CHOOSER_WAIT_MS;
      !chooser && Date.now() < end;
      await sleep(ACTIVE_CHECK_MS)
    ) {
      requireActive(driven, STOPPED)
    }
  } finally {
    // Ends the waiting in every case: chooser found, time over, click failed or control lost.
    canceller.abort()
  }
  if (!chooser) {
    throw new Error(
      `Clicking ${ref} did not open a file chooser. Inspect the region for an input[file] or try drop: true.`,
    )
  }
  // Two files for a chooser that takes one are refused before `retain` is called, so
  // `uploadBrowserFiles` releases them.
  if (!chooser.several && upload.files.length > 1) {
    throw new Error('This file chooser accepts only one file.')
  }
  await chooser.give(retain())
}

function namesOf({ files }: StagedUpload): string[] {
  return files.map(({ name }) => name)
}
