/*
 * Checks the pictures that the terminal renderer paints, by counting painted rows and by reading
 * pixels. Most tests run twice, on a WebGL2 and on a 2D canvas, which is made anew for each test
 * in a page of the test application. They draw grids of 40 columns and compare the canvas with a
 * later picture of itself, with a screenshot of the window or with known colours. Two further
 * tests cover a font installed in the home folder and a canvas that gives no usable context.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { inflateRawSync } from 'node:zlib'
import * as fc from 'fast-check'
import { PNG } from 'pngjs'
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { DEFAULT_CELL_STYLE } from '../../src/domain/terminals/cells'
import type { TerminalGrid, TerminalRow } from '../../src/domain/terminals/grid'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { windowWithModules } from '../driver/page-modules'
import { launchApp } from '../launch-app'
import { launchTestApp } from '../shell/test-app'
import { cellAt, terminalWindow } from './terminal-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp({ graphicsCard: true })
  window = await windowWithModules(
    app,
    'domain/preferences/app-preferences',
    'domain/terminals/terminal-themes',
    'renderer/features/terminals/drawing/canvas-row-stack',
    'renderer/features/terminals/drawing/terminal-renderer',
  )
})

/** With a graphics card, and without one. Pictures are kept, so that they can be read at any time. */
const CONTEXTS = {
  webgl2: `canvas.getContext('webgl2', { alpha: false, antialias: false, preserveDrawingBuffer: true })`,
  '2d': `canvas.getContext('2d', { alpha: false })`,
}

/**
 * The context is taken before the renderer is made, because a canvas keeps the kind and the
 * attributes of its first context. The renderer thus has to work with the one chosen here. The
 * wrapped setRow counts painted rows in a global that draw sets to zero. The box lies at a
 * fraction of a pixel, which makes it harder for the window to show the canvas unblurred.
 */
async function prepareCanvas(context: string): Promise<void> {
  await window.evaluate(`
    document.documentElement.style.zoom = 1
    document.body.innerHTML = '<div style="position: absolute; left: 33.3px; top: 33.3px; width: 800px; height: 800px"><canvas width="1" height="1" style="display: block"></canvas></div>'
    canvas = document.querySelector('canvas')
    ${context}
    preferences = page.DEFAULT_APP_PREFERENCES
    theme = page.TERMINAL_THEMES.dark
    renderer = new page.TerminalRenderer(canvas, { preferences, theme, onMetricsChange() {}, onCanvasLost() {} })
    stack = page.rowStackOn(canvas)
    setRow = stack.setRow
    stack.setRow = (...words) => { painted++; setRow.apply(stack, words) }
  `)
}

const row = (text: string): TerminalRow => ({
  wrapped: false,
  runs: [{ column: 0, text, style: DEFAULT_CELL_STYLE }],
})

/**
 * The width of 40 columns is what the tests divide the picture by to find the pixels of a cell.
 */
