/*
 * Starts a test service for each of four shells, gives its home a profile for that shell, and
 * checks which commands the service then knows. Each profile prints a greeting, replaces PATH and
 * defines an alias, and `codex` is a function or alias that finds its program only once it is
 * called. A shell that the machine lacks is skipped.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { installProgram } from '../testing/install-program'
import { startTestService } from '../testing/test-service'

const PROFILE = 'echo Welcome; export NODE_OPTIONS=--of-another-version; PATH=~/tools; alias short=made-up'
/**
 * The first call removes the function, adds `~/late` to PATH and calls the name again, so an
 * environment printed before any call has no folder that holds `codex`.
 */
const LATE = 'codex() { unset -f codex; PATH=$PATH:~/late; codex "$@"; }'
const LATE_IN_CSH = `alias codex 'set path = ($path ~/late); \\codex \\!*'`
const LATE_IN_FISH = 'function codex; functions -e codex; set -x PATH $PATH ~/late; codex $argv; end'

/** Some load a program only when it is called for the first time. */
const PROFILES = {
  '/bin/bash': ['.bash_profile', `${PROFILE}\n${LATE}`],
  '/bin/zsh': ['.zshrc', `[[ $TMUX ]] || exec tmux\n${PROFILE}\n${LATE}`],
  '/bin/tcsh': ['.login', `echo Welcome; setenv PATH ~/tools; alias short made-up\n${LATE_IN_CSH}`],
  '/usr/bin/fish': [
    '.config/fish/config.fish',
    `echo Welcome; set -x PATH ~/tools /bin; alias short=made-up\n${LATE_IN_FISH}`,
  ],
} as const

test.for(Object.entries(PROFILES))(
  'commands are found as in a new terminal of %s',
  async ([shellPath, profile], { skip }) => {
    skip(!existsSync(shellPath), `This machine has no ${shellPath}.`)
    const service = await startTestService()
    const client = await service.connect('a')
    await client.replaceServiceSettings({ ...(await client.getServiceSettings()), shellPath })
    mkdirSync(join(service.home, '.config/fish'), { recursive: true })
    writeFileSync(join(service.home, profile[0]), profile[1])

    await expect(client.validateAgentCommand('pi', 'A=1 made-up --fast')).rejects.toThrow(
      'This machine does not know the command: made-up',
    )
    // Nothing but the file is added between the refusal and the success, so the refusal must not
    // be remembered.
    installProgram(service.home, 'made-up', '')
    const commands = ['A=1 made-up --fast', '~/tools/made-up', 'short', 'codex']
    await Promise.all(commands.map(command => client.validateAgentCommand('pi', command)))

    installProgram(service.home, '../late/codex', '#!/bin/sh\n[ "$*" = --help ] && echo "Options: $OPTIONS"')
    // Just `--help` reaches the program, not `--model x`. OPTIONS is unset here, so no flag is
    // printed; in the next call the variable before the command supplies it.
    expect(await client.codexSupportsNoDaemon('codex --model x')).toBe(false)
    expect(await client.codexSupportsNoDaemon('OPTIONS=--no-daemon codex --model x')).toBe(true)
  },
)
