import { compareKeys } from '../../dates/compare-keys.ts';
import { isIsoDate } from '../../dates/iso-date.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { VOID } from '../../sheets/void-rows.ts';
import { parseImportCurrency, parseImportDate, parseImportMoney } from './cells.ts';
import { bodyRows, isLabel, isMapped, labels, type Mapping } from './mapping.ts';
import { ADDED, headerScore } from './plan-headers.ts';

/** "Ödendi 12.01.2026"; neither "Ödenmedi" nor "Kısmi ödendi". */
const PAID_MARK = /^(oden(di|mis)|tahsil edil(di|mis)|kapa(li|ndi|tildi)|paid|evet|yes)\b/;
const TOTAL_WORDS = labels('toplam, toplamlar, genel toplam, genel toplamlar, total');
const PRINCIPAL = /^(taksit )?ana ?para( tutari?)?$/;
const PRINCIPAL_AND_INTEREST = /^(taksit )?(ana ?para|faiz)( tutari?)?$/;
/** Others stand in its place. */
const RESTRUCTURED = /^yapilandiril(di|mis)$/;
const DRAWING = /^(kredi )?(kullandirim|kullanim)i?$/;
const DATE_LIKE = /\d{1,4}[./-]\d\d?[./-]\d{1,4}/;
const MOST_STATED_INSTALLMENTS = 360;

/** The column may hold a word, the day of the payment or what was paid. */
function paidReader(heading: string): (cell: Cell, amountMinor: number | null) => boolean {
  if (/\b(tarih|gun|date)/.test(normalizeImportText(heading))) return (cell) => parseImportDate(cell) !== '';
  return (cell, amountMinor) =>
    PAID_MARK.test(normalizeImportText(cell)) ||
    (amountMinor !== null && (parseImportMoney(cell) ?? -1) >= amountMinor);
}

/** Taxes and insurance are paid on top where each instalment is no more than its principal and its interest. */
function addedReader(rows: readonly Row[], header: number, amount: number): (row: Row) => number {
  const headings = Array.from(rows[header] ?? [], normalizeImportText);
  const sumOf = (row: Row, wanted: RegExp) =>
    headings.reduce(
      (sum, heading, column) => sum + (wanted.test(heading) ? (parseImportMoney(row[column]) ?? 0) : 0),
      0,
    );
  const instalments = rows
    .slice(header + 1)
    .filter((row) => parseImportMoney(row[amount]) && !row.some(namesTotal));
  const arePlain =
    headings.some((heading) => PRINCIPAL.test(heading)) &&
    instalments.every(
      (row) => sumOf(row, PRINCIPAL) && sumOf(row, PRINCIPAL_AND_INTEREST) === parseImportMoney(row[amount]),
    );
  return (row) => (arePlain ? sumOf(row, ADDED) : 0);
}

export interface PlanFileLine {
  sourceRow: number;
  number: string;
  /** The day, else what its cell holds. */
  due: string;
  amountMinor: number | null;
  /** What the amount's cell holds. */
  amount: string;
  paid: boolean;
  problem: string;
}

