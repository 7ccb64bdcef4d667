import { Component, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { t } from '#core/words/translation';
import { inOutlets, type PickedAnswer } from './picked';
import type { Answers, Field, PickedAnswers } from './report';
import { ReportChoicesService } from './report-choices.service';

/** The fields of a report, except its period. */
@Component({
  selector: 'app-report-fields',
  imports: [FormsModule, IonButton, IonCheckbox, IonIcon, IonItem, IonSelect, IonSelectOption],
  styles: `
    :host {
      display: block;
    }
    :host > * + * {
      margin-top: 0;
      border-top: 1px solid var(--vm-line);
    }
    .vm-bar {
      flex-wrap: nowrap;
    }
  `,
  template: `
    @for (field of fields(); track field) {
      @switch (field.kind) {
        @case ('flags') {
          <div>
            @for (flag of field.flags; track flag[0]) {
              <ion-item>
                <ion-checkbox labelPlacement="end" justify="start" [ngModel]="answers()[flag[0]]" (ngModelChange)="set(flag[0], $event)">
                  {{ t(flag[1]) }}
                </ion-checkbox>
              </ion-item>
            }
          </div>
        }
        @case ('one') {
          <ion-select
            labelPlacement="stacked"
            interface="popover"
            toggleIcon="chevron-down"
            [label]="t(field.label)"
            [ngModel]="answers()[field.member]"
            (ngModelChange)="set(field.member, $event)"
          >
            @for (choice of field.choices; track choice.value) {
              <ion-select-option [value]="choice.value">{{ t(choice.label) }}</ion-select-option>
            }
          </ion-select>
        }
        @case ('preset') {}
        @default {
          @let chosen = picked()[field.member];
          <div class="vm-bar">
            <button class="vm-pick" type="button" (click)="choose(field)" [disabled]="choose.busy()">
              <span class="vm-fact">
                <small>{{ t(field.label) }}</small>
                <bdi [class.vm-empty]="!chosen?.name && field.missing">{{ chosen?.name || t(field.missing ? 'Select' : 'All') }}</bdi>
              </span>
              <ion-icon name="chevron-forward" />
            </button>
            @if (chosen?.name && !field.missing) {
              <ion-button fill="clear" [attr.aria-label]="t('Clear') + ': ' + t(field.label)" (click)="setPicked(field.member)">
                <ion-icon slot="icon-only" name="close" />
              </ion-button>
            }
          </div>
        }
      }
    }
  `,
})
export class ReportFieldsComponent {
  private readonly choices = inject(ReportChoicesService);
  readonly fields = input.required<readonly Field[]>();
  readonly answers = model.required<Answers>();
  readonly t = t;

  /** The choices that were made in dialogs, with their texts. */
  readonly picked = model.required<PickedAnswers>();

  set(member: keyof Answers, value: unknown): void {
    this.answers.update((answers) => ({ ...answers, [member]: value }));
  }

  setPicked(member: keyof Answers, picked?: PickedAnswer): void {
    this.picked.update((previous) => ({ ...previous, [member]: picked }));
    this.set(member, picked?.value);
  }

  choose = userAction(async (field: Extract<Field, { kind: 'pick' | 'some' }>) => {
    const { member, label } = field;
    const { [member]: previous, garage_ids: outlets } = this.picked();
    const items =
      field.kind === 'some' ? field.choices.map((choice) => ({ value: choice.value, name: t(choice.label).replace(/\s+/g, ' ') })) : [];
    const picked =
      field.kind === 'pick'
        ? await this.choices.pick(field.from, label, previous, outlets?.parts ?? [])
        : await this.choices.chooseSome(label, items, previous);
    if (!picked) return;
    this.setPicked(member, picked);
    if (member === 'garage_ids') this.removeOtherOutlets(picked.value as readonly number[]);
  });

  /** Removes items that belong only to outlets that are no longer chosen. */
  private removeOtherOutlets(chosen: readonly number[]): void {
    for (const [member, previous] of Object.entries(this.picked())) {
      const remaining = previous && inOutlets(previous, chosen);
      if (remaining !== previous) this.setPicked(member as keyof Answers, remaining);
    }
  }
}
