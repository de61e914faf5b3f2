import type { PageCommand } from '../../domain/browser-automation/page-command'
import { UPLOAD_TARGET_ATTRIBUTE } from '../../domain/browser-automation/page-names'
import { connectedElement, resolve } from './document-state'
import { isDisabled, isFileInput } from './element-tests'

/** How an element takes files. With a nonce it is marked, so that the core finds it from outside. */
export function uploadTarget({ ref, nonce }: PageCommand): object {
  const element = resolve(ref)
  if (isDisabled(element)) throw new Error('Element is not available for interaction.')
  if (!isFileInput(element)) return { direct: false }
  if (nonce) element.setAttribute(UPLOAD_TARGET_ATTRIBUTE, nonce)
  return { direct: true, accept: element.accept, multiple: element.multiple }
}

export function uploadUnmark({ ref, nonce }: PageCommand): object {
  const element = connectedElement(ref)
  if (element?.getAttribute(UPLOAD_TARGET_ATTRIBUTE) === nonce)
    element?.removeAttribute(UPLOAD_TARGET_ATTRIBUTE)
  return {}
}
