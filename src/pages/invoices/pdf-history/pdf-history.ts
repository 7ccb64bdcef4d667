import type { StoredDocument } from '#backend/order-log';

/** The documents of one kind: their file names begin with it, as in "…/estimate-10482-1.pdf". */
export const documentsOf = (documents: readonly StoredDocument[], kind: 'estimate' | 'invoice') =>
  documents.filter(({ link }) => link.split('/')[5]?.split('-')[0] === kind);
