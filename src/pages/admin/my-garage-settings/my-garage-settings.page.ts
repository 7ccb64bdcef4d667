import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { Garage, Language } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { StartBackendService } from '#backend/start.service';
import './icons';

@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonIcon, IonInput, IonItem, IonLabel],
  templateUrl: './my-garage-settings.page.html',
})
export default class MyGarageSettingsPage {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly t = t;

  readonly garage = signal<Garage | null>(null);
  readonly address = computed(() => {
    const { street, additional_street, city } = this.garage() ?? {};
    return [street, additional_street, city].filter(Boolean).join(',');
  });
  private readonly languages = signal<Language[]>([]);
  /** The language in which estimates and invoices are printed. */
  readonly language = computed(() => this.languages().find(({ language_code }) => language_code === this.garage()?.language_code));

  /** Also runs when the user returns from the pages that edit the profile. */
  ionViewWillEnter(): void {
    this.garage.set(this.storage.get('GARAGE_INFO'));
    void this.refresh();
    void this.loadLanguages();
  }

  private readonly refresh = userAction(async () => {
    const garage = this.garage();
    if (!garage) return;
    const response = await this.backend.getGarageByGarageId(garage.garage_id);
    // if the user has chosen another language while this was loading, that is newer
    if (this.garage() === garage) this.keep(response);
  });

  private readonly loadLanguages = userAction(async () => {
    if (!this.languages().length) this.languages.set(await this.backend.getAllLanguages());
  });

  private keep(garage: Garage): void {
    this.storage.set('GARAGE_INFO', garage);
    this.garage.set(garage);
  }

  changeLanguage = userAction(async () => {
    await this.loadLanguages();
    const choices = this.languages().map((value) => ({ label: value.display_name ?? value.language_name, value }));
    const chosen = await this.util.choose('Change language', choices, this.language(), 'OK');
    const garage = this.garage();
    if (chosen && garage) this.keep(await this.backend.updateGarage({ language_code: chosen.language_code }, garage.garage_id));
  });

  editGarage = userAction(() => this.navigation.push('GlobalGarageRegisterPage'));
  editTax = userAction(() => this.navigation.push('GlobalGarageDetailedInfoPage', { isEditTax: true }));
}
