/*
 * Keeps the state of the resource list in one store while slow calls to the machine overlap.
 * `load` replaces the list and, unless the selected resource is still in it, selects the first,
 * which starts the reading of its text. Deletion takes two calls: `askToDelete` puts the place
 * into the state to be confirmed, and `delete` removes it and loads the skills again. Whatever
 * arrives after an await is checked against the newest load or the selected key before it is
 * stored.
 */
import { createStore } from 'zustand/vanilla'
import { AGENT_INTEGRATION_PROVIDERS } from '../../../../domain/agents/agent-integration'
import {
  type AgentResource,
  agentResourceKey,
  isDeletable,
  MAX_DISCOVERY_PATHS,
  parseDiscoveryPaths,
} from '../../../../domain/agents/agent-resources'
import { withLineFeeds } from '../../../../domain/documents/line-endings'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { SkillDiscoveryPaths } from '../../../../domain/preferences/app-preferences'
import { t } from '../../../../locales/i18n'
import { realPlace, resolveLinks } from '../../../model/folders/real-place'
import { changeMachinePreferences } from '../../../model/preferences/page-preferences'
import { shell } from '../../../model/state/shell-store'
import { refusalWhenLeft } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { discoverRules, discoverSkills } from './find-agent-resources'

export type ResourceKind = 'skills' | 'rules'

export interface Deletion {
  /** A file is a skill without a folder of its own. */
  kind: 'skill' | 'file' | 'plugin'
  label: string
  path: string
}

export interface ResourceBrowsingState {
  /** Null for none. */
  workspaceId: string | null
  resources: readonly AgentResource[]
  /**
   * A key and not the object, because each load brings new objects and the selection has to
   * outlive them.
   */
  selectedKey: string | null
  /** The selected file's text, null until it is read. */
  content: string | null
  /** What the user is asked to confirm. */
  deletion: Deletion | null
  /**
   * Shared by `load` and `delete`. While it is true, `keep` does not take back the question.
   */
  isBusy: boolean
  error: string | null
}

/** Finds the files that teach the machine's agents, shows them one at a time, and deletes skills. */
export class ResourceBrowsing {
  readonly store
  #newestLoad = 0

  constructor(workspaceId: string | null) {
    this.store = createStore<ResourceBrowsingState>(() => ({
      workspaceId,
      resources: [],
      selectedKey: null,
      content: null,
      deletion: null,
      isBusy: false,
      error: null,
    }))
  }

