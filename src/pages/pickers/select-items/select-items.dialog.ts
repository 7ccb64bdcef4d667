import { Component, computed, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { UserCar } from '../../../backend/vehicles';

export interface SelectItemEntry {
  displayName: string;
  /** Entries of one value are the same. */
  value: string | number;
  profile_pic?: string;
  /** False for a technician who has left. */
  is_active?: boolean;
}
interface Given {
  /** The title; "MECHANIC" for technicians, of whom only active ones are offered. */
  screenClass?: string;
  displayData?: readonly SelectItemEntry[];
  selectedValues?: readonly SelectItemEntry[];
  multiple?: boolean;
  isSearch?: boolean;
  /** Vehicles in place of entries: a tap on one chooses it. */
  userCarData?: readonly UserCar[];
}

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonContent, IonFooter, IonSearchbar, IonToolbar],
  template: `
    <app-header [headerTitle]="isMechanic ? t('Select Mechanic') : (page.params.screenClass ?? '')">
      @if (page.params.isSearch && !vehicles) {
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
      }
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options">
        @for (car of vehicles; track car.user_car_id) {
          <button class="vm-pick" (click)="chooseVehicle(car)">
            <bdi>{{ car.display_name }}</bdi>
            <span class="vm-plate">{{ car.reg_number }}</span>
          </button>
        }
        @for (entry of shown(); track entry.value) {
          <label class="vm-pick" [class.vm-chosen]="chosen().has(entry.value)">
            <input
              class="vm-check"
              name="entry"
              [type]="page.params.multiple ? 'checkbox' : 'radio'"
              [checked]="chosen().has(entry.value)"
              (change)="turn(entry)"
            />
            @if (entry.profile_pic) {
              <img class="vm-emblem" alt="" [src]="entry.profile_pic" />
            }
            <bdi>{{ entry.displayName }}</bdi>
          </label>
        }
      </div>
    </ion-content>
    @if (!vehicles) {
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
        </div>
      </ion-footer>
    }
  `,
})
export default class SelectItemsDialog {
  readonly page = pageRef<Given, { selectedEntry: SelectItemEntry[] }>();
  readonly t = t;

  readonly isMechanic = this.page.params.screenClass === 'MECHANIC';
  readonly vehicles = this.page.params.userCarData;
  private readonly entries = (this.page.params.displayData ?? []).filter(({ is_active }) => !this.isMechanic || is_active !== false);
  readonly search = signal<string | null | undefined>('');
  readonly shown = computed(() => {
    const search = this.search()?.toLowerCase() ?? '';
    return this.entries.filter(({ displayName }) => displayName.toLowerCase().includes(search));
  });
  /** In the order in which they were chosen. */
  readonly chosen = signal<ReadonlyMap<SelectItemEntry['value'], SelectItemEntry>>(
    new Map(this.page.params.selectedValues?.map((entry) => [entry.value, entry])),
  );

  turn(entry: SelectItemEntry): void {
    this.chosen.update((former) => {
      const chosen = new Map(this.page.params.multiple ? former : []);
      if (!chosen.delete(entry.value)) chosen.set(entry.value, entry);
      return chosen;
    });
  }

  chooseVehicle({ user_car_id, display_name }: UserCar): void {
    this.page.close({ selectedEntry: [{ value: user_car_id, displayName: display_name ?? '' }] });
  }

  apply(): void {
    this.page.close({ selectedEntry: [...this.chosen().values()] });
  }
}
