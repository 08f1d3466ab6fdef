import { currencyOfHeading, headingWithoutCurrency } from '../../kur/heading-currency.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { answerIn, rowState } from '../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { parseImportDate, parseImportMoney } from './cells.ts';
import { bestOf, headRows, type Mapping, NO_MAPPING } from './mapping.ts';
import { ADDED, INTEREST, namesSupport, PRINCIPAL, supportIn } from './plan-parts.ts';

type PlanField = 'date' | 'amount' | 'number' | 'paid';

/** The first that fits gives the points. */
const HEADINGS: Readonly<Record<PlanField, readonly (readonly [RegExp, number])[]>> = {
  date: [
    [/^((taksit|vade|son odeme) (vade )?tarihi|taksit vadesi|odeme vadesi|vade(si)?|tarih|due date)$/, 10],
    // Beside a due day it is the day on which an instalment was paid.
    [/^((geri )?odeme (vade )?tarihi|payment date)$/, 8],
    [/(taksit|odeme|vade|kira).*tarih/, 7],
  ],
  amount: [
    // Where no other amount stands, the interest is added to it.
    [/^ana ?para( (tutari?|odemesi|borcu))?$/, 1],
    // A lessor's "Kira (KDV Dahil)"
    [/^(?=.*\bkdv dahil)(?=.*(kira|taksit|odeme|tutar))/, 9],
    [/ana ?para|faiz|kalan|bakiye|vergi|bsmv|kkdf|ucret|masraf|haric/, 0],
    [/^(taksit|odeme|geri odeme) (tutari?|miktari|bedeli)$/, 10],
    [/^(toplam (taksit|odeme)( tutari)?|(installment|payment) amount)$/, 10],
    [/^((odenecek|aylik) taksit( tutari)?|taksit toplami|aylik odeme)$/, 10],
    [/(taksit|kira).*(tutar|miktar|bedel)|odeme.*tutar/, 8],
    [/^(taksit|tutar|amount|odenecek( toplam)? tutar|toplam tutar)$/, 4],
    [/^toplam$/, 3],
  ],
  number: [[/^((taksit|sira|odeme|kira)( no| numarasi| sayisi)?|(installment )?no)$/, 5]],
  paid: [
    [/^((odeme |taksit )?durumu?|odendi( mi)?|status|paid)$/, 5],
    [/^(odenen|tahsil edilen)( taksit)?( tutari?)?$/, 4],
    [/^(tahsil(at)?|odendigi|odenme|odenen) (tarihi?|gun(u)?)$/, 3],
    [/^(geri )?odeme tarihi$/, 2],
  ],
};

export function headerScore(cell: Cell, field: PlanField): number {
  const heading = headingWithoutCurrency(normalizeImportText(cell));
  return HEADINGS[field].find(([pattern]) => pattern.test(heading))?.[1] ?? 0;
}

const ONE_LIRA = 100;

/** "Taksit" may stand above the instalments' numbers as well as above their amounts. */
function countsUp(rows: readonly Row[], column: number): boolean {
  const [first = 0, ...others] = rows.flatMap((row) => parseImportMoney(row[column]) ?? []);
  // The drawing of the loan may be its number 0, and a plan of what is left begins later.
  return others.length
    ? others.every((next, index) => next === first + ONE_LIRA * (index + 1))
    : first === ONE_LIRA;
}

/** A day beside the due day is that of the payment where what is still to be paid has none. */
const isPaymentDay = (rows: readonly Row[], column: number, date: number): boolean =>
  column !== date && rows.some((row) => parseImportDate(row[date]) && !cellText(row[column]));

const MAY_TELL_STATE =
  /^((taksit )?(odeme|tahsil|tahsilat)( (bilgisi|sonucu))?|sonuc|aciklama|notu?|notlar)?$/;

/** "Ödeme" may stand above the instalments' numbers as well as above "OK". */
function tellsState(rows: readonly Row[], heading: string, column: number): boolean {
  const ofPayment = MAY_TELL_STATE.test(heading) && /odeme|tahsil/.test(heading);
  const cells = rows.flatMap((row) =>
    /[^\s-]/.test(cellText(row[column])) && !row.some(namesTotal) ? [row[column]] : [],
  );
  const isState = (cell: Cell) =>
    parseImportMoney(cell) === null &&
    ((ofPayment && answerIn(cell) !== null) || ['done', 'waiting', 'void'].includes(rowState(cell) ?? ''));
  // Under any other heading, and among notes, all of them do.
  return cells.some(isState) && (ofPayment || cells.every(isState));
}

const isRoundedTo = (minor: number | null, sum: number) => minor !== null && Math.abs(minor - sum) <= 1;

const MOST_ADDED = 6;

