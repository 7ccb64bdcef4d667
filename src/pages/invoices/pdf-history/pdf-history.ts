import type { StoredDocument } from '#backend/order-log';

/** The documents of one kind. Their file names start with it: "…/estimate-10482-1.pdf". */
export const documentsOf = (documents: readonly StoredDocument[], kind: 'estimate' | 'invoice') =>
  documents.filter(({ link }) => link.split('/')[5]?.split('-')[0] === kind);
