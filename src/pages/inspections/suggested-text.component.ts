import { Component, computed, inject, Injector, input, model, type OnInit, runInInjectionContext, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { userAction } from '#core/backend/busy';
import { searchTrigger } from '#shared/search-trigger';

const MIN_LENGTH = 4;
const PAUSE_MS = 200;

/** A text input that suggests previous texts, from the fourth character on. */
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
export class SuggestedTextComponent implements OnInit {
  private readonly injector = inject(Injector);
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly readonly = input(false);
  readonly search = input.required<(text: string) => Promise<readonly string[]>>();
  readonly text = model.required<string>();

  private readonly suggestions = signal<readonly string[]>([]);
  private readonly pickedText = signal('');
  readonly matches = computed(() =>
    this.text().trim().length < MIN_LENGTH || this.text() === this.pickedText() ? [] : this.suggestions(),
  );

  ngOnInit(): void {
    const find = async (query: string) => {
      if (query === this.pickedText().trim()) return;
      const texts = await this.search()(query);
      // the user may have changed the text in the meantime
      if (query === this.text().trim()) this.suggestions.set([...new Set(texts)]);
    };
    const search = (query: string) => void userAction(find)(query);
    // started after the field has received its initial text, so that nothing is suggested for that
    runInInjectionContext(this.injector, () => searchTrigger(this.text, search, () => ({ pause: PAUSE_MS, minChars: MIN_LENGTH })));
  }

  pick(match: string): void {
    this.pickedText.set(match);
    this.text.set(match);
  }
}
