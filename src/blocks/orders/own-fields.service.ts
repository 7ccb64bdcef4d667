import { inject, Injectable } from '@angular/core';
import { ChecklistService } from '#backend/checklists';

/** An additional field that the garage has defined for its orders. */
export interface OwnField {
  name: string;
  /** The choices of a menu. Without them, the user types the value. */
  options?: string[];
}

@Injectable({ providedIn: 'root' })
export class OwnFieldsService {
  private readonly checklists = inject(ChecklistService);

  /** The fields are stored as the checkpoints of a checklist with the type and group `ORDER`. */
  async getOwnFields(): Promise<OwnField[]> {
    const { check_list_group_list: [group] = [] } = await this.checklists.getByCheckListTypeAndGroup('ORDER', 'ORDER');
    return (group?.check_list_task_list ?? []).map(({ task_desc, options }) => ({ name: task_desc, options: options?.split(',') }));
  }
}
