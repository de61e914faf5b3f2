/*
 * Renders the text field that names an entry, whether new or renamed, and turns its keys and loss
 * of focus into a commit or a cancel. The typed text lives in the explorer store's nameEdit, so
 * each change goes there and comes back through the edit property, from which the problem below
 * the field is worked out anew.
 */
import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import { type FileNameProblem, fileNameStem, forbidsName } from '../../../../domain/files/file-names'
import { t } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import {
  cancelInlineName,
  commitAndTypeOn,
  commitInlineName,
  mayCommit,
  nameProblemOf,
} from '../actions/inline-name'
import { explorer, type InlineNameEdit } from '../explorer/explorer-store'
import { focusTree } from './tree-focus'

const TEXTS = {
  rename: { label: 'newName', placeholder: undefined },
  'create-file': { label: 'newFileName', placeholder: 'filePlaceholder' },
  'create-directory': { label: 'newFolderName', placeholder: 'folderPlaceholder' },
} as const

/** The field in a row for its new name, with what is wrong about that below it. */
export function InlineNameField({ edit, isDirectory }: { edit: InlineNameEdit; isDirectory: boolean }) {
  const { t } = useTranslator()
  const field = useRef<HTMLInputElement>(null)
  const { label, placeholder } = TEXTS[edit.kind]
  const problem = nameProblemOf(edit)
  const isInvalid = forbidsName(problem)

  useLayoutEffect(() => {
    // Scrolling is left to the tree, which brings the edited line into view itself. Only the stem
    // is selected, so typing replaces that part of the name.
    const element = field.current!
    element.focus({ preventScroll: true })
    element.setSelectionRange(0, fileNameStem(element.value, isDirectory).length)
  }, [isDirectory])

  const followKeys = (press: KeyboardEvent) => {
    const { key, nativeEvent } = press
    // An Enter or Escape that belongs to an input method's composition must not end the edit.
    if (nativeEvent.isComposing) return
    if (key === 'Enter' && edit.kind === 'create-file' && mayCommit(edit)) {
      // The view that gets the keyboard now would make a line break of it.
      press.preventDefault()
      return commitAndTypeOn()
    }
    // An Enter that may not commit falls through to the return, so the field stays open.
    // Cancelling has to come before focusTree, since the blur that follows calls commitInlineName.
    if (key === 'Escape') cancelInlineName()
    else if (key === 'Enter' && mayCommit(edit)) void commitInlineName()
    else return
    focusTree()
  }

  return (
    <span className="inline-name">
      <input
        ref={field}
        type="text"
        spellCheck={false}
        aria-label={t(`files.explorer.inline.${label}`)}
        aria-invalid={isInvalid}
        placeholder={placeholder && t(`files.explorer.inline.${placeholder}`)}
        value={edit.value}
        onChange={event => explorer.setState({ nameEdit: { ...edit, value: event.target.value } })}
        onKeyDown={followKeys}
        onBlur={leave}
        onClick={click => click.stopPropagation()}
      />
      {problem && (
        <small className="floating-label" role={isInvalid ? 'alert' : 'status'}>
          {problemText(problem)}
        </small>
      )}
    </span>
  )
}

/** A look at another window leaves the name half typed. */
function leave({ target }: FocusEvent): void {
  // When the whole window loses focus, the field is still the document's activeElement, so nothing
  // is committed.
  if (document.activeElement !== target) void commitInlineName()
}

function problemText(problem: FileNameProblem): string {
  if ('name' in problem) return t(`files.nameProblem.${problem.kind}`, { name: problem.name })
  if ('path' in problem) return t('files.nameProblem.invalidPath', { path: problem.path })
  return t(`files.nameProblem.${problem.kind}`)
}
