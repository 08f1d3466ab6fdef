// Totals and what is left of a row prove on which side its columns are.

import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from '../headings/cells.ts';
import { matchColumn } from '../headings/layout.ts';
import { isFlat } from './homes.ts';
import { isAdded, isIncome, isKnown, type KindColumn, numberIn, READ_AS_COST, sumIn } from './kind-column.ts';
import {
  CONTRACTED,
  MEMBER,
  OWES,
  PAID_BY,
  PAYER,
  PLAIN_COST,
  RESULT,
  RETURNED,
  ROW_TOTAL,
  SIDE_TOTAL,
  TAX_OF_INCOME,
  TURNOVER,
} from './words.ts';

/** What a total may have in it though nobody earned or spent it. */
const NO_PART =
  /\b(?:kdv|matrah|vergi|stopaj|tevkifat|kesinti|iade|iskonto|indirim|devir|onceki|bakiye|borc|kalan)/;

/**
 * "Nakit", "Multinet" or "Daire 1" name no kind; what they come to does. Its column takes their place where they add up
 * to it.
 */
export function withNamedTotals(
  all: readonly Row[],
  headerRow: number,
  known: readonly KindColumn[],
): KindColumn[] {
  const rows = all.slice(headerRow + 1);
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  const isKnownColumn = (at: number) =>
    !isFlat(headings[at]) && known.some((one) => one.column === at && !one.isGuessed);
  // "Günlük satış" behind "Nakit", "Visa" and "Multinet" is what these come to.
  const isSale = (text = '') => SALES_KINDS.some((kind) => kind === kindNamed(text));
  const isPaidInWays = (total: number) =>
    isSale(headings[total]) && headings.slice(0, total).some((text) => PAID_BY.test(text));
  let found = [...known];
  for (const [total, text] of headings.entries()) {
    if (isAdded({ heading: cellText(all[headerRow]?.[total]) })) continue;
    const named = TURNOVER.test(text) ? 'gelir' : SIDE_TOTAL.exec(text);
    const side = named
      ? named === 'gelir' || named[1]
        ? ('gelir' as const)
        : ('gider' as const)
      : /^toplam aidat|^aidat toplam/.test(text) || isPaidInWays(total)
        ? ('gelir' as const)
        : null;
    const category = side ? null : synonymLookup(CATEGORY_SYNONYMS, text);
    if (!side && !(category && /\btoplam/.test(text))) continue;
    const isTotalOf = (first: number, end: number) =>
      rows.some((row) => numberIn(row[total])) &&
      rows.every((row) => {
        const parts = row.slice(first, end).map((_, at) => ({ column: first + at }));
        return (sumIn(row, parts) ?? ZERO).eq(numberIn(row[total]) ?? ZERO);
      });
    const from = headings.findLastIndex((_, first) => first < total - 1 && isTotalOf(first, total));
    // Its parts may stand behind it, where costs and what they leave stand as well.
    const last =
      from < 0 && named && side === 'gelir'
        ? headings.findIndex(
            (_, end) =>
              end > total + 1 &&
              isTotalOf(total + 1, end + 1) &&
              headings.slice(total + 1, end + 1).some((part) => PAID_BY.test(part) || isSale(part)) &&
              !known.some((one) => one.column > total && one.column <= end && isKnown(one) && !isIncome(one)),
          )
        : -1;
    const [first, end] = from < 0 ? [total + 1, last + 1] : [from, total];
    const parts = headings.slice(first, end);
    if (!parts.length || parts.some((part) => NO_PART.test(part))) continue;
    if (parts.every((_, at) => isKnownColumn(first + at))) continue;
    // What was passed on and what was kept of it make the sale, too.
    const isKept = ({ column, heading }: KindColumn) =>
      column >= first && column < end && heading.endsWith(READ_AS_COST);
    if (known.some(isKept)) continue;
    const column = { column: total, heading: cellText(all[headerRow]?.[total]), kind: side, category };
    found = [
      ...found.filter((one) => one.column !== total && (one.column < first || one.column >= end)),
      column,
    ];
  }
  return found.sort((a, b) => a.column - b.column);
}

