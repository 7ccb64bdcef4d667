import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import '../icons';
import { FilledTaskComponent } from './filled-task.component';
import { OrderSheetState } from './order-sheet.state';

/** The health card of an order, or the check sheet that is filled in when the vehicle is handed over. */
@Component({
  imports: [
    FilledTaskComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    PicturesCardComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonSelect,
    IonSelectOption,
  ],
  providers: [OrderSheetState],
  templateUrl: './order-sheet.page.html',
  styleUrl: './order-sheet.page.css',
})
export default class OrderSheetPage {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly state = inject(OrderSheetState);
  readonly t = t;
  readonly title = this.state.isHealthCard ? text('Health card') : text('Check sheet');
  readonly hasChecklists = !this.state.isHealthCard;

  /** Indexes of the open sections. They stay open when the user switches to another checklist. */
  readonly openSections = signal<ReadonlySet<number>>(new Set([0]));

  constructor() {
    askWhileUnsaved(() => this.state.isEdited());
  }

  /** The user may have changed the checklists in the meantime. */
  ionViewWillEnter(): void {
    void this.state.checklists.reload({ keepRows: true });
  }

  toggle(section: number): void {
    this.openSections.update((open) => {
      const others = new Set(open);
      return others.delete(section) ? others : others.add(section);
    });
  }

  openChecklists = userAction(() => this.navigation.push('MyGarageCustomizationPage'));

  save = userAction(async () => {
    const { page, isHealthCard } = this.state;
    if (!(await this.state.save())) return;
    void this.util.presentToast(isHealthCard ? 'Health report generated successfully' : 'Check sheet generated successfully', 'done');
    page.forgetKept();
    if (isHealthCard) return page.close();
    await this.navigation.setRoot('Dashboard');
  });
}
