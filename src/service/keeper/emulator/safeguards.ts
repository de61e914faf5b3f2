import type { Internals } from './internals'
import type { LinkTargets } from './link-targets'

/** The emulator trusts programs where it runs for one user in one page. Here, one program could stop all terminals. */
export function addSafeguards(internals: Internals, targets: LinkTargets): void {
  keepLinksApart(internals, targets)
  limitRepetitions(internals)
}

/**
 * The emulator follows each link with a marker, and every new line then costs time for every link on the screen and in
 * the scrollback.
 */
function keepLinksApart({ _oscLinkService: links }: Internals, targets: LinkTargets): void {
  links.registerLink = ({ uri }) => targets.add(uri)
  links.addLineToLink = () => {}
}

/** "Insert two thousand million lines" would be done line by line. More than a screen full changes nothing more. */
function limitRepetitions({ _inputHandler: handler, buffers }: Internals): void {
  for (const final of ['L', 'M', 'S', 'T', 'I', 'Z', 'b']) {
    handler._parser.registerCsiHandler({ final }, ({ params }) => {
      const { lines, ybase } = buffers.active
      const columns = lines.get(ybase)!.length
      const rows = lines.length - ybase
      params[0] = Math.min(params[0]!, final === 'b' ? rows * columns : Math.max(rows, columns))
      return false
    })
  }
}
