interface FoldedButtonsProps {
  /** The button of the menu. */
  menuButton: HTMLElement
  onClose: () => void
}

/** What a narrow bar has no room for, as the first entries of the menu that stands in it. */
export function FoldedButtons({ menuButton, onClose }: FoldedButtonsProps) {
  const bar = menuButton.closest('.view-bar')!
  const buttons = [...bar.querySelectorAll<HTMLButtonElement>('.is-foldable')].filter(
    button => !button.checkVisibility({ visibilityProperty: true }),
  )
  if (buttons.length === 0) return null
  const press = (button: HTMLButtonElement) => {
    onClose()
    button.click()
  }

  return (
    <>
      {buttons.map(button => {
        const name = button.ariaLabel ?? button.textContent
        return (
          <button
            key={name}
            type="button"
            className="row"
            role="menuitem"
            disabled={button.disabled}
            onClick={() => press(button)}
          >
            {name}
          </button>
        )
      })}
      <hr />
    </>
  )
}
