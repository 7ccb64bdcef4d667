import { Component, inject, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { PropertyFormComponent, type Setting } from '../property-form/property-form.component';

const SETTINGS = {
  tax: {
    heading: text('Tax preference'),
    settings: [
      { property: 'service_tax_inclusive', caption: text('Is tax included in service rates?') },
      { property: 'part_tax_inclusive', caption: text('Is tax included in part rates?') },
    ],
  },
  delivery: {
    heading: text('Estimated delivery time preferences'),
    settings: [
      {
        property: 'default_delivery_time_hour',
        caption: text('Default delivery hours'),
        hint: text('Enter time in hours'),
        max: 365 * 24,
        error: text('Please enter valid estimated time'),
      },
    ],
  },
  bays: {
    heading: text('Bay master setting'),
    settings: [
      {
        property: 'maximum_bay_allowed',
        caption: text('Maximum active bays'),
        hint: text('Max active bays'),
        min: 0,
        error: text('Please enter a number of bays'),
      },
    ],
  },
} satisfies Record<string, { heading: string; settings: Setting[] }>;

/** Edits a group of related settings, such as those for tax. */
@Component({
  imports: [PropertyFormComponent],
  template: `<app-property-form [heading]="t(heading)" [groups]="[{ settings }]" [saveText]="saveText" (saved)="leave()" />`,
})
export default class GarageSettingDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ of: keyof typeof SETTINGS }, true>();
  readonly t = t;
  readonly saveText = text('Save configurations');
  readonly heading = SETTINGS[this.page.params.of!].heading;
  readonly settings = SETTINGS[this.page.params.of!].settings;

  private readonly form = viewChild.required(PropertyFormComponent);

  constructor() {
    askBeforeLeaving(() => this.form().confirmLeaving());
  }

  leave(): void {
    this.page.close(true);
    void this.util.presentToast('Configuration updated successfully', 'done');
  }
}
