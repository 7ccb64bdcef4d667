import { signinPages } from '../../pages/signin/pages';
import type { PageTable } from '../core/page-table';
import { framePages } from './frame-pages';

/** Every page by its key. The compiler names a key that is declared and missing here. */
export const pages: PageTable = { ...framePages, ...signinPages };
