import { createServer as createProxy } from 'node:http'
import { createServer } from 'node:https'
import { type AddressInfo, connect, type Server } from 'node:net'
import { makeLoopbackCertificate } from '../../src/shell/window/loopback-certificate'
import { standInModel } from './stand-in-model'

const FOLDER = '/onnx-community/whisper-small/resolve/main/'

/** The hub that the application knows, and the host to which it redirects large files, behind a proxy on loopback. */
export async function startModelHub() {
  const files = standInModel()
  const asked: string[] = []
  const hub = createServer(makeLoopbackCertificate(), ({ headers: { host }, url = '' }, response) => {
    asked.push(`${host}${url}`)
    response.setHeader('access-control-allow-origin', '*')
    // Leaves the key of the file: the folder and "config.json" give "config.json", and on the
    // other host only the first slash goes.
    const name = url.replace(host === 'huggingface.co' ? FOLDER : '/', '')
    if (host === 'huggingface.co' && name.endsWith('.onnx')) {
      response.writeHead(302, { location: `https://cas-bridge.xethub.hf.co/${name}` }).end()
    } else {
      const file = files[name]
      response.writeHead(file ? 200 : 404, { 'content-length': file?.length ?? 0 }).end(file)
    }
  })
  const hubPort = await listen(hub)
  const proxy = createProxy().on('connect', (_request, client) => {
    const far = connect(hubPort, '127.0.0.1', () => client.write('HTTP/1.1 200 OK\r\n\r\n'))
    // An error without a listener would end the test process, and a tunnel may break off at any
    // time.
    for (const end of [far, client]) end.on('error', () => {})
    far.pipe(client).pipe(far)
  })
  const address = `http://127.0.0.1:${await listen(proxy)}`
  return {
    files,
    /** What was asked for since the last look. */
    takeAsked: () => asked.splice(0),
    variables: { HTTPS_PROXY: address },
    stop() {
      for (const server of [hub, proxy]) server.close()
      // Connections that are kept alive would otherwise hold the server open.
      hub.closeAllConnections()
    },
  }
}

async function listen(server: Server): Promise<number> {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return (server.address() as AddressInfo).port
}
