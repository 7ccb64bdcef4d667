import { expect, it } from 'vitest';
import { installSource } from './install-source';

it.each([
  [
    { campaign: 'spring', media_source: 'ads', af_status: 'Non-organic', iscache: true },
    'spring,ads,Non-organic',
    { Campaign: 'spring', Is_catch: 'true' },
  ],
  [{ af_status: 'Organic', af_message: 'organic install' }, 'Organic', { AF_status: 'Organic', af_message: 'organic install' }],
  [{ clicks: 3 }, '', {}],
])('reads the source of the installation from %j', (data, remark, shown) =>
  expect(installSource(JSON.stringify({ data }))).toMatchObject({ remark, shown }),
);

it.each([null, '', 'null', '{}', '<html>'])('returns nothing for invalid data: %j', (text) =>
  expect(installSource(text)).toEqual({ remark: '', shown: {} }),
);
