import { Route, SlidersHorizontal } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { useStore } from 'zustand'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { machineOwnAddress } from '../../../model/machines/machine-address'
import type { TabPage } from '../pane/tab-page'

const BrowserSiteInfoDialog = lazy(async () => ({
  default: (await import('./site-info-dialog')).BrowserSiteInfoDialog,
}))

/** Tells whether the page comes from a machine's own network, and opens what is known about the site. */
export function SiteInfoButton({ id, page }: { id: string; page: TabPage }) {
  const { t } = useTranslator()
  const url = useStore(page.status, status => status.url)
  const isThere = useStore(page.status, status => status.isThere)
  /** The pane's box, and the page that the user has asked about: no other one is told of. */
  const [opening, setOpening] = useState<{ bounds: DOMRect; url: string } | null>(null)
  if (opening && opening.url !== url) setOpening(null)
  const machineOwn = machineOwnAddress(url)

  return (
    <>
      <IconButton
        className="browser-site-button is-foldable is-last"
        label={t('browser.toolbar.siteInfo')}
        title={
          machineOwn
            ? t('browser.toolbar.remoteRouteTitle', { host: machineOwn.host })
            : t('browser.toolbar.siteInfoTitle')
        }
        aria-haspopup="dialog"
        aria-expanded={opening !== null}
        disabled={!isThere}
        onClick={({ currentTarget }) =>
          setOpening({ url, bounds: currentTarget.closest('.browser-surface')!.getBoundingClientRect() })
        }
      >
        {machineOwn ? <Route /> : <SlidersHorizontal />}
      </IconButton>
      {opening && (
        <Suspense>
          <BrowserSiteInfoDialog browserId={id} bounds={opening.bounds} onClose={() => setOpening(null)} />
        </Suspense>
      )}
    </>
  )
}
