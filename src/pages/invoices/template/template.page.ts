import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { isWide, openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { showImage } from '#shared/dialogs';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import type { DocumentTemplate, TemplateKind } from '#backend/invoices';
import { OrderService } from '#backend/order.service';
import '../icons';

const QUESTIONS = {
  INVOICE: text('Confirming this will change your invoice PDF template'),
  ESTIMATE: text('Confirming this will change your estimate PDF template'),
};

/** Selects the design of the garage's invoices and estimates. */
@Component({
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonSegment, IonSegmentButton, ListPageComponent],
  styles: `
    .sample {
      display: block;
      width: 100%;
      padding: 0;
      border-block: 1px solid var(--vm-line);
      cursor: zoom-in;
    }
    img {
      display: block;
      width: 100%;
      aspect-ratio: 595 / 420;
    }
  `,
  template: `
    <app-list-page [heading]="t('PDF template')" [list]="templates" emptyIcon="document" [emptyText]="t('No templates yet')">
      <ion-segment [(ngModel)]="kind">
        <ion-segment-button value="INVOICE">{{ t('Invoice') }}</ion-segment-button>
        <ion-segment-button value="ESTIMATE">{{ t('Estimate') }}</ion-segment-button>
      </ion-segment>
      <div class="vm-cards">
        @for (template of templates.rows(); track template.vm_template_id) {
          <ion-card>
            <div class="vm-head">
              <h2>{{ template.number }}</h2>
              <button class="vm-link" (click)="openLink(template.pdf)"><ion-icon name="download" />{{ sampleText }}</button>
            </div>
            <button class="sample" [attr.aria-label]="t('Enlarge')" (click)="enlarge(template.image_url)">
              <img [src]="template.image_url" alt="" />
            </button>
            <ion-button
              expand="block"
              [color]="template.isChosen ? 'primary' : 'light'"
              [disabled]="choose.busy()"
              (click)="choose(template)"
            >
              @if (template.isChosen) {
                <ion-icon slot="start" name="done" [attr.aria-label]="t('Selected')" />
              }
              {{ t('Select') }}
            </ion-button>
          </ion-card>
        }
      </div>
    </app-list-page>
  `,
})
export default class TemplatePage {
  private readonly backend = inject(OrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly openLink = openLink;
  readonly t = t;
  readonly sampleText = isWide() ? t('Sample PDF') : 'PDF';

  readonly kind = signal<TemplateKind>('INVOICE');
  /** Loaded together with the garage's current choice, because without it users can't see what they would change. */
  readonly templates = reloadingList(this.kind, async (_page, kind) => {
    const [chosen, templates] = await Promise.all([this.backend.getCustomTemplet(this.garageId, kind), this.backend.getVMTemplet(kind)]);
    const isChosen = ({ vm_template_id }: DocumentTemplate) => String(vm_template_id) === String(chosen);
    return { rows: templates.map((template) => ({ ...template, isChosen: isChosen(template) })), last: true };
  });

  enlarge = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));

  choose = userAction(async ({ name, vm_template_id }: DocumentTemplate) => {
    if (!(await this.util.confirm('Are you sure?', QUESTIONS[this.kind()], 'Confirm'))) return;
    const previous = this.templates.rows().find(({ isChosen }) => isChosen)?.vm_template_id;
    this.showChosen(vm_template_id);
    try {
      await this.backend.addCustomTemplate(this.garageId, name, vm_template_id);
    } catch (error) {
      this.showChosen(previous);
      throw error;
    }
    await this.util.presentToast('Updated successfully', 'done');
  });

  private showChosen(id: number | undefined): void {
    this.templates.replace(
      () => true,
      (template) => ({ ...template, isChosen: template.vm_template_id === id }),
    );
  }
}
