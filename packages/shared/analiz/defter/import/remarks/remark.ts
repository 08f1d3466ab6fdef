// What is said of a list as a whole: what its user has to answer, what he should know and what was taken for granted.
import { sumMinor } from '../../../../money/minor.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { whetherToTake } from '../doubts.ts';
import { type Advice, type ColumnQuestion, columnQuestion } from '../headings/column-questions.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';

/**
 * Gives all remarks one form and sorts them for the import's result. The builders return an array
 * of one remark or none, so callers spread them into a list without checking for emptiness.
 * Doubts, warnings and assumptions have their text fixed when they are built, while a “whether”
 * remark carries its entries and a function that words them later. partedRemarks comes last and
 * deals the list out.
 */
type Entries = readonly ImportedEntry[];

/**
 * A new kind needs its own place in partedRemarks, which otherwise drops it silently.
 */
export type Remark =
  | { as: 'doubt' | 'warning' | 'assumption'; text: string }
  | { as: 'question'; question: ColumnQuestion }
  /** Whether they belong into the book at all. */
  | { as: 'whether'; entries: Entries; tell: (entries: Entries) => string };

const plain =
  (as: 'doubt' | 'warning' | 'assumption') =>
  (text: string): Remark[] => [{ as, text }];
export const doubt = plain('doubt');
export const warning = plain('warning');
export const assumption = plain('assumption');

/**
 * Generic in the whole collection, so tell receives the caller's own entry type and not just
 * something with a length.
 */
const ofSome =
  (as: 'doubt' | 'warning' | 'assumption') =>
  <Some extends { length: number }>(some: Some, tell: (some: Some) => string): Remark[] =>
    some.length ? [{ as, text: tell(some) }] : [];
/** These say nothing where there are none of whom to say it. */
export const doubtOf = ofSome('doubt');
export const warningOf = ofSome('warning');
export const assumptionOf = ofSome('assumption');

/**
 * The text isn't built here, as entries may still be dropped: of three with one left out, tell has
 * to say two. It must therefore count its argument, never the list outside.
 */
export const askWhether = (entries: Entries, tell: (entries: Entries) => string): Remark[] =>
  entries.length ? [{ as: 'whether', entries, tell }] : [];

/** Asks about columns, unless there are none. */
export const ask = (
  columns: readonly { heading: string }[],
  asked: string,
  advice: Advice,
  sum: string | number | bigint = '',
): Remark[] =>
  columns.length
    ? [
        {
          as: 'question',
          question: columnQuestion(
            asked,
            columns,
            advice,
            typeof sum === 'string' ? sum : formatMoneyMinor(sum),
          ),
        },
      ]
    : [];

export const count = ({ length }: { length: number }): string => formatInteger(length);

/**
 * Names the first in the order given, not the lowest row number; 0 stands in only for an empty
 * list.
 */
export const rowOfFirst = ([first]: readonly Pick<ImportedEntry, 'rowNo'>[]): string =>
  `ilki ${formatInteger(first?.rowNo ?? 0)}. satır`;

export const minorOfAll = (entries: readonly Pick<ImportedEntry, 'amountMinor'>[]) =>
  sumMinor(entries.map(({ amountMinor }) => amountMinor));
export const sumOfAll = (entries: readonly Pick<ImportedEntry, 'amountMinor'>[]): string =>
  formatMoneyMinor(minorOfAll(entries));

const MOST_NAMED = 5;
export function namesOfSome(entries: readonly Pick<ImportedEntry, 'description'>[]): string {
  // Repeated descriptions are merged before the cut: seven entries with five different names show
  // all five without “…”, a sixth name brings it.
  const names = [...new Set(entries.map(({ description }) => `“${description}”`))];
  return [...names.slice(0, MOST_NAMED), ...(names.length > MOST_NAMED ? ['…'] : [])].join(', ');
}
export const sumAndNames = (entries: Entries): string =>
  `(toplam ${sumOfAll(entries)}): ${namesOfSome(entries)}`;

/** Parted by what their user does with them; what he leaves out isn't asked about. */
export function partedRemarks(
  remarks: readonly Remark[],
  isTaken: (entry: ImportedEntry) => boolean,
): Pick<ImportedRows, 'doubts' | 'warnings' | 'assumptions' | 'questions' | 'ofRows'> {
  // Only the kinds with a ready text pass; their entries are unknown here, so isTaken can't narrow
  // them.
  const textsOf = (as: Remark['as']) =>
    remarks.flatMap((remark) => (remark.as === as && 'text' in remark ? remark.text : []));
  return {
    doubts: textsOf('doubt'),
    warnings: textsOf('warning'),
    assumptions: textsOf('assumption'),
    questions: remarks.flatMap((remark) => (remark.as === 'question' ? remark.question : [])),
    ofRows: remarks.flatMap((remark) =>
      remark.as === 'whether' ? whetherToTake(remark.entries.filter(isTaken), remark.tell) : [],
    ),
  };
}
