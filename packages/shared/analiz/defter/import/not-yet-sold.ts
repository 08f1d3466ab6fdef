// Of lists that shops and marketplaces give: what was ordered or paid for, but not sold yet.
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { rowState, STATE_HEADING } from '../../../sheets/row-state.ts';
import type { Row } from '../../../sheets/sheet.ts';
import { SALES_KINDS } from '../entries.ts';
import type { ImportedEntry } from './parse-rows.ts';

const isSale = ({ kind, amountMinor }: ImportedEntry) => SALES_KINDS.includes(kind) && amountMinor > 0;

/** In a list of orders those that wait: what was delivered may wait for its payment alone. */
export function openOrders(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): ImportedEntry[] {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  if (!headings.some((heading) => heading.includes('siparis'))) return [];
  const states = headings.flatMap((heading, column) =>
    STATE_HEADING.test(heading) && !/odeme|tahsil|fatura/.test(heading) ? [column] : [],
  );
  return entries.filter(
    (entry) =>
      isSale(entry) && states.some((column) => rowState(rows[entry.rowNo - 1]?.[column]) === 'waiting'),
  );
}

const VOUCHER = /\bhediye (cek|kart|kupon)/;

/** A voucher is paid for once, but may be noted when it is sold and again when somebody pays with it. */
export function voucherSales(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): ImportedEntry[] {
  const paidWith = (rows[headerRow] ?? []).flatMap((heading, column) =>
    VOUCHER.test(normalizeImportText(heading)) ? [column] : [],
  );
  const named = entries.filter((entry) => {
    const row = rows[entry.rowNo - 1] ?? [];
    return (
      isSale(entry) &&
      (row.some((cell) => typeof cell === 'string' && VOUCHER.test(normalizeImportText(cell))) ||
        paidWith.some((column) => readNumber(row[column] ?? null).value?.gt(0)))
    );
  });
  return named.length > 1 || paidWith.length ? named : [];
}
