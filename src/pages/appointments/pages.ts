import type { PageTable } from '#core/pages/page-table';
import { ORDER_EDITORS, REPORT_READERS, VIEW_ORDER } from '#core/session/roles';
import type { Appointment } from '#backend/appointments';

declare module '#core/pages/page-table' {
  interface PageParams {
    AppointmentsPage: { customer_id?: number };
    CustomerBookAppointmentPage: object;
    CalendarPage: object;
    /** `appointmentDetails` is an appointment from the calendar, `appointments` are those found while creating an order. */
    AppointmentCalendarModalPage: { appointmentDetails?: Appointment; appointments?: Appointment[]; source?: 'create-customer' };
    CancelledAppointmentsPage: {
      customer_id?: number;
      isAllappointments?: boolean;
      isCancelledappointments?: boolean;
      isConverted?: boolean;
    };
    BookingLinkPage: object;
    GmailCalenderPage: object;
    AppointmentReportPage: object;
  }
}

export const appointmentsPages = {
  AppointmentsPage: {
    path: 'appointments',
    roles: [...ORDER_EDITORS, VIEW_ORDER],
    wide: true,
    load: () => import('./appointments/appointments.page'),
  },
  CustomerBookAppointmentPage: {
    path: 'customer-book-appointment',
    roles: ORDER_EDITORS,
    load: () => import('./customer-book-appointment/customer-book-appointment.page'),
  },
  CalendarPage: { path: 'calendar', wide: true, load: () => import('./calendar/calendar.page') },
  AppointmentCalendarModalPage: {
    path: 'appointment-calendar',
    load: () => import('./appointment-calendar-modal/appointment-calendar-modal.page'),
  },
  CancelledAppointmentsPage: {
    path: 'cancelled-appointments',
    wide: true,
    load: () => import('./cancelled-appointments/cancelled-appointments.page'),
  },
  BookingLinkPage: { path: 'booking-link', load: () => import('./booking-link/booking-link.page') },
  GmailCalenderPage: { path: 'gmail-calendar', load: () => import('./gmail-calendar/gmail-calendar.page') },
  AppointmentReportPage: { path: 'appointment-report', roles: REPORT_READERS, load: () => import('#pages/reports/report/report.page') },
} satisfies Partial<PageTable>;
