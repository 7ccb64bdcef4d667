import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { isSameTeam, lacksTechnician, type WorkLine, type WorkPlan } from '#rules/labour/work';
import { technicianNote } from '../dialogs';
import './icons';
import { type Technicians, WorkPlanService } from './work-plan.service';

const STATUSES = {
  ASSIGNED: { text: text('Assigned'), colour: 'var(--vm-ink)' },
  IN_PROGRESS: { text: text('In progress'), colour: 'var(--vm-blue)' },
  COMPLETED: { text: text('Completed'), colour: 'var(--vm-green)' },
};

/** The services or parts of an order with their technicians. Only services have hours and notes. */
@Component({
  selector: 'app-work-lines',
  imports: [NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './work-lines.component.html',
  styleUrl: './work-lines.component.css',
})
export class WorkLinesComponent {
  private readonly dialogs = inject(DialogService);
  private readonly plan = inject(WorkPlanService);
  readonly t = t;
  readonly lacksTechnician = lacksTechnician;

  readonly lines = input.required<WorkLine[]>();
  readonly technicians = input.required<Technicians>();
  readonly mayAssign = input(true);
  /** How many lines are shown at once. All by default. */
  readonly pageSize = input(Infinity);
  readonly edited = output<{ line: WorkLine; change: WorkPlan }>();

  private readonly requestedPage = signal(0);
  private readonly pages = computed(() => Math.ceil(this.lines().length / this.pageSize()));
  readonly page = computed(() => Math.max(0, Math.min(this.requestedPage(), this.pages() - 1)));
  readonly isLast = computed(() => this.page() >= this.pages() - 1);
  readonly shownLines = computed(() => {
    const size = this.pageSize();
    return size === Infinity ? this.lines() : this.lines().slice(this.page() * size, (this.page() + 1) * size);
  });
  readonly range = computed(() => {
    const first = this.page() * this.pageSize();
    return `${first + 1} - ${first + this.shownLines().length}`;
  });

  turn(by: 1 | -1): void {
    this.requestedPage.set(this.page() + by);
  }

  /** Users who can't assign technicians can only edit lines that already have a technician. */
  isClosed({ assigned_to }: WorkLine): boolean {
    return !this.mayAssign() && !assigned_to?.length;
  }

  statusOf({ status, assigned_to, isEdited }: WorkLine): { text: string; colour: string } {
    if (assigned_to?.length && status) return STATUSES[status];
    return { text: assigned_to?.length && isEdited ? text('Not saved yet') : text('Unassigned'), colour: 'var(--vm-danger)' };
  }

  namesOn({ assigned_to }: WorkLine): string {
    return (assigned_to ?? []).flatMap((id) => this.technicians().get(id)?.display_name ?? []).join(', ');
  }

  choose = userAction(async (line: WorkLine) => {
    const assigned_to = await this.plan.chooseTechnicians(this.technicians(), line.assigned_to ?? []);
    if (assigned_to && !isSameTeam(line.assigned_to, assigned_to)) this.edited.emit({ line, change: { assigned_to } });
  });

  writeNote = userAction(async (line: WorkLine) => {
    const answer = await this.dialogs.open(technicianNote, { comment: line.comment });
    if (answer?.comment && answer.comment !== line.comment) this.edited.emit({ line, change: { comment: answer.comment } });
  });

  setHours(line: WorkLine, typed: string): void {
    this.edited.emit({ line, change: { hours: typed.replaceAll('-', '') } });
  }
}
