/** Whether sites can use the passkeys of the system. */
export type PasskeyStatus =
  'unsupported' | 'entitlement-required' | 'permission-required' | 'denied' | 'ready'
