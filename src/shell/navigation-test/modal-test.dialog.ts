/*
 * Shows a minimal dialog for trying out dialogs, opened by `Test2Component`. It takes no
 * parameters, and its button closes it through the reference that `pageRef` returns.
 */
import { Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { pageRef } from '#core/pages/navigation';
import { HeaderComponent } from '#shared/header.component';

@Component({
  selector: 'app-modal-test',
  imports: [HeaderComponent, IonButton, IonContent],
  template: `
    <app-header headerTitle="modal-test" [isBackButton]="false" />
    <ion-content>
      <ion-button (click)="page.close()">Dismiss</ion-button>
    </ion-content>
  `,
})
export default class ModalTestPage {
  readonly page = pageRef<object>();
}
