/*
 * A page for trying out navigation with parameters. It and `Test2Component` push each other, and
 * each can log the `data1` that it received.
 */
import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';

@Component({
  selector: 'app-test',
  imports: [IonButton, IonContent],
  template: `
    <ion-content>
      <h1>This is Test 1 Page</h1>
      <div class="vm-bar vm-centre">
        <ion-button (click)="checkData()">Check Data</ion-button>
        <ion-button (click)="openTest2()">Redirect to Test 2 Page</ion-button>
      </div>
    </ion-content>
  `,
})
export default class TestComponent {
  private readonly navigation = inject(NavigationService);
  private readonly page = pageRef<PageParams['TestComponent']>();

  checkData(): void {
    console.log(this.page.params.data1);
  }
  /**
   * The text is the parameter to look for: `checkData` on the second page should log exactly this,
   * which shows that parameters arrive.
   */
  openTest2 = userAction(() => this.navigation.push('Test2Component', { data1: 'I am testing' }));
}
