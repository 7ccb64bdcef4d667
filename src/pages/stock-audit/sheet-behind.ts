import type { StockAuditPart } from '#backend/audits';

interface Sheet {
  number: number;
  stock_audit_part_maps: readonly Pick<StockAuditPart, 'stock_audit_part_map_id'>[];
}

/**
 * The lines with which a list goes on behind this one, `index` being the sheet that showed it. What is counted, by whomever, drops out of
 * the list of the rest, and what stood behind it moves up, maybe past the start of the next sheet: such lines come together with that.
 */
export async function sheetBehind<S extends Sheet>(line: number, index: number, ask: (index: number) => Promise<S>): Promise<S> {
  const isBehind = ({ stock_audit_part_map_id }: Sheet['stock_audit_part_maps'][number]) => stock_audit_part_map_id > line;
  let sheet = await ask(index);
  if (!sheet.stock_audit_part_maps.some(isBehind)) return ask(sheet.number + 1);
  while (sheet.number && sheet.stock_audit_part_maps.every(isBehind)) {
    const previous = await ask(sheet.number - 1);
    if (!previous.stock_audit_part_maps.some(isBehind)) break;
    sheet = previous;
  }
  const behind = sheet.stock_audit_part_maps.filter(isBehind);
  if (behind.length === sheet.stock_audit_part_maps.length) return sheet;
  const next = await ask(sheet.number + 1);
  const isThere = next.number > sheet.number;
  return isThere
    ? { ...next, stock_audit_part_maps: [...behind, ...next.stock_audit_part_maps] }
    : { ...sheet, stock_audit_part_maps: behind };
}
