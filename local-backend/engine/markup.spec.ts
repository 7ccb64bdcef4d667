import { expect, it } from 'vitest';
import { plainText } from './markup';

it.each([
  ['Estimates hold for 7 days.', 'Estimates hold for 7 days.'],
  ['<p>Pay <strong>cash</strong> &amp; go</p><p></p><p>2 &lt; 3</p>', 'Pay cash & go\n\n2 < 3'],
  ['<ol><li>one</li><li>two</li></ol><ul><li>three</li></ul>', '1. one\n2. two\n- three'],
  ['', ''],
])('prints %s', (markup, text) => expect(plainText(markup)).toBe(text));
