/** Longer values say nothing to a reader. */
const ATTRIBUTE_MAX = 1000

/**
 * The element, to read its members from. A form puts its fields before them: with `<input name="parentNode">` in it,
 * `form.parentNode` is that input. Comparing `localName` with that of another element needs no such care.
 */
export function plain<Type extends Node | ParentNode>(element: Type): Type {
  return element instanceof HTMLFormElement ? (plainForm(element) as Node as Type) : element
}

const plainForms = new WeakMap<HTMLFormElement, HTMLFormElement>()

function plainForm(form: HTMLFormElement): HTMLFormElement {
  const known = plainForms.get(form)
  if (known) return known
  const members = new Proxy(HTMLFormElement.prototype, {
    get(prototype, name) {
      const member = Reflect.get(prototype, name, form)
      return typeof member === 'function' ? member.bind(form) : member
    },
  })
  plainForms.set(form, members)
  return members
}

export function attributeOf(element: Element, name: string): string | null {
  return plain(element).getAttribute(name)?.slice(0, ATTRIBUTE_MAX) ?? null
}
