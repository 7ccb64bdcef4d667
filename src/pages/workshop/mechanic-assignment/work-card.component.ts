import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { userAction } from '#core/backend/busy';
import { dayOfTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { TechnicianAssignment } from '#backend/technicians';
import {
  assignmentState,
  partLines,
  serviceLines,
  withChange,
  type WorkEdits,
  type WorkLine,
  type WorkPlan,
  withTechnicians,
  workersOf,
} from '#rules/labour/work';
import { WorkLinesComponent } from '../work-lines/work-lines.component';
import { type Technicians, WorkPlanService } from '../work-lines/work-plan.service';

const STATES = {
  unassigned: { label: text('Unassigned'), colour: 'var(--vm-danger)' },
  partiallyAssigned: { label: text('Partially assigned'), colour: 'var(--vm-orange)' },
  assigned: { label: text('Assigned'), colour: 'var(--vm-green)' },
};

/** An order on the job board. The closed card can be read from a distance; the open card shows the work to do. */
@Component({
  selector: 'app-work-card',
  imports: [IonButton, WorkLinesComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './work-card.component.html',
  styleUrl: './work-card.component.css',
})
export class WorkCardComponent {
  private readonly plan = inject(WorkPlanService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;

  readonly order = input.required<TechnicianAssignment>();
  readonly technicians = input.required<Technicians>();
  /** Unsaved changes. */
  readonly edits = input<WorkEdits>();
  readonly saving = input(false);
  readonly edited = output<WorkEdits>();
  readonly save = output();

  readonly expand = signal(false);
  private readonly folded = signal<readonly string[]>([]);
  readonly state = computed(() => STATES[assignmentState(this.order())]);
  readonly workers = computed(() =>
    workersOf(this.order())
      .flatMap((id) => this.technicians().get(id)?.display_name ?? [])
      .join(', '),
  );
  readonly created = computed(() => dayOfTime(this.order().created_at, this.zone));
  readonly tables = computed(() =>
    [
      { title: text('Services'), lines: serviceLines(this.order(), this.edits()) },
      { title: text('Parts'), lines: partLines(this.order(), this.edits()) },
    ]
      .filter(({ lines }) => lines.length)
      .map((table) => ({ ...table, isFolded: this.folded().includes(table.title) })),
  );

  toggle(): void {
    this.expand.update((isOpen) => !isOpen);
  }

  toggleTable(title: string): void {
    this.folded.update((folded) => (folded.includes(title) ? folded.filter((value) => value !== title) : [...folded, title]));
  }

  change({ line, change }: { line: WorkLine; change: WorkPlan }): void {
    this.edited.emit(withChange(this.edits() ?? {}, line, change));
  }

  assignToAll = userAction(async (lines: WorkLine[]) => {
    const chosen = await this.plan.chooseTechnicians(this.technicians());
    if (!chosen) return;
    const changed = lines
      .map((line) => ({ line, assigned_to: withTechnicians(line.assigned_to, chosen) }))
      .filter(({ line, assigned_to }) => !line.assigned_to?.length || assigned_to.length > line.assigned_to.length);
    const edits = changed.reduce((all, { line, assigned_to }) => withChange(all, line, { assigned_to }), this.edits() ?? {});
    if (changed.length) this.edited.emit(edits);
  });
}
