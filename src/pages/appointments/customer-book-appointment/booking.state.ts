import { computed, inject, Injectable, signal } from '@angular/core';
import { garageToday } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { VisitDraft } from '#core/typed/visit-draft';
import { newTime } from '#rules/appointments/slots';
import { AppliedCode, type CodeDraft } from '#blocks/codes/applied-code';
import { newRegistration, type GarageContext, type Registration } from '#rules/registration/registration';
import type { Search } from '#blocks/registration/registration-search.component';
import { type Booking, bookingFor, newBooking, followSearch, searchedRegistration } from './booking';
import { BookingCart } from './booking-cart';
import type { Step } from './booking-errors';

interface View {
  sought: Search;
  step: Step;
}
interface LeftBooking {
  booking: Booking;
  code: CodeDraft;
}

/** The state of both steps of the page. It is kept across reloads, and a booking that wasn't finished is offered at the next visit. */
@Injectable()
export class BookingState {
  private readonly storage = inject(StorageService);
  readonly place: GarageContext = { country: this.storage.get('SYSTEM_COUNTRY')!, garage: this.storage.garage };
  get today(): string {
    return garageToday(this.place.garage.time_zone);
  }

  private readonly draft = new VisitDraft<View, LeftBooking>('DRAFT_BOOKING');
  readonly leftBooking = this.draft.unfinishedInput;
  readonly discard = () => this.draft.discard();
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

  private readonly current = computed((): LeftBooking => ({ booking: this.booking(), code: this.code.draft() }));
  private restore({ booking, code }: LeftBooking): void {
    // a past day can't be booked
    const time = booking.time.date < this.today ? newTime() : booking.time;
    this.booking.set({ ...booking, time });
    // the benefit of a buy-and-get code is requested again
    this.code.restore({ ...code, answered: '' });
  }

  /** Until a customer is found, the search text is used as the name or plate of a new customer. */
  search(searchText: Search): void {
    const previous = this.query();
    this.query.set(searchText);
    if (this.booking().storedCustomer) this.open(searchedRegistration(searchText, this.place));
    else this.booking.update((booking) => ({ ...booking, ...followSearch(booking, previous, searchText, this.place) }));
  }
  /** Replaces the previous customer and vehicle with the chosen ones. */
  open(registration: Registration): void {
    if (this.booking().touched) this.leftBooking.set(this.current());
    this.booking.update((previous) => bookingFor(registration, previous));
  }
  resume(leftBooking: LeftBooking): void {
    this.draft.resume(leftBooking);
    this.leftBooking.set(this.booking().touched ? this.current() : undefined);
    this.restore(leftBooking);
  }
  /** Called when the whole booking is stored. */
  finish(): void {
    this.draft.end();
  }

  /** Applies changes that the user makes. */
  edit(changes: Partial<Booking>): void {
    this.keep({ ...changes, touched: true });
  }
  keep(changes: Partial<Booking>): void {
    this.booking.update((booking) => ({ ...booking, ...changes }));
  }
}
