import { ProcessFrame } from './process-frame'

export interface ProcessProgram {
  /** It has the other end as `port`. */
  port: MessagePort
  end(): void
}

/** Starts a program of the application, built by itself, in a process of its own. */
export function startProgram(address: string): ProcessProgram {
  const frame = new ProcessFrame()
  const code = codeAt(address)
  const { port1: port, port2: itsPort } = new MessageChannel()
  void frame.begun.then(async () => frame.tell(await code, [itsPort]))
  port.start()
  return {
    port,
    end() {
      port.close()
      frame.remove()
    },
  }
}

const codes = new Map<string, Promise<Blob>>()

function codeAt(address: string): Promise<Blob> {
  const code = codes.get(address) ?? fetch(address).then(answer => answer.blob())
  codes.set(address, code)
  return code
}
