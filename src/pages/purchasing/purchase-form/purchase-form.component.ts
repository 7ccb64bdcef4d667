import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { platformName } from '#core/screen/device';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import './icons';
import { PurchaseForm } from './purchase-form';
import { PurchaseLineComponent } from './purchase-line.component';

/** The content of a page that creates or edits a purchase order. The page has to provide PurchaseForm. */
@Component({
  selector: 'app-purchase-form',
  imports: [
    FormsModule,
    HeaderComponent,
    PurchaseLineComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonTextarea,
    IonToggle,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: ':host { display: contents }',
  templateUrl: './purchase-form.component.html',
})
export class PurchaseFormComponent {
  readonly form = inject(PurchaseForm);
  readonly t = t;

  private readonly newHeading = this.form.supportsTaxes && platformName() === 'iOS' ? text('Create PO') : text('Create purchase order');
  readonly heading = this.form.isStored ? text('Edit purchase order') : this.newHeading;
  readonly hasHistory = input(true);
  readonly mayChangePictures = input(true);
}
