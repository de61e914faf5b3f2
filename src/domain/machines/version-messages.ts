/**
 * What keeps this client and a machine's service apart. These sentences stay English in every language,
 * because failures are also recognised by their words.
 */

/** The name of this computer in these sentences. */
export const THIS_MAC_LABEL = 'This Mac'

export function clientTooOldMessage(machine: string, serviceVersion: string, clientVersion: string): string {
  return `${machine} runs Quillfen service ${serviceVersion}. Update Quillfen Terminal ${clientVersion} before connecting; the service will not be downgraded.`
}

/** The service turned out too new right after it was updated. */
export function serviceChangedWhileConnectingMessage(
  machine: string,
  serviceVersion: string,
  clientVersion: string,
): string {
  return `${machine} changed to Quillfen service ${serviceVersion} while connecting. Update Quillfen Terminal ${clientVersion} before reconnecting.`
}

/** `currentVersion` is null where no service is installed. */
export function serviceVersionRequiredMessage(
  machine: string,
  currentVersion: string | null,
  requiredVersion: string,
): string {
  return currentVersion === null
    ? `Quillfen service is not installed on ${machine}; version ${requiredVersion} is required.`
    : `${machine} has Quillfen service ${currentVersion}; version ${requiredVersion} is required.`
}

export function serviceUpdateIncompleteMessage(machine: string): string {
  return `The service update on ${machine} was not completed.`
}

/** Trying again without the user installs nothing, and would hide the reason. */
export function serviceNotInstalledMessage(machine: string, reason: string): string {
  return `The Quillfen service could not be installed on ${machine}. ${reason}`
}
