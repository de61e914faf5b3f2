import { shallow } from 'zustand/vanilla/shallow'
import { AgentHistoryCache } from '../../../../domain/agents/agent-history-cache'
import { shell } from '../../../model/state/shell-store'

const cache = new AgentHistoryCache(
  (...wanted) => quilfen.listAgentHistory(...wanted),
  () => performance.now(),
)

/** Rejects with a `SupersededRequestError` when the listing was invalidated on its way. */
export const listAgentHistoryCached = cache.list.bind(cache)

/** After a conversation of the workspace was resumed, unlinked or deleted. */
export const invalidateAgentHistory = cache.invalidate.bind(cache)

export function forgetAgentHistoryWithConnection(): () => void {
  return shell.subscribe(
    ({ connectionState, serviceIdentity }) => [connectionState, serviceIdentity],
    () => invalidateAgentHistory(),
    { equalityFn: shallow },
  )
}
