import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AmountComponent } from '#blocks/money/amount.component';
import './icons';

/**
 * The name, price and description of a contract. Elements with the attribute `link` are shown next to the name, those with `below` under
 * the price.
 */
@Component({
  selector: 'app-contract-head',
  imports: [AmountComponent, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
    }
    .top {
      display: flex;
      align-items: baseline;
      justify-content: space-between;
      gap: 12px;
    }
    .top > :first-child {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0 12px;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .top > :last-child {
      align-items: flex-end;
    }
    p {
      display: flex;
      gap: 8px;
      margin: 8px 0 0;
    }
    ion-icon {
      flex: none;
      color: var(--vm-muted);
    }
  `,
  template: `
    <div class="top">
      <div>
        <b class="vm-sum"
          ><bdi>{{ name() }}</bdi></b
        >
        <ng-content select="[link]" />
      </div>
      <div class="vm-stack">
        <app-amount class="vm-sum" [of]="price()" />
        <ng-content select="[below]" />
      </div>
    </div>
    @if (description(); as promise) {
      <p>
        <ion-icon name="quote" /><bdi class="vm-written">{{ promise }}</bdi>
      </p>
    }
  `,
})
export class ContractHeadComponent {
  readonly name = input.required<string>();
  readonly price = input.required<number>();
  readonly description = input<string>();
}
