import { InjectionToken } from '@angular/core';
import { type PageRef, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';

/** The visit of the shift page, for whichever screen it shows. */
export const SHIFT_VISIT = new InjectionToken<PageRef<PageParams['ShiftGenericPagePage']>>('shift visit');

export const shiftVisit = { provide: SHIFT_VISIT, useFactory: () => pageRef<PageParams['ShiftGenericPagePage']>() };
