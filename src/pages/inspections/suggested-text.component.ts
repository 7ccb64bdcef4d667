import { Component, computed, input, model, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { guard } from '../../app/core/busy';
import { searchTrigger } from '../../app/shared/search-trigger';

const LEAST = 4;
const PAUSE = 200;

/** A text for which others that were written before are offered, from the fourth character on. */
@Component({
  selector: 'app-suggested-text',
  imports: [FormsModule, IonCard, IonTextarea],
  template: `
    <ion-card>
      <ion-textarea
        labelPlacement="stacked"
        autocapitalize="sentences"
        [label]="label()"
        [placeholder]="placeholder()"
        [rows]="5"
        [autoGrow]="true"
        [readonly]="readonly()"
        [(ngModel)]="text"
      />
    </ion-card>
    @if (matches().length) {
      <ion-card>
        @for (match of matches(); track match) {
          <button class="vm-pick" (click)="pick(match)">
            <bdi>{{ match }}</bdi>
          </button>
        }
      </ion-card>
    }
  `,
})
export class SuggestedTextComponent {
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly readonly = input(false);
  readonly search = input.required<(text: string) => Promise<readonly string[]>>();
  readonly text = model.required<string>();

  private readonly found = signal<readonly string[]>([]);
  private readonly picked = signal('');
  readonly matches = computed(() => (this.text().trim().length < LEAST || this.text() === this.picked() ? [] : this.found()));

  constructor() {
    const find = async (sought: string) => {
      if (sought === this.picked().trim()) return;
      const found = await this.search()(sought);
      // the text may be another one by now
      if (sought === this.text().trim()) this.found.set([...new Set(found)]);
    };
    searchTrigger(
      this.text,
      (sought) => void guard(find)(sought),
      () => ({ pause: PAUSE, least: LEAST }),
    );
  }

  pick(match: string): void {
    this.picked.set(match);
    this.text.set(match);
  }
}
