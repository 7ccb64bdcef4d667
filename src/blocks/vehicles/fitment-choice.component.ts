import { Component, inject, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { brandsPicker, modelsPicker } from './dialogs';
import { type FitmentChoice, onSelectedBrandsChange } from '#rules/vehicles/fitment';

/** Chooses the brands and models that a part, a service or a package is for. */
@Component({
  selector: 'app-fitment-choice',
  imports: [IonIcon],
  host: { class: 'vm-fields' },
  template: `
    <button class="vm-pick" data-field="brands" (click)="chooseBrands()" [disabled]="chooseBrands.busy()">
      <span class="vm-fact"
        ><small>{{ t('Choose applicable brands') }}</small
        ><span>{{ t('Brands') }}: {{ choice().brandIds.length }}</span></span
      >
      <ion-icon name="chevron-forward" />
    </button>
    <button class="vm-pick" data-field="models" (click)="chooseModels()" [disabled]="chooseModels.busy()">
      <span class="vm-fact"
        ><small>{{ t('Choose applicable models') }}</small
        ><span>{{ t('Models') }}: {{ choice().models.length }}</span></span
      >
      <ion-icon name="chevron-forward" />
    </button>
  `,
})
export class FitmentChoiceComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly t = t;

  readonly choice = model.required<FitmentChoice>();

  chooseBrands = userAction(async () => {
    const { brandIds, models } = this.choice();
    const brands = await this.dialogs.open(brandsPicker, { selected: brandIds.map((brand_id) => ({ brand_id })) });
    if (!brands) return;
    const chosen = brands.map(({ brand_id }) => brand_id);
    this.choice.set({ brandIds: chosen, models: onSelectedBrandsChange(models, chosen) });
  });

  chooseModels = userAction(async () => {
    const { brandIds, models } = this.choice();
    if (!brandIds.length) return this.util.presentToast('Please select brand first');
    const chosen = await this.dialogs.open(modelsPicker, {
      selectedBrands: brandIds,
      selectedModels: models.map(({ model_id }) => model_id),
    });
    if (chosen) this.choice.set({ brandIds, models: chosen.map(({ brand_id, model_id }) => ({ brand_id, model_id })) });
  });
}
