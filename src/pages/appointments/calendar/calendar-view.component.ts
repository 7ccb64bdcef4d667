import {
  afterNextRender,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import { Calendar } from 'fullcalendar';
import dayGrid from 'fullcalendar/daygrid';
import ar from 'fullcalendar/locales/ar';
import es from 'fullcalendar/locales/es';
import theme from 'fullcalendar/themes/classic';
import timeGrid from 'fullcalendar/timegrid';
import type { Appointment } from '#backend/appointments';
import type { toEvent } from './month';

export type CalendarView = 'MONTH' | 'WEEK' | 'DAY';
const VIEWS: Record<CalendarView, string> = { MONTH: 'dayGridMonth', WEEK: 'timeGridWeek', DAY: 'timeGridDay' };

@Component({
  selector: 'app-calendar-view',
  template: '',
  styleUrl: './calendar-view.component.css',
  encapsulation: ViewEncapsulation.None, // the calendar library creates its own elements
})
export class CalendarViewComponent {
  readonly view = input.required<CalendarView>();
  readonly day = input.required<string>();
  /** The garage's local time, for example "2024-03-04T09:30:00". */
  readonly now = input.required<string>();
  readonly events = input.required<readonly ReturnType<typeof toEvent>[]>();
  readonly chosen = output<Appointment>();
  private readonly calendar = signal<Calendar | undefined>(undefined);

  constructor() {
    const { nativeElement: element } = inject<ElementRef<HTMLElement>>(ElementRef);
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const calendar = new Calendar(element, {
        plugins: [dayGrid, timeGrid, theme],
        locales: [ar, es],
        // Latin digits in every language
        locale: `${document.documentElement.lang}-u-nu-latn`,
        headerToolbar: false,
        height: '100%',
        allDaySlot: false,
        dayMaxEvents: 3,
        eventTitleClass: 'vm-name',
        eventDisplay: 'block',
        // in narrow columns, the library shows only the weekday's first letter; the number of the day tells which week it is
        dayHeaderContent: ({ text, dayNumberText }) => (text.includes(dayNumberText) ? text : `${text} ${dayNumberText}`),
        initialView: VIEWS[this.view()],
        initialDate: this.day(),
        now: this.now(),
        scrollTime: '08:00:00',
        eventClick: ({ event }) => this.chosen.emit(event.extendedProps['appointment'] as Appointment),
      });
      calendar.render();
      this.calendar.set(calendar);
      destroyRef.onDestroy(() => calendar.destroy());
    });
    effect(() => this.calendar()?.changeView(VIEWS[this.view()], this.day()));
    effect(() => this.calendar()?.setOption('events', [...this.events()]));
  }
}
