import { inject } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import type { Garage } from '#core/session/records';
import { StorageService } from '#core/session/session';

/**
 * A registration that was left at its tax goes on there, on whatever device its owner signs in: the garage would bill without tax. The
 * number is stored last, so that nothing is missing where there is one.
 */
export function takeUpRegistration() {
  const [storage, navigation] = [inject(StorageService), inject(NavigationService)];
  return ({ is_tax_applicable, tax_number, group_tax_number }: Garage): void => {
    const isOpen = is_tax_applicable && !tax_number && !group_tax_number;
    if (isOpen && navigation.canAccess('GlobalGarageDetailedInfoPage')) storage.set('REGISTRATION_STEP', 'GlobalGarageDetailedInfoPage');
  };
}
