import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind } from '#shared/analiz/defter/entries.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { type Figure, type FigureUnit, figure, missing } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { BookBalances, BookBasis, BookEngineEntry, BookTotal } from './records.ts';

/** A figure that lists every entry of a year can't be read, and weighs megabytes in a stored run. */
export const BOOK_FIGURE_SOURCE_LIMIT = 50;
export const NO_DATA = 'Bu dönem için defter kaydı veya dönem özeti yok.';

const sourceLabel = ({ date, kind, documentNo, description }: BookEngineEntry) =>
  [formatDateTR(date), BOOK_ENTRY_KIND_DEFS[kind].label, documentNo, description].filter(Boolean).join(' · ');

export function sumEntries(
  entries: readonly BookEngineEntry[],
  amountOf: (entry: BookEngineEntry) => Decimal,
  unit: FigureUnit = 'para',
): Figure {
  const counted = entries.filter((entry) => !amountOf(entry).isZero());
  const total = counted.reduce((sum, entry) => sum.plus(amountOf(entry)), ZERO);
  const sources = counted.slice(0, BOOK_FIGURE_SOURCE_LIMIT).map((entry) =>
    src('kayit', entry.id, sourceLabel(entry), {
      amount: amountOf(entry),
      date: entry.date,
      table: 'book_entries',
    }),
  );
  const unlisted = counted.length - sources.length;
  if (unlisted)
    sources.push(
      src('hesap', 'book_entries', `Listede gösterilmeyen ${unlisted} kayıt daha toplama dahildir.`),
    );
  return figure(total, sources, { unit });
}

export const ofKinds = (entries: readonly BookEngineEntry[], kinds: readonly BookEntryKind[]) =>
  entries.filter(({ kind }) => kinds.includes(kind));

export const earned = (entries: readonly BookEngineEntry[]) =>
  entries.filter(({ earnedOn }) => earnedOn !== null);

export const sumAmounts = (entries: readonly BookEngineEntry[], ...kinds: BookEntryKind[]): Figure =>
  sumEntries(ofKinds(entries, kinds), ({ amount }) => amount);

/** A value of the entered summary. */
export function balanceFigure(
  balances: BookBalances | null,
  value: Decimal | null | undefined,
  label: string,
  missingNote: string,
): Figure {
  if (!value) return missing(missingNote, [], [label], 'para');
  const id = balances?.summaryId ?? 'book_summaries';
  const source = src('girdi', id, `Dönem özeti · ${label}`, { amount: value, table: 'book_summaries' });
  return figure(value, [source], { unit: 'para' });
}

export const totalsFigure = (
  balances: BookBalances | null,
  value: Decimal | null | undefined,
  label: string,
): Figure => balanceFigure(balances, value, label, `Dönem özetinde ${label} girilmedi.`);

/** What the totals of a book are taken from. */
export interface BookData {
  /** Those that count in the span's profit, dated as they do, and its fees that nobody has paid until its end. */
  entries: readonly BookEngineEntry[];
  /** Those whose documents are of the span: their VAT belongs to it. */
  documents: readonly BookEngineEntry[];
  basis: BookBasis;
  balances: BookBalances | null;
}

export function totalOrMissing(
  { basis, entries, balances }: BookData,
  kinds: readonly BookEntryKind[],
  total: BookTotal,
  label: string,
): Figure {
  switch (basis) {
    case 'kayit':
      return sumAmounts(entries, ...kinds);
    case 'ozet':
      return totalsFigure(balances, balances?.totals?.[total], label);
    case 'yok':
      return missing(NO_DATA, [], [label], 'para');
  }
}

/** A sum for which the entered summary has no field. */
export const fromEntriesOnly = ({ basis }: BookData, label: string, sum: () => Figure): Figure =>
  basis === 'kayit'
    ? sum()
    : missing(
        `${label} yalnız defter kayıtlarından hesaplanır.`,
        [],
        [label.toLocaleLowerCase('tr')],
        'para',
      );
