import { Component, effect, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import type { Order } from '#backend/orders';
import { OrderActions } from './order-actions';

/** The menu of an order, which opens on hover or focus. It is a popover, so that the card doesn't cut it off. */
@Component({
  selector: 'app-order-menu',
  imports: [IonIcon],
  host: {
    '(mouseenter)': 'isOpen.set(true)',
    '(mouseleave)': 'isOpen.set(false)',
    '(focusin)': 'isOpen.set(true)',
    '(focusout)': 'isOpen.set(isInside($event.relatedTarget))',
    '(keydown.escape)': 'isOpen.set(false)',
  },
  template: `
    <button class="vm-dots" aria-haspopup="menu" [attr.aria-label]="t('Options')" (click)="isOpen.set(true)">
      <i class="vm-icon" style="--i: var(--i-options)"></i>
    </button>
    @if (isOpen()) {
      <div class="vm-menu" role="menu" popover="manual" #panel>
        @for (action of actions.actionsFor(order()); track action.label) {
          <button role="menuitem" (click)="isOpen.set(false); actions.run(action, order())">
            <ion-icon [name]="action.icon" />{{ t(action.label) }}
          </button>
        }
      </div>
    }
  `,
})
export class OrderMenuComponent {
  readonly order = input.required<Order>();
  readonly actions = inject(OrderActions);
  readonly t = t;
  readonly isOpen = signal(false);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');

  constructor() {
    effect(() => {
      const panel = this.panel()?.nativeElement;
      if (!panel) return;
      panel.showPopover();
      const { top, bottom, left, right } = this.host.getBoundingClientRect();
      const hasSpaceBelow = bottom + panel.offsetHeight < innerHeight;
      panel.style.top = `${hasSpaceBelow ? bottom : top - panel.offsetHeight}px`;
      panel.style.left = `${document.dir === 'rtl' ? left : right - panel.offsetWidth}px`;
    });
  }

  isInside(target: EventTarget | null): boolean {
    return this.host.contains(target as Node | null);
  }
}
