import './modal-error.css'

/** Why a dialog is still there, or what has failed in it. */
export function ModalError({ text }: { text: string | null | undefined }) {
  if (!text) return null
  return (
    <p className="modal-error" role="alert">
      {text}
    </p>
  )
}
