import { Component } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { ServicePackage } from '#backend/packages';

interface Params {
  package_data: {
    pkg: Omit<Partial<ServicePackage>, 'services_json' | 'parts_json'> & {
      services_json?: readonly { service_name: string }[];
      parts_json?: readonly { part_name: string }[];
      /** Some lists contain the catalogue's records instead of lines. */
      services_list?: readonly { service_name: string }[];
      parts_list?: readonly { part_name: string }[];
    };
  };
}

/** Shows the contents of a package before the user chooses it. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent],
  template: `
    <app-header [headerTitle]="t('Package details')" />
    <ion-content>
      <ion-card>
        <div class="vm-frame">
          @if (servicePackage.image_link; as picture) {
            <img alt="" width="120" height="100" [src]="picture" />
          }
          <b class="vm-sum"
            ><bdi>{{ servicePackage.service_package_name }}</bdi></b
          >
          @if (servicePackage.description; as description) {
            <p class="vm-written" dir="auto">{{ description }}</p>
          }
        </div>
      </ion-card>
      @for (group of groups; track group.heading) {
        <ion-card>
          <div class="vm-head">
            <h2>{{ group.heading }}</h2>
          </div>
          <ul class="vm-body">
            @for (name of group.names; track $index) {
              <li>
                <bdi>{{ name }}</bdi>
              </li>
            }
          </ul>
        </ion-card>
      }
    </ion-content>
  `,
  styles: `
    b {
      color: var(--vm-ink);
    }
    img {
      width: 120px;
      height: 100px;
    }
    ul {
      margin: 0;
      list-style: '- ' inside;
    }
  `,
})
export default class PackageDetailsDialog {
  readonly page = pageRef<Params>();
  readonly t = t;

  readonly servicePackage = this.page.params.package_data?.pkg ?? {};
  readonly groups = [
    {
      heading: t('Services'),
      names: (this.servicePackage.services_list ?? this.servicePackage.services_json ?? []).map((service) => service.service_name),
    },
    { heading: t('Parts'), names: (this.servicePackage.parts_list ?? this.servicePackage.parts_json ?? []).map((part) => part.part_name) },
  ].filter(({ names }) => names.length);
}
