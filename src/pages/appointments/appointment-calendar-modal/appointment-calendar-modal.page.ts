import { Component, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { Appointment } from '#backend/appointments';
import { AppointmentCardComponent } from '../appointment-card/appointment-card.component';
import { AppointmentContactService } from '../appointment-card/appointment-contact.service';
import { PlainContactService } from './plain-contact.service';

/** Shows an appointment from the calendar, or the existing appointments of a customer for whom an order is created. */
@Component({
  imports: [AppointmentCardComponent, HeaderComponent, IonContent],
  providers: [{ provide: AppointmentContactService, useClass: PlainContactService }],
  template: `
    <app-header [headerTitle]="heading" />
    <ion-content>
      @for (appointment of appointments(); track appointment.appointment_id) {
        <app-appointment-card context="ALONE" [appointment]="appointment" [(moving)]="moving" (changed)="show($event)" />
      }
    </ion-content>
  `,
})
export default class AppointmentCalendarPage {
  private readonly page = pageRef<PageParams['AppointmentCalendarModalPage']>();
  readonly heading = t(this.page.params.source === 'create-customer' ? 'Existing appointment found' : 'Appointment calendar details');
  readonly appointments = signal([...(this.page.params.appointments ?? []), this.page.params.appointmentDetails ?? []].flat());
  readonly moving = signal<number | undefined>(undefined);

  show(stored: Appointment): void {
    this.appointments.update((all) =>
      all.map((appointment) => (appointment.appointment_id === stored.appointment_id ? stored : appointment)),
    );
    this.page.keep({ appointments: this.appointments(), appointmentDetails: undefined });
  }
}
