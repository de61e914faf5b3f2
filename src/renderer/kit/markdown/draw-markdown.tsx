import type { Nodes } from 'hast'
import { type Components, type Jsx, toJsxRuntime } from 'hast-util-to-jsx-runtime'
import type { ComponentProps, ReactNode } from 'react'
import { Fragment, jsx, jsxs } from 'react/jsx-runtime'
import { inPieces } from '../look/in-pieces'
import { childrenText } from './children-text'

/** Draws elements in another way. Addresses arrive as written, and are for `a` and `img` to judge. */
export type MarkdownElements = Partial<Components>

/** HTML is never drawn, links are text and images their alternative text, unless the caller draws them. */
export function drawMarkdown(tree: Nodes, elements?: MarkdownElements): ReactNode {
  return toJsxRuntime(tree, {
    Fragment,
    jsx: withTextInPieces(jsx),
    jsxs: withTextInPieces(jsxs),
    components: { ...INERT, ...elements },
  })
}

function withTextInPieces(draw: Jsx): Jsx {
  const drawChild = (child: unknown) => (typeof child === 'string' ? inPieces(child) : child)
  return (type, { children, ...props }, key) =>
    draw(
      type,
      { ...props, children: Array.isArray(children) ? children.map(drawChild) : drawChild(children) },
      key,
    )
}

const INERT: MarkdownElements = {
  a: ({ href, children }) => (
    <span className="markdown-link" title={href}>
      {children}
    </span>
  ),
  img: ({ alt }) => alt && inPieces(alt),
  // The only ones are those of task lists, which cannot be pressed.
  input: ({ checked }) => <input type="checkbox" ref={nameByItem} checked={checked} disabled />,
  th: props => <th {...props} className={cellClass(props)} />,
  td: props => <td {...props} className={cellClass(props)} />,
}

function cellClass({ children }: ComponentProps<'td'>): string | undefined {
  return /[^ ]{100}/.test(childrenText(children)) ? 'has-endless-word' : undefined
}

function nameByItem(box: HTMLInputElement | null): void {
  if (box) box.ariaLabel = box.closest('li')!.textContent.trim()
}
