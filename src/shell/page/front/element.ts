type Content = Node | string | undefined | false

/** Makes an element with properties and contents; a class name may hold several classes. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<Omit<HTMLElementTagNameMap[Tag], 'style'>>,
  ...contents: Content[]
): HTMLElementTagNameMap[Tag] {
  const made = Object.assign(document.createElement(tag), properties)
  made.append(...contents.filter(content => content !== undefined && content !== false))
  return made
}
