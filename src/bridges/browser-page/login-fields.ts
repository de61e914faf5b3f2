/** Names and labels of fields for an account, also in Korean. */
const ACCOUNT_HINT = /user|login|email|아이디|이메일/i
const ACCOUNT_TYPES = ['text', 'email', 'tel', '']

/** Whether the user signs in with this field. Those for new passwords and codes are none. */
export function isLoginField(field: unknown): field is HTMLInputElement {
  if (!(field instanceof HTMLInputElement) || field.disabled || field.readOnly || !isWide(field)) return false
  const autocomplete = autocompleteOf(field)
  if (/one-time-code|new-password/.test(autocomplete)) return false
  if (field.type === 'password' || autocomplete.split(' ').includes('username')) return true
  if (!ACCOUNT_TYPES.includes(field.type)) return false
  const hint = `${field.name} ${field.id} ${field.ariaLabel ?? ''}`
  return field.type === 'email' || ACCOUNT_HINT.test(hint) || passwordInputs(field.form).length > 0
}

/** The field for the name of the account among those of a form or document. */
export function loginAccount(root: ParentNode): HTMLInputElement | undefined {
  const fields = [...root.querySelectorAll('input')].filter(
    field => field.type !== 'password' && isLoginField(field),
  )
  return (
    fields.find(field => autocompleteOf(field).split(' ').includes('username')) ??
    fields.find(({ type }) => type === 'email') ??
    fields[0]
  )
}

export function passwordInputs(root: ParentNode | null): HTMLInputElement[] {
  return [...(root?.querySelectorAll<HTMLInputElement>('input[type="password" i]') ?? [])]
}

/** The field whose password the user sends away, a new one before the old. Sites that do not say which is new ask for it twice. */
export function submittedPassword(root: ParentNode): HTMLInputElement | undefined {
  const filled = passwordInputs(root).filter(
    field =>
      isWide(field) && !field.disabled && field.value !== '' && autocompleteOf(field) !== 'one-time-code',
  )
  const isRepeated = ({ value }: HTMLInputElement) => filled.filter(field => field.value === value).length > 1
  return (
    filled.find(field => autocompleteOf(field) === 'new-password') ?? filled.find(isRepeated) ?? filled[0]
  )
}

function autocompleteOf(field: HTMLInputElement): string {
  return field.autocomplete.toLowerCase()
}

function isWide(field: HTMLInputElement): boolean {
  return field.getBoundingClientRect().width > 0
}
