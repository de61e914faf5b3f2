/*
 * Frames the panels it is given as the tabs of one dialog and shows the content of one at a time.
 * The tab it opens on only seeds local state, which the tab bar changes from then on. The shared
 * management state starts with the mounted dialog and is reset when it goes, so drafts and results
 * last across tabs but not beyond the dialog.
 */
import { X } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import type { AgentManagementTab } from '../../../../domain/settings/settings-pages'
import { Dialog } from '../../../kit/dialogs/dialog'
import { DialogTabs } from '../../../kit/dialogs/dialog-tabs'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { agentManagement } from './agent-management'
import { startManagement } from './operations'
import './agent-management-dialog.css'

export interface AgentManagementPanel {
  tab: AgentManagementTab
  icon: ReactNode
  content: ReactNode
  /** Neighbours that share a view keep what it holds when the user goes from one to the other. */
  view?: string
}

interface AgentManagementDialogProps {
  initialTab: AgentManagementTab
  panels: readonly [AgentManagementPanel, ...AgentManagementPanel[]]
}

/** The frame around all that concerns the coding agents of the window's machine. */
export function AgentManagementDialog({ initialTab, panels }: AgentManagementDialogProps) {
  const { t } = useTranslator()
  const [shownTab, setShownTab] = useState(initialTab)
  // startManagement returns its own clean-up, which the arrow passes on to React. The empty list
  // ties both to mounting and unmounting.
  useEffect(() => startManagement(), [])
  // A tab without a panel falls back to the first one, which the tuple type of panels guarantees.
  const shown = panels.find(({ tab }) => tab === shownTab) ?? panels[0]

  return (
    <Dialog title={t('agents.management.title')} onClose={agentManagement.close} closesOnOutsidePress>
      <DialogTabs
        label={t('agents.management.sections')}
        tabs={panels.map(({ tab, icon }) => ({ tab, icon, name: t(`agents.management.tabs.${tab}`) }))}
        shown={shown.tab}
        onShow={setShownTab}
      />
      <div
        key={shown.view ?? shown.tab}
        className="agent-management-content"
        role="tabpanel"
        aria-label={t(`agents.management.tabs.${shown.tab}`)}
      >
        {shown.content}
      </div>
      <IconButton
        className="agent-management-close"
        label={t('agents.management.close')}
        onClick={agentManagement.close}
      >
        <X />
      </IconButton>
    </Dialog>
  )
}
