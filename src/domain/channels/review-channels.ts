import { pushed, request } from './channel'

/** Of reviews and prompts that no agent has got yet, each as text under an id of its own. */
export const reviewChannels = {
  /**
   * Of those for a machine, what this window had kept before its page was loaded anew, and what closed windows have
   * left. The page need not get what it knows.
   */
  takeUnsentRecords: request<(machineId: string, knownIds: string[]) => string[]>('unsent-records:take'),
  /** The titles of those for a machine in which the user has written something, whatever window shows them. */
  listUnsentTitles: request<(machineId: string) => string[]>('unsent-records:titles'),
  /** Has ended when the record is on the disk. */
  keepUnsentRecord: request<(id: string, record: string) => void>('unsent-records:keep'),
  forgetUnsentRecord: request<(id: string) => void>('unsent-records:forget'),
  /** Whether this window may type a prompt into a pane now. Then no other may until it ends its turn. */
  takePromptTurn: request<(machineId: string, paneId: string) => boolean>('prompt-turn:take'),
  endPromptTurn: request<(machineId: string, paneId: string) => void>('prompt-turn:end'),
}

export const reviewPushes = {
  /** Prompts that had to wait for another window's can go on. */
  onPromptTurnEnded: pushed('prompt-turn:ended'),
}
