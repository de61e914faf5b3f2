/*
 * Shows the selected resource with its place, its buttons and its text. The text runs from the
 * store through a cut, `withUnseenShown` and `withReadableHead` into a Markdown reading. It is
 * drawn formatted only if `hidesInMarkdown` finds nothing missing and the drawn result has no word
 * gaps, and otherwise as plain text in a `pre`. `FormattedText` writes out the addresses of links
 * and the languages of code, which `hidesInMarkdown` relies on when it counts them as shown.
 */
import { SquarePen, Trash2 } from 'lucide-react'
import { type MouseEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useStore } from 'zustand'
import {
  type AgentResource,
  agentResourceKey,
  agentResourceName,
} from '../../../../domain/agents/agent-resources'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { activeLocale } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { childrenText } from '../../../kit/markdown/children-text'
import type { MarkdownElements } from '../../../kit/markdown/draw-markdown'
import { MarkdownPart } from '../../../kit/markdown/markdown-part'
import { type Reading, useReadings } from '../../../kit/markdown/use-readings'
import { openDocumentLink } from '../../../model/machines/open-machine-link'
import { hidesInMarkdown } from './hides-in-markdown'
import type { ResourceBrowsing, ResourceKind } from './resource-browsing'
import { hasWordGaps, withWordGapsClosed } from './word-gaps'

/**
 * Counted in UTF-16 units of the text as read, before unseen characters are made visible.
 */
const RESOURCE_PREVIEW_CHARS = 8000

interface ResourcePreviewProps {
  kind: ResourceKind
  browsing: ResourceBrowsing
  onOpenInEditor: (resource: AgentResource) => void
}

export function ResourcePreview({ kind, browsing, onOpenInEditor }: ResourcePreviewProps) {
  const { t } = useTranslator()
  const { resources, selectedKey, content, isBusy } = useStore(browsing.store)
  // Undefined when nothing is selected. The note that there are no resources waits until `isBusy`
  // is false, so it does not flash up during a load.
  const resource = resources.find(one => agentResourceKey(one) === selectedKey)

  return (
    <section className="resource-preview" aria-label={t('agents.resources.fileContents')}>
      <h4>
        {t('agents.resources.fileContents')}
        {resource && (
          <small>
            {t('agents.resources.providerScope', {
              provider: resource.provider,
              scope: t(`agents.resources.scope.${resource.scope}`),
            })}
          </small>
        )}
      </h4>
      {resource && (
        <>
          <div className="resource-place">
            <div>
              <b>{agentResourceName(resource)}</b>
              <small title={resource.path}>{withUnseenShown(resource.path)}</small>
            </div>
            {resource.deletePath && <DeleteSkillButton resource={resource} browsing={browsing} />}
            <button type="button" className="button" onClick={() => onOpenInEditor(resource)}>
              <SquarePen />
              {t('agents.resources.openInEditor')}
            </button>
          </div>
          {content === null ? (
            <p className="empty-note appears-late">{t('agents.resources.loadingContent')}</p>
          ) : (
            <PreviewText key={selectedKey} text={content} browsing={browsing} />
          )}
        </>
      )}
      {!resource && !isBusy && (
        <p className="empty-note">
          {t(kind === 'skills' ? 'agents.resources.noSkills' : 'agents.resources.noRules')}
        </p>
      )}
    </section>
  )
}

function DeleteSkillButton({ resource, browsing }: { resource: AgentResource; browsing: ResourceBrowsing }) {
  const { t } = useTranslator()
  const isBusy = useStore(browsing.store, ({ isBusy }) => isBusy)
  const name = agentResourceName(resource)
  // Present because the button is drawn only for resources with a `deletePath`. Where it equals
  // the resource's own path, the skill is a single file, and the question speaks of a file.
  const path = resource.deletePath!

  return (
    <IconButton
      label={t('agents.resources.deleteNamed', { name })}
      title={t('agents.resources.deleteSkill')}
      disabled={isBusy}
      onClick={() =>
        browsing.askToDelete({ kind: path === resource.path ? 'file' : 'skill', label: name, path })
      }
    >
      <Trash2 />
    </IconButton>
  )
}

/**
 * Agents read all of it, so their user should: as it is written where the format would hide something. A long text ends
 * early, and says so at its end.
 */
