import { inject } from '@angular/core';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import { type Appointment, AppointmentService } from '#backend/appointments';
import { DiscountCodeService } from '#backend/discounts';
import { StartBackendService } from '#backend/start.service';
import { CODE_REFUSALS } from '#rules/codes/checks';
import type { OrderForm } from './order-form';

/**
 * Returns a function that adds the details of the appointment to a new order: the customer's requests, the tags and the discount code. Call
 * the function after the cart is priced. `appointmentLoader` itself must be called in an injection context.
 */
export function appointmentLoader(form: OrderForm): () => Promise<void> {
  const appointments = inject(AppointmentService);
  const codes = inject(DiscountCodeService);
  const lists = inject(StartBackendService);
  const util = inject(UtilService);
  const { garage_id } = inject(StorageService).garage;

  async function addTags({ tag_ids }: Appointment): Promise<void> {
    if (!tag_ids?.length) return;
    const garageTags = await lists.getGarageTags();
    form.tags.update((tags) => {
      const isPresent = (id: number | undefined) => tags.some(({ tag_id }) => tag_id === id);
      return [...tags, ...garageTags.filter(({ tag_id }) => tag_ids.includes(tag_id!) && !isPresent(tag_id))];
    });
  }

  async function addCode({ discount_code_id }: Appointment): Promise<void> {
    const { code: applied, contract, split } = form.cart;
    if (!discount_code_id) return;
    const { discount_code_responses } = await codes.getAllDiscountCode(garage_id, { type: 'ALL', discount_code_id });
    const [code] = discount_code_responses;
    // the user may have chosen another discount in the meantime
    if (!code || applied.reference() || contract.applied() || split.isOn()) return;
    const refusal = applied.tryToApply(code);
    if (refusal) await util.presentToast(CODE_REFUSALS[refusal]);
  }

  /**
   * Reads the customer's requests from the appointment, because an inspection that becomes an order days later no longer passes them on.
   */
  function addRequests({ comment }: Appointment): void {
    if (comment && !form.requests().some((request) => request.trim())) form.setRequests(comment);
  }

  return async () => {
    const { appointmentId: appointment_id } = form;
    if (!form.isNew || !appointment_id) return;
    const appointment = await appointments.getAppointment(garage_id, appointment_id);
    if (!appointment) return;
    form.cart.code.reserve(appointment);
    if (form.appliedAppointment() === appointment_id) return;
    addRequests(appointment);
    await Promise.all([addTags(appointment), addCode(appointment)]);
    form.setAppliedAppointment(appointment_id);
  };
}
