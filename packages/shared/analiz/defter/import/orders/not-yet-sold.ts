// Of lists that shops and marketplaces give: what was ordered or paid for, but not sold yet.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { rowState, STATE_HEADING } from '../../../../sheets/row-state.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';

const isSale = ({ kind, amountMinor }: ImportedEntry) => SALES_KINDS.includes(kind) && amountMinor > 0;

/** Still to be done: "Teslim edilecek", "Montaj bekliyor", "Başlanmadı". */
const TO_COME = /(?:[ae]cak|[ae]cek|\bbekl\w+|\bbeklemede|m[ae]di|m[ae]mis|\bdegil)$/;
/** Being done, or where: "Yapılıyor", "Kesim aşamasında", "Atölyede". */
const UNDER_WAY = /(?:[iu]yor|m[ae]kt[ae]|[a-z]{2}[dt][ae])$|^(?:yeni(?: siparis)?|uretim|imalat|hazir)$/;
/** What was handed to a carrier is sold. */
const SENT = /\b(?:kargo|kurye|posta|yol|dagit|tasi|sevk|transfer|aktarma|sube|teslimat|musteri|alici)/;
const OF_MONEY = /\b(?:ode|tahsil|havale|fatura|para|bakiye|kalan|taksit|degerlendirme|yorum)/;

/** Whether goods haven't left their maker yet. */
function isInTheMaking(state: Cell): boolean {
  // "Üretimde (%50)"
  const text = normalizeImportText(state)
    .replace(/(?: \d+)+$/, '')
    .replace(/(?<=m[iu]s)t[iu]r$/, '');
  if (rowState(state) === 'void' || OF_MONEY.test(text)) return false;
  return TO_COME.test(text) || (UNDER_WAY.test(text) && !SENT.test(text));
}

/** In a list of orders those that wait: what was delivered may wait for its payment alone. */
export function openOrders(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): ImportedEntry[] {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  if (!headings.some((heading) => /siparis|\bis emri/.test(heading))) return [];
  const states = headings.flatMap((heading, column) =>
    STATE_HEADING.test(heading) && !/odeme|tahsil|fatura/.test(heading) ? [column] : [],
  );
  return entries.filter(
    (entry) =>
      isSale(entry) &&
      states
        .map((column) => rows[entry.rowNo - 1]?.[column] ?? null)
        .some((state) => rowState(state) === 'waiting' || isInTheMaking(state)),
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
