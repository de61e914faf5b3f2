import { navigate } from '../explorer/navigate'

export function focusTree(): void {
  document.querySelector<HTMLElement>('.file-tree')?.focus({ preventScroll: true })
}

/** Goes to a folder, and leaves the keyboard in the tree. */
export function browseTo(path: string): void {
  void navigate(path)
  // A popup that closes now gives the keyboard back to its button first.
  requestAnimationFrame(focusTree)
}
