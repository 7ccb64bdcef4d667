import { AuditLine, audits } from '../audits';
import type { Call } from '../engine/call';
import { at, addHours, utcNow } from '../engine/times';
import { stockOf } from '../stock-entries';
import type { Random } from './random';

/** Adds a stock audit that began three hours ago and isn't finished. */
export function beginAudit(call: Call, random: Random): void {
  at(addHours(utcNow(), -3), () => {
    const { stock_audit_id } = audits['POST oms/stock_audit']!({ ...call, body: { is_partial: true } }) as { stock_audit_id: number };
    const counted = call.store.all(AuditLine, { stock_audit_id }).slice(-12);
    const body = counted.map(({ stock_audit_part_map_id, part_id }) => {
      const inStock = Math.max(0, stockOf(call, part_id)?.running_stock ?? 0);
      return { stock_audit_part_map_id, actual_stock: random.percent(70) ? inStock : Math.max(0, inStock - random.number(1, 3)) };
    });
    audits['PUT oms/stock_audit/part/:id']!({ ...call, params: { id: String(stock_audit_id) }, body });
  });
}
