import { booleanAttribute, Component, computed, input, model } from '@angular/core';
import { t } from '#core/words/translation';
import type { ChecklistTaskRequest } from '#backend/checklists';
import { commaSeparated, LIGHTS } from '#rules/inspections/checkpoint-options';
import './icons';

/**
 * What was found at a checkpoint: one of three lights, one of its options or a text. Plain elements, since a page has 150 of them, and as
 * large as a thumb in a glove. Emptied, the value is "".
 */
@Component({
  selector: 'app-checkpoint-input',
  templateUrl: './checkpoint-input.component.html',
  styleUrl: './checkpoint-input.component.css',
})
export class CheckpointInputComponent {
  readonly t = t;

  readonly checkpoint = input.required<ChecklistTaskRequest>();
  readonly value = model<string>();
  /** Shows what was found as text. */
  readonly locked = input(false, { transform: booleanAttribute });
  /** A light or an option can be taken back. */
  readonly clearable = input(false, { transform: booleanAttribute });

  readonly isLight = computed(() => this.checkpoint().data_type === 'color');
  readonly choices = computed(() =>
    this.isLight()
      ? LIGHTS.map(({ value, name }) => ({ value, name: t(name) }))
      : commaSeparated(this.checkpoint().options).map((value) => ({ value, name: value })),
  );
  readonly found = computed(() => this.choices().find(({ value }) => value === this.value())?.name ?? this.value());
}
