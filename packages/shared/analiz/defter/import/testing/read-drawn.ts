// What a preview makes of a drawn list.
import { sumMinor } from '../../../../money/minor.ts';
import { bestSheetLayout } from '../../../../sheets/best-sheet.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { questionText } from '../headings/column-questions.ts';
import { detectBookImportLayout, validateBookImportMapping } from '../headings/layout.ts';
import { type SaidColumn, sidesSaid, withColumnsSaid, withoutUncounted } from '../headings/said-columns.ts';
import { columnsRead } from '../outcome/money-columns.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { prepareBookSheets } from '../prepare.ts';
import type { DrawnList } from './drawn-lists.ts';

/**
 * With the period and today fixed, a drawn list gives the same reading on whatever day it is run.
 */
const PERIOD = { startDate: '2026-01-01', endDate: '2026-12-31', today: '2026-12-05' };
/** What rounding each row's VAT may leave. */
const ROUNDED = 20;

type Sums = DrawnList['right'];

type GivenList = Pick<DrawnList, 'rows' | 'kind' | 'bookType'> & {
  /** As what its user has the columns counted. */
  said?: readonly SaidColumn[];
  naceCode?: string;
};

/**
 * Lays the said columns over the rows, prepares the sheets, takes the best heading layout, parses
 * with it and sums the entries. Where no heading row is found or a needed column is missing, `got`
 * is null and the reason stands in `doubts`.
 */
export function readDrawn({ rows, kind, bookType, said = [], naceCode }: GivenList) {
  const countsPaid = bookType === 'serbest_meslek';
  const own = { name: '', rows };
  const sheets = prepareBookSheets([withColumnsSaid(own, said)], {
    ...PERIOD,
    livesOfDues: false,
    countsPaid,
    naceCode: naceCode ?? null,
  });
  const { sheetIndex = 0, headerRow = 0, mapping } = bestSheetLayout(sheets, detectBookImportLayout) ?? {};
  const nothing = { got: null, skipped: [], entries: [], columns: [] };
  if (!mapping) return { ...nothing, doubts: ['Başlık satırı bulunamadı'] };
  // Where no column tells which is which, its user chooses.
  const defaultKind = kind ?? (validateBookImportMapping(mapping, null).length ? 'gelir' : null);
  // Asked again with the chosen kind: what is still missing here is something that a kind alone
  // doesn't settle.
  const missing = validateBookImportMapping(mapping, defaultKind);
  if (missing.length) return { ...nothing, doubts: missing };
  const given = withoutUncounted(own, said).rows;
  const rules = { headerRow, mapping, defaultKind, bookType, livesOfDues: false, given, ...PERIOD };
  const parsed = parseBookImportRows(sheets[sheetIndex]?.rows ?? [], rules);
  // Under serbest_meslek a sale counts only once collected, while a cost counts either way: an
  // uncollected sale of 1000 adds nothing, an unpaid cost of 1000 adds 1000.
  const sumOf = (isSale: boolean, field: 'amountMinor' | 'vatMinor') =>
    Number(
      sumMinor(
        parsed.entries.flatMap((one) =>
          SALES_KINDS.includes(one.kind) === isSale && (one.collected || !countsPaid || !isSale)
            ? one[field]
            : [],
        ),
      ),
    );
  // VAT of both sides is added up, not netted: 200 on sales and 50 on costs give 250. An entry put
  // on the wrong side therefore shows in income and cost, not in vat.
  const got: Sums = {
    income: sumOf(true, 'amountMinor'),
    cost: sumOf(false, 'amountMinor'),
    vat: sumOf(true, 'vatMinor') + sumOf(false, 'vatMinor'),
  };
  // These texts do more than inform: `answered` looks for column names in them, and `verdictOf`
  // stops asking once there are none.
  const doubts = [
    ...parsed.doubts,
    ...parsed.questions.map(questionText),
    ...parsed.ofRows.map(({ text }) => text),
  ];
  return {
    got,
    doubts,
    skipped: parsed.skipped.map(({ rowNo, reason }) => `${rowNo}: ${reason}`),
    entries: parsed.entries,
    columns: columnsRead([rows], sidesSaid(rows, said), mapping, parsed),
  };
}

/**
 * Each of the three sums must be within the allowance, its limit included: 100020 passes for
 * 100000, 100021 doesn't.
 */
const isRight = (got: Sums | null, right: Sums): boolean =>
  got !== null &&
  (['income', 'cost', 'vat'] as const).every((one) => Math.abs(got[one] - right[one]) <= ROUNDED);

/** Headings may be written in capitals. */
const answerTo = (answers: DrawnList['answers'], name: string) =>
  Object.entries(answers).find(([known]) => [known, known.toLocaleUpperCase('tr')].includes(name))?.[1];

/** The list as its user changes it when the questions name its columns: what they say is true. */
function answered({ rows, answers }: Pick<DrawnList, 'rows' | 'answers'>, doubts: readonly string[]): Row[] {
  // İ is listed beside i since the i flag alone doesn't match the two. Where no such row exists,
  // `at` is -1, no column gets an answer and the rows come back as they were.
  const at = rows.findIndex((row) => row.length > 1 && /^(?:tar[iİ]h|ay)\s*$/i.test(String(row[0])));
  const headings = rows[at] ?? [];
  const told = headings.map((cell) => {
    const name = String(cell ?? '').trim();
    // A name counts only after a colon or comma, or inside quotes, so that the same word elsewhere
    // in a sentence isn't taken for a question about the column.
    return doubts.some((text) => [`: ${name}`, `, ${name}`, `“${name}”`].some((one) => text.includes(one)))
      ? answerTo(answers, name)
      : undefined;
  });
  return rows.map((row, index) =>
    index < at
      ? row
      : row.flatMap((cell, column) => {
          const answer = told[column];
          // “sil” takes the column out of the heading row and all rows below it; rows above the
          // headings stay whole. Other answers are added to the heading, after which it no longer
          // equals its key in the answers.
          if (answer === 'sil') return [];
          return index === at && answer ? [`${cell} ${answer}`] : [cell];
        }),
  );
}

/** How often its user answers before he gives up. */
const MOST_ANSWERS = 3;

/** Right; wrong, but asked about so that truthful answers mend it; or wrong. */
export function verdictOf(drawn: DrawnList) {
  const { right } = drawn;
  const first = readDrawn(drawn);
  if (isRight(first.got, right)) return { verdict: 'right' as const, ...first };
  let [rows, known] = [drawn.rows, first];
  // Each round goes on from the rows the last one changed. A wrong reading without doubts ends the
  // loop, as there is nothing to answer.
  for (let round = 0; round < MOST_ANSWERS && known.doubts.length; round += 1) {
    rows = answered({ rows, answers: drawn.answers }, known.doubts);
    known = readDrawn({ ...drawn, rows });
    // What is returned is the first reading with its questions, not the mended one.
    if (isRight(known.got, right)) return { verdict: 'asked' as const, ...first };
  }
  return { verdict: 'wrong' as const, ...first, second: known, changed: rows };
}
