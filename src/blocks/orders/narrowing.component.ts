import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { narrowedTo, type OrderFilterData } from './order-filter';

/** Says above a list what narrows it. */
@Component({
  selector: 'app-narrowing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (texts().length) {
      <div class="vm-bar vm-centre">
        @for (text of texts(); track $index) {
          <bdi class="vm-chip">{{ text }}</bdi>
        }
      </div>
    }
  `,
})
export class NarrowingComponent {
  readonly by = input.required<OrderFilterData>();
  readonly texts = computed(() => narrowedTo(this.by()));
}
