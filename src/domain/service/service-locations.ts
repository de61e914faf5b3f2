/**
 * The file of the Node.js that runs the service. People and agents end servers that hang with `killall node` or
 * `pkill -f node`, and a Mac knows a process by the name of its file.
 */
export const NODE_FILE = 'quilfen-runtime'

/** Where one user's service lies. Its installer and the clients on the same machine must agree on this. */
export function serviceLocations(home: string, isMac: boolean) {
  const dataFolder = `${home}/Library/Application Support/QuilfenSSH`
  /** Has one folder for each build, and `current`, which leads to the one in use. */
  const builds = isMac ? `${dataFolder}/service` : `${home}/.local/lib/quilfen-service`
  const current = `${builds}/current`
  /** Privacy grants of macOS hang on this path: no update may move or rename the bundle. */
  const bundle = `${dataFolder}/service/Quilfen Service.app`
  return {
    dataFolder,
    serviceId: `${dataFolder}/service-id`,
    socket: `${dataFolder}/run/service.sock`,
    builds,
    current,
    bundle,
    /** On a Mac, runs the service and the keeper. */
    node: `${bundle}/Contents/MacOS/${NODE_FILE}`,
    service: isMac ? `${bundle}/Contents/MacOS/quilfen-service` : `${current}/quilfen-service`,
    keeper: `${current}/quilfen-session-keeper`,
  }
}
