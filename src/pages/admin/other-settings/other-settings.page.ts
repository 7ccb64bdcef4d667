import { Component, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { PropertyFormComponent, type SettingGroup } from '../property-form/property-form.component';

/** Sets which notifications are sent by default. Users can decide otherwise in each case. */
@Component({
  selector: 'app-other-settings', // without it, Angular would generate the same component id as for MandatoryFieldsPage
  imports: [PropertyFormComponent],
  template: `<app-property-form [heading]="t('Notifications')" [groups]="groups" (saved)="page.close()" />`,
})
export default class OtherSettingsPage {
  readonly page = pageRef();
  private readonly form = viewChild.required(PropertyFormComponent);
  readonly t = t;

  readonly groups: SettingGroup[] = [
    {
      heading: text('To the customer'),
      settings: [
        { property: 'repair_notification', caption: text('New repair order') },
        { property: 'parts_notification', caption: text('Counter sale') },
        { property: 'invoice_notification', caption: text('Invoice') },
        { property: 'feedback', caption: text('Request for feedback') },
        { property: 'payment', caption: text('Payment received') },
      ],
    },
    { heading: text('To the vendor'), settings: [{ property: 'vendor', caption: text('Purchase order') }] },
    {
      heading: text('To the workshop'),
      settings: [
        { property: 'part_issue_notification', caption: text('Parts issued') },
        { property: 'bay_notification_enabled', caption: text('Bay allocated') },
      ],
    },
  ];

  constructor() {
    askBeforeLeaving(() => this.form().confirmLeaving());
  }
}
