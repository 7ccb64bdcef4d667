import type { StockAuditPart } from '#backend/audits';

interface Sheet {
  number: number;
  stock_audit_part_maps: readonly Pick<StockAuditPart, 'stock_audit_part_map_id'>[];
}

/**
 * Returns the lines that follow `line` in the list of uncounted parts. `index` is the sheet that contained it. Counted lines disappear from
 * the list, so the following ones move up, and some may be on an earlier sheet now. These are returned together with the next sheet.
 */
export async function sheetAfter<S extends Sheet>(line: number, index: number, load: (index: number) => Promise<S>): Promise<S> {
  const isAfter = ({ stock_audit_part_map_id }: Sheet['stock_audit_part_maps'][number]) => stock_audit_part_map_id > line;
  let sheet = await load(index);
  if (!sheet.stock_audit_part_maps.some(isAfter)) return load(sheet.number + 1);
  while (sheet.number && sheet.stock_audit_part_maps.every(isAfter)) {
    const previous = await load(sheet.number - 1);
    if (!previous.stock_audit_part_maps.some(isAfter)) break;
    sheet = previous;
  }
  const following = sheet.stock_audit_part_maps.filter(isAfter);
  if (following.length === sheet.stock_audit_part_maps.length) return sheet;
  const next = await load(sheet.number + 1);
  const hasNext = next.number > sheet.number;
  return hasNext
    ? { ...next, stock_audit_part_maps: [...following, ...next.stock_audit_part_maps] }
    : { ...sheet, stock_audit_part_maps: following };
}
