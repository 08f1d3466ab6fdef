import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { formatNumber } from '../../../text/display.ts';
import type { GumrukEventData, GumrukItemData } from './file-data.ts';

/** With as many decimals as the quantity has. */
export const qtyText = (quantity: Decimal): string => formatNumber(quantity, quantity.decimalPlaces());

export const sumOfQty = (records: readonly { qty: Decimal | null }[]): Decimal =>
  records.reduce((sum, { qty }) => sum.plus(qty ?? ZERO), ZERO);

interface DatedQty {
  date: string;
  qty: Decimal | null;
}

/** The first day on which more had become of goods than was imported until then; none when there is no such day. */
export function dayAheadOfImports(
  events: readonly DatedQty[],
  imports: readonly DatedQty[],
): { date: string; imported: Decimal } | null {
  for (const { date } of events.toSorted((a, b) => a.date.localeCompare(b.date))) {
    const until = (records: readonly DatedQty[]) => sumOfQty(records.filter((record) => record.date <= date));
    const imported = until(imports);
    if (until(events).greaterThan(imported)) return { date, imported };
  }
  return null;
}

/** What the document approves on a day: its last revision until then, else what was entered first. */
export function effectiveApprovedQty(
  { id, approvedQty }: Pick<GumrukItemData, 'id' | 'approvedQty'>,
  events: readonly GumrukEventData[],
  date: string,
): Decimal | null {
  const last = events
    .filter((event) => event.itemId === id && event.kind === 'revizyon' && event.qty && event.date <= date)
    .sort((a, b) => a.date.localeCompare(b.date))
    .at(-1);
  return last?.qty ?? approvedQty;
}

export function declarationFits(
  approved: Decimal | null,
  declared: Decimal,
  added: Decimal,
): { ok: true; message: null } | { ok: false; message: string } {
  const total = declared.plus(added);
  if (!approved || total.lessThanOrEqualTo(approved)) return { ok: true, message: null };
  return {
    ok: false,
    message: `Beyan edilen toplam miktar ${qtyText(total)}, belgedeki onaylı miktar ${qtyText(approved)}. Belge bakiyesi aşılamaz; miktarı düşürün ya da önce belge revizyonunu kaydedin.`,
  };
}
