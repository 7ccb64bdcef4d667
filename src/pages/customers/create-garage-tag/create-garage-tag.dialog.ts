import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ColourChoiceComponent } from '#shared/colour-choice.component';
import { offeredColour } from '#shared/colours';
import { HeaderComponent } from '#shared/header.component';
import { GarageService } from '#backend/garage.service';
import type { GarageTag } from '#backend/lists';
import type { GarageTagType } from '#backend/value-types';

const TYPES: Record<GarageTagType, string> = { MECHANIC: text('Mechanic'), ORDER: text('Order'), OTHER: text('Other') };

interface Params {
  /** The tag to edit. Without it, a new one is created. */
  tag?: GarageTag;
  /** All tags of customers have the same type. */
  isCustomerTag: boolean;
}

@Component({
  imports: [
    ColourChoiceComponent,
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
    IonSelect,
    IonSelectOption,
  ],
  template: `
    <app-header [headerTitle]="t(page.params.tag ? 'Edit tag' : 'Create tag')" />
    <ion-content>
      <ion-card>
        <ion-input labelPlacement="stacked" maxlength="255" [label]="t('Tag name') + ' *'" [(ngModel)]="name" />
        @if (!page.params.isCustomerTag) {
          <ion-select
            labelPlacement="stacked"
            interface="popover"
            toggleIcon="chevron-down"
            [label]="t('Tag type') + ' *'"
            [(ngModel)]="type"
          >
            @for (type of types; track type[0]) {
              <ion-select-option [value]="type[0]">{{ t(type[1]) }}</ion-select-option>
            }
          </ion-select>
        }
        <app-colour-choice [(colour)]="colour" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class CreateGarageTagDialog {
  private readonly service = inject(GarageService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params, GarageTag>();
  readonly t = t;
  readonly types = Object.entries(TYPES);

  readonly name = signal(this.page.params.tag?.tag_name ?? '');
  readonly type = signal(this.page.params.isCustomerTag ? 'CUSTOMER' : this.page.params.tag?.tag_type);
  readonly colour = signal(offeredColour(this.page.params.tag?.tag_color));

  constructor() {
    askBeforeLosing(() => [this.name(), this.type(), this.colour()]);
  }

  save = userAction(async () => {
    if (!this.name().trim()) return this.util.presentToast('Please select tag name');
    if (!this.type()) return this.util.presentToast('Please select tag type');
    const { tag: previous } = this.page.params;
    const tag: GarageTag = {
      garage_id: this.garageId,
      tag_name: this.name().trim(),
      tag_type: this.type(),
      tag_color: this.colour(),
      tag_description: previous?.tag_description,
      updated_at: previous?.updated_at,
    };
    const saved = await this.send(tag, previous?.tag_id);
    this.page.close(saved);
    await this.util.presentToast(previous ? 'Tag updated successfully' : 'Tag created successfully', 'done');
  });

  private send(tag: GarageTag, id: number | undefined): Promise<GarageTag> {
    const { service } = this;
    if (this.page.params.isCustomerTag) return id ? service.updateCustomerTag(id, tag) : service.createCustomerTag(tag);
    return id ? service.updateGarageTag(id, tag) : service.createGarageTag(tag);
  }
}
