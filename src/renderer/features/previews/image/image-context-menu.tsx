/*
 * Offers two ways to copy one image, its pixels or its path, in a menu at the given position. The
 * actions report their own failures, so nothing is caught here.
 */
import { controlShortcutLabel } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { ContextMenu } from '../../../kit/popups/context-menu'
import { copyImageToClipboard, copyPathToClipboard } from './image-actions'
import type { ImageSource } from './image-source'

interface ImageContextMenuProps {
  position: { x: number; y: number }
  source: ImageSource
  onClose: () => void
}

export function ImageContextMenu({ position, source, onClose }: ImageContextMenuProps) {
  const { t } = useTranslator()
  // The key cap is only a label; `handleImageCopyShortcut` answers the stroke and has to name the
  // same one.
  const items = [
    {
      label: t('files.image.menu.copyImage'),
      keyCap: controlShortcutLabel('Meta+C'),
      run: () => copyImageToClipboard(source),
    },
    { label: t('files.image.menu.copyPath'), run: () => copyPathToClipboard(source.path) },
  ]
  return <ContextMenu label={t('files.image.menu.label')} {...position} items={items} onClose={onClose} />
}