/** A numbered row stays though its date can't be read: an instalment must not vanish unseen. */
export function extractPlanLines(sheet: SheetData, mapping: Mapping): PlanFileLine[] {
  if (!isMapped(mapping, 'date') || !isMapped(mapping, 'amount') || mapping.date === mapping.amount)
    return [];
  const isPaid = paidReader(cellText(sheet.rows[mapping.header ?? -1]?.[mapping.paid ?? -1]));
  const addedTo = addedReader(sheet.rows, mapping.header ?? -1, mapping.amount ?? -1);
  return bodyRows(sheet, mapping).flatMap(({ place: { sourceRow }, row, cell }) => {
    const [due, dueText, number] = [
      parseImportDate(cell('date')),
      cellText(cell('date')),
      cellText(cell('number')),
    ];
    if (row.some((one) => isLabel(one, TOTAL_WORDS)) || headerScore(dueText, 'date')) return [];
    const numbered =
      /^\d{1,3}$/.test(number) && Number(number) > 0 && (dueText || row.length > (mapping.amount ?? 0));
    if (!due && !DATE_LIKE.test(dueText) && !numbered) return [];
    const own = parseImportMoney(cell('amount'));
    const amountMinor = own && own + addedTo(row);
    // The drawing of the loan, with which some banks begin.
    if (amountMinor === 0 && /^0+$/.test(number)) return [];
    if (!numbered && row.some((one) => namesTotal(one) || DRAWING.test(normalizeImportText(one)))) return [];
    const state = normalizeImportText(cell('paid'));
    if (VOID.test(state) || RESTRUCTURED.test(state)) return [];
    const amountProblem = amountMinor ? '' : 'Taksit tutarı kontrol edilmeli.';
    return {
      sourceRow,
      number,
      due: due || dueText,
      amountMinor,
      amount: cellText(cell('amount')),
      paid: isPaid(cell('paid'), amountMinor),
      problem: due ? amountProblem : 'Vade kontrol edilmeli.',
    };
  });
}

/** No rows while any line has an error. */
export function planFileRows(lines: readonly PlanFileLine[]) {
  const errors = lines
    .filter(({ problem }) => problem)
    .map(
      ({ sourceRow, due }) => `${sourceRow}. satır: ${isIsoDate(due) ? 'taksit tutarı' : 'vade'} okunamadı.`,
    );
  const rows = lines
    .flatMap(({ due, amountMinor, paid }) =>
      amountMinor && !errors.length ? { dueDate: due, totalMinor: amountMinor, paid } : [],
    )
    .sort((a, b) => compareKeys(a.dueDate, b.dueDate));
  return { rows, errors };
}

const FACT_LABELS = {
  drawn: /^(kullanilan (kredi )?tutari?|(kredi|kullandirim|finansman) tutari|kredi anaparasi|loan amount)$/,
  principal: /^(guncel anapara( bakiyesi)?|mevcut anapara|current principal)$/,
  drawnDate: /^(kullanilan tarih|(kredi )?(kullandirim|kullanim) tarihi|drawdown date)$/,
  currency: /^((kredi )?para birimi|doviz cinsi|currency)$/,
  count: /^(taksit (sayisi|adedi)|number of installments)$/,
};

function statedCount(cell: Cell): number | null {
  const count = Number(cellText(cell));
  return Number.isInteger(count) && count >= 1 && count <= MOST_STATED_INSTALLMENTS ? count : null;
}

/** What the file says of the loan; a value stands behind its label's colon or in the next two cells. */
export function extractPlanMeta(rows: readonly Row[]) {
  const labelled = rows.flatMap((row) =>
    row.flatMap((cell, column) => {
      if (typeof cell !== 'string') return [];
      const [name, ...rest] = cell.split(':');
      return { label: normalizeImportText(name), values: [rest.join(':'), row[column + 1], row[column + 2]] };
    }),
  );
  const stated = <Value>(wanted: RegExp, read: (cell: Cell) => Value | null): Value[] =>
    labelled
      .filter(({ label }) => wanted.test(label))
      .flatMap(({ values }) => values.map(read).find((value) => value !== null) ?? []);
  return {
    drawnAmountMinor: stated(FACT_LABELS.drawn, parseImportMoney).at(0) ?? null,
    principalMinor: stated(FACT_LABELS.principal, parseImportMoney).at(0) ?? null,
    drawnDate: stated(FACT_LABELS.drawnDate, (cell) => parseImportDate(cell) || null).at(0) ?? '',
    currency: parseImportCurrency(stated(FACT_LABELS.currency, (cell) => cellText(cell) || null).at(-1)),
    expectedCount: stated(FACT_LABELS.count, statedCount).at(-1) ?? null,
  };
}
