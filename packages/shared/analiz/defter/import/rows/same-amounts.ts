// Amounts whose equality shows that a list speaks of something else than it seems to.
import { monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { partyKey } from '../../../../text/party-key.ts';
import { SALES_KINDS } from '../../entries.ts';
import { numberOf } from '../book/duplicates.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { instalmentReader } from './instalments.ts';

const isIncome = ({ kind }: ImportedEntry) => SALES_KINDS.includes(kind);
const sumOf = (entries: readonly ImportedEntry[]) => sumMinor(entries.map(({ amountMinor }) => amountMinor));

/** What was sold where each row spends all of it: a commissioner sells others' goods. */
export function paidOnWhole(entries: readonly ImportedEntry[]): ReturnType<typeof sumMinor> | null {
  const ofRows = [...Map.groupBy(entries, ({ rowNo }) => rowNo).values()];
  const isSpent = ofRows.every((own) => {
    const [received, spent] = [own.filter(isIncome), own.filter((entry) => !isIncome(entry))];
    return received.length > 0 && spent.length > 0 && sumOf(received) === sumOf(spent);
  });
  return isSpent && ofRows.length ? sumOf(entries.filter(isIncome)) : null;
}

/** Two things that come to one sum of so many digits are one: 129.650 or 21.600,40, but not 11.750. */
const NO_CHANCE = /[1-9]\d{3,}[1-9]0*$/;
const LEAST_MINOR = 1000_00;
const FEWEST_ADDED = 3;

/**
 * What a list tells of one party and month in two ways: slips and the invoice of their sum, Z reports and how they were paid.
 * Then the rows of one name come to as much as all others.
 */
export function toldTwice(entries: readonly ImportedEntry[]): ImportedEntry[][] {
  const ofParties = Map.groupBy(
    entries.filter(({ amountMinor }) => amountMinor > 0),
    (entry) =>
      [isIncome(entry), monthOf(entry.entryDate), entry.vatRate, partyKey(entry.counterparty)].join(' '),
  );
  return [...ofParties.values()].flatMap((own) => {
    const whole = Number(sumOf(own));
    const half = whole / 2;
    if (own.length < FEWEST_ADDED || half < LEAST_MINOR || !NO_CHANCE.test(String(half))) return [];
    const byName = Map.groupBy(own, ({ description }) =>
      normalizeImportText(description).replace(/\d+/g, '#'),
    );
    const again = [...byName.values()].findLast((named) => {
      const amounts = new Set(named.map(({ amountMinor }) => amountMinor));
      const others = own.filter((entry) => !named.includes(entry));
      return Number(sumOf(named)) === half && !others.some(({ amountMinor }) => amounts.has(amountMinor));
    });
    return again ? [again] : [];
  });
}

/** It only numbers the rows. */
const NUMBERS_ROWS = /^(?:sira|sn|s no|no)(?: no)?$/;
/** They come once a month, whatever they come to. */
const ONCE_A_MONTH: readonly ImportedEntry['expenseCategory'][] = ['kira', 'enerji_iletisim'];
/** Two workers or members may be paid or pay alike. */
const OF_MANY: readonly ImportedEntry['expenseCategory'][] = ['personel', 'sgk'];
const FEWEST_DAYS = 3;

/**
 * Rows that stand below another one with all of its cells: copied once too often. Two customers pay 350 on one day, but hardly
 * 7.640,75, and a day's takings have no second row where all other days have one.
 */
export function pastedTwice(list: BookList, entries: readonly ImportedEntry[]): ImportedEntry[] {
  const { rows, given = rows, headerRow, mapping, livesOfDues, listed = [] } = list;
  const told = given.length === rows.length ? given : rows;
  const isTold = (told[headerRow] ?? []).map((heading) => !NUMBERS_ROWS.test(normalizeImportText(heading)));
  const textOf = ({ rowNo }: ImportedEntry) =>
    (told[rowNo - 1] ?? []).flatMap((cell, column) => (isTold[column] ? cellText(cell) : [])).join(';');
  const undocumented = entries.filter((entry) => !numberOf(entry) && entry.amountMinor > 0);
  const groups = [...Map.groupBy(undocumented, (entry) => `${entry.entryDate} ${textOf(entry)}`).values()];
  const rowsOf = (own: readonly ImportedEntry[]) => [...new Set(own.map(({ rowNo }) => rowNo))];
  const pasted = groups.filter((own) => rowsOf(own).length > 1);
  if (!pasted.length) return [];
  const ofDays = [...Map.groupBy(undocumented.filter(isIncome), ({ entryDate }) => entryDate).values()];
  const several = ofDays.filter((own) => rowsOf(own).length > 1);
  const areTakings =
    mapping.description === undefined &&
    mapping.counterparty === undefined &&
    ofDays.length - several.length >= FEWEST_DAYS &&
    several.every((own) =>
      pasted.some((some) => some.length === own.length && some.includes(own[0] as ImportedEntry)),
    );
  const isPasted = (own: readonly ImportedEntry[]): boolean => {
    const [first] = own;
    if (!first || OF_MANY.includes(first.expenseCategory) || (livesOfDues && isIncome(first))) return false;
    if (isIncome(first) && areTakings) return true;
    const isLike = ({ amountMinor, kind }: Pick<ImportedEntry, 'amountMinor' | 'kind'>) =>
      amountMinor === first.amountMinor && SALES_KINDS.includes(kind) === isIncome(first);
    // A tenant of two shops pays two rents each month.
    const before = Map.groupBy(listed.filter(isLike), ({ entryDate }) => entryDate);
    if ([...before.values()].some(({ length }) => length > 1)) return false;
    if (ONCE_A_MONTH.includes(first.expenseCategory)) return true;
    return (
      NO_CHANCE.test(String(first.amountMinor)) && !entries.some((one) => !own.includes(one) && isLike(one))
    );
  };
  return pasted.filter(isPasted).flatMap((own) => own.filter(({ rowNo }) => rowNo !== own[0]?.rowNo));
}

const MONTHS = 12;

/** Costs of which each month has the next part: "Buzdolabı 1/12", "Buzdolabı 2/12", or so in a column of instalments. */
export function instalmentsIn(
  rows: readonly Row[],
  headerRow: number,
  entries: readonly ImportedEntry[],
): ImportedEntry[] {
  const read = instalmentReader(rows, headerRow);
  const parts = entries.flatMap((entry) => {
    const instalment = read(entry);
    if (!instalment?.all) return [];
    const { told, part, all } = instalment;
    const [year, month] = entry.entryDate.split('-').map(Number);
    const start = (year ?? 0) * MONTHS + (month ?? 0) - part;
    // All parts of one purchase began in the same month.
    const purchase = `${entry.description.replace(told, ' ')} ${all} ${start} ${entry.amountMinor}`;
    return [{ entry, purchase }];
  });
  return [...Map.groupBy(parts, ({ purchase }) => purchase).values()]
    .filter(({ length }) => length > 1)
    .flatMap((own) => own.map(({ entry }) => entry));
}

/** How many documents have several rows, each of other goods, where all of these have one and the same amount and VAT. */
export function rowsOfWholeDocuments(rows: readonly Row[], entries: readonly ImportedEntry[]): number {
  const toldIn = ({ rowNo }: ImportedEntry) => (rows[rowNo - 1] ?? []).map(normalizeImportText).join(';');
  const documents = Map.groupBy(entries.filter(numberOf), (entry) =>
    [entry.kind, entry.entryDate, entry.counterparty, numberOf(entry)].join(' '),
  );
  const several = [...documents.values()].filter((own) => new Set(own.map(toldIn)).size > 1);
  const areAlike = several.every((own) =>
    own.every(
      ({ amountMinor, vatMinor }) => amountMinor === own[0]?.amountMinor && vatMinor === own[0].vatMinor,
    ),
  );
  return areAlike ? several.length : 0;
}
