import type { Session } from '../../src/shell/chromium/protocol'

/**
 * How many objects are still in use in a page or a program. Doing and undoing the same thing ends with the same number,
 * on a busy machine, too.
 */
export async function countObjects(session: Session): Promise<number> {
  const group = { objectGroup: 'count' }
  const { result } = await session.send('Runtime.evaluate', { expression: 'Object.prototype', ...group })
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: result.objectId!,
    ...group,
  })
  const count = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    // Those that stand for an element or another thing of the browser's come and go as it collects garbage. Without
    // regular expressions: Node.js crashes when one runs here while it has interrupted another.
    functionDeclaration: `function () {
      const own = [' Object]', 'Array]', 'Function]', ' Map]', ' Set]', ' Promise]', ' Error]']
      return this.filter(object => {
        const name = Object.prototype.toString.call(object)
        return own.some(end => name.endsWith(end))
      }).length
    }`,
    returnByValue: true,
  })
  await session.send('Runtime.releaseObjectGroup', group)
  return count.result.value
}
