import type { Versioned } from '#core/backend/changed-meanwhile';
import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import { BackendService, mixin } from './backend-service';
import type { Order } from './orders';
import type { Page } from './paging';
import type { InvoiceType, OrderStatus } from './value-types';

const PAYMENTS = 'oms/payment';
const METHODS = 'oms/payment/methods';
const EXCHANGE = 'oms/currency/exchange';

export interface Payment {
  order_id: number;
  /** The customer. Undefined if an insurer pays. */
  user_id?: number;
  /** In the garage's currency, or in loyalty points. Negative for refunds. */
  amount: number;
  /** The name of a payment method, or "LOYALTY_POINT". */
  payment_channel: string;
  transaction_date: string;
  transaction_status: 'SUCCESS';
  /** Created once by the page, so that sending the same payment again changes nothing. */
  uuid: string;
  /** The customer's or the insurer's invoice that is paid. */
  invoice_id?: number;
  reference_number?: string;
  /** The currency in which the customer paid. `currency_value` is the amount in it. */
  currency_code?: string;
  currency_value?: number;
  /** How many units of that currency equal one unit of the garage's. */
  exchange_rate?: number;
}
export interface StoredPayment extends Payment {
  payment_id: number;
  payment_receipt_link?: string;
  /** Set if the payment is a refund for returned goods, which doesn't count as a payment of the order. */
  order_return_id?: number;
  /** Who paid. Also set after the invoice was voided. Older backends don't send it. */
  payer?: InvoiceType;
}
export interface PaymentMethod extends Versioned {
  method_id?: number;
  method_name: string;
  active: boolean;
  /** Created by the backend, so the garage can't change it. */
  generic: boolean;
  garage_id: number;
}
export interface CurrencyExchange extends Versioned {
  exchange_id?: number;
  garage_id: number;
  currency_code: string;
  currency_symbol: string;
  /** How many units of that currency equal one unit of the garage's. */
  exchange_value: number;
}
export interface CustomerPaymentSummary {
  total_due: number;
  total_paid: number;
  /** To be refunded. An overpaid order doesn't pay for another one. */
  total_overpaid?: number;
}

export abstract class Payments extends BackendService {
  /** Adds one or more payments to an order. */
  addPaymentV2(payments: readonly Payment[], is_notification_required = false) {
    const sent = payments.map((payment) => this.inUtc(payment, 'transaction_date'));
    return this.post<StoredPayment[]>(`${PAYMENTS}/v2`, sent, { is_notification_required });
  }
  /** Adds one payment to each of several orders. */
  customerOrderClearDue(payments: readonly Payment[]) {
    const sent = payments.map((payment) => this.inUtc(payment, 'transaction_date'));
    return this.put<StoredPayment[]>(`${PAYMENTS}/all`, sent, undefined, { hasIdempotencyKey: true });
  }
  getPaymentByOrderId(order_id: number, garage_id: number) {
    return this.get<StoredPayment[]>(PAYMENTS, { order_id, garage_id });
  }
  /** Completes an order, even if it isn't fully paid. */
  updateOrderCompleted(id: number) {
    return this.put<object>(`${PAYMENTS}/complete_order`, { id });
  }

  /** Returns the active payment methods, or all. */
  getPaymentMehod(garageId: number, is_all = false) {
    return this.get<PaymentMethod[]>(`${PAYMENTS}/method/${garageId}`, { is_all: whenSet(is_all) });
  }
  addNewPaymentMethod(method: PaymentMethod) {
    return this.post<PaymentMethod>(METHODS, method);
  }
  updatePaymentMethod(method: PaymentMethod, methodId: number) {
    return this.putRow<PaymentMethod>(`${METHODS}/${methodId}`, method);
  }

  getPaymentDetails(customerId: number) {
    return this.get<CustomerPaymentSummary>(`${PAYMENTS}/customer/${customerId}/summary`);
  }
  getOrderCsvLink(customer_id: number, garage_id: number, status: readonly OrderStatus[]) {
    return this.get<{ link: string }>('oms/order/csv', { garage_id, status, customer_id });
  }
  getInsuranceCsvLink(insurance_id: number, garage_id: number, status: readonly OrderStatus[]) {
    return this.get<{ link: string }>('oms/order/insurance/csv', { garage_id, status, insurance_id });
  }

  getIncomeByOrderIds(garageId: number, order_ids: readonly number[]) {
    return this.postRepeatable<{ total_income?: number }>(`${PAYMENTS}/garage/${garageId}`, { order_ids });
  }
  getGarageTotalIncomeV2(from?: string, to?: string) {
    const [date_from, date_to] = this.daysInUtc(from, to);
    return this.get<{ total_income?: number }>(`${PAYMENTS}/garage/${this.garageId}/income/v2`, { date_from, date_to });
  }
  /** Returns the orders that were paid or invoiced in a period. */
  getIncomeV3(from: string | undefined, to: string | undefined, page_number: number, type?: 'PAYMENT' | 'INVOICE') {
    const [date_from, date_to] = this.daysInUtc(from, to);
    const query = { page_number, date_from, date_to, type };
    return this.get<Page<Order, 'orders'>>(`oms/invoice/report/income/${this.garageId}/v3`, query);
  }
  /** Returns the same orders at once instead of in pages. `fields` tells the backend that only this member is needed. */
  getIncomeV2(from: string, to: string, type: 'PAYMENT' | 'INVOICE') {
    const days = this.daysInUtc(from, to);
    const query = { garage_id: this.garageId, from: days[0], to: days[1], type, fields: 'order_id' };
    return this.get<Pick<Order, 'order_id'>[]>('oms/invoice/report/income', query);
  }

  getCurrencyExchanges(garageId: number) {
    return this.get<CurrencyExchange[]>(EXCHANGE, { garageId });
  }
  createCurrencyExchange(exchange: CurrencyExchange, garageId: number) {
    return this.post<CurrencyExchange>(`${EXCHANGE}/${garageId}`, exchange, undefined, { unique: 'currency_code' });
  }
  updateCurrencyExchange(exchange: CurrencyExchange, exchangeId: number) {
    return this.putRow<CurrencyExchange>(`${EXCHANGE}/${exchangeId}`, exchange);
  }
}

@Injectable({ providedIn: 'root' })
export class CustomerPaymentService extends mixin(Payments) {}
