import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction } from '#core/backend/busy';
import type { Garage } from '#core/session/records';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { StartBackendService } from '#backend/start.service';
import { AccountService } from '#blocks/account/account.service';
import { resumeRegistration } from '../resume-registration';
import './icons';

@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonIcon, IonItem, IonLabel, IonSpinner],
  template: `
    <app-header [headerTitle]="t('Choose garage')" />
    <ion-content>
      @if (garages().length) {
        <ion-card>
          @for (garage of garages(); track garage.garage_id) {
            <ion-item button [detail]="false" (click)="onGarageSelected(garage)" [disabled]="onGarageSelected.busy()">
              <ion-icon slot="start" name="garage" />
              <ion-label class="ion-text-wrap">
                <b
                  ><bdi>{{ garage.garage_name }}</bdi></b
                >
                <p>
                  <bdi>{{ garage.owner_name }}</bdi>
                  @if (garage.address) {
                    (<ion-icon name="map-marker" /> <bdi>{{ garage.address }}</bdi>)
                  }
                </p>
              </ion-label>
              <ion-icon slot="end" name="chevron-forward" />
            </ion-item>
          }
        </ion-card>
        @if (!load.busy() && missing().length) {
          <div class="vm-bar vm-centre" role="alert">
            <ion-button fill="outline" (click)="load()"><ion-icon slot="start" name="refresh" />{{ t('Try again') }}</ion-button>
          </div>
        }
      } @else if (load.busy()) {
        <div class="vm-state" role="status"><ion-spinner />{{ t('Loading...') }}</div>
      } @else {
        <div class="vm-state" role="alert">
          <ion-icon name="garage" />
          <b>{{ t('No garage could be loaded') }}</b>
          <ion-button fill="outline" (click)="load()"><ion-icon slot="start" name="refresh" />{{ t('Try again') }}</ion-button>
          <ion-button fill="clear" (click)="signOut()">{{ t('Log out') }}</ion-button>
        </div>
      }
    </ion-content>
  `,
})
export default class ChooseGaragePage {
  private readonly backend = inject(StartBackendService);
  private readonly account = inject(AccountService);
  private readonly resumeRegistration = resumeRegistration();
  readonly t = t;

  /** In the order in which they were loaded, so that no row moves while the user taps it. */
  readonly garages = signal<Garage[]>([]);
  readonly missing = computed(() =>
    this.account.garageIds.map(Number).filter((id) => !this.garages().some(({ garage_id }) => garage_id === id)),
  );

  constructor() {
    void this.load();
  }

  load = userAction(() => Promise.allSettled(this.missing().map((id) => this.show(id))));
  signOut = userAction(() => this.account.signOut());

  private async show(id: number): Promise<void> {
    const garage = await this.backend.getGarageByGarageId(id);
    this.garages.update((garages) => [...garages, garage]);
  }

  /** Restarts the app, because all data in memory belongs to the previous garage. */
  onGarageSelected = userAction(async (garage: Garage) => {
    await this.account.enterGarage(garage);
    this.resumeRegistration(garage);
    location.replace(document.baseURI);
  });
}
