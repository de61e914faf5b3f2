import type { DocumentSurface } from '../../../domain/documents/document-surface'
import type { FileContent } from '../../../domain/files/file-records'
import { handleImageCopyShortcut } from '../previews/image/image-actions'
import { isMediaControlKey, mediaKeyHandler, type OnPlaybackError } from '../previews/media/media-playback'

/** Keys that mean the image or the player wherever the keyboard is in the document. True when one was taken. */
export function takePreviewKey(
  press: KeyboardEvent,
  surface: DocumentSurface,
  file: FileContent,
  onError: OnPlaybackError,
): boolean {
  const { logicalPath: path, content, contentType } = file
  if (surface === 'image') return handleImageCopyShortcut(press, { path, content, contentType })
  if (surface !== 'media' || !isPlayerKey(press)) return false
  const player = (press.target as Element)
    .closest('.document-surface')
    ?.querySelector<HTMLMediaElement>('video, audio')
  if (!player) return false
  mediaKeyHandler(press, player, onError)
  return true
}

/** Not one for a button or a field, except for those of the player. */
export function isPlayerKey(press: KeyboardEvent): boolean {
  return isMediaControlKey(press) && !isInteractiveTarget(press.target as Element)
}

function isInteractiveTarget(target: Element): boolean {
  const isControl = target.closest('button, input, select, textarea, [contenteditable]') !== null
  return isControl && target.closest('.media-controls') === null
}
