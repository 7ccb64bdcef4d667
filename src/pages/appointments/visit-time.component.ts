import { booleanAttribute, Component, computed, inject, input, model, resource } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { dayStart, garageNow, garageToday, to24hrTo12HrsFormat } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import type { TimeSlot } from '#backend/appointments';
import { GarageService } from '#backend/garage.service';
import {
  byStart,
  type ChosenTime,
  hoursWith,
  nextHour,
  isFull,
  isOver,
  isWorkingDay,
  scheduledAt,
  slotsWithout,
  slotTimes,
  slotUse,
} from '#rules/appointments/slots';
import { readWorkingDays, WORKING_DAYS } from '#rules/appointments/working-days';

/** Returns "02 pm" or "02:30 pm". Isolated from the text direction, so that Arabic doesn't change the order. */
const hourText = (hour: string) => `\u2066${to24hrTo12HrsFormat(`${hour}:00`).replace(':00', '').toLowerCase()}\u2069`;

const CLOSED = text('Garage is not working on this day. Please select another day');
const NO_SLOT = text('Please select time slot');

/** Lets the user choose a day, and an hour or a slot, depending on how the garage takes bookings. */
@Component({
  selector: 'app-visit-time',
  imports: [DayFieldComponent, FormsModule, IonButton, IonSelect, IonSelectOption, IonSpinner],
  template: `
    <div class="vm-cells" [style.--cols]="slots().length ? 1 : 2">
      <app-day-field
        [label]="t('Date')"
        [hint]="t('Click to select a date')"
        [earliest]="today"
        [time]="time().date"
        (timeChange)="chooseDay($event?.slice(0, 10) ?? '')"
      />
      @if (day.isLoading()) {
        <span class="vm-bar vm-centre" role="status"><ion-spinner [attr.aria-label]="t('Loading...')" /></span>
      } @else if (day.error()) {
        <ion-button fill="clear" (click)="day.reload()">{{ t('Try again') }}</ion-button>
      } @else if (takesHour()) {
        <ion-select
          labelPlacement="stacked"
          interface="popover"
          toggleIcon="chevron-down"
          [label]="t('Time')"
          [ngModel]="time().hour"
          (ngModelChange)="choose({ hour: $event })"
        >
          @for (hour of hours(); track hour) {
            <ion-select-option [value]="hour">{{ hourText(hour) }}</ion-select-option>
          }
        </ion-select>
      } @else if (!slots().length) {
        <span></span>
      }
    </div>
    @if (slots().length) {
      <div class="vm-slots">
        @for (slot of slots(); track slot.time_slot_id) {
          <button [attr.aria-pressed]="slot.time_slot_id === time().time_slot_id" (click)="chooseSlot(slot)">
            <b dir="ltr">{{ slotTimes(slot) }}</b>
            @let use = slotUse(slot);
            <small>{{ use.count }} {{ t(use.of) }}</small>
          </button>
        }
      </div>
    }
  `,
})
export class VisitTimeComponent {
  private readonly backend = inject(GarageService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly hourText = hourText;
  readonly slotTimes = slotTimes;
  readonly slotUse = slotUse;
  readonly t = t;

  readonly time = model.required<ChosenTime>();
  /** The current time of the visit that is being moved. */
  readonly moved = input<ChosenTime>();
  readonly hours = computed(() => hoursWith(this.moved()?.hour));
  /** Clears a day on which the garage is closed. */
  readonly refusesClosed = input(false, { transform: booleanAttribute });

  get today(): string {
    return garageToday(this.garage.time_zone);
  }

  private workingDays?: Promise<ReturnType<typeof readWorkingDays>>;
  readonly day = resource({
    // while the user types the year 2027, it is 2 at first
    params: () => (this.time().date < this.today ? undefined : this.time().date),
    loader: ({ params: date }) => this.loadDay(date),
  });
  readonly slots = computed((): readonly TimeSlot[] => (this.day.hasValue() ? this.day.value().slots : []));
  private readonly slot = computed(() => this.slots().find(({ time_slot_id }) => time_slot_id === this.time().time_slot_id));

  /** Hours are only shown once it is clear that the day has no slots. */
  readonly takesHour = computed(() => this.day.hasValue() && !this.day.value().isClosed && !this.slots().length);

  private async loadDay(date: string): Promise<{ isClosed: boolean; slots: TimeSlot[] }> {
    // if the working days can't be loaded, the garage takes bookings by the hour
    this.workingDays ??= this.backend
      .getGaragePropertyByNames(this.garage.garage_id, [WORKING_DAYS])
      .then(readWorkingDays, () => undefined);
    const workingDays = await this.workingDays;
    if (!workingDays) return { isClosed: false, slots: [] };
    const slots = isWorkingDay(date, workingDays) ? await this.slotsOf(date) : undefined;
    // the user may have chosen another day in the meantime
    if (!slots && this.time().date === date) this.tellClosed();
    return { isClosed: !slots, slots: slots ?? [] };
  }

  /** Returns undefined if the garage has closed the day since its working days were loaded. */
  private async slotsOf(date: string): Promise<TimeSlot[] | undefined> {
    try {
      const slots = await this.backend.getGaragePropertyTimeSlotByDate(dayStart(date), this.garage.garage_id);
      return byStart(slotsWithout(this.moved(), date, slots));
    } catch (error) {
      if (error instanceof ReportedError && error.status === 400) return undefined;
      throw error;
    }
  }

  private tellClosed(): void {
    if (!this.refusesClosed()) return void this.util.presentToast(CLOSED);
    this.choose({ date: '' });
    void this.util.alert('', CLOSED, 'OK');
  }

  chooseDay(date: string): void {
    const moved = this.moved();
    const time_slot_id = date === moved?.date ? moved.time_slot_id : undefined;
    this.choose({ date, time_slot_id, hour: nextHour(date, this.time().hour, this.now()) });
  }
  choose(changes: Partial<ChosenTime>): void {
    this.time.update((time) => ({ ...time, ...changes }));
  }

  chooseSlot(slot: TimeSlot): void {
    this.choose({ time_slot_id: slot.time_slot_id });
    if (isFull(slot)) void this.warn();
  }
  private warn(): Promise<void> {
    return this.util.alert('Warning', 'This slot is full');
  }

  /**
   * Whether a colleague has filled or closed the chosen slot since it was shown. The user has then been told. A slot that was already shown
   * as full can be booked.
   */
  async warnIfTaken(): Promise<boolean> {
    const shown = this.slot();
    if (!shown || isFull(shown)) return false;
    const slots = await this.loader.during(this.slotsOf(this.time().date));
    this.day.set({ isClosed: !slots, slots: slots ?? [] });
    const slot = this.slot();
    if (slot && !isFull(slot)) return false;
    await (slot ? this.warn() : this.util.presentToast(this.error() ?? NO_SLOT));
    return true;
  }

  /** The chosen time in the format of a request. Undefined while something is missing or the slots of the day aren't loaded. */
  readonly moment = computed(() => {
    const isOpen = this.day.hasValue() && !this.day.value().isClosed;
    return isOpen ? scheduledAt(this.time(), this.slots()) : undefined;
  });

  private now(): string {
    return garageNow(this.garage.time_zone);
  }
  /** Whether the chosen time has passed in the meantime. */
  isOver(): boolean {
    return isOver(this.time(), this.slots(), this.now());
  }

  /**
   * The chosen time in the format of a request. If something is missing or a colleague has taken the slot, tells the user and returns
   * undefined.
   */
  async confirmMoment(): Promise<ReturnType<typeof scheduledAt>> {
    const error = this.error();
    if (!error) return (await this.warnIfTaken()) ? undefined : this.moment();
    void this.util.presentToast(error);
    return undefined;
  }

  private error(): string | undefined {
    if (!this.time().date) return text('Please select date');
    if (this.time().date < this.today) return text('This day is in the past');
    if (this.day.hasValue() && this.day.value().isClosed) return CLOSED;
    if (this.isOver()) return text('This time is in the past');
    return this.moment() ? undefined : NO_SLOT;
  }
}
