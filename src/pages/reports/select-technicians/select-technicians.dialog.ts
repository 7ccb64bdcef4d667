import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import type { GarageUser } from '#core/session/records';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { GarageService } from '#backend/garage.service';
import { isTechnician } from '#rules/labour/work';

@Component({
  imports: [IonButton, IonCheckbox, IonFooter, ListPickerComponent],
  styles: 'ion-checkbox { margin-inline-end: 12px }',
  template: `
    <app-list-picker
      key="user_id"
      label="display_name"
      multiple
      [heading]="t('Select user')"
      [emptyText]="t('No users found')"
      [hasSearch]="false"
      [list]="users"
      [(ticked)]="ticked"
    >
      @if (users.rows().length) {
        <ion-checkbox bar labelPlacement="start" [checked]="isAll()" (ionChange)="toggleAll($event.detail.checked)">
          {{ t('Select all') }}
        </ion-checkbox>
      }
      <ion-footer>
        @if (users.rows().length) {
          <div class="vm-foot">
            <ion-button expand="block" (click)="page.close([...ticked()])">{{ t('Submit') }}</ion-button>
          </div>
        }
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectTechniciansDialog {
  private readonly garages = inject(GarageService);
  readonly page = pageRef<{ selected?: readonly GarageUser[]; garage_ids?: readonly number[] }, GarageUser[]>();
  readonly t = t;

  readonly users = singlePageList(() => this.load());
  readonly ticked = signal(this.page.params.selected ?? []);
  private readonly unselected = computed(() => {
    const ids = new Set(this.ticked().map(({ user_id }) => user_id));
    return this.users.rows().filter(({ user_id }) => !ids.has(user_id));
  });
  readonly isAll = computed(() => !this.unselected().length);

  constructor() {
    void this.users.reload();
  }

  /** Selects or deselects all users in the list. Selected users who aren't in the list stay selected. */
  toggleAll(tick: boolean): void {
    const listed = new Set(this.users.rows().map(({ user_id }) => user_id));
    this.ticked.update((ticked) => (tick ? [...ticked, ...this.unselected()] : ticked.filter(({ user_id }) => !listed.has(user_id))));
  }

  /** For several outlets, reads all pages at once, because "Select all" has to include everybody. */
  private async load(): Promise<GarageUser[]> {
    const { garage_ids } = this.page.params;
    if (!garage_ids) return (await this.garages.getAllGarageUsers()).filter((user) => user.is_active && isTechnician(user));
    const loadPage = (page: number) => this.garages.getGarageUsersForMultiBranchGarages(garage_ids, page);
    const first = await loadPage(0);
    const others = await Promise.all(Array.from({ length: first.total_pages - 1 }, (_, index) => loadPage(index + 1)));
    return [first, ...others].flatMap(({ content }) => content).filter(isTechnician);
  }
}
