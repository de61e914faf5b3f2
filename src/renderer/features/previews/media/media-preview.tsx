/*
 * Plays a file as video or audio once its source has a URL. The media element is put in state when
 * it mounts, and that brings up the controls that act on it. Until there is a URL a status line is
 * shown, and a failed source or an unplayable file puts a failure in the player's place.
 */
import { Music } from 'lucide-react'
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import type { FileContent } from '../../../../domain/files/file-records'
import { shownName } from '../../../../domain/files/shown-name'
import { useTranslator } from '../../../kit/localization/use-translator'
import { type DefaultAppOpener, PreviewFailure } from '../preview-failure'
import { useMediaSource } from '../use-media-source'
import { MediaControls, toggleFullScreen } from './media-controls'
import { type OnPlaybackError, toggleMediaPlayback } from './media-playback'
import './media-preview.css'

interface MediaPreviewProps extends DefaultAppOpener {
  file: FileContent
  visible: boolean
  isAskedFor: boolean
  onPlaybackError: OnPlaybackError
}

/** Plays a film or sound while it is read. */
export function MediaPreview({ file, visible, isAskedFor, onPlaybackError, ...opener }: MediaPreviewProps) {
  const { t } = useTranslator()
  const { logicalPath: path, contentType } = file
  const isVideo = contentType.startsWith('video/')
  const source = useMediaSource(file, isAskedFor)
  const url = source.phase === 'ready' ? source.url : undefined
  // The section, not the video, fills the screen, so the controls come along. They are rendered
  // only after the media element has mounted, and by then this ref is set.
  const player = useRef<HTMLElement>(null)
  // State and not a ref, because the controls need another render once the element exists. React
  // sets it to null when the element goes.
  const [media, setMedia] = useState<HTMLMediaElement | null>(null)
  // The URL is kept instead of a flag, so that the failure no longer counts once the file has
  // another URL.
  const [unplayableUrl, setUnplayableUrl] = useState<string>()

  useEffect(() => {
    // Also stops an element that arrives while the preview is hidden. Being shown again does not
    // resume it.
    if (!visible) media?.pause()
  }, [visible, media])

  // A failed source comes first, with its own message. An element's failure counts only for the
  // URL that is shown now.
  const failure =
    source.phase === 'failed'
      ? source.message
      : url !== undefined && url === unplayableUrl && t('files.media.unplayable')
  const fail = () => setUnplayableUrl(url)
  const focusPlayer = (press: PointerEvent) => {
    // A press on the controls leaves the focus to them. Anywhere else the section takes it,
    // without scrolling to itself.
    if (!(press.target as Element).closest('.media-controls')) player.current?.focus({ preventScroll: true })
  }

  return (
    <section
      ref={player}
      className="media-preview"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its keys play and seek
      tabIndex={0}
      aria-label={t('files.media.player')}
      aria-keyshortcuts="Space ArrowLeft ArrowRight ArrowUp ArrowDown"
      onPointerDown={focusPlayer}
    >
      {!isVideo && (
        <div className="media-artwork">
          <Music />
          <span title={path}>{shownName(path)}</span>
        </div>
      )}
      {failure ? (
        <PreviewFailure {...opener}>{failure}</PreviewFailure>
      ) : url === undefined ? (
        <p className="media-status appears-late">{t('files.media.preparing')}</p>
      ) : isVideo ? (
        // biome-ignore lint/a11y/useMediaCaption: the files of others have their own captions, or none
        <video
          key={url}
          ref={setMedia}
          src={url}
          preload="metadata"
          // Of a picture that it cannot decode, Chromium plays the sound alone.
          onLoadedMetadata={({ currentTarget }) => currentTarget.videoWidth === 0 && fail()}
          onError={fail}
          onClick={({ currentTarget }) => toggleMediaPlayback(currentTarget, onPlaybackError)}
          onDoubleClick={() => toggleFullScreen(player.current!).catch(() => {})}
        />
      ) : (
        // biome-ignore lint/a11y/useMediaCaption: see above
        <audio key={url} ref={setMedia} src={url} preload="metadata" onError={fail} />
      )}
      {media && !failure && (
        <MediaControls
          media={media}
          fullScreenTarget={isVideo ? (player.current ?? undefined) : undefined}
          onError={onPlaybackError}
        />
      )}
    </section>
  )
}
