import { expect, it } from 'vitest';
import { validateEmail, validateEmailAddressCommaSeprate, validateMobileNoSA, validatePlateNoSA } from './validation';

const passing = (texts: string[], check: (text: string) => boolean) => texts.filter((text) => check(text));

it('recognizes Saudi number plates and mobile numbers', () => {
  expect(passing(['ABC1234', 'abc1234', 'ABCD123', 'AB1234', 'A_C1234', 'ABC12345', ''], validatePlateNoSA)).toEqual([
    'ABC1234',
    'abc1234',
  ]);
  expect(passing(['512345678', '412345678', '0512345678', '51234567', ''], validateMobileNoSA)).toEqual(['512345678']);
});

it('recognizes a single email address', () => {
  const good = [
    'meera+garage@gmail.com',
    'Ali.B@Garage.Museum',
    'ali@garage.COM',
    'fleet@metro.garage',
    ' a.b-c@x.y.co.uk ',
    "o'neill@garage.com",
    'info@müller.de',
    'a@xn--e1afmkfd.xn--p1ai',
    '"the boss"@garage.com',
    'ali@[192.168.0.255]',
    'علي@garage.com',
  ];
  const bad = ['', 'ali', 'ali@garage', 'ali@garage.c', 'a..b@garage.com', 'a b@garage.com', 'a@b.com,c@d.com', '<a@b.com>'];
  expect(passing([...good, ...bad], validateEmail)).toEqual(good);
});

it('recognizes a list of email addresses', () => {
  const good = ['a@b.com', 'a+1@b.com, c%d@e.COM', '<a@b.com>', 'a@b.com,', ',, a@b.co.uk ,,\n c@d.com;', '<علي@b.museum>, "a b"@c.com'];
  const bad = ['', ' , ', 'a@b.com; c@d.com', 'a@b.com c@d.com', 'a@b.com, c', 'Ali <a@b.com>'];
  expect(passing([...good, ...bad], validateEmailAddressCommaSeprate)).toEqual(good);
});

it.each([' '.repeat(100_000) + 'a', 'a.'.repeat(50_000), 'a@' + 'b.'.repeat(50_000), 'a@b.com'.repeat(10_000), '-'.repeat(100_000) + '!'])(
  'is fast even for long texts',
  (long) => {
    const start = performance.now();
    validateEmail(long);
    validateEmailAddressCommaSeprate(long);
    expect(performance.now() - start).toBeLessThan(2000);
  },
);
