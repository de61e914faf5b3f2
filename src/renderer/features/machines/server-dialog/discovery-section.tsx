/*
 * Searches the local network on request and lists the services found as buttons. Picking one
 * copies its name, host and port into the server form and keeps the service there as the
 * discovered one. The form itself belongs to the dialog, while the list of results lives only
 * here.
 */
import { Radar, Server } from 'lucide-react'
import { useState } from 'react'
import type { BonjourService } from '../../../../domain/discovery/bonjour-service'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { type FormSectionProps, useWork } from './form-section'
import '../machine-row.css'

/** Offers the machines of the local network. */
export function DiscoverySection({ form, change, showFailure }: FormSectionProps) {
  const { t } = useTranslator()
  const [services, setServices] = useState<BonjourService[]>([])
  const [isDiscovering, discover] = useWork(
    () => quilfen.discoverBonjourServices().then(setServices),
    showFailure,
  )
  // The port turns into text because the form holds what its text field shows. The service goes in
  // as the same object, since the list marks the selected row by identity and not by equal
  // contents.
  const pick = (discovered: BonjourService) =>
    change({ discovered, name: discovered.name, host: discovered.hostname, port: String(discovered.port) })

  return (
    <div className="server-discovery">
      <button type="button" className="button" aria-disabled={isDiscovering} onClick={discover}>
        <Radar />
        {t(isDiscovering ? 'settings.server.discovering' : 'settings.server.discover')}
      </button>
      {services.map(service => (
        <button
          key={`${service.interface}:${service.serviceId}:${service.name}`}
          type="button"
          className={classNames('machine-row', { 'is-selected': service === form.discovered })}
          onClick={() => pick(service)}
        >
          <Server />
          <span className="machine-copy">
            <strong>{service.name}</strong>
            <small>{`${service.hostname}:${service.port}`}</small>
          </span>
        </button>
      ))}
    </div>
  )
}
