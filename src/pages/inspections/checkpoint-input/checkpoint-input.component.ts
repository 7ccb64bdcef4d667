import { booleanAttribute, Component, computed, input, model } from '@angular/core';
import { t } from '#core/words/translation';
import type { ChecklistTaskRequest } from '#backend/checklists';
import { commaSeparated, LIGHTS } from '#rules/inspections/checkpoint-options';
import './icons';

/**
 * The input for the finding at a checkpoint: one of three lights, one of its options, or a text. It uses plain elements, since a page can
 * have 150 of them, and they are large enough for a thumb in a glove. A cleared value is "".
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
  /** Shows the finding as text instead of an input. */
  readonly locked = input(false, { transform: booleanAttribute });
  /** The user can deselect a light or an option. */
  readonly clearable = input(false, { transform: booleanAttribute });

  readonly isLight = computed(() => this.checkpoint().data_type === 'color');
  readonly choices = computed(() =>
    this.isLight()
      ? LIGHTS.map(({ value, name }) => ({ value, name: t(name) }))
      : commaSeparated(this.checkpoint().options).map((value) => ({ value, name: value })),
  );
  readonly valueText = computed(() => this.choices().find(({ value }) => value === this.value())?.name ?? this.value());
}
