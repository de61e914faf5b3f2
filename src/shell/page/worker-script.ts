/** Runs in each worker of a site, before the site's own script. */
import { paceConsole } from './pace-console'

paceConsole(globalThis)
