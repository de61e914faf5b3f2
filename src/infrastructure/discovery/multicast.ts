import type { EventEmitter } from 'node:events'
import { networkInterfaces } from 'node:os'
import { Bonjour } from 'bonjour-service'

/** This computer's IPv4 addresses on networks that have neighbours. */
export function networkAddresses(): string[] {
  return Object.values(networkInterfaces())
    .flatMap(addresses => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address)
}

/** One speaker of multicast DNS for each address, since a plain one sends on the default interface only. */
export function openMulticast(addresses: string[], onError: (error: Error) => void): Bonjour[] {
  const places = addresses.length > 0 ? addresses.map(address => ({ interface: address })) : [{}]
  return places.map(place => {
    // The package's types know neither the options of its socket nor the emitter that reports a taken port.
    const bonjour = new Bonjour({ ...place, bind: '0.0.0.0' } as object, onError)
    ;(bonjour as unknown as { server: { mdns: EventEmitter } }).server.mdns.on('error', onError)
    return bonjour
  })
}
