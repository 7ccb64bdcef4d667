import { afterNextRender, Component, computed, ElementRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { TimeZone } from '../../../backend/lists';

@Component({
  imports: [FormsModule, HeaderComponent, IonContent, IonIcon, IonSearchbar, IonToolbar],
  template: `
    <app-header [headerTitle]="t('Select Timezone')">
      <ion-toolbar below>
        <ion-searchbar
          searchIcon="search"
          clearIcon="close"
          [attr.aria-label]="t('Search')"
          [placeholder]="t('Search')"
          [debounce]="0"
          [(ngModel)]="search"
        />
      </ion-toolbar>
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options" role="radiogroup" [attr.aria-label]="t('Select Timezone')">
        @for (zone of shown(); track zone.value) {
          <button
            class="vm-pick"
            role="radio"
            [class.vm-chosen]="zone.value === chosen"
            [attr.aria-checked]="zone.value === chosen"
            (click)="page.close(zone.value)"
          >
            <bdi>{{ zone.time_zone }}</bdi>
            @if (zone.value === chosen) {
              <ion-icon name="done" />
            }
          </button>
        } @empty {
          <p class="vm-lead vm-below">{{ t('No time zone found') }}</p>
        }
      </div>
    </ion-content>
  `,
})
export default class SelectTimezoneDialog {
  readonly page = pageRef<{ allTimezone: TimeZone[]; time_zone?: string }, string>();
  readonly t = t;

  private readonly all = this.page.params.allTimezone ?? [];
  readonly chosen = this.page.params.time_zone;
  readonly search = signal<string | null | undefined>('');
  readonly shown = computed(() => {
    const search = this.search()?.toLowerCase() ?? '';
    return search.trim() ? this.all.filter(({ time_zone }) => time_zone.toLowerCase().includes(search)) : this.all;
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      const showChosen = () => host.querySelector('.vm-chosen')?.scrollIntoView({ block: 'center' });
      host.closest('ion-modal')?.addEventListener('ionModalWillPresent', () => requestAnimationFrame(showChosen), { once: true });
    });
  }
}
