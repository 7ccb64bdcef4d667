import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { t } from '#core/words/translation';

/** The buttons to change the page of an audit. */
@Component({
  selector: 'app-audit-pages',
  imports: [IonButton],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-bar vm-centre', 'data-stores': '' },
  template: `
    @let isLast = index() >= count() - 1;
    <ion-button fill="clear" size="small" [attr.aria-label]="t('First page')" [disabled]="!index()" (click)="turn.emit(0)"
      >&lt;&lt;</ion-button
    >
    <ion-button fill="clear" size="small" [disabled]="!index()" (click)="turn.emit(index() - 1)">{{ t('< Prev') }}</ion-button>
    @if (index()) {
      <span class="vm-label">{{ index() }}</span>
    }
    <b aria-current="page">{{ index() + 1 }}</b>
    @if (!isLast) {
      <span class="vm-label">{{ index() + 2 }}</span>
    }
    <ion-button fill="clear" size="small" [disabled]="isLast" (click)="turn.emit(index() + 1)">{{ t('Next >') }}</ion-button>
    <ion-button fill="clear" size="small" [attr.aria-label]="t('Last page')" [disabled]="isLast" (click)="turn.emit(count() - 1)"
      >&gt;&gt;</ion-button
    >
  `,
})
export class AuditPagesComponent {
  /** Begins with 0. */
  readonly index = input.required<number>();
  readonly count = input.required<number>();
  readonly turn = output<number>();
  readonly t = t;
}
