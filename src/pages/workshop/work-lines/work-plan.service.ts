import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { DialogService } from '#core/pages/dialogs';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { type FieldLabels, describeConflicts, toConflicts } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { type AssignmentRequest, MechanicAssignmentService, type TechnicianAssignment } from '#backend/technicians';
import { itemPicker } from '#blocks/pickers/dialogs';
import { assignmentRequest, findConflicts, resolveConflicts, withSentEdits, type WorkEdits, type WorkPlan } from '#rules/labour/work';

/** Users by their id. */
export type Technicians = ReadonlyMap<number, GarageUser>;

const NAMES: FieldLabels<WorkPlan> = { withValue: { hours: text('Hours'), comment: text('Notes to technician') } };

/** Plans who works on an order, with hours and notes. */
@Injectable({ providedIn: 'root' })
export class WorkPlanService {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  /**
   * Returns undefined if closed without a choice. Assigned technicians who aren't in `technicians`, for example because the list didn't
   * load, stay assigned.
   */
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
    return chosen && [...assigned.filter((id) => !technicians.has(id)), ...chosen.selectedEntry.map(({ value }) => Number(value))];
  }

  /**
   * Stores the changes to an order, merged with what colleagues have stored since. Returns the changes that are stored now. If some aren't,
   * the user has been told why.
   *
   * `keep` receives the unsaved changes before they are sent, and again if there was no response. Then they are marked as sent.
   */
  async save(shown: TechnicianAssignment, typed: WorkEdits, keep: (edits: WorkEdits) => void): Promise<WorkEdits> {
    const { garage_id } = this.storage.garage;
    // all lines are stored at once, so an old copy would undo the changes of colleagues
    const request = this.backend.getMechanicOrder(garage_id, { order_id: shown.order_id });
    const [latest = shown] = (await this.loader.during(request)).technician_assignments;
    const edits = await this.settle(latest, typed);
    if (!edits) return {};
    keep(edits);
    const { request: assignment, unassigned } = assignmentRequest(garage_id, latest, edits);
    const stored = Object.fromEntries(Object.entries(edits).filter(([key]) => !(key in unassigned)));
    if (Object.keys(stored).length) await this.send(assignment, () => keep(withSentEdits(edits)));
    if (Object.keys(unassigned).length)
      await this.util.presentToast('Hours and notes are saved once a technician is assigned. Please assign one first.');
    return stored;
  }

  /**
   * If a colleague has changed the same hours or notes, the user decides whose version stays. Returns undefined if the user wants to look
   * at it first.
   */
  private async settle(latest: TechnicianAssignment, edits: WorkEdits): Promise<WorkEdits | undefined> {
    const conflicts = findConflicts(latest, edits);
    if (!conflicts.length) return edits;
    const names = conflicts.flatMap((line) =>
      toConflicts(NAMES, line.theirs).map(({ name, now }) => ({ name: `${line.name}: ${name}`, now })),
    );
    const keepsMine = await this.util.askToKeepMine(describeConflicts(names));
    return keepsMine === undefined ? undefined : resolveConflicts(edits, conflicts, keepsMine);
  }

  private async send(request: AssignmentRequest, remember: () => void): Promise<void> {
    try {
      await this.loader.during(this.backend.postOrderMechanic(request));
    } catch (error) {
      // a request without a response may be stored nevertheless
      if (error instanceof ReportedError && !error.isRefusal) remember();
      throw error;
    }
  }
}
