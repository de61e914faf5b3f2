/*
 * Gives the generated version numbers names of their own, widened from whatever literals they hold
 * to number.
 */
import { versions } from '../../generated/versions'

export const PROTOCOL_MAJOR: number = versions.protocols.service.major
export const PROTOCOL_MINOR: number = versions.protocols.service.minor
export const KEEPER_PROTOCOL: number = versions.protocols.keeper
export const KEEPER_RUNTIME_LAYOUT: number = versions.keeperRuntimeLayout
