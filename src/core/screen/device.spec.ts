import { expect, it } from 'vitest';
import { chatLink } from './device';

it.each([
  ['Ready at A&B #2', 'Ready%20at%20A%26B%20%232'],
  ['Dear Ravi,%0AThanks\n😀', 'Dear%20Ravi%2C%0AThanks%0A%F0%9F%98%80'],
  ['10% off', '10%25%20off'],
])('encodes the whole message %j', (text, sent) =>
  expect(chatLink('+91 98450-11223', text)).toBe(`https://api.whatsapp.com/send?text=${sent}&phone=919845011223`),
);
