import { expect, it } from 'vitest';
import { plainLines } from './markup';

it.each([
  ['Estimates hold for 7 days.', ['Estimates hold for 7', 'days.']],
  ['<p>Pay <strong>cash</strong> &amp; go</p><p></p><p>2 &lt; 3</p>', ['Pay cash & go', '', '2 < 3']],
  ['<ol><li>one</li><li>two</li></ol><ul><li>three</li></ul>', ['1. one', '2. two', '- three']],
  ['<p>replaced&nbsp;parts are handed over on request, others not</p>', ['replaced parts are', 'handed over on', 'request, others not']],
  [`<p>see ${'x'.repeat(25)}</p>`, ['see', 'x'.repeat(20), 'xxxxx']],
  ['', ['']],
])('prints %s', (markup, lines) => expect(plainLines(markup, 20)).toEqual(lines));
