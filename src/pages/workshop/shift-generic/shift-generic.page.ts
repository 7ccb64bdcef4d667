import { Component, inject, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import '../icons';
import { ShiftHistoryComponent } from './shift-history.component';
import { StartShiftComponent } from './start-shift.component';
import { StopShiftComponent } from './stop-shift.component';
import { SHIFT_VISIT, shiftVisit } from './visit';

/** A cashier's time at the till: its start, its end with all that lies in the drawer, and the ones before. */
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
    askBeforeLeaving(async () => (await this.count()?.mayLeave()) ?? true);
  }

  /** A shift may have been corrected above. */
  ionViewWillEnter(): void {
    void this.history()?.shifts.refresh();
  }
}
