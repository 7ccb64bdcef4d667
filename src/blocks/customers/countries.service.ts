import { inject, Injectable } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import type { Country } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { SideList } from '#core/typed/side-list';
import { StartBackendService } from '#backend/start.service';
import { countryPicker } from './dialogs';

/** Countries for phone codes and addresses, asked for once. */
@Injectable({ providedIn: 'root' })
export class CountriesService {
  private readonly backend = inject(StartBackendService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  private readonly list = new SideList(() => this.backend.getCountryData());

  /** The garage's own country first: others may share its phone code. */
  byPhoneCode(code: string): Country | undefined {
    const hasCode = ({ phone_code }: Country) => String(phone_code) === code;
    return [this.storage.get('SYSTEM_COUNTRY')!].find(hasCode) ?? this.list.items().findLast(hasCode);
  }

  byCode(code: string | null | undefined): Country | undefined {
    return this.list.items().find(({ country_code }) => country_code === code);
  }

  /** Undefined when closed without a choice. */
  async choose(selectedCountry?: Country): Promise<Country | undefined> {
    const countries = await this.list.get();
    return (await this.dialogs.open(countryPicker, { countries, selectedCountry, restrictCountryStorage: true }))?.country;
  }
}
