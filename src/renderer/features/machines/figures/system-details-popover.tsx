/*
 * Reads the machine's details repeatedly while the popover is mounted and hands each result to the
 * processor, memory, disk and process figures. The last good details and the last error are kept
 * apart, so a failed read adds a message without emptying the popover.
 */
import { useEffect, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import { formatUptime } from '../../../../domain/machines/system-details'
import type { SystemDetails } from '../../../../domain/machines/system-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AnchoredPopover } from '../../../kit/popups/anchored-popover'
import { poll } from '../../../kit/timing/poll'
import { ProcessTable } from './process-table'
import { DiskFigures, MemoryFigures, ProcessorFigures } from './system-figures'
import './system-details-popover.css'

const PAUSE_MS = 2000

/** The figures of the shown machine, which go on for as long as it is open. */
export function SystemDetailsPopover({ anchor, onClose }: { anchor: DOMRect; onClose: () => void }) {
  const { t } = useTranslator()
  // Null only until the first read succeeds; later failures leave the old figures in place.
  const [details, setDetails] = useState<SystemDetails | null>(null)
  const [error, setError] = useState<string | null>(null)
  // What poll returns becomes the cleanup of the effect, so closing the popover ends the reading.
  // The empty list keeps a render from starting a second round.
  useEffect(() => {
    const keep = (read: SystemDetails) => {
      setDetails(read)
      // A good read withdraws the message of an earlier failure.
      setError(null)
    }
    return poll(
      PAUSE_MS,
      () => quilfen.getSystemDetails(),
      keep,
      failure => setError(shownErrorMessage(failure)),
    )
  }, [])

  // Before the first answer there is either the reading note or the error, never both. An empty
  // host name falls back to a general label.
  return (
    <AnchoredPopover
      anchor={anchor}
      width={440}
      label={t('agents.system.title')}
      className="system-details"
      onClose={onClose}
    >
      <header>
        <strong>
          {details ? details.hostName || t('agents.system.thisDevice') : t('agents.system.title')}
        </strong>
        {details && (
          <small>{t('agents.system.uptime', { duration: formatUptime(details.uptimeSeconds, t) })}</small>
        )}
      </header>
      {details?.osVersion && <p className="system-note">{details.osVersion}</p>}
      {error && (
        <p className="system-error" role="alert">
          {error}
        </p>
      )}
      {!error && !details && <p className="system-note">{t('agents.system.reading')}</p>}
      {details && (
        <>
          <section>
            <ProcessorFigures details={details} />
          </section>
          <section>
            <MemoryFigures details={details} />
            {details.disks.map(disk => (
              <DiskFigures key={disk.mountPoint} disk={disk} />
            ))}
          </section>
          <section>
            <ProcessTable processes={details.processes} />
          </section>
        </>
      )}
    </AnchoredPopover>
  )
}
