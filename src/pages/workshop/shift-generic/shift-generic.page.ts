import { Component, inject, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import '../icons';
import { ShiftHistoryComponent } from './shift-history.component';
import { StartShiftComponent } from './start-shift.component';
import { StopShiftComponent } from './stop-shift.component';
import { SHIFT_VISIT, shiftVisit } from './visit';

/** The shifts of cashiers: starts a shift, ends it with a count of the drawer, or shows previous shifts. */
@Component({
  imports: [ShiftHistoryComponent, StartShiftComponent, StopShiftComponent],
  providers: [shiftVisit],
  template: `
    @switch (screen) {
      @case ('startShift') {
        <app-start-shift-screen />
      }
      @case ('stopShift') {
        <app-stop-shift-screen />
      }
      @default {
        <app-shift-history />
      }
    }
  `,
})
export default class ShiftPage {
  readonly screen = inject(SHIFT_VISIT).params.ShiftPageType;
  private readonly count = viewChild(StopShiftComponent);
  private readonly history = viewChild(ShiftHistoryComponent);

  constructor() {
    askBeforeLeaving(async () => (await this.count()?.confirmLeaving()) ?? true);
  }

  /** The user may just have corrected a shift. */
  ionViewWillEnter(): void {
    void this.history()?.shifts.refresh();
  }
}
