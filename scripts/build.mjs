// Builds what has changed into dist/: the application in dist/app, what it carries along in dist/resources.
import { createHash } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root } from './root.mjs'
import { MACHINE_KIND } from './setup.mjs'

const SHARED = ['package-lock.json', 'version.yml', 'scripts', 'src/domain', 'src/locales']

const targets = {
  pages: { inputs: ['src/renderer', 'src/bridges', 'src/shell'], build: buildPages },
  shell: { inputs: ['src/shell', 'src/bridges'], build: buildShell },
  core: { inputs: ['src/main', 'src/shell', 'src/infrastructure'], build: buildCore },
  resources: {
    inputs: ['src/service', 'src/infrastructure', 'src/shell', 'protocol'],
    build: buildResources,
  },
}

export async function build() {
  const { writeVersions } = await import('./versions.mjs')
  writeVersions()
  const stateFile = join(root, 'dist/.built.json')
  const built = existsSync(stateFile) ? JSON.parse(readFileSync(stateFile, 'utf8')) : {}
  for (const [name, target] of Object.entries(targets)) {
    const hash = hashOf([...SHARED, ...target.inputs])
    if (built[name] === hash) continue
    console.log(`Building ${name}…`)
    await target.build()
    built[name] = hash
    mkdirSync(join(root, 'dist'), { recursive: true })
    writeFileSync(stateFile, JSON.stringify(built))
  }
}

async function buildPages() {
  await buildPage('app', [preloadMainWindow], { codeSplitting: { groups: FILES_OF_THE_START } })
  // Built by themselves, so that they load nothing of the main window.
  await buildPage('monitor')
  await buildPage('guide')
}

async function buildPage(name, plugins = [], output = {}) {
  const { build } = await import('vite')
  const { default: react } = await import('@vitejs/plugin-react')
  await build({
    configFile: false,
    logLevel: 'warn',
    root: join(root, 'src/renderer'),
    plugins: [react(), ...plugins],
    // The other one is for graphics cards, and four times as large.
    resolve: { alias: { 'onnxruntime-web/webgpu': 'onnxruntime-web/wasm' } },
    worker: { format: 'es', plugins: () => [decodeWithoutPage] },
    build: {
      outDir: join(root, 'dist/app/pages'),
      emptyOutDir: name === 'app',
      target: 'chrome150',
      modulePreload: { polyfill: false },
      rolldownOptions: { input: { [name]: join(root, `src/renderer/${name}/index.html`) }, output },
    },
  })
}

/** Without these, every module that the start shares with something loaded late is a request of its own. */
const FILES_OF_THE_START = [
  { name: 'libraries', tags: ['$initial'], test: /node_modules/ },
  { name: 'start', tags: ['$initial'] },
  { name: 'main-window', test: /app\/window\/main-window\.tsx$/ },
]

/** The window is run after the launch screen, but fetched and compiled beside it. */
const preloadMainWindow = {
  name: 'preload-main-window',
  transformIndexHtml(_html, { bundle }) {
    const { fileName, viteMetadata } = Object.values(bundle).find(({ name }) => name === 'main-window')
    const link = attrs => ({ tag: 'link', attrs: { crossorigin: true, ...attrs }, injectTo: 'body' })
    return [
      link({ rel: 'modulepreload', href: `/${fileName}` }),
      ...[...viteMetadata.importedCss].map(sheet => link({ rel: 'stylesheet', href: `/${sheet}` })),
    ]
  },
}

/** The variant for browsers asks a page what names such as "&amp;" mean, and a worker has none. */
const decodeWithoutPage = {
  name: 'decode-without-page',
  enforce: 'pre',
  resolveId: {
    filter: { id: /^decode-named-character-reference$/ },
    handler: id => join(root, 'node_modules', id, 'index.js'),
  },
}

async function buildShell() {
  const { buildShellScripts } = await import('./build-shell-scripts.mjs')
  await buildShellScripts(join(root, 'dist/app/shell'))
}

async function buildCore() {
  const { buildNodeProgram } = await import('./build-node-program.mjs')
  await buildNodeProgram(join(root, 'src/main/start.ts'), join(root, 'dist/app/core'))
  // On a Mac the Trash is reached through a program, which its package looks for beside its own code.
  cpSync(join(root, 'node_modules/trash/lib/macos-trash'), join(root, 'dist/app/core/macos-trash'))
}

async function buildResources() {
  const resources = await import('./build-resources.mjs')
  await resources.buildResources()
}

function hashOf(paths) {
  const hash = createHash('sha256').update(MACHINE_KIND)
  const add = path => {
    const full = join(root, path)
    if (!existsSync(full)) return
    for (const entry of readdirSync(full, { withFileTypes: true })) {
      const inner = join(path, entry.name)
      if (entry.isDirectory()) add(inner)
      else if (!/\.test\.tsx?$/.test(entry.name))
        hash.update(`${inner}\0`).update(readFileSync(join(root, inner)))
    }
  }
  for (const path of paths) {
    if (/\.\w+$/.test(path)) hash.update(readFileSync(join(root, path)))
    else add(path)
  }
  return hash.digest('hex')
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) await build()
