/*
 * Turns the results of a file batch into one toast request. Failures get a heading by their kind
 * and a translated cause, and operations that were canceled before they started are counted apart.
 * The caller can replace the heading but not the causes.
 */
import type { FileOperation, FileOperationResult } from '../../../../domain/files/file-operations'
import { shownName } from '../../../../domain/files/shown-name'
import type { ToastRequest } from '../../../../domain/toasts/system-toast'
import { t } from '../../../../locales/i18n'

/** The title for several failures, and for the one of a named entry. */
export interface FailureHeading {
  title: string
  named: (name: string) => string
}

const FAILURE_KEYS = {
  move: 'move',
  copy: 'copy',
  delete: 'delete',
  trash: 'trash',
  'create-file': 'createFile',
  'create-directory': 'createDirectory',
} as const

/**
 * The first match wins, so the order matters for a message that fits several patterns.
 */
const CAUSES = [
  [/not valid text/i, 'notText'],
  [/file exists|already exists/i, 'exists'],
  [/no such file or directory|not found/i, 'missing'],
  [/permission denied|operation not permitted/i, 'permission'],
  [/directory not empty/i, 'notEmpty'],
] as const

/** One notice for all that a batch has not done, null when it has done everything. */
export function fileOperationFailureToast(
  results: readonly FileOperationResult[],
  ownHeading?: FailureHeading,
): ToastRequest | null {
  // Results without an error, whether done or canceled, drop out here.
  const failures = results.flatMap(({ operation: { kind, path }, error }) =>
    error === undefined ? [] : [{ kind, name: shownName(path), error: fileErrorMessage(error, path) }],
  )
  const canceled = results.filter(result => result.canceled).length
  const [first] = failures
  if (!first) {
    if (canceled === 0) return null
    return {
      tone: 'info',
      title: t('files.operations.canceled'),
      detail: t('files.operations.notStarted', { canceled }),
    }
  }

  // Two failed trash operations share their heading, while one trash and one create-file give
  // undefined, and so the mixed heading.
  const sharedKind = failures.every(({ kind }) => kind === first.kind) ? first.kind : undefined
  const heading = ownHeading ?? failureHeading(sharedKind)
  // A lone failure is named in the title if nothing was canceled. Otherwise the form with counts
  // is needed, as it also tells how many were not started.
  if (failures.length === 1 && canceled === 0) {
    return { tone: 'error', title: heading.named(first.name), detail: first.error }
  }
  const counts = { failed: failures.length, total: results.length }
  return {
    tone: 'error',
    title: heading.title,
    detail:
      canceled > 0
        ? t('files.operations.failedSomeNotStarted', { ...counts, canceled })
        : t('files.operations.failedSome', counts),
    items: failures.map(({ name, error }) => t('files.operations.itemError', { name, error })),
  }
}

export function failureHeading(kind?: FileOperation['kind']): FailureHeading {
  const key = kind ? FAILURE_KEYS[kind] : 'mixed'
  return {
    title: t(`files.operations.failure.${key}`),
    named: name => t(`files.operations.failureNamed.${key}`, { name }),
  }
}

function fileErrorMessage(message: string, path: string): string {
  // When no pattern fits, the empty fallback leaves `cause` undefined, and the message is shown as
  // it came.
  const [, cause] = CAUSES.find(([words]) => words.test(message)) ?? []
  if (!cause) return message
  // U+FFFD stands in for bytes that could not be decoded. Such a path no longer matches the name
  // on the disk, so the entry seems missing though its name is the trouble.
  const isUnnameable = cause === 'missing' && path.includes('\ufffd')
  return t(`files.operations.cause.${isUnnameable ? 'notText' : cause}`)
}
