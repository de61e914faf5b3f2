import { type RefObject, useLayoutEffect, useRef } from 'react'
import { isCalm } from '../../kit/look/calm'

const SLIDE = { duration: 150, easing: 'cubic-bezier(.2, .8, .2, 1)' }

/** Lets the tabs of a strip slide to their new places whenever the key of their order changes. */
export function useTabReorderAnimation(strip: RefObject<HTMLElement | null>, orderKey: string): void {
  const places = useRef(new Map<string, number>())

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for what the tabs' places depend on
  useLayoutEffect(() => {
    const before = places.current
    places.current = new Map()
    for (const tab of strip.current!.querySelectorAll<HTMLElement>('[data-view-tab-key]')) {
      const { offsetLeft, dataset } = tab
      const distance = (before.get(dataset.viewTabKey!) ?? offsetLeft) - offsetLeft
      places.current.set(dataset.viewTabKey!, offsetLeft)
      if (distance !== 0 && !isCalm() && !tab.classList.contains('is-dragging')) {
        tab.animate([{ transform: `translateX(${distance}px)` }, { transform: 'none' }], SLIDE)
      }
    }
  }, [strip, orderKey])
}
