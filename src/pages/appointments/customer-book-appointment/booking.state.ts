import { computed, inject, Injectable, signal } from '@angular/core';
import { garageToday } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { VisitDraft } from '#core/typed/visit-draft';
import { newTime } from '#rules/appointments/slots';
import { AppliedCode, type CodeDraft } from '#blocks/codes/applied-code';
import { newRegistration, type Place, type Registration } from '#rules/registration/registration';
import type { Search } from '#blocks/registration/registration-search.component';
import { type Booking, bookingFor, newBooking, searchedAnew, searchedRegistration } from './booking';
import { BookingCart } from './booking-cart';
import type { Step } from './faults';

interface View {
  sought: Search;
  step: Step;
}
interface Left {
  booking: Booking;
  code: CodeDraft;
}

/** What the page shows, in both of its steps. It outlives a reload, and what wasn't booked is offered at the next visit. */
@Injectable()
export class BookingState {
  private readonly storage = inject(StorageService);
  readonly place: Place = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };
  get today(): string {
    return garageToday(this.place.garage.time_zone);
  }

  private readonly draft = new VisitDraft<View, Left>('DRAFT_BOOKING');
  readonly left = this.draft.left;
  readonly throwAway = () => this.draft.throwAway();
  readonly query = signal<Search>(this.draft.previous?.view.sought ?? { by: 'reg_number', text: '' });
  readonly step = signal<Step>(this.draft.previous?.view.step ?? 'customer');
  readonly booking = signal<Booking>(newBooking(newRegistration({}, this.place)));
  readonly code = new AppliedCode(new BookingCart(this.booking, this.place.garage));

  constructor() {
    const { open } = this.draft.previous ?? {};
    if (open) this.restore(open);
    this.draft.keep(() => ({
      view: { sought: this.query(), step: this.step() },
      open: this.current(),
      isTouched: !!this.booking().touched,
    }));
  }

  private readonly current = computed((): Left => ({ booking: this.booking(), code: this.code.draft() }));
  private restore({ booking, code }: Left): void {
    // a day that is over can't be booked any more
    const time = booking.time.date < this.today ? newTime() : booking.time;
    this.booking.set({ ...booking, time });
    // what a buy-and-get code gives is asked for anew
    this.code.restore({ ...code, answered: '' });
  }

  /** Until somebody is found, what is searched for is the name or the plate of a new customer. */
  search(searchText: Search): void {
    const previous = this.query();
    this.query.set(searchText);
    if (this.booking().storedCustomer) this.open(searchedRegistration(searchText, this.place));
    else this.booking.update((booking) => ({ ...booking, ...searchedAnew(booking, previous, searchText, this.place) }));
  }
  /** Takes whoever was found, in the place of the former customer. */
  open(registration: Registration): void {
    if (this.booking().touched) this.left.set(this.current());
    this.booking.update((previous) => bookingFor(registration, previous));
  }
  takeUp(left: Left): void {
    this.draft.takeUp(left);
    this.left.set(this.booking().touched ? this.current() : undefined);
    this.restore(left);
  }
  /** All of the booking is stored. */
  finish(): void {
    this.draft.end();
  }

  /** What the user changes. */
  edit(changes: Partial<Booking>): void {
    this.keep({ ...changes, touched: true });
  }
  keep(changes: Partial<Booking>): void {
    this.booking.update((booking) => ({ ...booking, ...changes }));
  }
}
