import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction, ReportedError } from '#core/backend/busy';
import { garageNow, garageToday, localDay } from '#core/words/dates';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { type Appointment, AppointmentService } from '#backend/appointments';
import type { AppointmentStatus } from '#backend/value-types';
import '../icons';
import { type CalendarView, CalendarViewComponent } from './calendar-view.component';
import { monthFrom, toEvent } from './month';

const VIEWS: Record<CalendarView, string> = { MONTH: text('Month'), WEEK: text('Week'), DAY: text('Day') };
const SHOWN_STATUSES: readonly AppointmentStatus[] = ['SCHEDULED', 'CONFIRMED', 'CANCELLED'];

/** The garage's appointments in a calendar. */
@Component({
  imports: [CalendarViewComponent, FormsModule, HeaderComponent, IonButton, IonContent, IonIcon, IonSegment, IonSegmentButton, IonSpinner],
  template: `
    <app-header [headerTitle]="t('Calendar')" />
    <ion-content>
      <div class="month">
        @if (view() === 'MONTH') {
          <div class="vm-bar">
            <b>{{ dayText() }}</b>
            <span class="vm-bar vm-end">
              <ion-button fill="clear" [attr.aria-label]="t('Previous month')" (click)="show(offset() - 1)">
                <ion-icon slot="icon-only" name="chevron-back" />
              </ion-button>
              <ion-button fill="clear" [attr.aria-label]="t('Current month')" (click)="show(0)">
                <ion-icon slot="icon-only" name="today" />
              </ion-button>
              <ion-button fill="clear" [attr.aria-label]="t('Next month')" (click)="show(offset() + 1)">
                <ion-icon slot="icon-only" name="chevron-forward" />
              </ion-button>
            </span>
          </div>
        }
        <ion-segment [(ngModel)]="view">
          @for (item of views; track item) {
            <ion-segment-button [value]="item">{{ t(VIEWS[item]) }}</ion-segment-button>
          }
        </ion-segment>
        <app-calendar-view [view]="view()" [day]="month().day" [now]="now" [events]="events()" (chosen)="open($event)" />
        @if (loading()) {
          <div class="loading vm-late" role="status"><ion-spinner [attr.aria-label]="t('Loading...')" /></div>
        }
      </div>
    </ion-content>
  `,
  styles: `
    .month {
      position: relative;
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    /* lets taps through, so that the user can go on to the next month while loading */
    .loading {
      position: absolute;
      inset: 0;
      z-index: 10;
      display: grid;
      place-items: center;
      pointer-events: none;
    }
  `,
})
export default class CalendarPage {
  private readonly backend = inject(AppointmentService);
  private readonly navigation = inject(NavigationService);
  private readonly garage = inject(StorageService).garage;
  readonly VIEWS = VIEWS;
  readonly views = Object.keys(VIEWS) as CalendarView[];
  readonly t = t;

  readonly now = garageNow(this.garage.time_zone);
  readonly view = signal<CalendarView>('MONTH');
  readonly offset = signal(0);
  readonly month = computed(() => monthFrom(garageToday(this.garage.time_zone), this.offset()));
  readonly dayText = computed(() => localDay(this.month().day));
  private readonly appointments = signal<readonly Appointment[]>([]);
  readonly events = computed(() => this.appointments().map((appointment) => toEvent(appointment, this.garage.time_zone)));
  /** True until the first appointments of the month are loaded. */
  readonly loading = signal(false);
  /** The number of the latest request. Responses to earlier ones are ignored. */
  private latestRequest = 0;

  /** Loads the appointments again, because the user may have changed them on other pages. */
  ionViewWillEnter(): void {
    void this.show(0);
  }

  async show(offset: number): Promise<void> {
    const request = ++this.latestRequest;
    this.offset.set(offset);
    this.appointments.set([]);
    this.loading.set(true);
    const { from, to } = this.month();
    const load = (page: number) => this.backend.getAppointments(this.garage.garage_id, page, { statuses: SHOWN_STATUSES, from, to });
    try {
      let response = await load(0);
      while (request === this.latestRequest) {
        const { appointments, last, number } = response;
        this.appointments.update((before) => [...before, ...appointments]);
        this.loading.set(false);
        if (last) return;
        response = await load(number + 1);
      }
    } catch (error) {
      if (request === this.latestRequest) this.loading.set(false);
      if (!(error instanceof ReportedError)) throw error;
    }
  }

  readonly open = userAction((appointmentDetails: Appointment) => {
    this.view.set('MONTH');
    return this.navigation.push('AppointmentCalendarModalPage', { appointmentDetails });
  });
}
