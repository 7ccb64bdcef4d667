import { Component, inject, signal, viewChild } from '@angular/core';
import { FormsModule, NgModel } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { AnalyticsService } from '#core/pages/analytics';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { Manufacturers } from '../select-manufacturer/manufacturers';

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonInput],
  template: `
    <app-header [headerTitle]="t('Add manufacturers')" />
    <ion-input
      labelPlacement="stacked"
      maxlength="255"
      required
      pattern=".*\\S.*"
      [label]="t('Name') + ' *'"
      [errorText]="t('Manufacturer name is required')"
      [(ngModel)]="name"
    />
    <div class="vm-foot">
      <ion-button expand="block" (click)="add()" [disabled]="add.busy()">{{ t('Add') }}</ion-button>
    </div>
  `,
})
export default class AddManufacturerDialog {
  readonly page = pageRef<{ manufacturers: Manufacturers }, true>();
  readonly t = t;

  readonly name = signal('');
  private readonly field = viewChild.required(NgModel);

  constructor() {
    inject(AnalyticsService).trackView('AddManufacturerComponent');
    askBeforeLosing(this.name);
  }

  add = userAction(async () => {
    if (!this.name().trim()) return this.field().control.markAsTouched();
    await this.page.params.manufacturers!.create(this.name());
    this.page.close(true);
  });
}
