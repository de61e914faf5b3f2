export interface TelemetryStatus {
  consent: 'undecided' | 'granted' | 'denied'
  /** Without an address to send to, nobody is asked for consent. */
  configured: boolean
}
