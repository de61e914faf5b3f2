/*
 * Shows the names of a `TransferPlan` that are taken, and hands the user's choice with the
 * unchanged plan to `applyConflictChoice`. The dialog itself transfers nothing; canceling just
 * clears `conflictPlan` in the explorer store.
 */
import { shownName } from '../../../../domain/files/shown-name'
import type { TransferPlan } from '../../../../domain/files/transfer-plan'
import { Dialog } from '../../../kit/dialogs/dialog'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { EntryList } from '../../../kit/files/entry-list'
import { useTranslator } from '../../../kit/localization/use-translator'
import { explorer } from '../explorer/explorer-store'
import { removalKind } from './remove-entries'
import { applyConflictChoice } from './transfer-entries'

/** Asks what is to become of entries whose names are taken in the folder that they go to. */
export function ConflictDialog({ plan }: { plan: TransferPlan }) {
  const { t } = useTranslator()
  // Keeping both gets the focus and is also what submitting the form does, so pressing Enter at
  // once replaces nothing.
  const keepButton = useInitialFocus<HTMLButtonElement>()
  const { conflicts, transfers } = plan
  // A single conflict is named in the title, so the list of entries is left out. It also makes the
  // access to index 0 below valid.
  const isOne = conflicts.length === 1
  const title = isOne
    ? t('files.explorer.conflict.titleOne', { name: shownName(conflicts[0]!.source) })
    : t('files.explorer.conflict.titleMany', { count: conflicts.length })
  const cancel = () => explorer.setState({ conflictPlan: null })

  // Skipping is offered when something would be left to transfer: with 5 transfers and 3 conflicts
  // 2 remain, while with 3 and 3 it would come to the same as canceling.
  return (
    <Dialog
      role="alertdialog"
      title={title}
      explanation={t(`files.explorer.conflict.${removalKind()}${isOne ? 'One' : 'Many'}`)}
      onSubmit={() => applyConflictChoice(plan, 'keep')}
      onClose={cancel}
      footer={
        <>
          <button type="button" className="button" onClick={cancel}>
            {t('common.actions.cancel')}
          </button>
          {transfers.length > conflicts.length && (
            <button type="button" className="button" onClick={() => applyConflictChoice(plan, 'skip')}>
              {t('common.actions.skip')}
            </button>
          )}
          <button
            type="button"
            className="button danger-button"
            onClick={() => applyConflictChoice(plan, 'replace')}
          >
            {t('files.explorer.conflict.replace')}
          </button>
          <button ref={keepButton} type="submit" className="primary-button">
            {t('files.explorer.conflict.keepBoth')}
          </button>
        </>
      }
    >
      {!isOne && (
        <EntryList entries={conflicts.map(({ source, isDirectory }) => ({ path: source, isDirectory }))} />
      )}
    </Dialog>
  )
}
