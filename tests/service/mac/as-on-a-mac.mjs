// Loaded into the programs of the service: they take this machine for a Mac, whose own programs are the ones beside this file.
import childProcess from 'node:child_process'
import { syncBuiltinESMExports } from 'node:module'
import os from 'node:os'
import { promisify } from 'node:util'

// The keeper needs the terminals of the real system.
if (!process.argv[1]?.endsWith('/run-keeper.js')) {
  Object.defineProperty(process, 'platform', { value: 'darwin' })
  os.platform = () => 'darwin'
  const { userInfo } = os
  os.userInfo = () => ({ ...userInfo(), homedir: os.homedir() })

  const standIns = { '/bin/launchctl': 'launchctl.mjs', '/sbin/mount': 'mount.sh' }
  const { execFile, spawnSync } = childProcess
  const placed = program =>
    program in standIns ? new URL(standIns[program], import.meta.url).pathname : program
  childProcess.spawnSync = (program, ...rest) => spawnSync(placed(program), ...rest)
  childProcess.execFile = (program, ...rest) => execFile(placed(program), ...rest)
  childProcess.execFile[promisify.custom] = (program, ...rest) =>
    execFile[promisify.custom](placed(program), ...rest)
  syncBuiltinESMExports()
}
