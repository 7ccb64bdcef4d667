import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '../../../app/core/navigation';
import type { GarageUser } from '../../../app/core/records';
import { t } from '../../../app/core/translation';
import { ListPickerComponent } from '../../../app/shared/list-picker.component';
import { PagedList } from '../../../app/shared/paged-list';
import { GarageService } from '../../../backend/garage.service';
import { isTechnician } from '../../../domain/labour/work';

@Component({
  imports: [IonButton, IonCheckbox, IonFooter, ListPickerComponent],
  styles: 'ion-checkbox { margin-inline-end: 12px }',
  template: `
    <app-list-picker
      key="user_id"
      label="display_name"
      multiple
      [heading]="t('Select User')"
      [emptyText]="t('No users found')"
      [hasSearch]="false"
      [list]="users"
      [(ticked)]="ticked"
    >
      @if (users.rows().length) {
        <ion-checkbox bar labelPlacement="start" [checked]="isAll()" (ionChange)="turnAll($event.detail.checked)">
          {{ t('Select All') }}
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

  readonly users = new PagedList<GarageUser>((page) => this.load(page), { id: 'user_id' });
  readonly ticked = signal(this.page.params.selected ?? []);
  /** The rows that aren't ticked yet. */
  private readonly left = computed(() => {
    const ids = new Set(this.ticked().map(({ user_id }) => user_id));
    return this.users.rows().filter(({ user_id }) => !ids.has(user_id));
  });
  readonly isAll = computed(() => !this.left().length);

  constructor() {
    void this.users.reload();
  }

  /** Who isn't in the list stays as they are. */
  turnAll(tick: boolean): void {
    const listed = new Set(this.users.rows().map(({ user_id }) => user_id));
    this.ticked.update((ticked) => (tick ? [...ticked, ...this.left()] : ticked.filter(({ user_id }) => !listed.has(user_id))));
  }

  /** Pages without a technician are passed over. */
  private async load(page: number): Promise<{ rows: GarageUser[]; last: boolean; next: number }> {
    const { garage_ids } = this.page.params;
    if (!garage_ids) {
      const users = await this.garages.getAllGarageUsers();
      return { rows: users.filter((user) => user.is_active && isTechnician(user)), last: true, next: 1 };
    }
    const { content, last } = await this.garages.getGarageUsersForMultiBranchGarages(garage_ids, page);
    const rows = content.filter(isTechnician);
    return rows.length || last ? { rows, last, next: page + 1 } : this.load(page + 1);
  }
}
