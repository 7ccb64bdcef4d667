import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { trackChanges } from '#core/backend/http';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { type Checklist, ChecklistService } from '#backend/checklists';
import { askToDelete } from '../ask-to-delete';
import { newChecklist } from '../dialogs';
import '../icons';
import { NameFieldComponent } from '../name-field.component';
import { injectNameEditor } from '../naming';
import { shownName } from '../shown-name';
import { copyOf } from './copy';

/** Lists the garage's checklists. */
@Component({
  imports: [IonButton, IonCard, IonIcon, ListPageComponent, NameFieldComponent],
  template: `
    <app-list-page [heading]="t('Checklists')" [list]="checklists" emptyIcon="checklist" [emptyText]="t('No checklists yet')">
      <ion-button bar [attr.aria-label]="t('Create check sheet')" (click)="add()"><ion-icon slot="icon-only" name="add" /></ion-button>
      <div class="vm-cards">
        @for (checklist of checklists.rows(); track checklist.checklist_id) {
          <ion-card>
            <div class="vm-head">
              <h2>
                <button class="vm-link" (click)="open(checklist)">{{ shownName(checklist.check_list_type) }}</button>
              </h2>
              @if (!hasCustomFields(checklist)) {
                <ion-button
                  fill="clear"
                  [attr.aria-label]="t('Edit name')"
                  (click)="naming.begin(checklist.checklist_id, checklist.check_list_type)"
                >
                  <ion-icon slot="icon-only" name="edit" />
                </ion-button>
                <ion-button fill="clear" [attr.aria-label]="t('Delete')" [disabled]="remove.busy()" (click)="remove(checklist)">
                  <ion-icon slot="icon-only" name="trash" />
                </ion-button>
                <ion-button fill="clear" [attr.aria-label]="t('Duplicate')" [disabled]="duplicate.busy()" (click)="duplicate(checklist)">
                  <ion-icon slot="icon-only" name="copy" />
                </ion-button>
              }
            </div>
            @if (naming.of() === checklist.checklist_id) {
              <app-name-field
                label="Checklist name"
                [maxLength]="255"
                [name]="naming.name()"
                (nameChange)="naming.type($event)"
                [busy]="rename.busy()"
                (saved)="rename(checklist)"
              />
            }
            <button class="vm-pick" (click)="open(checklist)">
              <span class="vm-bar">
                @if (checklist.check_list_type_enum; as kind) {
                  <span class="vm-chip">{{ t(kind.replace('_', ' ')) }}</span>
                }
                @if (checklist.check_list_group_list?.length; as count) {
                  {{ t('Sections') }}: {{ count }}
                }
              </span>
              <ion-icon name="chevron-forward" />
            </button>
          </ion-card>
        }
      </div>
      <ion-button empty fill="outline" (click)="add()">{{ t('Create check sheet') }}</ion-button>
    </app-list-page>
  `,
})
export default class MyGarageCustomizationPage {
  private readonly backend = inject(ChecklistService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly t = t;
  readonly shownName = shownName;

  /** Whether the checklist contains the garage's custom fields for orders. Orders find them by this name. */
  readonly hasCustomFields = ({ check_list_type, check_list_type_enum }: Checklist) => check_list_type === 'ORDER' && !check_list_type_enum;

  readonly checklists = singlePageList(() => this.backend.getAllCheckListsByGarageId());
  readonly naming = injectNameEditor();

  constructor() {
    void this.checklists.reload();
  }

  private readonly hasChanges = trackChanges('oms/checklist');
  ionViewWillEnter(): void {
    if (this.hasChanges()) this.refresh();
  }
  private refresh(): void {
    void this.checklists.reload({ keepRows: true });
  }

  open = userAction((checkList: Checklist) => this.navigation.push('AddNewChecklistPage', { checkList }));

  add = userAction(async () => {
    await this.dialogs.open(newChecklist, {});
    this.refresh();
  });

  rename = userAction(async ({ checklist_id }: Checklist) => {
    const name = this.naming.name();
    if (!name.trim()) return this.util.presentToast('Name cannot be empty');
    await this.backend.editCheckListType(name, checklist_id);
    this.naming.end();
    this.refresh();
    await this.util.presentToast('Checklist name updated successfully', 'done');
  });

  remove = userAction(async ({ checklist_id, check_list_type }: Checklist) => {
    if (!(await askToDelete(this.util, shownName(check_list_type)))) return;
    await this.backend.deleteCheckList(checklist_id);
    this.refresh();
    await this.util.presentToast('Checklist deleted', 'done');
  });

  duplicate = userAction(async (checklist: Checklist) => {
    await this.backend.creatCheckList(copyOf(checklist));
    this.refresh();
    await this.util.presentToast(`${t('Duplicate for')} ${shownName(checklist.check_list_type)} ${t('created successfully')}`, 'done');
  });
}
