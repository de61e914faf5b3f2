/*
 * Draws the play, seek, volume and full-screen controls of a media element that it is given. The
 * element holds the state: its events only cause a redraw, and a render reads the current values
 * from it. So a change shows in the same way whether it came from here, from a key or from the
 * element itself. The buttons and sliders write to the element and leave it to its events to bring
 * the change back.
 */
import { Maximize, Pause, Play, Volume2, VolumeX } from 'lucide-react'
import { type CSSProperties, useEffect, useReducer } from 'react'
import { errorMessage } from '../../../../domain/error-message'
import { formatMediaTime } from '../../../../domain/previews/media-time'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { type OnPlaybackError, toggleMediaPlayback } from './media-playback'
import './media-controls.css'

/**
 * A value that a render reads needs its event in here, or the controls would go on showing the old
 * one.
 */
const EVENTS = [
  'play',
  'pause',
  'timeupdate',
  'durationchange',
  'loadedmetadata',
  'volumechange',
  'seeked',
  'ended',
]

interface MediaControlsProps {
  media: HTMLMediaElement
  /** What fills the screen; without it, nothing can. */
  fullScreenTarget?: HTMLElement
  onError: OnPlaybackError
}

/** They show what the element does, whoever has told it. */
export function MediaControls({ media, fullScreenTarget, onError }: MediaControlsProps) {
  const { t } = useTranslator()
  const [, redraw] = useReducer((count: number) => count + 1, 0)

  useEffect(() => {
    for (const event of EVENTS) media.addEventListener(event, redraw)
    return () => {
      for (const event of EVENTS) media.removeEventListener(event, redraw)
    }
  }, [media])

  const { paused, volume, currentTime } = media
  // NaN before the metadata is there, and infinite for a stream without an end. Both become 0,
  // which disables the seek slider and keeps the division for its fill from being made.
  const duration = Number.isFinite(media.duration) ? media.duration : 0
  const time = Math.min(currentTime, duration)
  // A volume of 0 counts as muted, so the button then offers to unmute.
  const isMuted = media.muted || volume === 0
  const shownVolume = isMuted ? 0 : volume

  const toggleMuted = () => {
    // At volume 0, unmuting alone would still be silent, so it goes to half.
    if (volume === 0) media.volume = 0.5
    media.muted = !isMuted
  }
  const setVolume = (next: number) => {
    media.volume = next
    // Sliding down to 0 mutes, and sliding up from there unmutes again.
    media.muted = next === 0
  }

  return (
    <div className="media-controls">
      <IconButton
        label={t(paused ? 'files.media.play' : 'files.media.pause')}
        title={t(paused ? 'files.media.playHint' : 'files.media.pauseHint')}
        onClick={() => toggleMediaPlayback(media, onError)}
      >
        {paused ? <Play /> : <Pause />}
      </IconButton>
      <span className="media-time">
        {formatMediaTime(currentTime)} / {formatMediaTime(duration)}
      </span>
      <input
        type="range"
        aria-label={t('files.media.seek')}
        title={t('files.media.seekHint')}
        min={0}
        max={duration}
        step="any"
        value={time}
        disabled={duration === 0}
        style={progress(duration === 0 ? 0 : time / duration)}
        onChange={({ target }) => {
          media.currentTime = target.valueAsNumber
        }}
      />
      <IconButton label={t(isMuted ? 'files.media.unmute' : 'files.media.mute')} onClick={toggleMuted}>
        {isMuted ? <VolumeX /> : <Volume2 />}
      </IconButton>
      <input
        type="range"
        className="media-volume"
        aria-label={t('files.media.volume')}
        title={t('files.media.volumeHint')}
        min={0}
        max={1}
        step={0.05}
        value={shownVolume}
        style={progress(shownVolume)}
        onChange={({ target }) => setVolume(target.valueAsNumber)}
      />
      {fullScreenTarget && (
        <IconButton
          label={t('files.media.fullScreen')}
          onClick={() => toggleFullScreen(fullScreenTarget).catch(failure => onError(errorMessage(failure)))}
        >
          <Maximize />
        </IconButton>
      )}
    </div>
  )
}

export function toggleFullScreen(target: HTMLElement): Promise<void> {
  // Whatever fills the screen is left first, even if it is not the target.
  return document.fullscreenElement ? document.exitFullscreen() : target.requestFullscreen()
}

/**
 * A share from 0 to 1 as a percentage for the style sheet: 0.25 gives `25%`.
 */
function progress(share: number): CSSProperties {
  return { '--fill': `${share * 100}%` }
}