/** A side that figures prove. */
const provenAs = (
  { isGuessed: _, isSummed: __, ...one }: KindColumn,
  kind: 'gelir' | 'gider',
): KindColumn => ({
  ...one,
  ...(one.kind && isIncome(one) === (kind === 'gelir')
    ? {}
    : { kind, category: kind === 'gelir' ? null : one.category }),
  isProven: true,
});

interface Totalled {
  kind: 'gelir' | 'gider';
  parts: KindColumn[];
  isSummed?: true;
}

/** "Toplam ciro" tells what the columns before it are, where they add up to it; of "Toplam" a part with a name does. */
export function toldByTotals(
  rows: readonly Row[],
  all: readonly KindColumn[],
  headings: readonly string[],
): KindColumn[] {
  const totals = headings.flatMap((heading, column): Totalled[] => {
    const told = SIDE_TOTAL.exec(heading);
    if (!told && !ROW_TOTAL.test(heading)) return [];
    const before = all.filter((one) => one.column < column);
    const letOff = headings.flatMap((text, at) =>
      at < column && RETURNED.test(text) ? [{ column: at }] : [],
    );
    const parts = before
      .map((_, from) => before.slice(from))
      .find(
        (some) =>
          some.length > 1 &&
          rows.some((row) => numberIn(row[column])) &&
          rows.every((row) =>
            [ZERO, sumIn(row, letOff) ?? ZERO].some((less) =>
              (sumIn(row, some) ?? ZERO).minus(less).eq(numberIn(row[column]) ?? ZERO),
            ),
          ),
      );
    if (!parts) return [];
    const sides = new Set(told ? [Boolean(told[1])] : parts.filter(({ kind }) => kind).map(isIncome));
    // What a salon earned by its services adds up, and its costs stand behind.
    const isAllNamed =
      parts.every((one) => !isKnown(one)) &&
      all.some((one) => one.column > column && isKnown(one) && !isIncome(one));
    if (!sides.size && isAllNamed) return [{ kind: 'gelir', parts, isSummed: true }];
    const [isReceived] = sides;
    // What a flat has to pay for its heating and its share of the costs is none of theirs.
    const isOwed = !told && headings.some((text) => MEMBER.test(text) && !isFlat(text));
    if (isOwed && !isReceived) return [];
    return sides.size === 1 ? [{ kind: isReceived ? ('gelir' as const) : ('gider' as const), parts }] : [];
  });
  return all.map((one) => {
    const total = totals.find(({ parts }) => parts.includes(one));
    if (!total) return one;
    const proven = provenAs(one, total.kind);
    return total.isSummed ? { ...proven, isProven: false, isSummed: true } : proven;
  });
}

const OWED_ON =
  /^(?:kalan|fark|bakiye|kasa)\b|\b(?:yat|oden|gonderil|devredil|teslim ed|yatiril)ecek\b|\b(?:yat|yatiril)acak\b/;

const CASH_LEFT =
  /^(?:(?:gunluk|aylik) )?(?:kalan|fark|bakiye|kasa|elde|ele gecen|devir|devreden|teslim ed\w*)\b/;

/** What didn't come there may have been sold through somebody who pays later. */
const AT_BANK = /^(?:hesaba|bankaya) /;

/** Of what was paid by card a bank keeps less. */
const MOST_CHARGED = 0.05;

const MOST_COLUMNS = 10;