/** The column that holds an instalment with its taxes and what else is paid with it, where one does in every row. */
function withAdded(rows: readonly Row[], headings: readonly string[], amount: number): number {
  const paid = rows.flatMap((row) => {
    const own = amount < 0 ? null : parseImportMoney(row[amount]);
    return own ? { row, own } : [];
  });
  const grossWith = (mayBeAdded: (column: number) => boolean): number | undefined => {
    const added = [...headings.keys()]
      .filter((column) => column !== amount && mayBeAdded(column))
      .slice(0, MOST_ADDED);
    const sets: number[][] = [[]];
    for (const column of added) sets.push(...sets.map((set) => [...set, column]));
    const totals = sets
      .map((set) =>
        paid.map(({ row, own }) =>
          set.reduce((sum, column) => sum + (parseImportMoney(row[column]) ?? 0), own),
        ),
      )
      .filter((sums) => sums.some((sum, at) => sum !== paid[at]?.own));
    return [...headings.keys()].find(
      (column) =>
        !LEFT_OVER.test(headings[column] ?? '') &&
        totals.some((sums) =>
          paid.every(({ row }, at) => isRoundedTo(parseImportMoney(row[column]), sums[at] ?? 0)),
        ),
    );
  };
  return (
    grossWith((column) => ADDED.test(headings[column] ?? '') || INTEREST.test(headings[column] ?? '')) ??
    // "Dosya Masrafı", "Ara Ödeme": whatever leads to "Toplam".
    grossWith(
      (column) =>
        !LEFT_OVER.test(headings[column] ?? '') && paid.some(({ row }) => parseImportMoney(row[column])),
    ) ??
    amount
  );
}
const LEFT_OVER = /kalan|bakiye/;

/** The column that holds what the company pays of instalments of which the state pays a part, where one does in every row. */
function withoutSupport(rows: readonly Row[], headings: Row, amount: number): number {
  if (!rows.some((row) => supportIn(row, headings))) return amount;
  const own = headings.findIndex(
    (heading, column) =>
      !namesSupport(heading) &&
      ![LEFT_OVER, PRINCIPAL].some((other) => other.test(normalizeImportText(heading))) &&
      rows.every((row) =>
        isRoundedTo(
          parseImportMoney(row[column]),
          (parseImportMoney(row[amount]) ?? 0) - supportIn(row, headings),
        ),
      ),
  );
  return own < 0 ? amount : own;
}

function scoredRow(rows: readonly Row[], headings: readonly string[], header: number) {
  const states = new Set(
    [...headings.keys()].filter((column) =>
      tellsState(rows.slice(header + 1), headings[column] ?? '', column),
    ),
  );
  const scoreOf = (column: number, field: PlanField): number => {
    const score = headerScore(headings[column], field);
    if (states.has(column) && field === 'number') return 0;
    if (states.has(column) && field === 'paid') return score || 1;
    if (field === 'paid' && headerScore(headings[column], 'date'))
      return isPaymentDay(rows.slice(header + 1), column, columnOf('date')) ? score : 0;
    if (!score || field !== 'amount') return score;
    // A plan that is printed in two currencies is that of a loan in the other one.
    const currency = currencyOfHeading(cellText(rows[header]?.[column]));
    // "1/24" counts them as well.
    const isCount =
      countsUp(rows.slice(header + 1), column) ||
      rows.slice(header + 1).some((row) => /^\d+ ?\/ ?\d+$/.test(cellText(row[column])));
    return isCount ? 0 : score + (currency && currency !== 'TRY' ? 1 : 0);
  };
  const columnOf = (field: PlanField) =>
    bestOf([...headings.keys()], (column) => scoreOf(column, field)) ?? -1;
  const mapping = {
    header,
    date: columnOf('date'),
    amount: columnOf('amount'),
    number: columnOf('number'),
    paid: columnOf('paid'),
  };
  const [date, amount] = [
    headerScore(headings[mapping.date], 'date'),
    headerScore(headings[mapping.amount], 'amount'),
  ];
  // A sum below them may lack some of the columns.
  const instalments = rows.slice(header + 1).filter((row) => parseImportDate(row[mapping.date]));
  return {
    mapping: {
      ...mapping,
      amount: withoutSupport(instalments, headings, withAdded(instalments, headings, mapping.amount)),
    },
    score: date && amount && date + amount,
  };
}

/** A spreadsheet's numbers are days too: that of an instalment would be one of 1900. */
const LONG_AGO = '1990';

/** Without headings only the dates can be told: their column is the one in which most rows have their first. */
function mappingByDates(rows: readonly Row[]): Mapping {
  const firstDates = rows.map((row) => row.findIndex((cell) => parseImportDate(cell) > LONG_AGO));
  const columns = [...new Set(firstDates)].filter((column) => column >= 0);
  const date = bestOf(columns, (column) => firstDates.filter((first) => first === column).length);
  return date === undefined ? NO_MAPPING : { header: firstDates.indexOf(date) - 1, date };
}

export const detectPlanMapping = (rows: readonly Row[]): Mapping =>
  bestOf(
    headRows(rows).map((headings, header) => scoredRow(rows, headings, header)),
    ({ score }) => score,
  )?.mapping ?? mappingByDates(rows);
