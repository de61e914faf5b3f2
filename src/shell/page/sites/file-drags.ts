import { pathOf } from '../file-paths'

/** Takes files at a place in the window's page. */
type TakeFiles = (paths: string[], x: number, y: number) => void

/**
 * Chromium gives no page the files that another one drags, or it itself. So those of this page are remembered, and the
 * core hands them to the site that they are dropped on.
 */
export function passFilesOn(takerAt: (x: number, y: number) => TakeFiles | undefined): void {
  let dragged: readonly File[] = []
  const takerOf = (event: DragEvent) => {
    const take = dragged.length > 0 ? takerAt(event.clientX, event.clientY) : undefined
    if (take) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    return take
  }
  // By then the application has put them in.
  addEventListener('dragstart', ({ dataTransfer }) => {
    dragged = Array.from(dataTransfer?.files ?? [])
  })
  const forget = () => {
    dragged = []
  }
  addEventListener('dragend', forget)
  // The end is not told when the dragged element has gone, but then the pointer moves again.
  addEventListener('pointermove', forget, true)
  addEventListener(
    'dragover',
    event => {
      if (takerOf(event)) event.dataTransfer!.dropEffect = 'copy'
    },
    true,
  )
  addEventListener(
    'drop',
    async event => {
      const { clientX, clientY } = event
      takerOf(event)?.(await Promise.all(dragged.map(pathOf)), clientX, clientY)
    },
    true,
  )
}