/** "Net" and "Kalan" tell which columns were received and which were spent, where one reading alone leads to them. */
export function toldByResult(
  rows: readonly Row[],
  all: readonly KindColumn[],
  headings: readonly string[],
): KindColumn[] {
  if (!headings.some((heading) => RESULT.test(heading))) return [...all];
  const dated = rows.filter((row) => !row.some(namesTotal) && row.some((cell) => cellText(cell)));
  const filled = all.filter(
    (one) =>
      // A haulier's "Hakediş" may be what he earns as well as what is left of it.
      !RESULT.test((headings[one.column] ?? '').replace(/^hakedis$/, '')) &&
      !isAdded(one) &&
      dated.some((row) => numberIn(row[one.column])?.isZero() === false),
  );
  // A contract of which a part is invoiced leaves no profit either.
  const ofPeople = headings.some((one) => [PAYER, OWES, CONTRACTED].some((owed) => owed.test(one)));
  const returned = headings.flatMap((heading, column) => (RETURNED.test(heading) ? [column] : []));
  const minorIn = (row: Row, column: number) => Math.round((numberIn(row[column])?.toNumber() ?? 0) * 100);
  const taxes = headings.flatMap((text, column) =>
    text === normalizeImportText(TAX_OF_INCOME) || matchColumn(text, true) === 'withholding' ? [column] : [],
  );
  const vats = headings.flatMap((text, column) => (text === 'gider kdv' ? [column] : []));
  // A payer has taken the tax off, too, and the VAT of his commission.
  const kept = [taxes, vats, taxes.length && vats.length ? [...taxes, ...vats] : []];
  const results = headings.flatMap((heading, result) =>
    [[], ...kept.filter(({ length }) => length)].map((withheld) => ({ heading, result, withheld })),
  );
  for (const { heading, result, withheld } of results) {
    const parts = filled.filter(({ column }) => column < result);
    // What a customer still owes is no profit.
    if (!RESULT.test(heading) || (ofPeople && /^(?:kalan|bakiye)/.test(heading))) continue;
    if (parts.length < 2 || parts.length > MOST_COLUMNS || (dated.length < 2 && !parts.some(isKnown)))
      continue;
    const amounts = dated.map((row) => parts.map(({ column }) => minorIn(row, column)));
    const left = dated.map((row) =>
      [...returned, ...withheld].reduce(
        (sum, column) => sum + Math.abs(minorIn(row, column)),
        minorIn(row, result),
      ),
    );
    if (left.every((value) => !value)) continue;
    const isSpent = (way: number, at: number) => Math.floor(way / 2 ** at) % 2 === 1;
    const ways = Array.from({ length: 2 ** parts.length }, (_, way) => way).filter((way) =>
      amounts.every(
        (row, at) =>
          row.reduce((sum, value, column) => sum + (isSpent(way, column) ? -value : value), 0) === left[at],
      ),
    );
    const [way, another] = ways;
    if (way === undefined || another !== undefined) continue;
    // Of purchases the withheld tax leaves what was paid, and no profit.
    const earned = parts.filter((_, at) => !isSpent(way, at));
    if (earned.length && earned.every(({ kind }) => kind === 'emtia_alis')) continue;
    const shares = filled.filter(({ column }) => column > result);
    const isParted = dated.every(
      (row) => shares.reduce((sum, { column }) => sum + minorIn(row, column), 0) === minorIn(row, result),
    );
    return all.flatMap((one) => {
      const at = parts.indexOf(one);
      // Partners part the profit; they don't spend it.
      if (one.column === result || (isParted && shares.includes(one))) return [];
      if (at < 0) return one;
      const proven = provenAs(one, isSpent(way, at) ? 'gider' : 'gelir');
      // Cash that is gone may have been taken by an owner.
      const text = headings[one.column] ?? '';
      const isCost = isKnown(one) || PLAIN_COST.test(text) || isOrdinaryCost(text);
      const sum = dated.reduce((all, row) => all + minorIn(row, one.column), 0);
      const isSoldElsewhere =
        AT_BANK.test(heading) && sum > MOST_CHARGED * left.reduce((all, value) => all + value, 0);
      if (!isCost && isSpent(way, at) && (CASH_LEFT.test(heading) || isSoldElsewhere))
        return { ...proven, isProven: false, isAssumed: true as const };
      // What is left of a ticket's price goes to whose ticket it is.
      return OWED_ON.test(heading) ? { ...proven, isProven: false } : proven;
    });
  }
  return [...all];
}
