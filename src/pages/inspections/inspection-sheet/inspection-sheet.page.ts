import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import { SheetState } from './sheet-state';

@Component({
  imports: [HeaderComponent, IonCard, IonCardContent, IonContent],
  providers: [SheetState],
  templateUrl: './inspection-sheet.page.html',
})
export default class InspectionSheetPage {
  readonly state = inject(SheetState);
  readonly t = t;
}
