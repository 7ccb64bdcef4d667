import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { GarageService } from '#backend/garage.service';
import type { OrderPackage } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { IN_ISSUANCE } from '#rules/orders/allowed';
import { packageModal } from '#blocks/pickers/dialogs';
import { packagePicker } from '#pages/pickers/dialogs';
import '../icons';
import { OrderForm } from './order-form';
import { asOrdered, exchangePackages, toOrderPackage } from './order-packages';

/** The packages of services and parts that the order contains. */
@Component({
  selector: 'app-packages-card',
  imports: [IonButton, IonCard, IonIcon, IonItem],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>
          {{ t('Packages') }} <small>{{ form.packages().length }}</small>
        </h2>
        <ion-button fill="clear" size="small" (click)="select()" [disabled]="select.busy()">
          <ion-icon slot="start" name="add" />{{ t('Add package') }}
        </ion-button>
      </div>
      @for (package of form.packages(); track package.package_id) {
        <ion-item button [detail]="false" (click)="show(package)">
          <ion-icon slot="start" name="package-box" />
          <bdi>{{ package.package_name }}</bdi>
        </ion-item>
      }
    </ion-card>
  `,
})
export class PackagesCardComponent {
  private readonly service = inject(GarageService);
  private readonly garage = inject(StorageService).garage;
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  readonly form = inject(OrderForm);
  readonly t = t;

  /** Resolves when everything that prices depend on is loaded. */
  readonly prepare = input.required<() => Promise<void>>();

  show = userAction(async (orderPackage: OrderPackage) => {
    const [package_data] = await this.loader.during(this.contentsOf([orderPackage]));
    if (package_data) await this.dialogs.open(packageModal, { package_data });
  });

  select = userAction(async () => {
    this.analytics.trackEvent('selectPackage', 'Click');
    const { cart, packages, vehicle } = this.form;
    const [previous] = await this.loader.during(Promise.all([this.contentsOf(packages()), this.prepare()()]));
    const chosen = await this.dialogs.open(packagePicker, { selected_packages: previous, user_car: vehicle() });
    if (!chosen) return;
    exchangePackages(cart, previous, chosen);
    const ids = new Set(chosen.map(({ service_package_id }) => service_package_id));
    const removedParts = previous
      .filter(({ service_package_id }) => !ids.has(service_package_id))
      .flatMap(({ parts_json = [] }) => parts_json);
    const isKept = cart.parts
      .enteredRows()
      .some((row) => cart.isBeingIssued(row) && removedParts.some(({ part_id }) => part_id === row.part.part_id));
    if (isKept) void this.util.alert('Part already issued', IN_ISSUANCE);
    // packages that the garage has deleted can't be removed from the order
    const unknown = packages().filter(({ package_id }) => !previous.some(({ service_package_id }) => service_package_id === package_id));
    const entryOf = (servicePackage: ServicePackage) =>
      packages().find(({ package_id }) => package_id === servicePackage.service_package_id) ?? toOrderPackage(servicePackage);
    packages.set([...unknown, ...chosen.map(entryOf)]);
  });

  /** Loads the packages, because the order doesn't store all their members. */
  private async contentsOf(packages: readonly OrderPackage[]): Promise<ServicePackage[]> {
    if (!packages.length) return [];
    const package_ids = packages.map(({ package_id }) => package_id);
    const { content } = await this.service.getGaragePackagesV1(this.garage.garage_id, { package_ids });
    return content.map((servicePackage) => asOrdered(servicePackage, packages));
  }
}
