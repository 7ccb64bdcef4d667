import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { AccountService } from '#blocks/account/account.service';
import { AddressBlockComponent } from '#blocks/addresses/address-block.component';
import { ContactCardComponent } from './contact-card.component';
import { GarageForm } from './garage-form';
import { GarageLogoComponent } from './garage-logo.component';
import { GarageTypeComponent } from './garage-type.component';
import { ProfileFieldComponent } from './profile-field.component';

/** Edits the profile of the current garage. */
@Component({
  selector: 'app-edit-garage',
  imports: [
    AddressBlockComponent,
    ContactCardComponent,
    GarageLogoComponent,
    GarageTypeComponent,
    ProfileFieldComponent,
    HeaderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
  ],
  template: `
    <app-header [headerTitle]="t('Garage profile')" />
    <ion-content>
      <app-garage-type />
      <ion-card>
        <app-profile-field name="garage_name" [label]="t('Garage name')" required />
        <app-profile-field name="owner_name" [label]="t('Owner name')" required />
      </ion-card>
      <app-contact-card />
      <div class="vm-bar">
        <ion-button fill="clear" size="small" (click)="editTax()">{{ t('Tax settings') }}</ion-button>
        <ion-button
          class="vm-end"
          fill="clear"
          size="small"
          [attr.aria-expanded]="isAdditional()"
          (click)="isAdditional.set(!isAdditional())"
        >
          {{ t('Additional info.') }}
        </ion-button>
      </div>
      @if (isAdditional()) {
        <ion-card><app-profile-field name="address" [label]="t('Address')" /></ion-card>
        <ion-card
          ><app-address-block
            [address]="form.address()"
            (addressChange)="form.setAddress($event)"
            [required]="form.isSaudi()"
            optional="additional_street"
            [withCountry]="false"
        /></ion-card>
        <ion-card>
          <app-profile-field name="google_mybusiness_link" [label]="t('Google My Business link')" type="url" />
          <app-garage-logo />
        </ion-card>
      }
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="!form.hasNames() || !form.hasContact() || save.busy()">
          {{ t('Save') }}
        </ion-button>
      </div>
    </ion-footer>
  `,
  styles: ':host { display: contents }',
})
export class EditGarageComponent {
  private readonly navigation = inject(NavigationService);
  private readonly account = inject(AccountService);
  private readonly util = inject(UtilService);
  readonly form = inject(GarageForm);
  readonly t = t;

  readonly isAdditional = signal(false);

  /** Asks for confirmation if there are unsaved changes. */
  async confirmLeaving(): Promise<boolean> {
    return !this.form.edited?.typed() || this.util.confirmLoss();
  }

  /** Opens the tax settings. After saving them, the user doesn't return to this page, so unsaved changes would be lost. */
  editTax = userAction(async () => {
    if (await this.confirmLeaving()) await this.navigation.push('GlobalGarageDetailedInfoPage', { isEditTax: true });
  });

  save = userAction(async () => {
    if (this.form.reportMissingAddress()) return this.isAdditional.set(true);
    const error = this.form.phoneError();
    if (error) return this.util.presentToast(error);
    const edited = this.form.edited!;
    const garage = await edited.latest();
    edited.markSaved(await edited.trackSave(this.account.updateGarage({ ...garage, ...this.form.request() })));
    await this.navigation.setRoot('TabsPage');
    await this.util.presentToast('Garage info updated successfully', 'done');
  });
}
