import { inject, Injectable } from '@angular/core';
import { guard, ReportedError } from '../../../app/core/busy';
import { HttpService } from '../../../app/core/http';
import { LoaderService } from '../../../app/core/loader';
import { StorageService } from '../../../app/core/session';
import { AppointmentService } from '../../../backend/appointments';
import { type Inspection, type InspectionRequest, InspectionService } from '../../../backend/inspections';
import { LatestOrderService } from '../../../domain/orders/latest-order.service';
import { groupsToSend } from './sheet';
import { statusToStore } from './sheet-rules';
import { type Attempt, SheetState } from './sheet-state';

/** What the addresses of their requests begin with. */
const INSPECTIONS = 'oms/inspection';

/** Stores the sheet and reads what belongs to it. A failure leaves the sheet as it was. */
@Injectable()
export class SheetStore {
  private readonly state = inject(SheetState);
  private readonly inspections = inject(InspectionService);
  private readonly appointments = inject(AppointmentService);
  private readonly orders = inject(LatestOrderService);
  private readonly loader = inject(LoaderService);
  private readonly http = inject(HttpService);
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  private sending: Promise<unknown> = Promise.resolve();

  async save(asked: 'DRAFT' | 'CREATED', notify: boolean): Promise<void> {
    await this.loader.during(this.sending);
    const { attempt, inspection, isReadBack } = this.state;
    if (!inspection()) {
      const latest = { request: this.newRequest(asked), notify };
      // sent as it was, a first try is stored once, whatever became of it; what has changed since then follows
      const first = attempt() ?? latest;
      await this.create(first);
      if (JSON.stringify(first) === JSON.stringify(latest)) return this.state.settleAll();
      // the first try may have finished it: until the rest is stored, too, it can be filled in
      this.state.step.set('edited');
    }
    if (!isReadBack()) this.state.adopt(await this.loader.during(this.read()));
    const stored = inspection()!;
    const request = this.request(asked, stored);
    await this.inspections.updateInspectionByInspectionId(stored.inspection_id, request, notify);
    inspection.set({ ...stored, status: request.status });
    this.state.settleAll();
  }

  /** Then it is the customer's turn. */
  async finish(notify: boolean): Promise<void> {
    await this.save('CREATED', notify);
    this.state.step.set('finished');
    await this.refresh();
  }

  private async create(attempt: Attempt): Promise<void> {
    this.state.attempt.set(attempt);
    this.state.keepNow();
    try {
      this.state.inspection.set(await this.inspections.createInspection(attempt.request, attempt.notify));
      this.state.isReadBack.set(false);
      this.state.attempt.set(undefined);
    } catch (error) {
      const isUnknown = error instanceof ReportedError && (!error.status || error.status >= 500);
      if (!isUnknown) this.state.attempt.set(undefined);
      throw error;
    } finally {
      this.state.keepNow();
    }
  }

  private newRequest(asked: 'DRAFT' | 'CREATED'): InspectionRequest {
    const { appointment, customer, params, sections, situation, vehicle } = this.state;
    const { checklist_id, garage_id } = params.inspectionSheet!;
    return {
      ...{ garage_id, checklist_id, customer_id: customer()!.user_id, vehicle_id: vehicle()!.user_car_id },
      ...{ order_id: params.order?.order_id, appointment_id: appointment()?.appointment_id },
      ...{ odometer_reading: params.odometer || undefined, fuel_tank_value: params.fuelLevel || undefined },
      status: statusToStore(asked, situation()),
      inspection_groups: groupsToSend(sections(), false),
    };
  }
  private request(asked: 'DRAFT' | 'CREATED', stored: Inspection): InspectionRequest {
    const { order, sections, situation } = this.state;
    const { garage_id, customer_id, vehicle_id, appointment_id, inspection_pdf } = stored;
    return {
      ...{ garage_id, customer_id, vehicle_id, appointment_id, inspection_pdf },
      order_id: stored.order_id ?? order()?.order_id,
      status: statusToStore(asked, situation()),
      inspection_groups: groupsToSend(sections(), true),
    };
  }

  /** Notes and photos of a stored inspection don't wait for the next save. What fails stays here. */
  send(id: number): Promise<unknown> {
    const send = guard(async () => {
      const unsent = this.state.unsentOf(id);
      const { note, pictures } = unsent;
      const change = { ...(note !== undefined && { garage_note: note }), ...(pictures && { image_url: pictures.join() }) };
      if (!Object.keys(change).length) return;
      await this.inspections.updateInspectionTask(change, id);
      this.state.settle(id, unsent);
    });
    this.state.sending.update((ids) => [...ids, id]);
    const end = () => this.state.sending.update((ids) => ids.toSpliced(ids.indexOf(id), 1));
    return (this.sending = this.sending.then(send, send).finally(end));
  }

  private async read(): Promise<Inspection> {
    const { inspection_id } = this.state.inspection()!;
    const { inspection_list } = await this.inspections.getInspections(this.garageId, { page: 0, inspection_id });
    return inspection_list[0]!;
  }

  /** Somebody else may have worked on it, and the customer decided. What was entered here and isn't stored yet stays. */
  async refresh(): Promise<void> {
    const { isReadBack, isUnsent } = this.state;
    const before = this.http.stateOf(INSPECTIONS);
    const latest = await this.read();
    if (!isReadBack()) this.state.adopt(latest);
    // what was stored meanwhile may be missing in the answer
    else if (!isUnsent() && before === this.http.stateOf(INSPECTIONS)) this.state.show(latest);
  }

  async readOrder(): Promise<void> {
    const { order, inspection } = this.state;
    const order_id = inspection()?.order_id;
    if (order_id && !order()) order.set(await this.orders.getLatest({ garage_id: this.garageId, order_id }));
  }

  async readAppointment(): Promise<void> {
    const appointment_id = this.state.inspection()?.appointment_id;
    if (!appointment_id) return;
    const { appointments } = await this.appointments.getAppointments(this.garageId, 0, { appointment_id });
    const booked = appointments[0];
    if (!booked) return;
    const { appointment_status, service_packages, other_services, other_parts, other_parts_json } = booked;
    this.state.appointment.set({
      ...{ appointment_id, appointment_status, package: service_packages, extra_services: other_services },
      ...{ other_parts, other_parts_json },
    });
  }
}
