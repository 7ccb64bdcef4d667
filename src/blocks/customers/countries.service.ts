import { inject, Injectable } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import type { Country } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { StartBackendService } from '#backend/start.service';
import { countryPicker } from './dialogs';

/** Countries for phone codes and addresses. They are loaded only once. */
@Injectable({ providedIn: 'root' })
export class CountriesService {
  private readonly backend = inject(StartBackendService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  private readonly list = new OptionList(() => this.backend.getCountryData());

  /** Prefers the garage's own country, because several countries can have the same phone code. */
  byPhoneCode(code: string): Country | undefined {
    const hasCode = ({ phone_code }: Country) => String(phone_code) === code;
    return [this.storage.get('SYSTEM_COUNTRY')!].find(hasCode) ?? this.list.items().findLast(hasCode);
  }

  byCode(code: string | null | undefined): Country | undefined {
    return this.list.items().find(({ country_code }) => country_code === code);
  }

  /** Undefined if the user cancels. */
  async choose(selectedCountry?: Country): Promise<Country | undefined> {
    const countries = await this.list.get();
    return (await this.dialogs.open(countryPicker, { countries, selectedCountry, restrictCountryStorage: true }))?.country;
  }
}
