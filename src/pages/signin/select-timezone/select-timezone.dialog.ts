import { afterNextRender, Component, ElementRef, inject } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import type { TimeZone } from '#backend/lists';

@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="value"
      label="time_zone"
      [heading]="t('Select timezone')"
      [emptyText]="t('No time zone found')"
      [list]="zones"
      [chosenId]="page.params.time_zone"
      (choose)="page.close($event.value)"
    />
  `,
})
export default class SelectTimezoneDialog {
  readonly page = pageRef<{ allTimezone: TimeZone[]; time_zone?: string }, string>();
  readonly t = t;

  readonly zones = singlePageList(() => Promise.resolve(this.page.params.allTimezone ?? []));

  constructor() {
    void this.zones.reload();
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      const showChosen = () => host.querySelector('.vm-chosen')?.scrollIntoView({ block: 'center' });
      host.closest('ion-modal')?.addEventListener('ionModalWillPresent', () => requestAnimationFrame(showChosen), { once: true });
    });
  }
}
