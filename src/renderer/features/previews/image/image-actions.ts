/*
 * Copies an image or its path to the clipboard, starts drags of it, and draws it as a PNG for
 * those who need pixels. The two copying functions catch their failures and show them as toasts,
 * while `pngOf` throws and leaves that to its caller.
 */
import type { DragEvent } from 'react'
import { shownName } from '../../../../domain/files/shown-name'
import { isJpeg, isPng } from '../../../../domain/image-formats'
import { imageMimeType, rasterSize } from '../../../../domain/previews/image-export'
import { t } from '../../../../locales/i18n'
import { isEditableTarget } from '../../../kit/keys/is-editable-target'
import { isControlStroke } from '../../../kit/keys/pressed-strokes'
import { type DraggedEntries, dragEntries, pressEntries } from '../../../model/files/drag-out'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import { copyOf } from './drawing-frame'
import type { ImageSource } from './image-source'

/** Copies the pixels, whatever the format. */
export async function copyImageToClipboard(source: ImageSource): Promise<void> {
  const { content } = source
  try {
    // The format is judged by the bytes, not by `contentType`. PNG and JPEG go out unchanged, and
    // anything else is drawn as a PNG first.
    await quilfen.writeClipboardImage(isPng(content) || isJpeg(content) ? content : await pngOf(source))
    showToast({ tone: 'success', title: t('files.image.copied') })
  } catch (failure) {
    showErrorToast(t('files.image.failure.copy'), failure)
  }
}

export async function copyPathToClipboard(path: string): Promise<void> {
  try {
    await quilfen.writeClipboardText(path)
  } catch (failure) {
    showErrorToast(t('files.image.failure.copyPath'), failure)
  }
}

/** Copies the image when that is what the key means: selected text and text fields come first. */
export function handleImageCopyShortcut(press: KeyboardEvent, source: ImageSource): boolean {
  if (!isControlStroke(press, 'Meta+C') || isEditableTarget(press.target)) return false
  // Returns before `preventDefault`, so that the browser's own copying of the selected text goes
  // on.
  if (getSelection()?.toString()) return false
  press.preventDefault()
  // Not awaited: true means that the key was taken, not that the copy has succeeded.
  void copyImageToClipboard(source)
  return true
}

/** A drag may follow. */
export function pressImage(source: ImageSource): void {
  void pressEntries(entriesOf(source))
}

export function startImageDrag(source: ImageSource, { dataTransfer }: DragEvent): void {
  dataTransfer.clearData()
  dataTransfer.effectAllowed = 'copy'
  dragEntries(dataTransfer, entriesOf(source), t('files.image.failure.drag'))
}

/** Drawn in a process of its own. `density` tells how many pixels there are for each of the image's own. */
export async function pngOf(
  { path, content, contentType }: ImageSource,
  density = 1,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const type = imageMimeType(contentType) ?? 'image/png'
  // With a density of 2, an image of 300 by 200 asks `rasterSize` for 600 by 400, and what that
  // returns is the size drawn.
  const copy = await copyOf(
    new Blob([content as Uint8Array<ArrayBuffer>], { type }),
    ({ width, height }) => rasterSize({ width: width * density, height: height * density }),
    signal,
  )
  // An aborted `signal` ends here too, as `copyOf` gives nothing for it just as for a picture that
  // took too long.
  if (!copy) throw new Error(t('files.markdown.imageFailed', { description: shownName(path) }))
  return copy.bytes()
}

/**
 * Press and drag both get their entries from here, so they agree on the path and on the content
 * that serves as version.
 */
function entriesOf({ path, content }: ImageSource): DraggedEntries {
  return { paths: [path], version: content }
}
