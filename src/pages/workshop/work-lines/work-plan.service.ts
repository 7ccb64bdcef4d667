import { inject, Injectable } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import { MechanicAssignmentService, type TechnicianAssignment } from '#backend/technicians';
import { itemPicker } from '#blocks/pickers/dialogs';
import { assignmentRequest, type WorkEdits } from '#rules/labour/work';

/** By their id. */
export type Technicians = ReadonlyMap<number, GarageUser>;

/** Who does what on an order. */
@Injectable({ providedIn: 'root' })
export class WorkPlanService {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  /** Undefined when closed without a choice. */
  async chooseTechnicians(technicians: Technicians, assigned: readonly number[] = []): Promise<number[] | undefined> {
    const entries = [...technicians.values()].map(({ user_id, display_name = '', profile_pic, is_active }) => ({
      displayName: display_name,
      value: user_id,
      profile_pic,
      is_active,
    }));
    const chosen = await this.dialogs.open(itemPicker, {
      multiple: true,
      isSearch: true,
      screenClass: 'MECHANIC',
      displayData: entries,
      selectedValues: assigned.flatMap((id) => entries.find(({ value }) => value === id) ?? []),
    });
    return chosen?.selectedEntry.map(({ value }) => Number(value));
  }

  /** Gives back the changes that can't be stored, once the user knows why. */
  async save(shown: TechnicianAssignment, edits: WorkEdits): Promise<WorkEdits> {
    const { garage_id } = this.storage.get('GARAGE_INFO')!;
    // all lines are stored at once: an old copy would undo what others assigned meanwhile
    const { technician_assignments } = await this.backend.getMechanicOrder(garage_id, { order_id: shown.order_id });
    const { request, left } = assignmentRequest(garage_id, technician_assignments[0] ?? shown, edits);
    const unsaved = Object.keys(left).length;
    if (unsaved < Object.keys(edits).length) await this.backend.postOrderMechanic(request);
    if (unsaved) await this.util.presentToast('Hours and notes are saved once a technician is assigned. Please assign one first.');
    return left;
  }
}
