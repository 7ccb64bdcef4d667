/*
 * The counterpart of `TestComponent`, which also tries out closing a page and opening a dialog. It
 * logs the `data1` that it was pushed with, and the template calls `page.close()` directly to go
 * back.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { dialog, DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';

/**
 * The import stands in a function, so loading this page doesn't load the dialog's code by itself.
 */
const modalTest = dialog(() => import('./modal-test.dialog'));

@Component({
  selector: 'app-test2',
  imports: [IonButton, IonContent],
  template: `
    <ion-content>
      <h1>This is Test2 page</h1>
      <div class="vm-bar vm-centre">
        <ion-button (click)="checkData()">Check Data</ion-button>
        <ion-button (click)="openTest1()">Redirect to Test 1 page</ion-button>
        <ion-button (click)="openModal()">Open Modal</ion-button>
        <ion-button (click)="page.close()">Go back</ion-button>
      </div>
    </ion-content>
  `,
})
export default class Test2Component {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  readonly page = pageRef<PageParams['Test2Component']>();

  checkData(): void {
    console.log(this.page.params.data1);
  }
  /**
   * Passes no parameters, unlike the way here from the first page.
   */
  openTest1 = userAction(() => this.navigation.push('TestComponent'));
  /**
   * The dialog declares its parameters as a plain `object`, so an empty one is enough.
   */
  openModal = userAction(() => this.dialogs.open(modalTest, {}));
}
