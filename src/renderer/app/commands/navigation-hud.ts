/** Tells for a moment where a command has led. */
export function showNavigationHUD(title: string, label: string): void {
  // The window shows it anyway, only less plainly.
  quilfen.showNavigationHUD(title, label).catch(() => {})
}
