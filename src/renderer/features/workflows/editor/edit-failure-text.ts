/*
 * Picks the words for a failed edit: faulty YAML and a step name already in use have their own
 * translated texts, and any other failure goes through shownErrorMessage.
 */
import { shownErrorMessage } from '../../../../domain/error-message'
import { NodeExistsError } from '../../../../domain/workflows/edit-definition'
import { FaultyYamlError } from '../../../../domain/workflows/yaml-text'
import { t } from '../../../../locales/i18n'

/** Why a definition could not be changed. */
export function editFailureText(failure: unknown): string {
  if (failure instanceof FaultyYamlError) {
    return t('workflows.editor.fixYamlFirst', { error: failure.message })
  }
  if (failure instanceof NodeExistsError) return t('workflows.editor.nodeExists', { name: failure.node })
  return shownErrorMessage(failure)
}
