import { inject } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import type { Garage } from '#core/session/records';
import { StorageService } from '#core/session/session';

/**
 * Returns a function that continues an unfinished registration at the tax settings, on any device. Otherwise the garage would create bills
 * without tax. The tax number is saved last, so the settings are complete if there is one.
 */
export function resumeRegistration() {
  const [storage, navigation] = [inject(StorageService), inject(NavigationService)];
  return ({ is_tax_applicable, tax_number, group_tax_number }: Garage): void => {
    const isOpen = is_tax_applicable && !tax_number && !group_tax_number;
    if (isOpen && navigation.canAccess('GlobalGarageDetailedInfoPage')) storage.set('REGISTRATION_STEP', 'GlobalGarageDetailedInfoPage');
  };
}
