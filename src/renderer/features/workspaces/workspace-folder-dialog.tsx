/*
 * Leads through up to two steps: a name, then a folder. The outer component holds the name and the
 * current step, so going back from the folder finds the name as it was typed. The folder step owns
 * one FolderBrowsing, which it opens on mounting, leaves on unmounting and shares with the folder
 * list. Submitting asks that object for the folder and passes name and folder to the caller, who
 * also has to close the dialog.
 */
import { X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { shownErrorMessage } from '../../../domain/error-message'
import { withUnseenShown } from '../../../domain/prompts/quoted'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { Dialog } from '../../kit/dialogs/dialog'
import { ModalError } from '../../kit/dialogs/modal-error'
import { controlShortcutLabel } from '../../kit/keys/shortcut-label'
import { TranslatedText } from '../../kit/localization/translated-text'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { holdTyping } from '../../model/selection/hold-typing'
import { FolderBrowser } from './folder-browser'
import { chosenFolder, FolderBrowsing } from './folder-browsing'
import './workspace-folder-dialog.css'

interface WorkspaceFolderDialogProps {
  machineName: string
  /** The workspace that gets another folder. Without one, a new workspace is made. */
  workspace?: Workspace
  /** The folder to begin in; the home folder when left out. */
  initialPath?: string
  onCancel: () => void
  /** What it rejects with is shown, and the dialog stays open. */
  onSubmit: (name: string, folder: string) => Promise<void>
}

/** Asks for a new workspace's name and folder, or for another folder of a workspace. */
export function WorkspaceFolderDialog(props: WorkspaceFolderDialogProps) {
  // Kept as typed, spaces included, so that the field does not fight the user. The folder step
  // gets it trimmed: " app " is submitted as "app".
  const [name, setName] = useState('')
  // An existing workspace starts at the folder, as its name is not asked for. The prop is read on
  // the first render only, so a later change of it does not switch the step.
  const [isNamed, setIsNamed] = useState(props.workspace !== undefined)

  return isNamed ? (
    <FolderStep {...props} name={name.trim()} onBack={() => setIsNamed(false)} />
  ) : (
    <NameStep {...props} name={name} onChange={setName} onContinue={() => setIsNamed(true)} />
  )
}

interface NameStepProps extends WorkspaceFolderDialogProps {
  name: string
  onChange: (name: string) => void
  onContinue: () => void
}

function NameStep({ machineName, name, onChange, onContinue, onCancel }: NameStepProps) {
  const { t } = useTranslator()
  // Spaces alone count as no name. The submit handler checks this as well as the button, since
  // Enter with Command or Control calls the handler without going through the button.
  const isBlank = name.trim() === ''

  return (
    <Dialog
      label={t('shell.workspaceFolder.chooseOn', { machine: machineName })}
      title={t('shell.workspaceFolder.newWorkspace')}
      explanation={t('shell.workspaceFolder.nameFirst')}
      onSubmit={() => !isBlank && onContinue()}
      onClose={onCancel}
      closesOnOutsidePress
      submitsByShortcut
      footer={
        <>
          <button type="button" className="button" onClick={onCancel}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button" disabled={isBlank}>
            {t('shell.workspaceFolder.chooseDirectory')}
          </button>
        </>
      }
    >
      <label className="field">
        <span>{t('shell.workspaceFolder.nameLabel')}</span>
        <input
          type="text"
          maxLength={120}
          placeholder={t('shell.workspaceFolder.namePlaceholder')}
          value={name}
          onChange={event => onChange(event.target.value)}
        />
      </label>
      <CloseButton isDisabled={false} onClose={onCancel} />
    </Dialog>
  )
}

interface FolderStepProps extends WorkspaceFolderDialogProps {
  /**
   * Already trimmed. Empty when an existing workspace gets another folder.
   */
  name: string
  onBack: () => void
}

function FolderStep({
  machineName,
  workspace,
  initialPath = '',
  name,
  onBack,
  onCancel,
  onSubmit,
}: FolderStepProps) {
  const { t } = useTranslator()
  // The function form makes one object for as long as the step is mounted, where a plain `new`
  // would build another on each render. Going back to the name unmounts the step, so the next
  // visit begins browsing afresh.
  const [browsing] = useState(() => new FolderBrowsing())
  const folder = useStore(browsing.store, chosenFolder)
  const [isSubmitting, setIsSubmitting] = useState(false)
  const [error, setError] = useState<string | null>(null)

  // Browsing starts at the given path and is left when the step goes away. Should the path change,
  // the cleanup leaves the old place before the new one is opened.
  useEffect(() => {
    void browsing.open(initialPath)
    return () => browsing.leave()
  }, [browsing, initialPath])

  // A failure, whether in settling the folder or in the caller's work, ends as text in the dialog
  // instead of rejecting. The error of an earlier attempt is cleared first, so it does not stand
  // beside a running one.
  const save = async () => {
    setIsSubmitting(true)
    setError(null)
    try {
      const chosen = await browsing.chooseFolder()
      // Without a folder nothing is submitted and no error appears; the dialog simply stays for
      // another try.
      if (chosen) await onSubmit(name, chosen)
    } catch (failure) {
      setError(shownErrorMessage(failure))
    }
    // Reached after success and failure alike, because the catch ends the error. After a success
    // the dialog may be gone already, and React then ignores the update.
    setIsSubmitting(false)
  }
  const submit = () => {
    // The disabled button does not stop the keyboard shortcut, so a second submission during the
    // first is turned away here.
    if (isSubmitting) return
    // What is typed on is meant for the terminal of the new one.
    return workspace ? save() : holdTyping(save)
  }
  // Escape and a press outside come through here and do nothing while a submission runs, so that
  // its error still has a dialog to appear in. The two buttons that leave are disabled for the
  // same time.
  const cancel = () => {
    if (!isSubmitting) onCancel()
  }

  const machine = { machine: machineName }
  // The wording has to match what the footer's first button does: with a workspace it cancels the
  // dialog, without one it goes back to the name.
  const texts = workspace
    ? {
        label: t('shell.workspaceFolder.changeOn', machine),
        title: t('shell.workspaceFolder.changeFor', { name: workspace.label }),
        back: t('common.actions.cancel'),
        submit: isSubmitting ? t('common.states.saving') : t('shell.workspaceFolder.useFolder'),
      }
    : {
        label: t('shell.workspaceFolder.chooseOn', machine),
        title: name,
        back: t('common.actions.back'),
        submit: isSubmitting ? t('shell.workspaceFolder.creating') : t('shell.workspaceFolder.create'),
      }

  return (
    <Dialog
      label={texts.label}
      title={texts.title}
      explanation={
        <TranslatedText
          i18nKey="shell.workspaceFolder.browsingOn"
          values={machine}
          components={{ strong: <strong /> }}
        />
      }
      onSubmit={submit}
      onClose={cancel}
      closesOnOutsidePress
      submitsByShortcut
      footer={
        <>
          <button
            type="button"
            className="button"
            disabled={isSubmitting}
            onClick={workspace ? onCancel : onBack}
          >
            {texts.back}
          </button>
          <button type="submit" className="primary-button" disabled={!folder || isSubmitting}>
            {texts.submit}
            {!isSubmitting && <kbd>{controlShortcutLabel('Meta+Enter')}</kbd>}
          </button>
        </>
      }
    >
      <FolderBrowser browsing={browsing} />
      <ModalError text={error} />
      <dl className="workspace-folder-choice">
        <dt>{t('shell.workspaceFolder.mainDirectory')}</dt>
        <dd title={folder} className={folder ? undefined : 'appears-late'}>
          {folder ? withUnseenShown(folder) : t('shell.workspaceFolder.noDirectory')}
        </dd>
      </dl>
      <CloseButton isDisabled={isSubmitting} onClose={onCancel} />
    </Dialog>
  )
}

/**
 * Shared by both steps. The name step keeps it enabled, while the folder step disables it during a
 * submission.
 */
function CloseButton({ isDisabled, onClose }: { isDisabled: boolean; onClose: () => void }) {
  const { t } = useTranslator()

  return (
    <IconButton
      className="workspace-folder-close"
      label={t('shell.workspaceFolder.close')}
      disabled={isDisabled}
      onClick={onClose}
    >
      <X />
    </IconButton>
  )
}
