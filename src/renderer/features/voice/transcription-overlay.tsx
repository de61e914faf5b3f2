/*
 * Shows a floating bar during a dictation, drawn wholly from the transcription store. While
 * recording it has the input level or a notice about the time, and the elapsed time beside the
 * maximum; otherwise it has a message. The buttons only call into the dictation, whose changes
 * come back through the store.
 */
import { Check, LoaderCircle, Mic, TriangleAlert, X } from 'lucide-react'
import type { ReactNode } from 'react'
import {
  formatTranscriptionElapsed,
  type RecordingNotice,
  TRANSCRIPTION_MAX_RECORDING_MS,
  transcriptionRecordingNotice,
} from '../../../domain/voice/transcription-timing'
import type { TextKey } from '../../../locales/text-key'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { cancelTranscription, submitTranscription, typeDictated } from './dictation'
import { useTranscription } from './transcription-store'
import './transcription-overlay.css'

/**
 * The satisfies clause makes a notice without a text a type error, while the keys stay literal for
 * t.
 */
const NOTICES = {
  reminder: 'shell.transcription.reminder',
  'ending-soon': 'shell.transcription.endingSoon',
  'limit-reached': 'shell.transcription.limitReached',
} as const satisfies Record<RecordingNotice, TextKey>

/** Tells how a dictation is going, for as long as it does. */
export function TranscriptionOverlay() {
  const { t } = useTranslator()
  const state = useTranscription(({ sessionState }) => sessionState)
  const message = useTranscription(({ message }) => message)
  const elapsedMs = useTranscription(({ recordingElapsedMs }) => recordingElapsedMs)
  const untypedText = useTranscription(({ untypedText }) => untypedText)
  // This has to follow the hooks above, which React must meet in the same order at every render.
  // It also narrows state to the three keys that ICONS has.
  if (state === 'idle') return null
  const isRecording = state === 'recording'
  const notice = transcriptionRecordingNotice(elapsedMs)
  // A reminder only takes the place of the level meter. The two urgent notices also change the
  // icon and the class, and turn the role into 'alert', which screen readers announce at once
  // instead of waiting for a pause.
  const isUrgent = notice === 'ending-soon' || notice === 'limit-reached'

  // The clock is hidden from screen readers, since this element is a live region and every tick
  // could be read out. Text that could not be typed has its own insert button, which is absent
  // only when untypedText is null.
  return (
    <div
      className={`floating transcription is-${isUrgent ? 'urgent' : state}`}
      role={isUrgent ? 'alert' : 'status'}
    >
      {isUrgent ? <TriangleAlert /> : ICONS[state]}
      {isRecording ? (
        <>
          {notice ? <span>{t(NOTICES[notice])}</span> : <LevelMeter />}
          <time aria-hidden="true">
            {formatTranscriptionElapsed(elapsedMs)}
            {' / '}
            {formatTranscriptionElapsed(TRANSCRIPTION_MAX_RECORDING_MS)}
          </time>
        </>
      ) : (
        <span>
          {message ??
            t(state === 'error' ? 'shell.transcription.failed' : 'shell.transcription.loadingModel')}
        </span>
      )}
      <span className="transcription-keys" aria-hidden="true">
        <kbd>Esc</kbd> {t('common.actions.cancel')}
        {isRecording && (
          <>
            <kbd>↵</kbd> {t('shell.transcription.insert')}
          </>
        )}
      </span>
      {isRecording && (
        <IconButton label={t('shell.transcription.transcribeAndInsert')} onClick={submitTranscription}>
          <Check />
        </IconButton>
      )}
      {untypedText !== null && (
        <IconButton label={t('shell.transcription.insert')} onClick={() => typeDictated(untypedText)}>
          <Check />
        </IconButton>
      )}
      <IconButton label={t('shell.transcription.cancel')} onClick={cancelTranscription}>
        <X />
      </IconButton>
    </div>
  )
}

/**
 * There is no icon for 'idle', because the overlay returns before it looks one up.
 */
const ICONS: Record<'recording' | 'transcribing' | 'error', ReactNode> = {
  recording: <Mic />,
  transcribing: <LoaderCircle className="spinner" />,
  error: <X />,
}

/**
 * A bar is 4 pixels high at level 0 and 22 at level 1. The silent level of 0.12 gives 4 + 2.16,
 * rounded to 6, so the bars stay visible without sound.
 */
function LevelMeter() {
  const { t } = useTranslator()
  const levels = useTranscription(({ levels }) => levels)

  return (
    <span className="transcription-levels" role="img" aria-label={t('shell.transcription.inputLevel')}>
      {levels.map((level, bar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: each bar stands for one range of tones
        <i key={bar} style={{ height: Math.round(4 + level * 18) }} />
      ))}
    </span>
  )
}
