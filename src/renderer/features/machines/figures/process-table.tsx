/*
 * Lists the processes that topProcesses picks for the chosen order, which starts with processor
 * load. The choice lives in this component, so new figures from the parent keep it, while closing
 * the popover loses it.
 */
import { useState } from 'react'
import { formatByteSize, type ProcessOrder, topProcesses } from '../../../../domain/machines/system-details'
import type { SystemProcess } from '../../../../domain/machines/system-records'
import { activeLocale } from '../../../../locales/i18n'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { WordChoice } from '../../../kit/look/word-choice'

/**
 * Gives both the choices and the last two columns, after name and pid. The cells of a row are
 * written out by hand and must follow the same order.
 */
const ORDERS = ['cpu', 'memory'] as const

/** The heaviest processes, by what the user chooses. */
export function ProcessTable({ processes }: { processes: readonly SystemProcess[] }) {
  const { t } = useTranslator()
  const [order, setOrder] = useState<ProcessOrder>('cpu')

  // percentText takes a share, so a load of 12.5 is passed as 0.125. A process without a name gets
  // a dash.
  return (
    <>
      <header>
        <strong>{t('agents.system.processes')}</strong>
        <WordChoice
          label={t('agents.system.sortProcesses')}
          options={ORDERS.map(value => ({ value, label: t(`agents.system.${value}`) }))}
          value={order}
          onChoose={setOrder}
        />
      </header>
      <table data-order={order}>
        <thead>
          <tr>
            {(['name', 'pid', ...ORDERS] as const).map(column => (
              <th key={column}>{t(`agents.system.table.${column}`)}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {topProcesses(processes, order).map(({ pid, name, cpuUsagePercent, memoryBytes }) => (
            <tr key={pid}>
              <td title={name}>{name || '—'}</td>
              <td>{pid}</td>
              <td>{percentText(cpuUsagePercent / 100, 1)}</td>
              <td>{formatByteSize(memoryBytes, activeLocale())}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </>
  )
}
