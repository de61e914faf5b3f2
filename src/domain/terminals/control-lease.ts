/**
 * Pairs one of the two lease roles with an epoch string.
 */
export interface ControlLease {
  role: LeaseRole
  epoch: string
}

export type LeaseRole = 'OBSERVER' | 'CONTROLLER'
