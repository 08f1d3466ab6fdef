/*
 * Detects several trial balances in one list of lines and asks whether their amounts belong
 * together. Enough account codes must recur first; then the lines are split by a column that tells
 * the lists apart or, without one, wherever a code comes up again. The question is asked if each
 * resulting list balances by itself, otherwise the result is null.
 */
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Cell, cellText } from '../../../sheets/sheet.ts';
import type { ReadingQuestion } from '../kontroller/question.ts';
import { headingText } from './header.ts';

const MOST_LISTS = 24;
const REPEATED_SHARE = 0.5;
/** Parts of one company's period, which add up. */
const PARTS =
  /\b(sube|masraf|merkez|proje|departman|isyeri|is yeri|doviz|para|fis|birim|bolum|kaynak|magaza|depo|lokasyon)/;

interface Sheet {
  lines: readonly ParsedMizanLine[];
  headings: readonly Cell[];
  cellOf(line: ParsedMizanLine, column: number): Cell;
  /** Those of codes, names and amounts tell no lists apart. */
  isOwn(column: number): boolean;
  isBalanced(lines: readonly ParsedMizanLine[]): boolean;
}

/** A list begins anew with the first account that it names again. */
function listsBelowEachOther(lines: readonly ParsedMizanLine[]): ParsedMizanLine[][] {
  const lists: ParsedMizanLine[][] = [];
  let seen = new Set<string>();
  for (const line of lines) {
    // The codes 100, 120, 320, 100, 120 give two lists, of three lines and of two. The seen codes
    // are emptied before the current one is added, so no list holds a code twice.
    if (!lists.length || seen.has(line.accountCode)) {
      lists.push([]);
      seen = new Set();
    }
    seen.add(line.accountCode);
    lists.at(-1)?.push(line);
  }
  return lists;
}

/** Trial balances of several periods or companies in one list would add up: each of them balances by itself. */
export function severalListsQuestion({
  lines,
  headings,
  cellOf,
  isOwn,
  isBalanced,
}: Sheet): ReadingQuestion | null {
  const byCode = Map.groupBy(lines, ({ accountCode }) => accountCode);
  const repeated = [...byCode.values()].filter((own) => own.length > 1).length;
  if (repeated < 2 || repeated < byCode.size * REPEATED_SHARE) return null;

  // Code and cell text together must be unique over all lines, so that no list split by this
  // column holds an account twice. A column with a single value or with more than 24 is passed
  // over.
  const column = [...headings.keys()].find((at) => {
    if (isOwn(at) || !headingText(headings[at])) return false;
    const values = new Set(lines.map((line) => cellText(cellOf(line, at))));
    if (values.size < 2 || values.size > MOST_LISTS) return false;
    return (
      new Set(lines.map((line) => `${line.accountCode}\t${cellText(cellOf(line, at))}`)).size === lines.length
    );
  });
  if (column !== undefined && PARTS.test(headingText(headings[column]))) return null;
  const lists =
    column === undefined
      ? listsBelowEachOther(lines)
      : [...Map.groupBy(lines, (line) => cellText(cellOf(line, column))).values()];
  if (lists.length < 2 || lists.length > MOST_LISTS || !lists.every(isBalanced)) return null;
  const names = column === undefined ? '' : ` (“${cellText(headings[column])}” sütunu)`;
  return {
    key: 'listeler',
    text: `Dosyada ${lists.length} ayrı mizan var${names}; her biri kendi içinde denk. Başka dönemlerin ya da şirketlerin mizanıysa tutarlar üst üste toplanır: yalnız bu dönemin mizanını alıp yeniden yükleyin.`,
    options: [
      { value: `${lists.length} ${lines.length}`, label: 'Aynı dönemin parçaları; tutarları toplansın' },
    ],
  };
}
