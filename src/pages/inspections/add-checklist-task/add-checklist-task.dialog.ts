import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { changedMembers } from '#core/typed/changed-members';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { type Checklist, ChecklistService, type ChecklistTask, type ChecklistTaskRequest, type CheckpointType } from '#backend/checklists';
import { commaSeparated } from '#rules/inspections/checkpoint-options';
import { CheckpointInputComponent } from '../checkpoint-input/checkpoint-input.component';

const TYPES: Record<CheckpointType, string> = { color: text('Colour'), text: text('Text'), options: text('Options') };

/**
 * Returns the members that the user has changed. Changed options are sent with `data_type`, because a colleague may have changed the type.
 */
function taskChanges(task: ChecklistTaskRequest, { id, updated_at, ...stored }: ChecklistTask): Partial<ChecklistTask> {
  const changes = changedMembers(task, stored);
  return { ...changes, ...(changes.options && { data_type: task.data_type }), id, updated_at };
}

/** Adds or edits a checkpoint. Closes with the whole checklist as it is stored then. */
@Component({
  imports: [CheckpointInputComponent, FormsModule, HeaderComponent, IonButton, IonIcon, IonInput, IonSelect, IonSelectOption],
  template: `
    <app-header [headerTitle]="t(editedTask ? 'Edit checkpoint' : 'New checkpoint')" />
    <ion-input labelPlacement="stacked" [maxlength]="150" [label]="t('What is checked') + ' *'" [(ngModel)]="name" />
    <ion-select
      labelPlacement="stacked"
      interface="popover"
      toggleIcon="chevron-down"
      [label]="t('Response type') + ' *'"
      [(ngModel)]="type"
    >
      @for (item of types; track item) {
        <ion-select-option [value]="item">{{ t(TYPES[item]) }}</ion-select-option>
      }
    </ion-select>
    @if (type() === 'color') {
      <div class="vm-bar vm-entry">
        <app-checkpoint-input [checkpoint]="{ task_desc: name(), data_type: 'color' }" inert />
      </div>
    } @else if (type() === 'options') {
      <div class="vm-bar vm-entry">
        {{ t('Options') }} :
        @for (option of options(); track $index) {
          <span class="vm-chip">
            {{ option }}
            <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="removeOption($index)"><ion-icon name="close" /></button>
          </span>
        }
        <ion-button fill="outline" size="small" (click)="addOption()"><ion-icon slot="start" name="add" />{{ t('Add option') }}</ion-button>
      </div>
    }
    <div class="vm-foot">
      <ion-button expand="block" [disabled]="save.busy()" (click)="save()">{{ t('Save') }}</ion-button>
    </div>
  `,
})
export default class AddChecklistTaskDialog {
  private readonly backend = inject(ChecklistService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ checkList: Checklist; groupId: number; task?: ChecklistTask }, Checklist>();
  readonly TYPES = TYPES;
  readonly types = Object.keys(TYPES) as CheckpointType[];
  readonly t = t;

  readonly editedTask = this.page.params.task;
  readonly name = signal(this.editedTask?.task_desc ?? '');
  private readonly isEdited = () =>
    this.name() !== (this.editedTask?.task_desc ?? '') ||
    this.type() !== this.editedTask?.data_type ||
    String(this.options()) !== String(this.previousOptions);
  readonly type = signal(this.editedTask?.data_type);
  private readonly previousOptions = this.editedTask?.data_type === 'options' ? commaSeparated(this.editedTask.options) : [];
  readonly options = signal(this.previousOptions);

  constructor() {
    askWhileUnsaved(() => this.isEdited());
  }

  addOption = userAction(async () => {
    // options are stored as one text, separated by commas
    const check = (typed: string) =>
      /[,،]/.test(typed) ? text("An option can't contain a comma. Please add one option at a time.") : undefined;
    const option = await this.util.enter('Add new', { placeholder: 'Option name*', check }, 'Add');
    if (option?.trim()) this.options.update((options) => [...options, option.trim()]);
  });

  removeOption(index: number): void {
    ignoreSecondTap();
    this.options.update((options) => options.toSpliced(index, 1));
  }

  save = userAction(async () => {
    const data_type = this.type();
    if (!this.name().trim()) return this.util.presentToast('Please enter task name');
    if (!data_type) return this.util.presentToast('Please select response type');
    const options = data_type === 'options' ? this.options().join(',') : this.editedTask?.options;
    if (data_type === 'options' && !options) return this.util.presentToast('Add at least 1 option');
    const task = { task_desc: this.name(), data_type, options };
    const { checkList, groupId } = this.page.params as Required<typeof this.page.params>;
    const request = this.editedTask
      ? this.backend.editTaskName(taskChanges(task, this.editedTask), checkList.checklist_id, groupId)
      : this.backend.addCheckPoint(task, checkList.checklist_id, groupId);
    this.page.close(await request);
  });
}
