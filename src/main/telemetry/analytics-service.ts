import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PostHog } from 'posthog-node'
import { computer } from '../../shell/application'

/** Where usage data goes. */
export interface AnalyticsService {
  projectKey: string
  endpoint: string
}

const REQUEST_LIMIT_MS = 5000

/** Only a package that was made with one has it. Without it, nobody is asked for usage data. */
export function analyticsService(): AnalyticsService | undefined {
  const path = join(computer.resources, 'analytics.json')
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : undefined
}

/** Sends each event at once. */
export async function createAnalyticsClient({ projectKey, endpoint }: AnalyticsService): Promise<PostHog> {
  const { PostHog } = await import('posthog-node')
  return new PostHog(projectKey, {
    host: endpoint,
    flushAt: 1,
    flushInterval: 0,
    requestTimeout: REQUEST_LIMIT_MS,
    disableGeoip: true,
  })
}
