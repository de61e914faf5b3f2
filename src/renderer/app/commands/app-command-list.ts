/*
 * Lists the commands with their labels for display: the named ones first, then those for tabs 1 to
 * 9 and agents 1 to 9.
 */
import { APP_COMMANDS, type AppCommand } from '../../../domain/shortcuts/command-registry'
import { t } from '../../../locales/i18n'
import { withOwnKeys } from '../../kit/keys/shortcut-label'

export interface AppCommandEntry {
  command: AppCommand
  label: string
}

/** Every command that has a shortcut, labelled in the language of the moment. */
export function appCommandList(): AppCommandEntry[] {
  // The texts are looked up at each call, so a list that is kept does not follow a change of
  // language.
  return [
    ...APP_COMMANDS.map(command => ({ command, label: withOwnKeys(t(`app.shortcuts.${command}`)) })),
    ...COMMAND_NUMBERS.map(number => ({
      command: `tab-${number}` as const,
      label: t('app.shortcuts.selectTab', { number }),
    })),
    ...COMMAND_NUMBERS.map(number => ({
      command: `agent-${number}` as const,
      label: t('app.shortcuts.selectAgent', { number }),
    })),
  ]
}

/**
 * `commandActions` builds its numbered commands from these as well, and takes one off for the
 * index: `tab-3` selects index 2.
 */
export const COMMAND_NUMBERS = [1, 2, 3, 4, 5, 6, 7, 8, 9] as const
