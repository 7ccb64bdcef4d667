import { Component, inject, model, type OnInit, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction, succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ReloadButtonComponent } from '#shared/reload-button.component';
import { StartBackendService } from '#backend/start.service';
import { TermsEditorComponent } from './terms-editor.component';

const DOCUMENTS = [
  { terms: 'estimate_terms', label: text('Terms of estimates') },
  { terms: 'invoice_terms', label: text('Terms of invoices') },
] as const;
type Terms = (typeof DOCUMENTS)[number]['terms'];
/** The terms that the user has edited. The others are missing, because they are taken from the garage, which may be loaded later. */
export type WrittenTerms = Partial<Record<Terms, string>>;

/** Removes what the editor adds: it writes each space as `&nbsp;`, where lines can't break, and appends an empty line in Firefox. */
const toStored = (markup: string) => markup.replaceAll('&nbsp;', ' ').replace(/(<p>(\s|<br>)*<\/p>)+$/, '');

/** Edits the terms that are printed below every estimate and every invoice. */
@Component({
  selector: 'app-terms',
  imports: [IonButton, IonCard, IonCardContent, IonIcon, IonItem, IonLabel, IonSpinner, ReloadButtonComponent, TermsEditorComponent],
  template: `
    @for (entry of documents; track entry.terms) {
      <ion-card>
        <ion-item button [detail]="false" [attr.aria-expanded]="open()[entry.terms] ?? false" (click)="toggle(entry.terms)">
          <ion-label>{{ t(entry.label) }}</ion-label>
          <ion-icon slot="end" [name]="open()[entry.terms] ? 'chevron-up' : 'chevron-down'" />
        </ion-item>
        @if (open()[entry.terms]) {
          @defer (on immediate) {
            <app-terms-editor [label]="t(entry.label)" [markup]="markup(entry.terms)" (markupChange)="write(entry.terms, $event)" />
          } @placeholder {
            <ion-card-content class="vm-centre"><ion-spinner [attr.aria-label]="t('Loading...')" /></ion-card-content>
          } @error {
            <app-reload-button />
          }
          <ion-card-content class="vm-bar vm-centre">
            <ion-button size="small" (click)="save(entry.terms)" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
          </ion-card-content>
        }
      </ion-card>
    }
  `,
})
export class TermsComponent implements OnInit {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly t = t;
  readonly documents = DOCUMENTS;

  readonly saved = output();
  readonly written = model.required<WrittenTerms>();
  readonly open = signal<Partial<Record<Terms, boolean>>>({});
  private readonly garage = signal(this.storage.garage);

  private async refresh(): Promise<void> {
    const garage = await this.backend.getGarageByGarageId(this.garage().garage_id);
    this.storage.set('GARAGE_INFO', garage);
    this.garage.set(garage);
  }

  markup = (terms: Terms) => this.written()[terms] ?? this.garage()[terms] ?? '';

  ngOnInit(): void {
    void succeeds(this.refresh());
    for (const { terms } of DOCUMENTS) if (terms in this.written()) this.toggle(terms);
  }

  toggle(terms: Terms): void {
    this.open.update((open) => ({ ...open, [terms]: !open[terms] }));
  }
  write(terms: Terms, markup: string): void {
    this.written.update((written) => ({ ...written, [terms]: markup }));
  }

  async confirmLeaving(): Promise<boolean> {
    const isEdited = DOCUMENTS.some(({ terms }) => this.markup(terms) !== (this.garage()[terms] ?? ''));
    return !isEdited || this.util.confirmLoss();
  }

  save = userAction(async (terms: Terms) => {
    if (!toStored(this.markup(terms))) return this.util.presentToast('Please enter text');
    // the request contains both texts, and a colleague may have changed the other one
    await this.refresh();
    const texts = Object.fromEntries(DOCUMENTS.map((item) => [item.terms, toStored(this.markup(item.terms)) || undefined]));
    const { garage_id, updated_at } = this.garage();
    this.storage.set('GARAGE_INFO', await this.backend.updateGarage({ ...texts, updated_at }, garage_id));
    this.written.set({});
    this.saved.emit();
    await this.util.presentToast('Terms updated successfully', 'done');
  });
}
