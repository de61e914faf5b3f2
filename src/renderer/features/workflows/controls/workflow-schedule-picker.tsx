/*
 * Reads a cron text as a preset with fitting fields and turns each change back into a cron text,
 * so the caller's value is the only schedule kept. The one state held here is whether a cron text
 * is being typed by hand. A new kind starts from firstOf, while a changed field copies the shown
 * preset with that one value replaced. Both go through cronFromPreset to onChange.
 */
import { useState } from 'react'
import {
  cronFromPreset,
  HOURLY_INTERVALS,
  presetFromCron,
  type SchedulePreset,
  WEEKDAYS,
} from '../../../../domain/workflows/schedule-presets'
import { activeLocale } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AppSelect } from '../../../kit/popups/app-select'
import { weekdayName } from '../words/schedule-words'
import { numberBetween } from './number-between'
import './workflow-schedule-picker.css'

const KINDS = ['manual', 'daily', 'weekdays', 'weekly', 'hourly', 'custom'] as const
const FIRST_TIME = '09:00'
const FIRST_CRON = '0 9 * * *'

interface WorkflowSchedulePickerProps {
  label: string
  /** A cron text, or null for none. */
  value: string | null
  onChange: (value: string | null) => void
}

export function WorkflowSchedulePicker({ label, value, onChange }: WorkflowSchedulePickerProps) {
  const { t } = useTranslator()
  /** While it is typed, a cron text may look like any preset. */
  const [isTyping, setTyping] = useState(false)
  // Typing forces the custom kind, or the text field could vanish as soon as the text matched a
  // preset. A null value then shows as an empty field.
  const preset: SchedulePreset = isTyping ? { kind: 'custom', cron: value ?? '' } : presetFromCron(value)
  const choose = (changed: SchedulePreset) => onChange(cronFromPreset(changed))
  const chooseKind = (kind: SchedulePreset['kind']) => {
    setTyping(kind === 'custom')
    // A schedule already chosen stays as the text to edit. Where there is none, the text begins as
    // nine o'clock every day.
    if (kind === 'custom') return onChange(value ?? FIRST_CRON)
    // Read from the value and not from preset, which is custom during typing and then has no time.
    // Where the old schedule has a time, say 07:30, a change to weekly keeps it; otherwise 09:00
    // is used.
    const written = presetFromCron(value)
    choose(firstOf(kind, 'time' in written ? written.time : FIRST_TIME))
  }

  return (
    <div className="workflow-schedule-picker">
      <AppSelect
        ariaLabel={label}
        options={KINDS.map(kind => ({ value: kind, label: t(`workflows.schedule.picker.${kind}`) }))}
        value={preset.kind}
        onChange={chooseKind}
      />
      {preset.kind === 'weekly' && (
        <AppSelect
          ariaLabel={t('workflows.schedule.picker.weekly')}
          options={WEEKDAYS.map(day => ({ value: day, label: weekdayName(day) }))}
          value={preset.day}
          onChange={day => choose({ ...preset, day })}
        />
      )}
      {'time' in preset && (
        <input
          // Chromium asks for the language before the field stands in the page.
          lang={activeLocale()}
          type="time"
          aria-label={label}
          value={preset.time}
          onChange={({ target }) => target.value && choose({ ...preset, time: target.value })}
        />
      )}
      {preset.kind === 'hourly' && (
        <>
          <AppSelect
            ariaLabel={t('workflows.schedule.picker.hourly')}
            options={HOURLY_INTERVALS.map(hours => ({
              value: hours,
              label:
                hours === 1
                  ? t('workflows.schedule.picker.everyHour')
                  : t('workflows.schedule.picker.everyHours', { hours }),
            }))}
            value={preset.every}
            onChange={every => choose({ ...preset, every })}
          />
          <label>
            {t('workflows.schedule.picker.atMinute')}
            <input
              type="number"
              min={0}
              max={59}
              value={preset.minute}
              onChange={({ target }) => choose({ ...preset, minute: numberBetween(0, 59, target.value) })}
            />
          </label>
        </>
      )}
      {preset.kind === 'custom' && (
        <input
          type="text"
          className="workflow-cron"
          aria-label={t('workflows.schedule.picker.custom')}
          placeholder={t('workflows.schedule.picker.cronPlaceholder')}
          spellCheck={false}
          value={preset.cron}
          onChange={({ target }) => {
            // Also needed when the field is open because the stored cron fits no preset: the next
            // key could make it fit one.
            setTyping(true)
            // Blank text counts as no schedule. The field stays open all the same, because
            // isTyping is set.
            onChange(target.value.trim() ? target.value : null)
          }}
        />
      )}
    </div>
  )
}

/**
 * Gives the starting values of a newly picked kind. The time is used for daily, weekdays and
 * weekly, and ignored for the other two.
 */
function firstOf(kind: Exclude<SchedulePreset['kind'], 'custom'>, time: string): SchedulePreset {
  switch (kind) {
    case 'manual':
      return { kind }
    case 'daily':
    case 'weekdays':
      return { kind, time }
    case 'weekly':
      return { kind, day: 1, time }
    case 'hourly':
      return { kind, every: 1, minute: 0 }
  }
}