function grid(texts: string[]): TerminalGrid {
  const input = { wheelRouting: 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL' }
  return {
    columns: 40,
    rows: texts.length,
    lines: texts.map(row),
    screen: 'TERMINAL_SCREEN_PRIMARY',
    input,
  } as TerminalGrid
}

/** Draws the grid and tells how many rows were painted for it. */
const draw = (texts: string[]) =>
  window.evaluate<number>(
    `painted = 0; renderer.render(${JSON.stringify(grid(texts))}); renderer.flush(); painted`,
  )

/** What is painted on the canvas, which may be larger. */
async function drawn(): Promise<PNG> {
  // The copy has the size at which the canvas is laid out and is drawn from the corner without
  // scaling, so spare room of a larger canvas is cut off.
  const url = await window.evaluate<string>(`{
    const { width, height } = canvas.getBoundingClientRect()
    const picture = document.createElement('canvas')
    picture.width = Math.round(width)
    picture.height = Math.round(height)
    picture.getContext('2d').drawImage(canvas, 0, 0)
    picture.toDataURL()
  }`)
  return PNG.sync.read(Buffer.from(url.split(',')[1]!, 'base64'))
}

/** What the window shows where the canvas is. */
async function shown(): Promise<PNG> {
  const { left, top } = await window.evaluate<{ left: number; top: number }>(
    'canvas.getBoundingClientRect().toJSON()',
  )
  const path = join(app.home, 'window.png')
  await window.screenshot(path)
  const { width, height } = await drawn()
  const picture = new PNG({ width, height })
  // The screenshot has the whole window, so the part under the canvas is cut out, in the size of
  // the drawn picture. Only then can the two be compared byte by byte.
  PNG.bitblt(PNG.sync.read(readFileSync(path)), picture, Math.round(left), Math.round(top), width, height)
  return picture
}

const numbered = (first: number) => Array.from({ length: 40 }, (_, index) => `line ${first + index}`)

describe.each(Object.entries(CONTEXTS))('on a canvas for %s', (_, context) => {
  beforeEach(() => prepareCanvas(context))

  test('only what has changed is painted, and scrolled output is moved', async () => {
    expect(await draw(numbered(0))).toBe(40)
    expect(await draw(numbered(0))).toBe(0)
    expect(await draw(numbered(3))).toBe(3)
    expect(await draw(numbered(1))).toBe(2)
    expect(await draw(numbered(1).with(7, 'changed'))).toBe(1)
  })

  test('whatever was moved and painted, the picture is that of the last grid', async () => {
    // With only four different texts for six rows, successive screens often share rows, which
    // gives the renderer something to move. Wide characters and empty rows are among them, as they
    // could leave remains behind.
    const screen = fc.array(fc.constantFrom('a', 'b│', '한😀', ''), { minLength: 6, maxLength: 6 })
    await fc.assert(
      fc.asyncProperty(fc.array(screen, { minLength: 2, maxLength: 8 }), async screens => {
        for (const texts of screens) await draw(texts)
        const moved = await drawn()
        // No new grid is given here, so the picture after the appearance has been set again must
        // still be that of the last one.
        await window.evaluate('renderer.updateAppearance(preferences, theme); renderer.flush()')
        expect(moved.data.equals((await drawn()).data)).toBe(true)
      }),
      { numRuns: 20 },
    )
  })

  test.each([0.85, 1, 1.25])(
    'at the interface scale %f the window shows the canvas pixel by pixel',
    async scale => {
      await window.evaluate(`
    document.documentElement.style.zoom = ${scale}
    renderer.updateAppearance({ ...preferences, appScale: ${scale} }, theme)`)
      await draw(['The quick brown fox', '│ jumps │'])
      // Any scaling or shift by part of a pixel would blend neighbouring pixels and make the bytes
      // differ.
      expect((await shown()).data.equals((await drawn()).data)).toBe(true)
    },
  )

  test('a smaller picture leaves the canvas as it is, so that the window squeezes none into it', async () => {
    const size = '[canvas.width, canvas.height]'
    await draw(numbered(0))
    const before = await window.evaluate(size)
    await draw(['a'])
    expect(await window.evaluate(size)).toEqual(before)
    // The element shrinks to the height of one row although the canvas keeps its pixels.
    expect(await window.evaluate('canvas.clientHeight - renderer.rowHeight')).toBe(0)
  })

  test('of a terminal that no canvas holds only what the pane has room for is painted', async () => {
    // The pane is 800 pixels high, so only a small part of the 10,000 rows has room in it.
    expect(await draw(Array.from({ length: 10_000 }, () => ''))).toBeLessThan(100)
    await window.evaluate(
      `canvas.parentElement.style.height = '1600px'; renderer.fillRoom(); renderer.flush()`,
    )
    // The count goes on from the draw above, as nothing has set it to zero since. It covers the
    // rows painted before and after the pane grew.
    expect(await window.evaluate('painted')).toBeGreaterThan(100)
    await draw(['██'])
    // The four bytes of a pixel are read as one number, red first and opacity last. A full block
    // fills its cell, so the first pixel has the colour of the text.
    expect((await drawn()).data.readUInt32BE(0)).toBe(0xedededff)
  })

  test('blocks join without a seam, behind wide characters, too', async () => {
    // The two wide characters take columns 0 to 3, so the blocks are in columns 4 and 5 of both
    // rows, right above each other.
    await draw(['한😀██', '    ██ '])
    const { data, width, height } = await drawn()
    // A cell need not be a whole number of pixels wide, so its edge is rounded to one.
    const column = (index: number) => Math.round((index * width) / 40)
    for (let y = 0; y < height; y++) {
      const colors = new Set<number>()
      for (let x = column(4); x < column(6); x++) colors.add(data.readUInt32BE((y * width + x) * 4))
      // One colour across both blocks at every height means that there is no seam between columns
      // or rows. The pixel at column 6 must be background already, so that the blocks do not spill
      // over either.
      expect([...colors]).toEqual([0xedededff])
      expect(data.readUInt32BE((y * width + column(6)) * 4)).toBe(0x111111ff)
    }
  })

  test('an arrow of a prompt is as high as its row', async () => {
    await draw(['\ue0b0'])
    const { data, width, height } = await drawn()
    // The leftmost pixels are read, where the arrow is highest. The first and last pixel rows are
    // left out.
    for (let y = 1; y < height - 1; y++) expect(data.readUInt32BE(y * width * 4)).toBe(0xedededff)
  })

  test('every glyph stays in its cells, and a sign of one cell has the colour of the text', async () => {
    // The first three signs are in column 2, the others begin in column 1 and may take column 2 as
    // well. Columns 3 to 5 must therefore be background in all six rows.
    await draw(['  ⏺', '  ⚠', '  🌡', ' ❤️', ' 👨‍👩‍👧', ' 🇩🇪'])
    const { data, width, height } = await drawn()
    const pixel = (x: number, y: number) => data.readUInt32BE((Math.round(y) * width + Math.round(x)) * 4)
    const cell = width / 40
    for (let y = 0; y < height; y++) {
      // Starting one pixel late allows for a cell edge that falls between two pixels.
      for (let x = 3 * cell + 1; x < 6 * cell; x++) expect(pixel(x, y)).toBe(0x111111ff)
    }
    // This is the middle of column 2 in the first of six rows, inside the round sign.
    expect(pixel(2.5 * cell, height / 12)).toBe(0xedededff)
  })
})

test('symbols of prompts are drawn in whatever installed font has them', async () => {
  // This test needs an application of its own, because the font has to be in its home folder.
  const app = await launchApp({
    prepare(home) {
      const folder = join(home, '.local/share/fonts')
      mkdirSync(folder, { recursive: true })
      writeFileSync(join(folder, 'patched.ttf'), inflateRawSync(Buffer.from(PATCHED_FONT, 'base64')))
    },
  })
  const window = await terminalWindow(app)
  // The doubled backslash leaves the escape to printf in the shell, which prints the symbol at the
  // top left.
  await window.type("clear; printf '\\uf015\\n'\n")
  const { x, y } = await cellAt(window, 0, 0)
  const path = join(app.home, 'window.png')
  // A failed expectation throws, so a new screenshot is taken until the pixel has the colour or
  // ten seconds have passed.
  await vi.waitFor(async () => {
    await window.screenshot(path)
    const { data, width } = PNG.sync.read(readFileSync(path))
    expect(data.readUInt32BE((Math.round(y) * width + Math.round(x)) * 4)).toBe(0x242426ff)
  }, 10_000)
})

test('on a canvas that cannot be drawn on there is a reason to show', async () => {
  // Once a canvas has given a context of one kind, it answers null when asked for another, so
  // neither WebGL2 nor 2D can be had from this one.
  const failure = window.evaluate(`
    const taken = document.createElement('canvas')
    taken.getContext('bitmaprenderer')
    new page.TerminalRenderer(taken, {})`)
  await expect(failure).rejects.toThrow('WebGL2 is required for the terminal renderer.')
})

/** Has a branch and a house, both as a full block. */
const PATCHED_FONT =
  'jVE9SwNBEH27mwQ/SGLAgFjoCQoWimAhQQIW2ivaXKdLEnNFLhc0QtRCOy3F2sIf4I+wDGgT8AdYWKSwiIXYCOvbu0Ri0jgwc+/Nzs6+' +
  'mYMAMIZLKDjbeyurCxdbLUAsMntQ8HXN3LWuyG/I8+XK6aGqykfyF/Jpr6SLOtjMET/Q1zwm4mfilviNPu/59YZ0iSCuGRKVoKCRDPmz' +
  '5b5u1BBDgnyE3KlqvyQ/xqlIdMjXa8FxnbrI5ZI9t8j6+dfT8n46/wml2hgyk5OucggUZDfFO8ox1BmpYRQDl0SYkVQTncihtkq63EKc' +
  'Ff+wiT68QQNe7zvZUBWVoDlQ7vSU/b6t6JPR7PzGYP9HIlQnbSdjoo7GzOr0+59pktG83S2wTzYzl5FuU7W/p3r9Z2zn2CjrUuFbFkvi' +
  'FHagUUcBHkooYpexjBNUmD3qqurf2YD9AA=='
