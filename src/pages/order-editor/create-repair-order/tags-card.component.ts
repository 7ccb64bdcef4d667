import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { StartBackendService } from '#backend/start.service';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { itemPicker } from '#blocks/pickers/dialogs';
import '../icons';
import { NO_TAG } from './order-errors';
import { OrderForm } from './order-form';

@Component({
  selector: 'app-tags-card',
  imports: [IonButton, IonCard, IonCardContent, IonIcon],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Tags') }}</h2>
        <ion-button fill="clear" size="small" (click)="choose()" [disabled]="choose.busy()">
          <ion-icon slot="start" name="add" />{{ t('Add') }}
        </ion-button>
      </div>
      @if (form.tags().length) {
        <ion-card-content class="vm-bar">
          @for (tag of form.tags(); track tag.tag_id) {
            <span class="vm-tag" [style.--c]="tag.tag_color">{{ tag.tag_name }}</span>
          }
        </ion-card-content>
      } @else if (form.checked() && form.lacksTag()) {
        <p class="vm-error" role="alert">{{ t(NO_TAG) }}</p>
      }
    </ion-card>
  `,
})
export class TagsCardComponent {
  private readonly dialogs = inject(DialogService);
  private readonly latest = inject(LatestOrderService);
  private readonly lists = inject(StartBackendService);
  readonly form = inject(OrderForm);
  readonly t = t;
  readonly NO_TAG = NO_TAG;

  private readonly all = new OptionList(() => this.lists.getGarageTags());

  choose = userAction(async () => {
    const tags = await this.all.get();
    const entry = ({ tag_id, tag_name }: (typeof tags)[number]) => ({ value: tag_id!, displayName: tag_name });
    const choice = { screenClass: t('Tags'), multiple: true, displayData: tags.map(entry), selectedValues: this.form.tags().map(entry) };
    const chosen = await this.dialogs.open(itemPicker, choice);
    if (!chosen) return;
    const previous = this.form.tags();
    const tagsById = new Map([...previous, ...tags].map((tag) => [tag.tag_id, tag]));
    const ids = chosen.selectedEntry.map(({ value }) => Number(value));
    this.form.tags.set(ids.flatMap((id) => tagsById.get(id) ?? []));
    // the tags of a stored order are saved immediately, because the lists of orders use them
    const { order } = this.form;
    if (!order) return;
    const stored = await this.latest.changeTags(order, this.form.tags(), previous);
    this.form.tags.set(stored);
    // otherwise this change would look like one of a colleague
    order.tags = stored;
  });
}
