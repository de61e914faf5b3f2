/*
 * Draws the processor, memory and disk figures of one reading. Each goes through FigureRow, which
 * pairs a meter with its percentage and picks the tone, with a note in small text below. Sizes and
 * numbers are formatted for the active locale at each render.
 */
import { byteCount, formatByteSize, usedShare } from '../../../../domain/machines/system-details'
import type { SystemDetails, SystemDisk } from '../../../../domain/machines/system-records'
import { activeLocale } from '../../../../locales/i18n'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { Meter } from '../../../kit/look/meter'

/**
 * Both limits are inclusive: 74.9 has no tone, 75 is 'ahead' and 90 is 'critical'.
 */
const HIGH_PERCENT = 75
const CRITICAL_PERCENT = 90

/** Without a bar, an idle core would look like one that is not there. */
const LOWEST_BAR_PERCENT = 4

export function ProcessorFigures({ details }: { details: SystemDetails }) {
  const { t } = useTranslator()
  const { cpuBrand, logicalCores, cpuUsagePercent, coreUsagePercents } = details
  // The brand and the load note may be empty. They are filtered out before joining, so that no
  // separator is left hanging.
  const notes = [cpuBrand, t('agents.system.cores', { count: logicalCores }), loadNote(details, t)]

  // Core keys are numbered from zero and shown from one: key "0" becomes core 1.
  return (
    <>
      <FigureRow label={t('agents.system.cpu')} percent={cpuUsagePercent} />
      <p className="system-note">{notes.filter(note => note !== '').join(' · ')}</p>
      <div className="core-bars" role="img" aria-label={t('agents.system.perCore')}>
        {Object.entries(coreUsagePercents).map(([core, percent]) => (
          <CoreBar key={core} index={Number(core) + 1} percent={percent} />
        ))}
      </div>
    </>
  )
}

/** Systems without these averages give 0. */
function loadNote(details: SystemDetails, t: ReturnType<typeof useTranslator>['t']): string {
  const loads = [details.loadAverageOne, details.loadAverageFive, details.loadAverageFifteen]
  // One average above zero is enough to show all three, so 0, 0.02 and 0.1 still give three values
  // with two decimals each.
  if (!loads.some(load => load > 0)) return ''
  const twoDecimals = { minimumFractionDigits: 2, maximumFractionDigits: 2 }
  const values = loads.map(load => load.toLocaleString(activeLocale(), twoDecimals)).join(' ')
  return t('agents.system.load', { values })
}

function CoreBar({ index, percent }: { index: number; percent: number }) {
  const { t } = useTranslator()
  // Only the bar is held between 4 and 100: a load of 0 is drawn as 4 and one of 130 as 100. The
  // title and the colour go by the real value.
  const height = Math.min(100, Math.max(LOWEST_BAR_PERCENT, percent))

  return (
    <span title={t('agents.system.coreUsage', { index, percent: Math.round(percent) })}>
      <i className={percent >= CRITICAL_PERCENT ? 'is-high' : undefined} style={{ height: `${height}%` }} />
    </span>
  )
}

export function MemoryFigures({ details }: { details: SystemDetails }) {
  const { t } = useTranslator()
  const { usedMemoryBytes, totalMemoryBytes, usedSwapBytes, totalSwapBytes } = details
  const sizes = { used: sizeText(usedMemoryBytes), total: sizeText(totalMemoryBytes) }
  const swap = { swapUsed: sizeText(usedSwapBytes), swapTotal: sizeText(totalSwapBytes) }

  // A total of zero means that there is no swap, and the shorter text is used.
  return (
    <>
      <FigureRow label={t('agents.system.memory')} percent={usedShare(usedMemoryBytes, totalMemoryBytes)} />
      <p className="system-note">
        {byteCount(totalSwapBytes) > 0
          ? t('agents.system.memoryWithSwap', { ...sizes, ...swap })
          : t('agents.system.memoryUsage', sizes)}
      </p>
    </>
  )
}

export function DiskFigures({ disk: { mountPoint, totalBytes, availableBytes } }: { disk: SystemDisk }) {
  const { t } = useTranslator()
  // The last part of the path that is not empty: "/Volumes/Data" gives "Data". For "/" there is
  // none, so the label falls back to the general word, while the title keeps the whole path.
  const name = mountPoint.split('/').findLast(part => part !== '')
  // Both sizes pass through byteCount before the subtraction, as they do inside the other helpers.
  const used = byteCount(totalBytes) - byteCount(availableBytes)

  return (
    <>
      <FigureRow
        label={name ?? t('agents.system.disk')}
        title={mountPoint}
        percent={usedShare(used, totalBytes)}
      />
      <p className="system-note">
        {t('agents.system.diskFree', {
          free: sizeText(availableBytes),
          total: sizeText(totalBytes),
        })}
      </p>
    </>
  )
}

function FigureRow({ label, title, percent }: { label: string; title?: string; percent: number }) {
  // Applies only below the critical limit, which is checked first where the tone is set.
  const isHigh = percent >= HIGH_PERCENT ? 'ahead' : undefined

  return (
    <div className="system-figure">
      <span title={title}>{label}</span>
      <Meter label={label} percent={percent} tone={percent >= CRITICAL_PERCENT ? 'critical' : isHigh} />
      <span>{percentText(percent / 100)}</span>
    </div>
  )
}

/**
 * Takes unknown so that sizes can be passed on as they were received; formatByteSize deals with
 * their form.
 */
function sizeText(bytes: unknown): string {
  return formatByteSize(bytes, activeLocale())
}
