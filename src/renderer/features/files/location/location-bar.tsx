/*
 * Draws the path of the explorer's location as a row of buttons, each of which opens a popup for
 * its folder. An inert ruler inside the bar holds all crumbs and an ellipsis, and its widths
 * decide which crumbs after the first are folded away. The popup that is open is kept in the
 * explorer's store, so the crumbs, the ellipsis and the popup itself all change it there.
 */
import { ChevronRight } from 'lucide-react'
import { type MouseEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import {
  collapsedTrailRange,
  explorerTrail,
  type TrailSegment,
} from '../../../../domain/files/explorer-trail'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { FolderIcon } from '../../../kit/files/folder-icon'
import { useTranslator } from '../../../kit/localization/use-translator'
import { explorer, type LocationPopupRequest } from '../explorer/explorer-store'
import { LocationPopup, useWorkspaces } from './location-popup'
import './location-bar.css'

/** The trail of folders down to the explorer's location. What does not fit is folded behind an ellipsis. */
export function ExplorerLocationBar() {
  const { t } = useTranslator()
  const path = explorer.use(({ location }) => location.path)
  const popup = explorer.use(({ locationPopup }) => locationPopup)
  const workspaces = useWorkspaces()
  const trail = useMemo(() => explorerTrail(path, workspaces), [path, workspaces])
  const bar = useRef<HTMLElement>(null)
  const ruler = useRef<HTMLDivElement>(null)
  // Index of the first crumb that is shown after the fold, which begins at 1. With 1 nothing is
  // hidden. With 3 in a trail of five, crumbs 1 and 2 go behind the ellipsis, and 0, 3 and 4 stay.
  const [foldEnd, setFoldEnd] = useState(1)
  const hidden = trail.slice(1, foldEnd)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the ruler draws the trail
  useLayoutEffect(() => {
    const fold = () => {
      // The ruler is measured, not the visible trail, because crumbs that are folded away have no
      // width there. Its last child is the ellipsis, so that width is passed apart from the
      // crumbs'.
      const widths = [...ruler.current!.children].map(widthOf)
      setFoldEnd(collapsedTrailRange(widths.slice(0, -1), widthOf(bar.current!), widths.at(-1)!)?.end ?? 1)
    }
    // Runs in a layout effect, before the browser paints, so a new trail is not seen with the fold
    // of the old one.
    fold()
    const sizes = new ResizeObserver(fold)
    // The fold depends on the room in the bar and on the widths of the crumbs, so either may call
    // for a new one.
    for (const element of [bar.current!, ruler.current!]) sizes.observe(element)
    return () => sizes.disconnect()
  }, [trail])

  const crumb = (segment: TrailSegment) => (
    <Crumb key={segment.path} segment={segment} isCurrent={segment === trail.at(-1)} />
  )

  return (
    <>
      <nav ref={bar} className="location-bar" aria-label={t('files.location.current')} title={path}>
        {crumb(trail[0]!)}
        {hidden.length > 0 && <Ellipsis hidden={hidden} />}
        {trail.slice(foldEnd).map(crumb)}
        <div ref={ruler} className="location-ruler" inert>
          {trail.map(crumb)}
          <Ellipsis hidden={[]} />
        </div>
      </nav>
      {popup && bar.current && (
        <div onMouseDownCapture={pressThroughPopup}>
          <LocationPopup
            key={JSON.stringify(popup)}
            request={popup}
            anchor={bar.current.getBoundingClientRect()}
          />
        </div>
      )}
    </>
  )
}

function Crumb({ segment: { name, path, kind }, isCurrent }: { segment: TrailSegment; isCurrent: boolean }) {
  const { t } = useTranslator()

  return (
    <span className="location-crumb">
      {kind === 'folder' && <ChevronRight />}
      <button
        type="button"
        aria-label={t('files.location.browse', { path })}
        aria-haspopup="dialog"
        aria-current={isCurrent ? 'location' : undefined}
        onClick={() => togglePopup({ kind: 'folder', path })}
      >
        {kind !== 'folder' && <FolderIcon isOpen />}
        {kind !== 'root' && <span>{withUnseenShown(name)}</span>}
      </button>
    </span>
  )
}

/**
 * The ruler draws one with nothing hidden, just for its width. The one in the trail hands its
 * segments to the popup, which lists them as places.
 */
function Ellipsis({ hidden }: { hidden: readonly TrailSegment[] }) {
  const { t } = useTranslator()

  return (
    <span className="location-crumb is-ellipsis">
      <ChevronRight />
      <button
        type="button"
        title={hidden.map(({ name }) => name).join(' / ')}
        aria-label={t('files.location.showHidden', { count: hidden.length })}
        aria-haspopup="dialog"
        onClick={() => togglePopup({ kind: 'hidden', segments: hidden })}
      >
        …
      </button>
    </span>
  )
}

function togglePopup(request: LocationPopupRequest): void {
  // Each click builds a new request object, so identity would never match. Comparing the text lets
  // a second click on the same crumb close the popup, while another crumb replaces it.
  const isOpen = JSON.stringify(explorer.getState().locationPopup) === JSON.stringify(request)
  explorer.setState({ locationPopup: isOpen ? null : request })
}

/** The popup's layer covers the trail, whose buttons shall work all the same. */
function pressThroughPopup(press: MouseEvent): void {
  // The popup's layer is on top at this point, so the whole stack of elements below the pointer is
  // searched for a button of the trail.
  const button = document
    .elementsFromPoint(press.clientX, press.clientY)
    .find(element => element.matches('.location-crumb > button'))
  // Other mouse buttons, and presses that are not above a crumb, go on to the popup as usual.
  if (press.button !== 0 || !(button instanceof HTMLElement)) return
  // The press is caught on its way down and ends here, so the popup does not handle it too. The
  // focus also stays where it is, and `click` then runs the button's own toggle.
  press.preventDefault()
  press.stopPropagation()
  button.click()
}

function widthOf(element: Element): number {
  return element.getBoundingClientRect().width
}
