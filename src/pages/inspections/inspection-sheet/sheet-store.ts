import { inject, Injectable } from '@angular/core';
import { userAction, ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { AppointmentService } from '#backend/appointments';
import { type Inspection, type InspectionRequest, InspectionService } from '#backend/inspections';
import { closedMeanwhile } from '#rules/orders/allowed';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import type { InspectionStatus } from '#backend/value-types';
import { itemError, itemsOf } from './items/items';
import { groupsToSend, itemsToSend, type ProposedItem } from './sheet';
import { newsOf, statusToStore } from './sheet-rules';
import { type Attempt, SheetState } from './sheet-state';

const INSPECTION_CHANGED = text('Inspection changed');

/** Stores the sheet and loads what belongs to it. If a request fails, the sheet stays unchanged. */
@Injectable()
export class SheetStore {
  private readonly state = inject(SheetState);
  private readonly inspections = inject(InspectionService);
  private readonly appointments = inject(AppointmentService);
  private readonly orders = inject(LatestOrderService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private lastRequest: Promise<unknown> = Promise.resolve();

  /** Runs requests one after another, because a late response would overwrite what was stored after it. */
  private runInTurn(work: () => Promise<void>): Promise<void> {
    const done = this.lastRequest.then(work);
    this.lastRequest = done.catch(() => undefined);
    return done;
  }

  save(requested: 'DRAFT' | 'CREATED', notify: boolean): Promise<void> {
    return this.loader.during(this.runInTurn(() => this.store(requested, notify)));
  }
  private async store(requested: 'DRAFT' | 'CREATED', notify: boolean): Promise<void> {
    const { attempt, inspection, situation } = this.state;
    if (!inspection()) {
      const latest = { request: this.newRequest(requested), notify };
      // the first attempt is repeated unchanged, so that the inspection is created only once, even if a response was lost; later changes
      // follow below
      const first = attempt() ?? latest;
      await this.create(first);
      if (JSON.stringify(first) === JSON.stringify(latest)) return this.state.markAllStored();
      // the first attempt may have finished the inspection; it stays editable until the later changes are stored, too
      this.state.step.set('edited');
    }
    await this.checkStatus(statusToStore(requested, situation()), text('Not saved yet'));
    await this.requireOpenOrder();
    const stored = inspection()!;
    const request = this.request(requested, stored);
    await this.inspections.updateInspectionByInspectionId(stored.inspection_id, request, notify);
    inspection.set({ ...stored, status: request.status });
    this.state.markAllStored();
  }

  /** If an item can't be offered to the customer, tells the user and returns true. */
  reportItemError(): boolean {
    const item = itemsOf(this.state.sections()).find(itemError);
    if (item) void this.util.presentToast(`${item.name}: ${t(itemError(item)!)}`);
    return !!item;
  }

  /** Stores the sheet as finished, so that the customer can decide. */
  async finish(notify: boolean): Promise<void> {
    await this.save('CREATED', notify);
    this.state.step.set('finished');
    await this.refresh();
  }

  cancel(): Promise<void> {
    return this.runInTurn(async () => {
      await this.loader.during(this.checkStatus('REJECTED', INSPECTION_CHANGED, 'CREATED'));
      const { inspection_id } = this.state.inspection()!;
      await this.inspections.updateInspectionByInspectionId(inspection_id, { inspection_id, status: 'REJECTED' }, false);
    });
  }

  /**
   * Loads the inspection before its status is stored. Stops with a message if the save would overwrite a status that the user hasn't seen.
   */
  private async checkStatus(requestedStatus: InspectionStatus, header: string, previous = this.state.inspection()!.status): Promise<void> {
    await this.read();
    const { status } = this.state.inspection()!;
    if (status !== previous && status !== requestedStatus) this.stop(header, newsOf(status));
  }
  /** Stops with a message if the order is billed, because findings and approvals can't change any more. */
  private async requireOpenOrder(): Promise<void> {
    await this.readOrder();
    const closed = closedMeanwhile(this.state.order()?.order_status);
    if (closed) this.stop(text('Order changed'), closed);
  }
  private stop(header: string, message: string): never {
    void this.util.alert(header, message);
    throw new ReportedError(message);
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

  private newRequest(requested: 'DRAFT' | 'CREATED'): InspectionRequest {
    const { appointment, customer, params, sections, situation, vehicle } = this.state;
    const { checklist_id, garage_id } = params.inspectionSheet!;
    return {
      garage_id,
      checklist_id,
      customer_id: customer()!.user_id,
      vehicle_id: vehicle()!.user_car_id,
      order_id: params.order?.order_id,
      appointment_id: appointment()?.appointment_id,
      odometer_reading: params.odometer || undefined,
      fuel_tank_value: params.fuelLevel || undefined,
      order_properties: params.customFields && Object.entries(params.customFields).map(([key, value]) => ({ key, value })),
      status: statusToStore(requested, situation()),
      inspection_groups: groupsToSend(sections(), false),
    };
  }
  private request(requested: 'DRAFT' | 'CREATED', stored: Inspection): InspectionRequest {
    const { order, sections, situation } = this.state;
    const { garage_id, customer_id, vehicle_id, appointment_id, inspection_pdf, updated_at } = stored;
    return {
      updated_at,
      garage_id,
      customer_id,
      vehicle_id,
      appointment_id,
      inspection_pdf,
      order_id: stored.order_id ?? order()?.order_id,
      status: statusToStore(requested, situation()),
      inspection_groups: groupsToSend(sections(), true),
    };
  }

  /** Stores notes and photos of a stored inspection without waiting for the next save. If that fails, they stay in the sheet. */
  send(id: number): Promise<unknown> {
    const send = userAction(async () => {
      if (!Object.keys(this.state.unsentOf(id)).length) return;
      await this.read();
      const unsent = this.state.unsentOf(id);
      const { note, pictures } = unsent;
      const change = { ...(note !== undefined && { garage_note: note }), ...(pictures && { image_url: pictures.join() }) };
      await this.inspections.updateInspectionTask(change, id);
      this.state.markStored(id, unsent);
    });
    this.state.sending.update((ids) => [...ids, id]);
    const end = () => this.state.sending.update((ids) => ids.toSpliced(ids.indexOf(id), 1));
    return this.runInTurn(send).finally(end);
  }

  /** Stores the customer's decision on one item. Colleagues may have recorded the decisions on the others. */
  decide(id: number, decided: ProposedItem): Promise<void> {
    return this.runInTurn(async () => {
      // an approved inspection can still be decided differently
      await this.checkStatus('APPROVED', INSPECTION_CHANGED);
      await this.requireOpenOrder();
      const index = this.state.itemsOf(id).indexOf(decided);
      if (index < 0) this.stop(INSPECTION_CHANGED, text('A colleague has changed this item. Please decide on it again.'));
      const items = this.state.storedItemsOf(id).with(index, decided);
      await this.inspections.updateInspectionTask({ inspection_task_item_map: itemsToSend(items) }, id);
      this.state.markStored(id, { items });
    });
  }

  /** Loads the inspection again, because a colleague or the customer may have changed it. The user's unsaved input is kept. */
  refresh(): Promise<void> {
    return this.runInTurn(() => this.read());
  }
  private async read(): Promise<void> {
    const { inspection_id } = this.state.inspection()!;
    const { inspection_list } = await this.inspections.getInspections(this.garageId, { page: 0, inspection_id });
    this.state.update(inspection_list[0]!);
  }

  async readOrder(): Promise<void> {
    const { order, inspection } = this.state;
    const order_id = inspection()?.order_id;
    if (order_id) order.set(await this.orders.getLatest({ garage_id: this.garageId, order_id }));
  }

  async readAppointment(): Promise<void> {
    const appointment_id = this.state.inspection()?.appointment_id;
    if (!appointment_id) return;
    const appointment = await this.appointments.getAppointment(this.garageId, appointment_id);
    if (!appointment) return;
    const { appointment_status, service_packages, other_services, other_parts, other_parts_json } = appointment;
    this.state.appointment.set({
      appointment_id,
      appointment_status,
      package: service_packages,
      extra_services: other_services,
      other_parts,
      other_parts_json,
    });
  }
}
