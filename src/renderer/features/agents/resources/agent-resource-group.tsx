/*
 * Renders the resources of one scope as a list: loose ones directly, those of a plug-in behind a
 * row that expands. Grouping is worked out anew on each render from the flat `resources` array.
 * Selecting and asking to delete go to the shared `browsing` object, and the selection is read
 * back from its store, so the rows hold nothing but their expansion.
 */
import { ChevronDown, ChevronRight, File, Puzzle, Sparkles, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useStore } from 'zustand'
import {
  type AgentPlugin,
  type AgentResource,
  agentResourceKey,
  agentResourceName,
} from '../../../../domain/agents/agent-resources'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import type { ResourceBrowsing, ResourceKind } from './resource-browsing'

interface AgentResourceGroupProps {
  title: string
  kind: ResourceKind
  resources: readonly AgentResource[]
  browsing: ResourceBrowsing
}

/** What was found in one place: first what stands alone, then the plug-ins with what they hold. */
export function AgentResourceGroup({ title, kind, resources, browsing }: AgentResourceGroupProps) {
  const { t } = useTranslator()
  const standalone = resources.filter(({ plugin }) => !plugin)
  const plugins = new Map<string, AgentResource[]>()
  // Collects the plug-ins in one pass. A Map keeps insertion order, so the rows follow the first
  // appearance of each plug-in in `resources`.
  for (const resource of resources) {
    if (!resource.plugin) continue
    // The provider is part of the key because one folder can serve as a plug-in for two agents,
    // which then get a row each. The name would not do, as two folders may carry the same one.
    const key = `${resource.provider}:${resource.plugin.rootPath}`
    plugins.set(key, [...(plugins.get(key) ?? []), resource])
  }
  // Only skills get the subheadings. Rules are found without a plug-in, so there is nothing to set
  // apart.
  const isAboutSkills = kind === 'skills'

  return (
    <>
      <h5>
        {title} <small>{resources.length}</small>
      </h5>
      {isAboutSkills && standalone.length > 0 && (
        <h6 className="resource-subheading">{t('agents.resources.standaloneSkills')}</h6>
      )}
      {standalone.map(resource => (
        <AgentResourceItem key={agentResourceKey(resource)} resource={resource} browsing={browsing} />
      ))}
      {isAboutSkills && plugins.size > 0 && (
        <h6 className="resource-subheading">{t('agents.resources.plugins')}</h6>
      )}
      {[...plugins].map(([key, skills]) => (
        <PluginRow key={key} plugin={skills[0]!.plugin!} skills={skills} browsing={browsing} />
      ))}
      {resources.length === 0 && <p className="empty-note">{t('agents.resources.noneFound')}</p>}
    </>
  )
}

interface PluginRowProps {
  plugin: AgentPlugin
  /**
   * Never empty: a group comes into being with its first resource, which is why `skills[0]!` holds
   * here and in the parent.
   */
  skills: readonly AgentResource[]
  browsing: ResourceBrowsing
}

function PluginRow({ plugin, skills, browsing }: PluginRowProps) {
  const { t } = useTranslator()
  // Lives as long as the row's key stays in the list, so a refresh that finds the plug-in again
  // under the same provider and path leaves it expanded.
  const [isExpanded, setExpanded] = useState(false)
  const { name, rootPath, isDeletable } = plugin
  const Chevron = isExpanded ? ChevronDown : ChevronRight
  // Only puts the question. The path is the root of the plug-in, so what is asked about is the
  // whole folder and not a single skill in it.
  const askToDelete = () => browsing.askToDelete({ kind: 'plugin', label: name, path: rootPath })

  return (
    <>
      <div className="resource-plugin">
        <button
          type="button"
          className="row"
          title={rootPath}
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
        >
          <Puzzle />
          <span>{name}</span>
          <small>
            {t('agents.resources.pluginSkills', { provider: skills[0]!.provider, count: skills.length })}
          </small>
          <Chevron />
        </button>
        {isDeletable && (
          <IconButton
            label={t('agents.resources.deletePluginNamed', { name })}
            title={t('agents.resources.deletePlugin')}
            onClick={askToDelete}
          >
            <Trash2 />
          </IconButton>
        )}
      </div>
      {isExpanded &&
        skills.map(resource => (
          <AgentResourceItem key={agentResourceKey(resource)} resource={resource} browsing={browsing} />
        ))}
    </>
  )
}

function AgentResourceItem({ resource, browsing }: { resource: AgentResource; browsing: ResourceBrowsing }) {
  // Compares keys and not objects, so the mark stays on the right row when a new search brings new
  // objects. The selector yields a boolean, so a changed selection renders again only the rows
  // whose answer changed.
  const isSelected = useStore(browsing.store, ({ selectedKey }) => selectedKey === agentResourceKey(resource))

  return (
    <button
      type="button"
      className={classNames('row', { 'is-active': isSelected })}
      title={resource.path}
      aria-current={isSelected}
      onClick={() => browsing.select(resource)}
    >
      {resource.name === 'SKILL.md' ? <Sparkles /> : <File />}
      <span>{agentResourceName(resource)}</span>
      <small>{resource.provider}</small>
    </button>
  )
}
