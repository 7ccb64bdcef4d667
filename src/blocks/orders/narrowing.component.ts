import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { filterTexts, type OrderFilterData } from './order-filter';

/** Shows above a list how it is filtered. */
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
  readonly texts = computed(() => filterTexts(this.by()));
}
