import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { AnalyticsService } from '#core/pages/analytics';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { InspectionService } from '#backend/inspections';
import { SuggestedTextComponent } from '../suggested-text.component';

/**
 * Edits the garage's note on a checkpoint. Previous notes are suggested, so that the same finding is always described in the same words.
 */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, SuggestedTextComponent],
  template: `
    <app-header [headerTitle]="checkpoint" [isBackButton]="false" />
    <ion-content>
      <app-suggested-text
        [label]="t('Add notes to') + ' ' + checkpoint"
        [placeholder]="t('Enter note')"
        [search]="search"
        [(text)]="note"
      />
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
  readonly note = signal(this.page.params.already_selected ?? '');
  readonly search = (text: string) => this.inspections.searchInspectionNotes(text);

  constructor() {
    inject(AnalyticsService).trackView('AddInspectionNotesPage');
    askBeforeLosing(this.note);
  }
}