  /** Only the newest load may say how it went. */
  async load(kind: ResourceKind): Promise<void> {
    // With two loads under way, say 1 and 2, load 1 finds 2 in the field when it returns and
    // leaves the state alone, `isBusy` included, which load 2 will clear.
    const load = ++this.#newestLoad
    this.store.setState({ isBusy: true, error: null })
    // A failure becomes a value, so that the check for the newest load comes before both outcomes
    // and an outdated error is dropped like an outdated list.
    const found = await this.#find(kind).catch(failure => ({ failure }))
    if (load !== this.#newestLoad) return
    this.store.setState({ isBusy: false })
    if ('failure' in found) {
      this.store.setState({ resources: [], selectedKey: null, error: shownErrorMessage(found.failure) })
      return
    }
    this.store.setState({ resources: found })
    const { selectedKey } = this.store.getState()
    const [first] = found
    const kept = found.find(resource => agentResourceKey(resource) === selectedKey)
    // A resource that is still there keeps its selection and its text, which is not read again.
    // With an empty list `first` is undefined, and `select` clears the selection.
    if (!kept) this.select(first)
  }

  /**
   * Changes only the state. The list stays as it was until the next `load`, which reads the id
   * from here.
   */
  chooseWorkspace(workspaceId: string | null): void {
    this.store.setState({ workspaceId })
  }

  select(resource: AgentResource | undefined): void {
    const selectedKey = resource ? agentResourceKey(resource) : null
    // The old text goes together with the old key, or it would stand under the new name until the
    // read ends.
    this.store.setState({ selectedKey, content: null })
    if (resource) void this.#read(resource)
  }

  async askToDelete(deletion: Deletion): Promise<void> {
    // The place is resolved before the question is put, so the user confirms the path that will be
    // deleted and not a link to it.
    const path = await realPlace(deletion.path)
    this.store.setState({ deletion: { ...deletion, path }, error: null })
  }

  keep(): void {
    if (!this.store.getState().isBusy) this.store.setState({ deletion: null })
  }

  async delete({ path }: Deletion): Promise<void> {
    this.store.setState({ isBusy: true, error: null })
    // Taken before the first await and asked again right before `deleteFile`, since the check of
    // the path takes time in between.
    const refuseWhenLeft = refusalWhenLeft()
    try {
      await requireDeletable(path)
      refuseWhenLeft()
      await quilfen.deleteFile(path)
      // Without a selected key the `load` that follows selects the first of the remaining skills.
      // That load also sets `isBusy` back to false.
      this.store.setState({ deletion: null, selectedKey: null, content: null })
      await this.load('skills')
    } catch (failure) {
      this.store.setState({ isBusy: false, error: shownErrorMessage(failure) })
    }
  }

  /** False when a line is no path, or the machine has not taken them. Why is shown. */
  async saveDiscoveryPaths(texts: Record<keyof SkillDiscoveryPaths, string>): Promise<boolean> {
    this.store.setState({ error: null })
    // Filled for every agent before anything is saved. The first faulty text ends the loop, so
    // either all three lists are stored or none.
    const skillDiscoveryPaths: SkillDiscoveryPaths = { codex: [], 'claude-code': [], agy: [] }
    for (const agent of AGENT_INTEGRATION_PROVIDERS) {
      const parsed = parseDiscoveryPaths(texts[agent])
      if ('fault' in parsed) {
        const error =
          parsed.fault === 'tooManyPaths'
            ? t('agents.resources.errors.tooManyPaths', { limit: MAX_DISCOVERY_PATHS })
            : t('agents.resources.errors.relativePath', { path: parsed.path })
        this.store.setState({ error })
        return false
      }
      skillDiscoveryPaths[agent] = parsed.paths
    }
    try {
      await changeMachinePreferences(() => ({ skillDiscoveryPaths }))
      return true
    } catch (failure) {
      // The machine's refusal goes to a toast, whereas a faulty path is shown in `error`. The
      // result is false for both.
      showErrorToast(t('app.errors.savePreferences'), failure)
      return false
    }
  }

  showFailure(failure: unknown): void {
    this.store.setState({ error: shownErrorMessage(failure) })
  }

  async #find(kind: ResourceKind): Promise<AgentResource[]> {
    const { snapshot, preferences } = shell.getState()
    const workspaces = snapshot?.workspaces ?? []
    const refuseWhenLeft = refusalWhenLeft()
    // The empty path stands for the home folder: the answer's `path` is used as such here and in
    // `requireDeletable`.
    const { path: home } = await quilfen.listDirectory('')
    refuseWhenLeft()
    // Read only after the await, so a workspace chosen in the meantime counts.
    const { workspaceId } = this.store.getState()
    const places = {
      home,
      workspace: workspaces.find(({ id }) => id === workspaceId)?.rootPath,
      kept: [home, ...workspaces.map(({ rootPath }) => rootPath)],
    }
    return kind === 'skills' ? discoverSkills(places, preferences.skillDiscoveryPaths) : discoverRules(places)
  }

  async #read(resource: AgentResource): Promise<void> {
    // Compares keys when the answer arrives, not when the read starts. If the user goes from A to
    // B and A's text comes last, it is dropped, and so is A's error.
    const isSelected = () => this.store.getState().selectedKey === agentResourceKey(resource)
    try {
      const { content } = await quilfen.openFile(resource.path)
      // Drops a byte-order mark.
      const text = withLineFeeds(new TextDecoder().decode(content))
      if (isSelected()) this.store.setState({ content: text })
    } catch (failure) {
      if (isSelected()) this.showFailure(failure)
    }
  }
}

/** A link on the way may lead to a folder that must stay. */
async function requireDeletable(path: string): Promise<void> {
  const roots = (shell.getState().snapshot?.workspaces ?? []).map(({ rootPath }) => rootPath)
  const { path: home } = await quilfen.listDirectory('')
  // `Promise.all` keeps the order, so the first result belongs to `path` and the rest to the home
  // folder and the workspace roots. All go through `resolveLinks`, or a kept folder reached by a
  // link would not be recognized by its path.
  const [resolved, ...kept] = await Promise.all([path, home, ...roots].map(resolveLinks))
  if (!isDeletable(resolved!, kept)) throw new Error(`This folder holds more than skills: ${path}`)
}
