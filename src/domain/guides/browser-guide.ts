import type { GuideRow, GuideTarget, ProductGuideStep } from './product-guide'

/** The tour of a browser page. */
export const BROWSER_GUIDE_STEPS: readonly ProductGuideStep[] = [
  step('intro', 'browser-toolbar', { rows: [explained('intro.serverPages')] }),
  step('agent', 'browser-agent', {
    rows: [explained('agent.setUp'), explained('agent.stepIn'), explained('agent.handBack')],
    noteKey: 'guide.browser.agent.note',
  }),
  // Its button is there only while an agent is connected to the page.
  step('comment', 'browser-comment', {
    fallbackTarget: 'browser-agent',
    rows: [explained('comment.components'), explained('comment.area')],
  }),
  step('profile', 'browser-profile', { noteKey: 'guide.browser.profile.note' }),
  step('network', 'browser-profile', {
    rows: [turnOn('network'), explained('network.whenActive'), explained('network.ifItDrops')],
    noteKey: 'guide.browser.network.note',
  }),
  step('continuation', 'browser-profile', {
    rows: [turnOn('continuation'), explained('continuation.switching'), explained('continuation.turnOff')],
    noteKey: 'guide.browser.continuation.note',
  }),
]

function step(
  name: string,
  target: GuideTarget,
  more: Pick<ProductGuideStep, 'fallbackTarget' | 'rows' | 'noteKey'>,
): ProductGuideStep {
  return {
    id: `browser-${name}`,
    titleKey: `guide.browser.${name}.title`,
    bodyKey: `guide.browser.${name}.body`,
    targets: [target],
    placement: 'bottom',
    ...more,
  }
}

function explained(name: string): GuideRow {
  return { term: `guide.browser.${name}.term`, detailKey: `guide.browser.${name}.detail` }
}

function turnOn(name: string): GuideRow {
  return { term: 'guide.terms.turnOn', detailKey: `guide.browser.${name}.turnOn` }
}
