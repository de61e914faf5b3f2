/*
 * Runs `mailLink` over links paired with the exact text expected back, or undefined for what is no
 * mail link.
 */
import { expect, test } from 'vitest'
import { mailLink } from './mail-link'

// `%61ttach` is dropped because field names are matched undecoded. A literal plus comes out as
// `%2B`.
test.each([
  ['mailto:boss@example.org', 'mailto:boss@example.org'],
  ['MAILTO:a+b@x.org,%20c@x.org?cc=d@x.org', 'mailto:a%2Bb@x.org,c@x.org?cc=d@x.org'],
  [
    'mailto:?Subject=1+1%20%26%20more&body=Hello%0D%0AAnna',
    'mailto:?subject=1%2B1%20%26%20more&body=Hello%0D%0AAnna',
  ],
  ['mailto:a@x.org?attach=/etc/passwd&subject=Hi&%61ttach=/etc/passwd', 'mailto:a@x.org?subject=Hi'],
  [
    `mailto:a@x.org?subject=Hi,attachment='/etc/passwd'`,
    'mailto:a@x.org?subject=Hi%2Cattachment%3D%27%2Fetc%2Fpasswd%27',
  ],
  ["mailto:a@x.org',attachment='/etc/passwd@x.org", 'mailto:'],
  ['https://example.org/?mailto:a@x.org', undefined],
])('%s becomes %s', (link, expected) => {
  expect(mailLink(link)).toBe(expected)
})