function PreviewText({ text, browsing }: { text: string; browsing: ResourceBrowsing }) {
  const { t } = useTranslator()
  const view = useRef<HTMLDivElement>(null)
  // The parent gives this component the selected key as its `key`, so another resource starts with
  // fresh state and not with the end or the gaps of the last one.
  const [isAtEnd, setAtEnd] = useState(false)
  const shown = withUnseenShown(text.slice(0, RESOURCE_PREVIEW_CHARS))
  // The head is rewritten after the cut. One whose closing `---` lies beyond the limit is not
  // matched and stays as written.
  const [reading] = useReadings(useMemo(() => [withReadableHead(shown)], [shown]))
  // Holds the reading itself and not a flag. A later reading is another object and gets its own
  // chance to be drawn formatted.
  const [readingWithGaps, setReadingWithGaps] = useState<Reading>()
  const isFormatted = reading && reading !== readingWithGaps && isWhole(reading)
  const isCut = text.length > RESOURCE_PREVIEW_CHARS
  const limit = RESOURCE_PREVIEW_CHARS.toLocaleString(activeLocale())

  // Gaps can be measured only once the text is drawn. A layout effect runs before the browser
  // paints, so the user does not see the formatted text give way to the plain one. The switch
  // changes `isFormatted`, which runs the effect again for the `pre`.
  useLayoutEffect(() => {
    if (!reading) return
    if (isFormatted && hasWordGaps(view.current!)) setReadingWithGaps(reading)
    // A text that fits its view never scrolls, so `onScroll` alone would leave the note about the
    // limit unseen.
    setAtEnd(isScrolledToEnd(view.current!))
  }, [reading, isFormatted])

  return (
    <>
      <div
        ref={view}
        className="resource-text"
        onScroll={({ currentTarget }) => setAtEnd(isScrolledToEnd(currentTarget))}
      >
        {reading && isFormatted && <FormattedText reading={reading} browsing={browsing} />}
        {reading && !isFormatted && <pre>{withWordGapsClosed(shown)}</pre>}
      </div>
      {isCut && isAtEnd && (
        <p className="resource-limit">{t('agents.resources.previewLimited', { limit })}</p>
      )}
    </>
  )
}

function isWhole({ text, result }: Reading): boolean {
  // A result that is not an object is no formatted tree, and the plain text is drawn. The
  // comparison uses the reading's own text, with the head already fenced, because the tree was
  // made from that.
  return typeof result === 'object' && !hidesInMarkdown(text, result)
}

function isScrolledToEnd({ scrollHeight, scrollTop, clientHeight }: HTMLElement): boolean {
  // `scrollTop` may be a fraction while the two heights are rounded. At 1000 - 599.5 - 400 the
  // rest is 0.5, which still is the end.
  return scrollHeight - scrollTop - clientHeight <= 2
}

function FormattedText({ reading, browsing }: { reading: Reading; browsing: ResourceBrowsing }) {
  const elements = useMemo<MarkdownElements>(
    () => ({
      // The address follows the link's text unless the text already says it, so a link cannot lead
      // elsewhere unnoticed.
      a: ({ href = '', children }) => (
        <>
          <a href={href} onClick={click => openOutside(click, href, browsing)}>
            {children}
          </a>
          {!isAddress(childrenText(children), href) && <small> {href}</small>}
        </>
      ),
      // `language-js` is drawn as a small `js` on a line of its own above the code. Code without a
      // class gets no such line.
      code: ({ className, children }) => (
        <code>
          {className && <small>{`${className.replace('language-', '')}\n`}</small>}
          {children}
        </code>
      ),
      table: ({ children }) => <table ref={fitIntoView}>{children}</table>,
    }),
    [browsing],
  )
  return <MarkdownPart reading={reading} elements={elements} />
}

/** Columns that take more than their share of the room may break their words. */
function fitIntoView(table: HTMLTableElement | null): void {
  // React also calls a ref with null when the table goes away.
  if (!table || table.scrollWidth <= table.clientWidth) return
  const cells = [...table.rows].flatMap(row => [...row.cells])
  // In a view of 600 pixels, three columns have a share of 200 each. Only cells wider than that
  // may break inside words, so narrow columns keep theirs whole.
  const share = table.clientWidth / table.rows[0]!.cells.length
  const broad = cells.filter(({ offsetWidth }) => offsetWidth > share)
  for (const { style } of broad) style.overflowWrap = 'anywhere'
}

/** Those without a link around them may lack their beginning. */
function isAddress(text: string, href: string): boolean {
  return ['', 'http://', 'mailto:'].some(beginning => beginning + text === href)
}

/** Skills begin with a few lines of YAML, which Markdown would take for one long heading. */
function withReadableHead(text: string): string {
  // Matches only at the very start and up to the first line that is just `---`. The replacement is
  // a function because a `$` in the head would have a meaning in a replacement string.
  return text.replace(/^---\n(.*?)\n---(?=\n|$)/s, (_, head) => `\`\`\`yaml\n${head}\n\`\`\``)
}

function openOutside(click: MouseEvent, address: string, browsing: ResourceBrowsing): void {
  // Comes before the check, so the window itself never follows a link. Anything but http and
  // https, a relative path for example, does nothing when clicked.
  click.preventDefault()
  if (/^https?:\/\//i.test(address)) {
    openDocumentLink(address).catch(failure => browsing.showFailure(failure))
  }
}
