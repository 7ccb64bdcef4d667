import { Component, computed, inject, input, model, resource, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { EnterSendsDirective } from '#shared/enter-sends.directive';
import { type VehicleBrand, VehicleService } from '#backend/vehicles';
import { brandPicker, modelPicker } from './dialogs';
import { type VehicleForm, withBrand, withModel } from '#rules/vehicles/vehicle-form';

@Component({
  selector: 'app-make-and-model',
  imports: [IonIcon],
  host: { class: 'vm-fields' },
  template: `
    <button class="vm-pick" data-field="brand" (click)="chooseBrand()" [disabled]="fixed() || chooseBrand.busy()">
      <span class="vm-fact"
        ><small>{{ t('Make') }} *</small><bdi>{{ brand()?.brand_name }}</bdi></span
      >
      <ion-icon name="chevron-forward" />
    </button>
    <button class="vm-pick" data-field="model" (click)="chooseModel()" [disabled]="fixed() || chooseModel.busy()">
      <span class="vm-fact"
        ><small>{{ t('Model') }} *</small><bdi>{{ form().display_name }}</bdi></span
      >
      <ion-icon name="chevron-forward" />
    </button>
  `,
})
export class MakeAndModelComponent {
  private readonly vehicles = inject(VehicleService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly page = inject(EnterSendsDirective, { optional: true });
  readonly t = t;

  readonly form = model.required<VehicleForm>();
  readonly fixed = input(false);

  private readonly picked = signal<VehicleBrand | undefined>(undefined);
  /** A stored vehicle contains only the id of its make. */
  private readonly stored = resource({
    params: () => (this.picked()?.brand_id === this.form().maker_id ? undefined : (this.form().maker_id ?? undefined)),
    loader: ({ params }) => this.vehicles.getBrandById(params).catch(() => undefined),
  });
  readonly brand = computed(() => (this.picked()?.brand_id === this.form().maker_id ? this.picked() : this.stored.value()));

  chooseBrand = userAction(async () => {
    const brand = await this.dialogs.open(brandPicker, { selectedId: this.form().maker_id ?? undefined });
    if (!brand) return;
    this.picked.set(brand);
    this.form.update((form) => withBrand(form, brand));
    if (this.form().model_id) void this.page?.focusNextAfter('brand');
    else await this.chooseModel();
  });

  chooseModel = userAction(async () => {
    const { maker_id: brand_id, model_id } = this.form();
    if (!brand_id) return this.util.presentToast('Please select brand first');
    const chosen = await this.dialogs.open(modelPicker, {
      brand_id,
      vehicle_type: this.brand()?.vehicle_type,
      selectedId: model_id ?? undefined,
    });
    if (!chosen) return;
    this.form.update((form) => withModel(form, chosen));
    void this.page?.focusNextAfter('model');
  });
}
