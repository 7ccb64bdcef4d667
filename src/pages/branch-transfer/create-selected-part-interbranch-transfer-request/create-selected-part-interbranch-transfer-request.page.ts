import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { QuantityCellComponent } from '#blocks/money/quantity-cell.component';
import { type Amount, toNumber } from '#rules/money/rounding';
import { newLine } from '#rules/transfers/request-lines';
import { TransfersService } from '../transfers.service';

/** Requests a single part from another branch. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, QuantityCellComponent],
  template: `
    <app-header [headerTitle]="t('Create inter-branch transfer request')" [subtitle]="branch.garage_name" />
    <ion-content>
      <ion-card>
        <div class="vm-head">
          <h2 class="vm-bar">
            @if (stock.part.part_number; as number) {
              <small
                ><bdi>({{ number }})</bdi></small
              >
            }
            <bdi>{{ stock.part.part_name }}</bdi>
          </h2>
        </div>
        <div class="vm-cells" style="--cols: 2">
          <div class="vm-cell vm-read">
            <small>{{ t('Available qty') }}</small><span>{{ stock.running_stock }}</span>
          </div>
          <app-quantity-cell
            [label]="t('Request qty')"
            [quantity]="quantity()"
            (typed)="quantity.set($event)"
            (step)="quantity.set(toNumber(quantity()) + $event)"
          />
        </div>
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot vm-bar">
        <ion-button fill="outline" (click)="save('DRAFT')" [disabled]="save.busy()">{{ t('Add to draft') }}</ion-button>
        <ion-button class="vm-end" (click)="save('REQUESTED')" [disabled]="save.busy()">{{ t('Send request') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class CreatePartTransferRequestPage {
  private readonly navigation = inject(NavigationService);
  private readonly transfers = inject(TransfersService);
  private readonly page = pageRef<PageParams['CreateSelectedpartInterbranchtransferRequestPage']>();
  readonly t = t;
  readonly toNumber = toNumber;
  readonly branch = this.page.params.stockSummaryGroup!.garage;
  readonly stock = this.page.params.stockSummaryGroup!.stock_master_response;

  readonly quantity = signal<Amount>(this.page.params.typed);

  constructor() {
    keepTyped(this.page, this.quantity);
    askWhileUnsaved(() => this.quantity());
  }

  save = userAction(async (status: 'DRAFT' | 'REQUESTED') => {
    const lines = [newLine(this.stock.part, this.quantity())];
    const partsRequest = { from: this.branch.garage_id, lines, stock: [this.stock] };
    if (!(await this.transfers.confirmRequest(partsRequest, status))) return;
    await this.transfers.store(partsRequest, status);
    this.quantity.set(undefined);
    this.page.forgetKept();
    await this.navigation.backTo(this.page.params.inventory ?? 'InventoryNewPage');
  });
}
