/** Whether the user wants things to move as little as possible. The style sheets ask by themselves. */
export function isCalm(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}

export function scrollBehavior(): ScrollBehavior {
  return isCalm() ? 'instant' : 'smooth'
}
