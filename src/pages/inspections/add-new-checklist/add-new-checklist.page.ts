import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { type ChecklistGroup, ChecklistService, type ChecklistTask } from '#backend/checklists';
import { askToDelete } from '../ask-to-delete';
import { checkpointEditor } from '../dialogs';
import '../icons';
import { NameFieldComponent } from '../name-field.component';
import { injectNameEditor } from '../naming';
import { isFixedName, sectionName, shownName } from '../shown-name';

/** The sections and checkpoints of a checklist. Every change is stored immediately. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonIcon, NameFieldComponent],
  templateUrl: './add-new-checklist.page.html',
})
export default class AddNewChecklistPage {
  private readonly backend = inject(ChecklistService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly page = pageRef<PageParams['AddNewChecklistPage']>();
  readonly t = t;
  readonly isFixedName = isFixedName;
  readonly shownName = shownName;

  readonly checklist = signal(this.page.params.checkList!);
  readonly sections = computed(() => this.checklist().check_list_group_list ?? []);
  readonly expanded = signal<ReadonlySet<number>>(new Set());
  readonly naming = injectNameEditor();

  constructor() {
    void this.load();
  }

  /** Finds the checklist by its id, since several can have the same name. */
  private readonly load = userAction(async () => {
    const { checklist_id } = this.checklist();
    const stored = (await this.backend.getAllCheckListsByGarageId()).find((checklist) => checklist.checklist_id === checklist_id);
    if (stored) this.checklist.set(stored);
  });

  toggle(id: number): void {
    this.expanded.update((open) => new Set(open.has(id) ? [...open].filter((value) => value !== id) : [...open, id]));
  }

  private typedName(): string {
    return sectionName(this.naming.name(), this.checklist().check_list_type);
  }

  addSection = userAction(async () => {
    const name = this.typedName();
    if (!name.trim()) return this.util.presentToast('Name cannot be empty');
    this.checklist.set(await this.backend.addSection(name, this.checklist().checklist_id));
    this.naming.end();
    await this.util.presentToast('Checklist section added successfully', 'done');
  });

  renameSection = userAction(async ({ id }: ChecklistGroup) => {
    const name = this.typedName();
    if (!name.trim()) return this.util.presentToast('Name cannot be empty');
    await this.backend.editGroupName(this.checklist().checklist_id, id, name);
    this.change(id, (section) => ({ ...section, group_name: name }));
    this.naming.end();
    await this.util.presentToast('Name updated successfully', 'done');
  });

  removeSection = userAction(async ({ id, group_name }: ChecklistGroup) => {
    if (!(await askToDelete(this.util, shownName(group_name)))) return;
    await this.backend.deleteCheckListGroup(this.checklist().checklist_id, id);
    this.change(id, () => undefined);
    await this.util.presentToast('Checklist section deleted', 'done');
  });

  removeCheckpoint = userAction(async (section: ChecklistGroup, { id, task_desc }: ChecklistTask) => {
    if (!(await askToDelete(this.util, task_desc))) return;
    await this.backend.deleteCheckListTask(this.checklist().checklist_id, id);
    const check_list_task_list = section.check_list_task_list?.filter((checkListTask) => checkListTask.id !== id);
    this.change(section.id, (stored) => ({ ...stored, check_list_task_list }));
    await this.util.presentToast('Checklist point deleted', 'done');
  });

  editCheckpoint = userAction(async ({ id: groupId }: ChecklistGroup, task?: ChecklistTask) => {
    const stored = await this.dialogs.open(checkpointEditor, { checkList: this.checklist(), groupId, task });
    if (stored) this.checklist.set(stored);
  });

  private change(id: number, update: (section: ChecklistGroup) => ChecklistGroup | undefined): void {
    const check_list_group_list = this.sections().flatMap((section) => (section.id === id ? (update(section) ?? []) : section));
    this.checklist.update((checklist) => ({ ...checklist, check_list_group_list }));
  }
}
