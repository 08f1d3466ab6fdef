import { normalizeImportText } from '../../sheets/list-cells.ts';
import type { Cell, Row } from '../../sheets/sheet.ts';
import { parseImportDate } from './cells.ts';
import { bestOf, headRows, type Mapping, NO_MAPPING } from './mapping.ts';

type PlanField = 'date' | 'amount' | 'number' | 'paid';

/** The first that fits gives the points. */
const HEADINGS: Readonly<Record<PlanField, readonly (readonly [RegExp, number])[]>> = {
  date: [
    [/^((taksit|odeme|geri odeme|vade) (vade )?tarihi|vade|tarih|(due|payment) date)$/, 10],
    [/(taksit|odeme|vade).*tarih/, 7],
  ],
  amount: [
    [/ana ?para|faiz|kalan|bakiye|vergi|bsmv|kkdf|ucret|masraf/, 0],
    [/^(taksit|odeme|geri odeme) (tutari?|miktari|bedeli)$/, 10],
    [/^(toplam (taksit|odeme)( tutari)?|(installment|payment) amount)$/, 10],
    [/taksit.*(tutar|miktar)|odeme.*tutar/, 8],
    [/^(taksit|tutar|amount)$/, 4],
  ],
  number: [[/^((taksit|sira|odeme)( no| numarasi)?|(installment )?no)$/, 5]],
  paid: [[/^((odeme )?durumu?|odendi|status|paid)$/, 5]],
};

export function headerScore(cell: Cell, field: PlanField): number {
  const heading = normalizeImportText(cell);
  return HEADINGS[field].find(([pattern]) => pattern.test(heading))?.[1] ?? 0;
}

function scoredRow(headings: readonly string[], header: number) {
  const columnOf = (field: PlanField) =>
    bestOf([...headings.keys()], (column) => headerScore(headings[column], field)) ?? -1;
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
  return { mapping, score: date && amount && date + amount };
}

/** Without headings only the dates can be told: their column is the one in which most rows have their first. */
function mappingByDates(rows: readonly Row[]): Mapping {
  const firstDates = rows.map((row) => row.findIndex(parseImportDate));
  const columns = [...new Set(firstDates)].filter((column) => column >= 0);
  const date = bestOf(columns, (column) => firstDates.filter((first) => first === column).length);
  return date === undefined ? NO_MAPPING : { header: firstDates.indexOf(date) - 1, date };
}

export const detectPlanMapping = (rows: readonly Row[]): Mapping =>
  bestOf(headRows(rows).map(scoredRow), ({ score }) => score)?.mapping ?? mappingByDates(rows);
