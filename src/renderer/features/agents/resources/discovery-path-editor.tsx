/*
 * Edits the extra folders to search for skills, with one text area per agent and one path per
 * line. Saved paths come from the preferences, and typed text is laid over them until a save
 * succeeds. Saving goes through `browsing`, whose busy flag disables the buttons.
 */
import { useState } from 'react'
import { useStore } from 'zustand'
import type { SkillDiscoveryPaths } from '../../../../domain/preferences/app-preferences'
import { TranslatedText } from '../../../kit/localization/translated-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useShell } from '../../../model/state/shell-store'
import type { ResourceBrowsing } from './resource-browsing'

/**
 * Key in the preferences, label and placeholder. `as const` keeps the keys literal, so
 * `texts[agent]` is checked against the known agents.
 */
const FIELDS = [
  ['codex', 'Codex', '~/my-codex-skills'],
  ['claude-code', 'Claude Code', '~/my-claude-skills'],
  ['agy', 'Antigravity', '~/my-agy-skills'],
] as const satisfies [keyof SkillDiscoveryPaths, string, string][]

interface DiscoveryPathEditorProps {
  isOpen: boolean
  browsing: ResourceBrowsing
  onClose: () => void
}

/** Keeps what was typed while it is closed. */
export function DiscoveryPathEditor({ isOpen, browsing, onClose }: DiscoveryPathEditorProps) {
  const { t } = useTranslator()
  const saved = useShell(({ preferences }) => preferences.skillDiscoveryPaths)
  const isBusy = useStore(browsing.store, ({ isBusy }) => isBusy)
  // Holds only the fields that were touched, so an untouched one still follows a change of the
  // saved preferences.
  const [edits, setEdits] = useState<Partial<ReturnType<typeof textsOf>>>({})
  // Comes after the hooks, whose number must not vary between renders. The component stays mounted
  // while closed, which is what preserves `edits`.
  if (!isOpen) return null

  // Saved codex paths '~/a' and '~/b' give two lines. An edit of agy replaces only agy, and an
  // emptied field counts as an edit too, since its key is present.
  const texts = { ...textsOf(saved), ...edits }
  const save = async () => {
    // When the save does not succeed, the editor stays open with the typed text.
    if (!(await browsing.saveDiscoveryPaths(texts))) return
    // From here on the fields show the saved paths again.
    setEdits({})
    onClose()
  }

  return (
    <section className="discovery-paths">
      <h4>{t('agents.resources.discoveryTitle')}</h4>
      <p>
        <TranslatedText i18nKey="agents.resources.discoveryDescription" components={{ code: <code /> }} />
      </p>
      <div className="discovery-path-fields">
        {FIELDS.map(([agent, name, placeholder]) => (
          <label key={agent} className="field">
            <span>{name}</span>
            <textarea
              lang="en"
              spellCheck={false}
              placeholder={placeholder}
              value={texts[agent]}
              onChange={({ target }) => setEdits({ ...edits, [agent]: target.value })}
            />
          </label>
        ))}
      </div>
      <footer>
        <button type="button" className="button" disabled={isBusy} onClick={onClose}>
          {t('common.actions.cancel')}
        </button>
        <button type="button" className="primary-button" disabled={isBusy} onClick={save}>
          {t('agents.resources.savePaths')}
        </button>
      </footer>
    </section>
  )
}

function textsOf(paths: SkillDiscoveryPaths): Record<keyof SkillDiscoveryPaths, string> {
  return {
    codex: paths.codex.join('\n'),
    'claude-code': paths['claude-code'].join('\n'),
    agy: paths.agy.join('\n'),
  }
}
