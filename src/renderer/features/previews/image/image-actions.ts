import type { DragEvent } from 'react'
import { isJpeg, isPng } from '../../../../domain/image-formats'
import { imageMimeType, rasterSize } from '../../../../domain/previews/image-export'
import { t } from '../../../../locales/i18n'
import { isEditableTarget } from '../../../kit/keys/is-editable-target'
import { isControlStroke } from '../../../kit/keys/pressed-strokes'
import { type DraggedEntries, dragEntries, pressEntries } from '../../../model/files/drag-out'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'
import type { ImageSource } from './image-source'

/** Copies the pixels, whatever the format. */
export async function copyImageToClipboard({ content, contentType }: ImageSource): Promise<void> {
  try {
    const isAccepted = isPng(content) || isJpeg(content)
    const type = imageMimeType(contentType) ?? 'image/png'
    await quilfen.writeClipboardImage(isAccepted ? content : await rasterizeImageToPng(content, type))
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
  if (getSelection()?.toString()) return false
  press.preventDefault()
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

function entriesOf({ path, content }: ImageSource): DraggedEntries {
  return { paths: [path], version: content }
}

async function rasterizeImageToPng(content: Uint8Array, type: string): Promise<Uint8Array> {
  const address = URL.createObjectURL(new Blob([content as Uint8Array<ArrayBuffer>], { type }))
  try {
    const image = new Image()
    image.src = address
    await image.decode()
    const { width, height } = rasterSize({ width: image.naturalWidth, height: image.naturalHeight })
    const canvas = new OffscreenCanvas(width, height)
    canvas.getContext('2d')!.drawImage(image, 0, 0, width, height)
    const png = await canvas.convertToBlob({ type: 'image/png' })
    return new Uint8Array(await png.arrayBuffer())
  } finally {
    URL.revokeObjectURL(address)
  }
}
