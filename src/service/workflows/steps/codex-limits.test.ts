import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { shell } from '../../testing/files'
import { codexLimits } from './codex-limits'

test('Codex runs nothing outside of its sandbox that its agent has named in the repository', async () => {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  shell(folder, 'git init -q; echo "* filter=x" > .gitattributes; git add .; git config include.path ../more')
  const { variables } = await codexLimits(folder)
  shell(folder, 'git config -f more filter.x.clean "touch ran; cat"; touch -t 200101010000 .gitattributes')
  spawnSync('git', ['status'], { cwd: folder, env: { ...process.env, ...variables } })
  expect(readdirSync(folder)).not.toContain('ran')
})
