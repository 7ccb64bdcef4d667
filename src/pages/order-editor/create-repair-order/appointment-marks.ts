import { inject } from '@angular/core';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import { type Appointment, AppointmentService } from '#backend/appointments';
import { DiscountCodeService } from '#backend/discounts';
import { StartBackendService } from '#backend/start.service';
import { CODE_REFUSALS } from '#rules/codes/checks';
import type { OrderForm } from './order-form';

/**
 * Gives a new order what the customer said when booking, the appointment's tags and its discount code. The cart must be priced by then.
 * Must be called where the page is built.
 */
export function appointmentMarks(form: OrderForm): () => Promise<void> {
  const appointments = inject(AppointmentService);
  const codes = inject(DiscountCodeService);
  const lists = inject(StartBackendService);
  const util = inject(UtilService);
  const { garage_id } = inject(StorageService).garage;

  async function takeTags({ tag_ids }: Appointment): Promise<void> {
    if (!tag_ids?.length) return;
    const existing = await lists.getGarageTags();
    form.tags.update((own) => {
      const isOwn = (id: number | undefined) => own.some(({ tag_id }) => tag_id === id);
      return [...own, ...existing.filter(({ tag_id }) => tag_ids.includes(tag_id!) && !isOwn(tag_id))];
    });
  }

  async function takeCode({ discount_code_id }: Appointment): Promise<void> {
    const { code: applied, contract, split } = form.cart;
    if (!discount_code_id) return;
    const { discount_code_responses } = await codes.getAllDiscountCode(garage_id, { type: 'ALL', discount_code_id });
    const [code] = discount_code_responses;
    // somebody may have chosen another discount meanwhile
    if (!code || applied.mark() || contract.applied() || split.isOn()) return;
    const refusal = applied.take(code);
    if (refusal) await util.presentToast(CODE_REFUSALS[refusal]);
  }

  /** What the customer said when booking: an inspection that is turned into an order days later doesn't know it any more. */
  function takeWords({ comment }: Appointment): void {
    if (comment && !form.requests().some((request) => request.trim())) form.say(comment);
  }

  return async () => {
    const { appointmentId: appointment_id } = form;
    if (!form.isNew || !appointment_id) return;
    const appointment = await appointments.getAppointment(garage_id, appointment_id);
    if (!appointment) return;
    form.cart.code.reserve(appointment);
    if (form.markedBy() === appointment_id) return;
    takeWords(appointment);
    await Promise.all([takeTags(appointment), takeCode(appointment)]);
    form.mark(appointment_id);
  };
}
