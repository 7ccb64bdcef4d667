import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { AnalyticsService } from '../../../app/core/analytics';
import { askBeforeLeaving } from '../../../app/core/ask-before-leaving';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { wholeList } from '../../../app/shared/paged-list';
import { searchTrigger } from '../../../app/shared/search-trigger';
import { InspectionService } from '../../../backend/inspections';

const SEARCH = { pause: 200, least: 4 };

/** The garage's note on a checkpoint. Notes written before are offered, so that the same finding is always worded alike. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonTextarea],
  template: `
    <app-header [headerTitle]="checkpoint" [isBackButton]="false" />
    <ion-content>
      <ion-card>
        <ion-textarea
          labelPlacement="stacked"
          autocapitalize="sentences"
          [rows]="5"
          [label]="t('Add notes to ') + checkpoint"
          [placeholder]="t('Enter note')"
          [(ngModel)]="note"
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
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <div class="vm-halves">
          <ion-button fill="outline" (click)="page.close()">{{ t('Cancel') }}</ion-button>
          <ion-button (click)="page.close(note())">{{ t('Save') }}</ion-button>
        </div>
      </div>
    </ion-footer>
  `,
})
export default class InspectionNotesDialog {
  private readonly inspections = inject(InspectionService);
  readonly page = pageRef<{ task_name: string; already_selected?: string }, string>();
  readonly t = t;

  readonly checkpoint = this.page.params.task_name ?? '';
  private readonly former = this.page.params.already_selected ?? '';
  readonly note = signal(this.former);
  private readonly picked = signal<string | undefined>(undefined);
  private readonly found = wholeList(() => this.inspections.searchInspectionNotes(this.note()));
  readonly matches = computed(() => {
    const note = this.note();
    const isAsked = note.length >= SEARCH.least && note !== this.picked();
    return isAsked && !this.found.failed() ? this.found.rows() : [];
  });

  constructor() {
    inject(AnalyticsService).trackView('AddInspectionNotesPage');
    const util = inject(UtilService);
    askBeforeLeaving(async () => this.note() === this.former || util.confirmLoss());
    const search = (note: string) => note && note !== this.picked() && this.found.reload({ keepRows: true });
    searchTrigger(this.note, search, () => SEARCH);
  }

  pick(match: string): void {
    this.picked.set(match);
    this.note.set(match);
  }
}
