import { expect, test } from 'vitest';
import { opensOutside } from './outside';

test.each([
  ['https://garage.example', true],
  ['https://app.garage.example:8443/files/1/invoice-7.pdf', true],
  ['http://localhost:8100/files/1/invoice-7.pdf', false],
  ['https://localhost', false],
  ['https://192.168.1.5:8443/files/1/invoice-7.pdf', false],
  ['http://[fe80::1]:8100/files/1/photo.png', false],
  ['https://desk/files/garage.example/photo.png', false],
  ['https://desk.local/files/1/photo.png', false],
  ['https://desk.home.arpa/files/1/photo.png', false],
  ['http://7.8.b.d.0.1.0.0.2.ip6.arpa:8100', true],
])('a link to %s opens outside the garage: %s', (link, opens) => expect(opensOutside(link)).toBe(opens));
