import { Component, computed, inject, signal } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { BookedPart } from '#backend/appointments';
import type { ServiceMaster } from '#backend/catalogue';
import { GarageService } from '#backend/garage.service';
import type { ServicePackage } from '#backend/packages';

interface Params {
  package_data?: ServicePackage;
  hasOtherServices?: boolean;
  other_services?: readonly ServiceMaster[] | null;
  other_parts?: readonly { part_id: number; part_name: string; quantity?: number }[] | null;
  /** Contains the quantities of `other_parts`. */
  other_part_json?: readonly BookedPart[] | null;
}

interface Row {
  name: string;
  quantity?: number;
}
const namesOf = (services?: readonly { service_name: string }[] | null): Row[] =>
  (services ?? []).map(({ service_name: name }) => ({ name }));
const partsOf = (
  parts?: readonly { part_id: number; part_name: string; quantity?: number }[] | null,
  booked?: readonly BookedPart[] | null,
): Row[] =>
  (parts ?? []).map(({ part_id, part_name: name, quantity }) => ({
    name,
    quantity: booked?.find(({ id }) => id === part_id)?.quantity ?? quantity,
  }));

/** Shows the content of a package, or what an appointment includes in addition to its packages. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent],
  template: `
    <app-header [headerTitle]="heading" />
    <ion-content>
      @if (isPackage) {
        <ion-card>
          <div class="vm-body vm-stack">
            @for (fact of facts(); track fact.name) {
              <span class="vm-fact"
                ><small>{{ fact.name }}</small
                ><bdi>{{ fact.value }}</bdi></span
              >
            }
          </div>
        </ion-card>
      }
      @for (group of groups; track group.heading) {
        <ion-card>
          <div class="vm-head">
            <h2>{{ group.heading }}</h2>
          </div>
          <div class="vm-body vm-stack">
            @for (row of group.rows; track $index) {
              <span class="vm-bar">
                <bdi>{{ row.name }}</bdi>
                @if (row.quantity !== undefined) {
                  <span class="vm-end">{{ t('Qty') }}: {{ row.quantity }}</span>
                }
              </span>
            }
          </div>
        </ion-card>
      }
    </ion-content>
  `,
})
export default class PackageModalDialog {
  private readonly service = inject(GarageService);
  private readonly garage = inject(StorageService).get('GARAGE_INFO');
  readonly page = pageRef<Params>();
  readonly t = t;

  private readonly params = this.page.params;
  private readonly servicePackage: Partial<ServicePackage> = this.params.package_data ?? {};
  private readonly typeName = signal<string | undefined>(undefined);
  readonly isPackage = !this.params.hasOtherServices && !this.params.other_parts?.length;

  readonly groups = this.isPackage
    ? [
        { heading: t('Services'), rows: namesOf(this.servicePackage.services_json) },
        { heading: t('Parts'), rows: partsOf(this.servicePackage.parts_json) },
      ].filter(({ rows }) => rows.length)
    : [
        ...(this.params.hasOtherServices ? [{ heading: t('Other services'), rows: namesOf(this.params.other_services) }] : []),
        ...(this.params.other_parts?.length
          ? [{ heading: t('Other parts'), rows: partsOf(this.params.other_parts, this.params.other_part_json) }]
          : []),
      ];
  readonly heading = this.isPackage ? t('Package details') : this.groups.map(({ heading }) => heading).join(', ');
  readonly facts = computed(() => {
    const { description, package_type, service_package_name } = this.servicePackage;
    return [
      { name: t('Package name'), value: service_package_name },
      { name: t('Description'), value: description },
      { name: t('Package type'), value: this.typeName() ?? package_type?.replace('_', ' ') },
    ].filter(({ value }, index) => value || !index);
  });

  constructor() {
    inject(AnalyticsService).trackView('PackageModalPage');
    if (this.servicePackage.package_type) void this.findType(this.servicePackage.package_type);
  }

  /** A package only contains the code of its type, so the name is loaded. */
  private readonly findType = userAction(async (code: string) => {
    const types = await this.service.getGaragePackageTypes(this.garage!.garage_id);
    this.typeName.set(types.find(({ category_code }) => category_code === code)?.category_name);
  });
}
