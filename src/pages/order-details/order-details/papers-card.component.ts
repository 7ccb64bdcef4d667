import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { isDesktop, openLink } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { DocumentService } from '#blocks/files/document.service';
import './icons';
import { OrderPapers } from './order-papers';
import { OrderRecord } from './order-record';

/** The order's documents, each with its actions. */
@Component({
  selector: 'app-papers-card',
  imports: [IonCard, IonIcon],
  template: `
    @if (orderPapers.papers().length) {
      <ion-card>
        <div class="vm-papers">
          @for (paper of orderPapers.papers(); track paper.label) {
            <div>
              <span class="vm-bar vm-centre">
                @if (paper.link) {
                  @if (isDesktop && paper.canPrint) {
                    <button class="vm-tap" [attr.aria-label]="name('Print', paper.label)" (click)="documents.print(paper.link)">
                      <ion-icon name="print" />
                    </button>
                  }
                  <button class="vm-tap" [attr.aria-label]="name('Download', paper.label)" (click)="openLink(paper.link)">
                    <ion-icon name="download" />
                  </button>
                  @if (isDesktop) {
                    @if (paper.canPrint) {
                      <button class="vm-tap" [attr.aria-label]="name('Copy link', paper.label)" (click)="documents.copy(paper.link)">
                        <ion-icon name="copy" />
                      </button>
                    }
                  } @else if (paper.shareTexts; as texts) {
                    <button class="vm-tap" [attr.aria-label]="name('Share', paper.label)" (click)="documents.share(paper.link, texts)">
                      <ion-icon name="share" />
                    </button>
                  }
                  @if (paper.canSend) {
                    <button class="vm-tap" [attr.aria-label]="name('WhatsApp', paper.label)" (click)="orderPapers.sendInspection()">
                      <i class="vm-icon" style="--i: var(--i-whatsapp)"></i>
                    </button>
                  }
                } @else if (paper.canEdit) {
                  <button class="vm-tap" [attr.aria-label]="name('Create', paper.label)" (click)="checkOut()">
                    <ion-icon name="add" />
                  </button>
                } @else {
                  <span class="vm-tap"></span>
                }
              </span>
              @if (paper.canEdit && paper.link) {
                <button class="vm-link" [attr.aria-label]="name('Edit', paper.label)" (click)="checkOut()">
                  {{ t(paper.label) }}<ion-icon name="edit" />
                </button>
              } @else {
                {{ t(paper.label) }}
              }
            </div>
          }
          @if (record.expenses().length) {
            <div>
              <span class="vm-bar vm-centre">
                <button class="vm-tap" [attr.aria-label]="t('Expenses')" (click)="showExpenses()"><ion-icon name="expense" /></button>
              </span>
              {{ t('Expenses') }}
            </div>
          }
        </div>
      </ion-card>
    }
  `,
})
export class PapersCardComponent {
  private readonly navigation = inject(NavigationService);
  readonly record = inject(OrderRecord);
  readonly orderPapers = inject(OrderPapers);
  readonly documents = inject(DocumentService);
  readonly isDesktop = isDesktop();
  readonly openLink = openLink;
  readonly t = t;

  /** The accessible name of a button. The icon doesn't tell which document it belongs to. */
  name(action: string, paper: string): string {
    return `${t(action)}: ${t(paper)}`;
  }

  checkOut = userAction(() =>
    this.navigation.push('CheckSheetPage', { type: 'CHECK_OUT', order: this.record.order()!, checksheet: this.record.sheets().CHECK_OUT }),
  );
  showExpenses = userAction(() => this.navigation.push('ExpenseViewPage', { expenseData: this.record.expenses() }));
}
