import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

const server = createServer((request, response) => {
  response.setHeader('content-type', 'text/html')
  response.end(`<title>${request.url}</title><p>${request.headers['sec-ch-ua']}`)
})
let app: DrivenApp
let window: DrivenWindow
let origin: string

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  app = await launchApp()
  window = await connectedWindow(app)
})
afterAll(() => void server.close())

test('core', async () => {
  const id = crypto.randomUUID()
  await window.evaluate(`{
    const pane = document.createElement('div')
    pane.id = 'pane'
    pane.style.cssText = 'position: fixed; left: 400px; top: 200px; width: 500px; height: 300px; anchor-name: --browser-${id}'
    document.body.append(pane)
    globalThis.told = []
    quilfen.onBrowserViewEvent(event => told.push(event))
  }`)
  const box = { x: 400, y: 200, width: 500, height: 300 }
  const scope = { serviceId: crypto.randomUUID(), browserProfileId: null, local: true }
  const words = [id, `${origin}/one`, box, null, scope].map(word => JSON.stringify(word)).join()
  console.log(await window.evaluate(`quilfen.createBrowserView(${words})`))
  await window.evaluate(`quilfen.setBrowserViewVisible('${id}', true)`)
  await new Promise(r => setTimeout(r, 1500))
  console.log(await window.evaluate('told'))
  const site = await app.embedded('webview')
  console.log(
    await site.evaluate('innerWidth+" "+devicePixelRatio+document.body.innerText+navigator.userAgent'),
  )
  await window.screenshot('/tmp/h/browser-4.png')
  console.log(await window.evaluate(`quilfen.listBrowserHistory()`))
  console.log(await window.evaluate(`quilfen.getBrowserSearchSuggestions(null,'a b')`))
  console.log(((await window.evaluate(`quilfen.captureBrowserView('${id}')`)) as string).length)
  expect(1).toBe(1)
})
