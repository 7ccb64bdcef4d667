import { InjectionToken } from '@angular/core';
import { type PageRef, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';

/** The shift page's own `pageRef`, which its screens share. */
export const SHIFT_VISIT = new InjectionToken<PageRef<PageParams['ShiftGenericPagePage']>>('shift visit');

export const shiftVisit = { provide: SHIFT_VISIT, useFactory: () => pageRef<PageParams['ShiftGenericPagePage']>() };
