import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { PartManufacturer, PartRecord } from '#backend/catalogue';
import { InterBranchTransferService } from '#backend/transfers';
import { copyFor, manufacturerNamed } from './copy-for';

/** Shows parts that are missing in the list of the branch that receives them. If it is this branch, the user can add them. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonItem],
  template: `
    <app-header [headerTitle]="t('Warning: missing parts in master')" />
    <ion-content>
      <div class="vm-state" role="alert">
        <ion-icon name="warning" />
        {{ t(page.params.isOtherBranch ? missingThereText : missingHereText) }}
      </div>
      <ion-card>
        @for (part of parts; track part.part_id) {
          <ion-item
            ><bdi>{{ part.part_display_name }}</bdi></ion-item
          >
        }
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot vm-bar">
        <ion-button fill="outline" (click)="page.close('skipped')" [disabled]="create.busy()">{{ t('Skip above parts') }}</ion-button>
        @if (!page.params.isOtherBranch) {
          <ion-button class="vm-end" (click)="create()" [disabled]="create.busy()">{{ t('Add to master') }}</ion-button>
        }
      </div>
    </ion-footer>
  `,
})
export default class MissingPartsDialog {
  private readonly backend = inject(InterBranchTransferService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ parts: readonly PartRecord[]; isOtherBranch?: true }, 'skipped' | 'created'>();
  readonly t = t;
  readonly missingHereText = text("Your branch doesn't know these parts yet. Please add them first.");
  readonly missingThereText = text("The other branch doesn't know these parts yet. They must be added there first.");
  readonly parts = this.page.params.parts ?? [];

  create = userAction(async () => {
    const { garageId: garage_id } = this;
    const [taxes, existing] = await Promise.all([this.backend.getGarageTaxCategories(), this.backend.getManufacturers(garage_id)]);
    const manufacturers = await this.addManufacturers(existing);
    const copies = this.parts.map((part) => copyFor(garage_id, part, { taxes, manufacturers }));
    await this.backend.createPartsMaster(garage_id, copies);
    this.page.close('created');
  });

  /** Creates the manufacturers of these parts that this garage doesn't have yet, and returns all manufacturers. */
  private async addManufacturers(existing: readonly PartManufacturer[]): Promise<PartManufacturer[]> {
    const manufacturers = [...existing];
    for (const { part_manufacturer } of this.parts) {
      const name = part_manufacturer?.manufacturer_name;
      if (!name || manufacturerNamed(name, { manufacturers })) continue;
      const manufacturer = { active: true, is_generic: false, garage_id: this.garageId, manufacturer_name: name };
      manufacturers.push(await this.backend.createManufacturer(manufacturer));
    }
    return manufacturers;
  }
}
