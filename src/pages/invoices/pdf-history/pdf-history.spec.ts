import { expect, it } from 'vitest';
import { documentsOf } from './pdf-history';

it('recognizes estimates and invoices by their file names, and leaves out other documents', () => {
  const names = ['estimate-1.pdf', 'invoice-1.pdf', 'estimate-2.pdf', 'gatepass-1.pdf'];
  const documents = names.map((name) => ({ link: `https://files.example/garage/7/${name}`, date: '' }));
  const links = [...documents, { link: 'https://files.example/estimate-3.pdf', date: '' }];
  expect(documentsOf(links, 'estimate').map(({ link }) => link.split('/').at(-1))).toEqual(['estimate-1.pdf', 'estimate-2.pdf']);
  expect(documentsOf(links, 'invoice')).toHaveLength(1);
});
