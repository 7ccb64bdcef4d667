import { inject, Injectable } from '@angular/core';
import { ChecklistService } from '#backend/checklists';

/** What a garage wants to know of its orders beyond the usual. */
export interface OwnField {
  name: string;
  /** Choices; without them the value is typed. */
  options?: string[];
}

@Injectable({ providedIn: 'root' })
export class OwnFieldsService {
  private readonly checklists = inject(ChecklistService);

  /** The fields are kept as the checkpoints of a checklist with this name. */
  async getOwnFields(): Promise<OwnField[]> {
    const { check_list_group_list: [group] = [] } = await this.checklists.getByCheckListTypeAndGroup('ORDER', 'ORDER');
    return (group?.check_list_task_list ?? []).map(({ task_desc, options }) => ({ name: task_desc, options: options?.split(',') }));
  }
}
