import { popupSlot } from '../../model/dialogs/popup-slot'

export const searchPalette = popupSlot<true>()

export function toggleSearch(): void {
  if (searchPalette.current()) searchPalette.close()
  else searchPalette.open(true)
}
