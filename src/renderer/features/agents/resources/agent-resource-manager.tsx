/*
 * Lets the user browse, preview, open and delete the skills or rules found for one machine. A
 * `ResourceBrowsing` made here holds the chosen workspace, the results, the busy and error state
 * and a pending deletion, and the child components get that same object. An effect searches again
 * when the kind or the searched places change. Results are split by scope into a global group and
 * one for the workspace, and a pending deletion brings up the confirmation on top.
 */
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import type { AgentResource } from '../../../../domain/agents/agent-resources'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import { RefreshButton } from '../../../kit/look/refresh-button'
import { AppSelect } from '../../../kit/popups/app-select'
import { shell, useShell } from '../../../model/state/shell-store'
import { ManagementHeading } from '../management/management-heading'
import { AgentResourceGroup } from './agent-resource-group'
import { DeleteConfirmation } from './delete-confirmation'
import { DiscoveryPathEditor } from './discovery-path-editor'
import { ResourceBrowsing, type ResourceKind } from './resource-browsing'
import { ResourcePreview } from './resource-preview'
import './agent-resource-manager.css'

interface AgentResourceManagerProps {
  /**
   * Decides what `load` searches for and which texts appear. The discovery paths can be edited for
   * 'skills' only.
   */
  kind: ResourceKind
  /** In the workspace, or in the shown one for null. */
  onOpenInEditor: (path: string, workspaceId: string | null) => void
}

/** The skills or the rules that the machine's agents read. */
export function AgentResourceManager({ kind, onOpenInEditor }: AgentResourceManagerProps) {
  const { t } = useTranslator()
  // The initializer runs once, so browsing starts at the workspace that is selected in the shell
  // at that moment. Later the two go separate ways: the choice here does not follow the shell.
  const [browsing] = useState(() => new ResourceBrowsing(shell.getState().selectedWorkspaceId))
  const [isEditingPaths, setEditingPaths] = useState(false)
  const workspaces = useShell(({ snapshot }) => snapshot?.workspaces)
  const discoveryPaths = useShell(({ preferences }) => preferences.skillDiscoveryPaths)
  const { workspaceId, resources, isBusy, error, deletion } = useStore(browsing.store)
  // Undefined when no workspace is chosen, but also when the chosen one is not in the snapshot.
  // The select then falls back to its empty entry and a note replaces the workspace group.
  const workspace = workspaces?.find(({ id }) => id === workspaceId)
  // Turned into text so that the effect compares by value: a snapshot or preferences object that
  // is new but says the same does not start another search. A missing root path becomes null in
  // the array, so the text changes as soon as the workspace turns up or goes.
  const searched = JSON.stringify([workspace?.rootPath, discoveryPaths])

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was searched decides when to search again
  useEffect(() => void browsing.load(kind), [browsing, kind, searched])

  // Both groups are cut from the same result, so changing the workspace needs a new search and not
  // just another filter.
  const inScope = (scope: AgentResource['scope']) => resources.filter(resource => resource.scope === scope)
  const isAboutSkills = kind === 'skills'
  // A global resource belongs to no workspace, so it is passed on with null and opens in the shown
  // one. A workspace resource goes with the workspace chosen here, which may differ from the shown
  // one.
  const openInEditor = ({ path, scope }: AgentResource) =>
    onOpenInEditor(path, scope === 'workspace' ? workspaceId : null)

  return (
    <div className="agent-resources">
      <ManagementHeading
        title={t(`agents.resources.${kind}`)}
        description={t(`agents.resources.${kind}Description`)}
      >
        {isAboutSkills && (
          <button
            type="button"
            className="button"
            aria-expanded={isEditingPaths}
            disabled={isBusy}
            onClick={() => setEditingPaths(!isEditingPaths)}
          >
            {t('agents.resources.discoveryPaths')}
          </button>
        )}
        <RefreshButton
          label={t(isAboutSkills ? 'agents.resources.refreshSkills' : 'agents.resources.refreshRules')}
          refreshing={isBusy}
          onRefresh={() => browsing.load(kind)}
        />
      </ManagementHeading>
      {isAboutSkills && (
        <DiscoveryPathEditor
          isOpen={isEditingPaths}
          browsing={browsing}
          onClose={() => setEditingPaths(false)}
        />
      )}
      <div className="resource-workspace">
        {t('agents.resources.workspace')}
        <AppSelect
          ariaLabel={t('agents.resources.resourceWorkspace')}
          options={[
            { value: '', label: t('agents.resources.noWorkspace') },
            ...(workspaces ?? []).map(one => ({ value: one.id, label: workspaceName(one) })),
          ]}
          value={workspace?.id ?? ''}
          onChange={id => browsing.chooseWorkspace(id || null)}
        />
      </div>
      <ModalError text={error} />
      <div className="resource-panes">
        <section
          className="resource-list"
          aria-label={t(isAboutSkills ? 'agents.resources.skillsList' : 'agents.resources.rulesList')}
        >
          <h4>
            {t(isAboutSkills ? 'agents.resources.skillsList' : 'agents.resources.rulesList')}
            <small>{t('agents.resources.files', { count: resources.length })}</small>
          </h4>
          <AgentResourceGroup
            title={t('agents.resources.global')}
            kind={kind}
            resources={inScope('global')}
            browsing={browsing}
          />
          {workspace ? (
            <AgentResourceGroup
              key={workspace.id}
              title={workspaceName(workspace)}
              kind={kind}
              resources={inScope('workspace')}
              browsing={browsing}
            />
          ) : (
            <p className="empty-note">
              {t(
                isAboutSkills
                  ? 'agents.resources.selectWorkspaceSkills'
                  : 'agents.resources.selectWorkspaceRules',
              )}
            </p>
          )}
        </section>
        <ResourcePreview kind={kind} browsing={browsing} onOpenInEditor={openInEditor} />
      </div>
      {deletion && <DeleteConfirmation deletion={deletion} browsing={browsing} />}
    </div>
  )
}
