import { inject, Injectable } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { DialogService } from '#core/pages/dialogs';
import type { GarageUser } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { type FormNames, describeConflicts, told } from '#core/typed/both-changed';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { type AssignmentRequest, MechanicAssignmentService, type TechnicianAssignment } from '#backend/technicians';
import { itemPicker } from '#blocks/pickers/dialogs';
import { assignmentRequest, overtaken, settled, unanswered, type WorkEdits, type WorkPlan } from '#rules/labour/work';

/** By their id. */
export type Technicians = ReadonlyMap<number, GarageUser>;

const NAMES: FormNames<WorkPlan> = { written: { hours: text('Hours'), comment: text('Notes to technician') } };

/** Who does what on an order. */
@Injectable({ providedIn: 'root' })
export class WorkPlanService {
  private readonly backend = inject(MechanicAssignmentService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);

  /** Undefined when closed without a choice. Whom the list doesn't hold, as when it didn't load, nobody has taken off the work. */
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
   * Stores what was changed on an order, joined with what others have stored since, and gives back the changes that are stored now. Of the
   * others the user knows why they aren't. `keep`: takes the changes with what was found out about them, should saving fail.
   */
  async save(shown: TechnicianAssignment, typed: WorkEdits, keep: (edits: WorkEdits) => void): Promise<WorkEdits> {
    const { garage_id } = this.storage.garage;
    // all lines are stored at once: an old copy would undo what others assigned meanwhile
    const reading = this.backend.getMechanicOrder(garage_id, { order_id: shown.order_id });
    const [latest = shown] = (await this.loader.during(reading)).technician_assignments;
    const edits = await this.settle(latest, typed);
    if (!edits) return {};
    keep(edits);
    const { request, left } = assignmentRequest(garage_id, latest, edits);
    const stored = Object.fromEntries(Object.entries(edits).filter(([key]) => !(key in left)));
    if (Object.keys(stored).length) await this.send(request, () => keep(unanswered(edits)));
    if (Object.keys(left).length)
      await this.util.presentToast('Hours and notes are saved once a technician is assigned. Please assign one first.');
    return stored;
  }

  /** Nobody's hours or notes take the place of a colleague's without a word. Undefined when the user wants to look first. */
  private async settle(latest: TechnicianAssignment, edits: WorkEdits): Promise<WorkEdits | undefined> {
    const both = overtaken(latest, edits);
    if (!both.length) return edits;
    const names = both.flatMap((line) => told(NAMES, line.theirs).map(({ name, now }) => ({ name: `${line.name}: ${name}`, now })));
    const keepsMine = await this.util.askWhoseStays(describeConflicts(names));
    return keepsMine === undefined ? undefined : settled(edits, both, keepsMine);
  }

  private async send(request: AssignmentRequest, remember: () => void): Promise<void> {
    try {
      await this.loader.during(this.backend.postOrderMechanic(request));
    } catch (error) {
      // without an answer it may be stored all the same
      if (error instanceof ReportedError && !error.isRefusal) remember();
      throw error;
    }
  }
}
