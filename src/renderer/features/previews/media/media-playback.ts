/*
 * Starts, stops, seeks and sets the volume of a media element for clicks and keys. The key handler
 * claims only the bare keys of its list and leaves other presses to the page. A refusal to play is
 * handed to the caller's report.
 */
import { errorMessage, toError } from '../../../../domain/error-message'

const KEYS = [' ', 'ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown']
const SEEK_SECONDS = 10
const VOLUME_STEP = 0.1

export type OnPlaybackError = (message: string) => void

export function toggleMediaPlayback(media: HTMLMediaElement, report: OnPlaybackError): void {
  if (media.paused) {
    media.play().catch(failure => {
      // A later wish came first.
      if (toError(failure).name !== 'AbortError') report(errorMessage(failure))
    })
  } else media.pause()
}

/** The keys of a focused player. */
export function isMediaControlKey({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  return KEYS.includes(key) && !altKey && !ctrlKey && !metaKey && !shiftKey
}

export function mediaKeyHandler(
  press: KeyboardEvent,
  media: HTMLMediaElement,
  report: OnPlaybackError,
): void {
  if (!isMediaControlKey(press)) return
  press.preventDefault()
  press.stopPropagation()
  if (press.key === ' ') {
    // A held space bar repeats, and would switch between playing and pausing all the while.
    if (!press.repeat) toggleMediaPlayback(media, report)
  } else if (press.key === 'ArrowLeft') seek(media, -SEEK_SECONDS)
  else if (press.key === 'ArrowRight') seek(media, SEEK_SECONDS)
  else changeVolume(media, press.key === 'ArrowUp' ? VOLUME_STEP : -VOLUME_STEP)
}

function seek(media: HTMLMediaElement, seconds: number): void {
  // Without a finite duration there is no end to stop at, and NaN cannot be set as a time.
  if (!Number.isFinite(media.duration)) return
  media.currentTime = Math.min(media.duration, Math.max(0, media.currentTime + seconds))
}

function changeVolume(media: HTMLMediaElement, change: number): void {
  // The element throws for a volume outside 0 to 1, so 0.95 goes up to 1 and not to 1.05.
  media.volume = Math.min(1, Math.max(0, media.volume + change))
  if (change > 0) media.muted = false
}
