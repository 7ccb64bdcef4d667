import { Component, computed, inject, input, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { OptionList } from '#core/typed/option-list';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { CheckDirective } from '#shared/check.directive';
import { RewriteDirective } from '#shared/rewrite.directive';
import type { GarageProperties } from '#backend/garage-properties';
import { StartBackendService } from '#backend/start.service';
import { CodeCardComponent } from '#blocks/codes/code-card.component';
import { MakeAndModelComponent } from '#blocks/vehicles/make-and-model.component';
import { isPlate } from '#rules/vehicles/vehicle-rules';
import { packagePicker, partPicker, servicePicker } from '#pages/pickers/dialogs';
import { VisitTimeComponent } from '../visit-time.component';
import { plateOf } from './booking';
import { BookingState } from './booking.state';

/** The second step of a booking: vehicle, items and time. */
@Component({
  selector: 'app-visit-step',
  imports: [
    CheckDirective,
    CodeCardComponent,
    FormsModule,
    MakeAndModelComponent,
    RewriteDirective,
    VisitTimeComponent,
    IonButton,
    IonCard,
    IonIcon,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonTextarea,
  ],
  templateUrl: './visit-step.component.html',
})
export class VisitStepComponent {
  private readonly lists = inject(StartBackendService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  readonly state = inject(BookingState);
  readonly t = t;
  readonly plateOf = plateOf;

  readonly switches = input.required<GarageProperties>();
  readonly isPlate = (plate: string) =>
    !!this.state.booking().storedVehicle || !plate || isPlate(plate, this.switches(), this.state.place.country);

  readonly time = viewChild.required(VisitTimeComponent);

  readonly items = computed(() => {
    const { services, parts, packages } = this.state.booking();
    return [
      { label: text('Select services'), names: services.map(({ service }) => service.service_display_name), choose: this.chooseServices },
      { label: text('Select parts'), names: parts.map(({ part }) => part.part_display_name), choose: this.chooseParts },
      {
        label: text('Select packages'),
        names: packages.map((servicePackage) => servicePackage.service_package_name),
        choose: this.choosePackages,
      },
    ];
  });

  /** Opens a picker. Its items depend on the vehicle. */
  private readonly choose = (open: (user_car: { maker_id?: number | null; model_id?: number | null }) => Promise<void>) =>
    userAction(async () => {
      const { vehicle, storedVehicle } = this.state.booking();
      const { maker_id, model_id, display_name } = vehicle;
      if (!storedVehicle && !(maker_id && display_name)) return this.util.presentToast('Please select vehicle brand and model');
      await open({ maker_id, model_id });
    });
  private readonly chooseServices = this.choose(async (user_car) => {
    const already_selected = this.state.booking().services;
    const picked = await this.dialogs.open(servicePicker, { already_selected, user_car });
    if (picked) this.state.edit({ services: picked.cart });
  });
  private readonly chooseParts = this.choose(async (user_car) => {
    const already_selected = this.state.booking().parts;
    const picked = await this.dialogs.open(partPicker, { already_selected, user_car });
    if (picked) this.state.edit({ parts: picked.cart });
  });
  private readonly choosePackages = this.choose(async (user_car) => {
    const packages = await this.dialogs.open(packagePicker, { selected_packages: this.state.booking().packages, user_car });
    if (packages) this.state.edit({ packages });
  });

  private readonly tags = new OptionList(() => this.lists.getGarageTags());
  chooseTags = userAction(async () => {
    this.analytics.trackEvent('Click', 'onEditOrderTagClick');
    const tags = await this.tags.get();
    const choices = tags.map(({ tag_id, tag_name }) => ({ label: tag_name, value: tag_id }));
    const ids = this.state.booking().tags.map(({ tag_id }) => tag_id);
    const chosen = await this.util.chooseSome('Tags', choices, ids);
    if (chosen) this.state.edit({ tags: tags.filter(({ tag_id }) => chosen.includes(tag_id)) });
  });

  private readonly staff = new OptionList(() => this.lists.getAllGarageUsers());
  readonly users = computed(() => this.staff.items().filter(({ is_active }) => is_active));
  assign(id: number | undefined): void {
    this.state.edit({ assignee: this.users().find(({ user_id }) => user_id === id) });
  }
}
