import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ChecklistService } from '#backend/checklists';
import type { ChecklistType } from '#backend/value-types';

/** The types of checklist that a garage can create. */
const KINDS: { kind: ChecklistType; label: string }[] = [
  { kind: 'HEALTH_CARD', label: text('Health card') },
  { kind: 'CHECK_OUT', label: text('Delivery quality check sheet') },
  { kind: 'INSPECTION', label: text('Inspection') },
];

/** Creates a checklist without sections. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonInput, IonSelect, IonSelectOption],
  template: `
    <app-header [headerTitle]="t('Create check sheet')" />
    <ion-select
      labelPlacement="stacked"
      interface="popover"
      toggleIcon="chevron-down"
      [label]="t('Select checklist type')"
      [(ngModel)]="kind"
    >
      @for (item of KINDS; track item.kind) {
        <ion-select-option [value]="item.kind">{{ t(item.label) }}</ion-select-option>
      }
    </ion-select>
    <ion-input labelPlacement="stacked" [maxlength]="255" [label]="t('Checklist name') + ' *'" [(ngModel)]="name" />
    <div class="vm-foot">
      <ion-button expand="block" [disabled]="create.busy()" (click)="create()">{{ t('Create') }}</ion-button>
    </div>
  `,
})
export default class CreateChecklistDialog {
  private readonly backend = inject(ChecklistService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<object, true>();
  readonly KINDS = KINDS;
  readonly t = t;

  readonly name = signal('');
  readonly kind = signal<ChecklistType | undefined>(undefined);

  constructor() {
    askBeforeLosing(() => [this.name(), this.kind()]);
  }

  create = userAction(async () => {
    const check_list_type_enum = this.kind();
    if (!this.name() || !check_list_type_enum) return this.util.presentToast('Checklist type or name is empty');
    await this.backend.creatCheckList({ type: this.name(), check_list_type_enum });
    this.page.close(true);
    await this.util.presentToast('Checklist created', 'done');
  });
}
