// What a list of sales or invoices has without VAT and what VAT, solved from its figures whatever its columns are called.

import { D } from '../../../../money/decimal.ts';
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import type { Cell, SheetData } from '../../../../sheets/sheet.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isVatOnTop, VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { sideTold } from '../accounts/both-sides.ts';
import { COST_NAMED, numberIn } from '../headings/cells.ts';
import { COUNTED, isCost, NUMBERED, WENT } from '../headings/day-columns.ts';
import { datedOrMonthlyTable } from '../headings/equations.ts';
import { detectBookImportLayout, holdsVat, matchColumn } from '../headings/layout.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY, RESULT } from '../kinds/words.ts';
import { payrollIn } from '../payroll/payroll-list.ts';
import { withoutLowering } from './lowered-amounts.ts';
import { areNear, type Column, isNear, isNone, LOWERS, less, ROUNDED, sumOf, type Values } from './values.ts';
import { holdsRates } from './vat-headings.ts';

interface Taxed {
  base: Values;
  vat: Values;
  rate: number | null;
  /** Nothing tells whether the VAT is in the amount: its user is asked. */
  isAssumed?: boolean;
}

const RATE = /% ?(\d{1,2})(?!\d)|(?<!\d)(\d{1,2}) ?%/;
export const TAX_NAMED = /\b(?:kdv|vergi)(?:si)?\b(?! ?(?:matrah|dahil|haric|li\b|siz))/;
/** Other taxes, and money that goes elsewhere than a buyer's: their readers know them. */
const TOLD_ELSEWHERE = /stopaj|tevkif|kesinti|komisyon|\bkur\b|doviz|\boran|hizmet bedeli|konaklama|iade/;
/** What it was before anything came off it. */
const FULL = /\b(?:brut|liste|etiket|normal|katalog)\b/;

const shareOf = (values: Values, rate: number): Values =>
  values.map((value) => Math.round((value * rate) / 100));
const within = (values: Values, rate: number): Values =>
  values.map((value) => Math.round((value * rate) / (100 + rate)));

/** An amount and its VAT, which is on top of it or in it: the figures of each row tell. */
function pairOf(one: Column, other: Column, rate: number): Taxed | null {
  const isLarger = one.values.some((value, at) => Math.abs(value) > Math.abs(other.values[at] ?? 0));
  const [amount, vat] = isLarger ? [one.values, other.values] : [other.values, one.values];
  if (areNear(shareOf(amount, rate), vat)) return { base: amount, vat, rate };
  return areNear(within(amount, rate), vat) ? { base: less(amount, vat), vat, rate } : null;
}

/** What stands beside a solved amount: itself, its parts, or a price and what was taken off it, told or not. */
function isExplained(others: readonly Column[], wholes: readonly Values[]): boolean {
  const left = others.filter(
    ({ values }) => !wholes.some((whole) => areNear(values, whole)) && !isNone(values),
  );
  if (!left.length) return true;
  // What was paid besides is no part of what was sold.
  if (left.some(({ text }) => isCost(text) || isOrdinaryCost(text))) return false;
  const [only, another] = left;
  if (only && !another)
    return FULL.test(only.text) && only.values.every((full, at) => full >= (wholes[1]?.[at] ?? 0) - ROUNDED);
  return arePartsOf(left, wholes);
}

const signed = ({ text, values }: Column): Values =>
  LOWERS.test(text) ? values.map((value) => -value) : values;

/** A total may stand beside several of its partings: what was sold, and how it was paid. */
function arePartsOf(columns: readonly Column[], wholes: readonly Values[]): boolean {
  const [first, ...others] = columns;
  if (!first) return true;
  const rows = first.values.length;
  return Array.from({ length: 2 ** others.length - 1 }, (_, way) => way + 1).some((way) => {
    const isIn = (_column: Column, at: number) => Math.floor(way / 2 ** at) % 2 === 1;
    const sum = sumOf([first, ...others.filter(isIn)].map(signed), rows);
    const isWhole = wholes.some((whole) => areNear(sum, whole));
    return (
      isWhole &&
      arePartsOf(
        others.filter((column, at) => !isIn(column, at)),
        wholes,
      )
    );
  });
}

/** It only grows, by what each day has sold. */
const isRunning = ({ values }: Column, wholes: readonly Values[]): boolean =>
  values.length > 1 &&
  wholes.some((whole) =>
    values.every((value, at) => !at || isNear(value - (values[at - 1] ?? 0), whole[at] ?? 0)),
  );

/** `spent` is what each row's costs come to: they may have left another column. */
const isProven = (others: readonly Column[], wholes: readonly Values[], spent: Values): boolean =>
  isExplained(
    others.filter((one) => !isRunning(one, wholes)),
    [...wholes, ...wholes.map((whole) => less(whole, spent))],
  );

/** Each rate's amount with its own VAT, or the amounts of all with the VAT of the day. */
function solvedByRates(rated: readonly Column[], others: readonly Column[], rows: number): Taxed[] | null {
  const rates = [...new Set(rated.flatMap(({ rate }) => rate ?? []))];
  const groups = rates.map((rate) => ({
    rate,
    own: rated.filter((one) => one.rate === rate && !isNone(one.values)),
  }));
  const taxed = groups.filter(({ rate, own }) => rate && own.length);
  const exempt = groups.flatMap(({ rate, own }): Taxed[] =>
    rate ? [] : own.map(({ values }) => ({ base: values, vat: values.map(() => 0), rate })),
  );
  if (!taxed.length || exempt.length > 1) return null;
  if (taxed.every(({ own }) => own.length === 2)) {
    const pairs = taxed.flatMap(
      ({ rate, own: [one, other] }) => (one && other && pairOf(one, other, rate)) || [],
    );
    return pairs.length === taxed.length ? [...exempt, ...pairs] : null;
  }
  if (!taxed.every(({ own }) => own.length === 1)) return null;
  const amounts = taxed.flatMap(({ rate, own }) => own.map(({ values }) => ({ rate, values })));
  const rounded = ROUNDED * amounts.length;
  const ways = [
    amounts.map(({ rate, values }) => ({ base: values, vat: shareOf(values, rate), rate })),
    amounts.map(({ rate, values }) => ({
      base: less(values, within(values, rate)),
      vat: within(values, rate),
      rate,
    })),
  ];
  const way = ways.find((all) => {
    const vat = sumOf(
      all.map((one) => one.vat),
      rows,
    );
    return others.some(({ values }) => areNear(values, vat, rounded));
  });
  return way ? [...exempt, ...way] : null;
}

const WITHOUT_VAT = /\b(?:net|matrah\w*|haric|kdv ?siz|vergisiz)\b/;
const NET = /\bnet\b/;

/** "Net" is what a discount left of the full price, and not what the VAT did: with its VAT it would be more than that. */
const isNetOfDiscount = (amount: Column, vat: Values, others: readonly Column[]): boolean =>
  NET.test(amount.text) &&
  others.some(
    ({ text, values }) =>
      FULL.test(text) &&
      values.every((full, at) => full >= (amount.values[at] ?? 0)) &&
      values.some((full, at) => full < (amount.values[at] ?? 0) + (vat[at] ?? 0) - ROUNDED),
  );

/** Shops take round amounts; what is left of them without VAT isn't round. */
const ROUND = 5;
const areRound = (values: Values) => values.every((value) => value % ROUND === 0);

/** Whether a VAT is in an amount or on top of it; null where neither its rate nor anything beside it tells. */
function isInside(amount: Column, vat: Values, others: readonly Column[], isOfDays: boolean): boolean | null {
  const taxed = amount.values.flatMap((value, at) => (vat[at] ? [{ value, tax: vat[at] ?? 0 }] : []));
  const holds = (is: (value: number, rate: number) => number) =>
    taxed.every(({ value, tax }) => VAT_RATES.some((rate) => isNear(is(value, rate), tax)));
  const [isOnTop, isIn] = [
    holds((value, rate) => (value * rate) / 100),
    holds((value, rate) => (value * rate) / (100 + rate)),
  ];
  if (isOnTop !== isIn) return isIn;
  if (holdsVat(amount.text)) return true;
  // The days on which all had one rate tell it of the others.
  const mostly = taxed.map(({ value, tax }) => ({ whole: D(value).div(100), tax: D(tax).div(100) }));
  if (isVatOnTop(mostly)) return false;
  const whole = sumOf([amount.values, vat], vat.length);
  if (others.some(({ values }) => areNear(values, whole))) return false;
  if (others.some(({ values }) => areNear(values, less(amount.values, vat)))) return true;
  const paid = others.filter(({ text }) => PAID_BY.test(text));
  const sum = sumOf(
    paid.map(({ values }) => values),
    vat.length,
  );
  if (paid.length && areNear(sum, amount.values)) return true;
  if (paid.length && areNear(sum, whole)) return false;
  // A day's takings at several rates are what customers paid, unless only their VAT makes them round.
  const isOnlyWholeRound = areRound(whole) && !areRound(amount.values);
  const isWithout = WITHOUT_VAT.test(amount.text) && !isNetOfDiscount(amount, vat, others);
  return isOfDays && !isWithout ? !isOnlyWholeRound : null;
}

const HIGHEST_RATE = Math.max(...VAT_RATES);
const mayBeTaxed = (base: Values, vat: Values): boolean =>
  vat.every((tax, at) => Math.abs(tax) <= (Math.abs(base[at] ?? 0) * HIGHEST_RATE) / 100 + ROUNDED);

/** One amount with all of its VAT. */
function solvedByWhole(
  vats: readonly Column[],
  others: readonly Column[],
  spent: Values,
  isOfDays: boolean,
  isOfSales: boolean,
): Taxed | null {
  const filled = vats.filter(({ values }) => !isNone(values));
  // Without any VAT whatever stands there would be the amount.
  if (!filled.length) return null;
  const vat = sumOf(
    filled.map(({ values }) => values),
    spent.length,
  );
  const isOfVat = vats.every(({ text }) => /\bkdv/.test(text));
  const found = others.flatMap((amount): Taxed[] => {
    const beside = others.filter((one) => one !== amount);
    // What it and the costs have left tells as much.
    const unspent = beside.flatMap(({ text, values, ...one }) =>
      isOfVat && RESULT.test(text)
        ? [{ ...one, text: '', values: sumOf([values, spent], spent.length) }]
        : [],
    );
    const told = isInside(amount, vat, [...beside, ...unspent], isOfDays);
    // Beside costs that can't bear it, it is that of the sales all the same.
    const inside = told ?? (isOfSales ? false : null);
    const base = inside ? less(amount.values, vat) : amount.values;
    if (inside === null || !mayBeTaxed(base, vat)) return [];
    return isProven(beside, [base, sumOf([base, vat], spent.length)], spent)
      ? [{ base, vat, rate: null, isAssumed: told === null }]
      : [];
  });
  const [first] = found;
  return first && found.every(({ base }) => areNear(base, first.base)) ? first : null;
}

export function columnsOf(sheet: SheetData) {
  const { headerRow, headings, texts, below, day } = datedOrMonthlyTable(sheet);
  const isMoney = (text: string, column: number) =>
    text &&
    !NUMBERED.test(text) &&
    !COUNTED.test(text) &&
    !/^eku\b/.test(text) &&
    holdsAmounts(below, column);
  const columns = texts.flatMap((text, column): Column[] => {
    const [, before, after] = RATE.exec(cellText(headings[column])) ?? [];
    const percent = before ?? after;
    const rate = percent === undefined ? null : Number(percent);
    const values = below.map((row) => Math.round(numberIn(row, column).toNumber() * 100));
    return isMoney(text, column) ? [{ column, text, values, rate }] : [];
  });
  // Nothing but days and numbers: nobody bought, and nothing was invoiced. Of a month an accountant has the net.
  const months = new Set(below.map((row) => readDate(row[day] ?? null)?.slice(0, 7)));
  const isPlain = (column: number) => {
    const written = below.flatMap((row) => {
      const cell = row[column] ?? null;
      return cellText(cell) && !readDate(cell) && !readNumber(cell).value ? [cellText(cell)] : [];
    });
    return new Set(written).size < 2 || written.length * 2 < below.length;
  };
  const isOfDays = day >= 0 && months.size < below.length && texts.every((_, column) => isPlain(column));
  return { headerRow, texts, below, columns, isOfDays };
}

/** A platform's fee, or what was bought on days without a sale. */
function bearsVat(cost: Values, vat: Values): boolean {
  const spent = cost.flatMap((value, at) => (value ? [{ value, tax: vat[at] ?? 0 }] : []));
  return (
    spent.length > 0 &&
    spent.every(({ value, tax }) =>
      VAT_RATES.some((rate) => [100, 100 + rate].some((whole) => isNear((value * rate) / whole, tax))),
    )
  );
}

/** The amounts and their VAT that all columns of a list prove; null where one of them says anything else. */
function taxesWith(sheet: SheetData, isCost: (text: string) => boolean) {
  const { headerRow, texts, below, columns: read, isOfDays } = columnsOf(sheet);
  const isElsewhere = (text: string) =>
    matchColumn(text, true) === 'vatRate' || [TOLD_ELSEWHERE, WENT].some((one) => one.test(text));
  // What was spent stands beside the sales, with a VAT of its own or without.
  const costs = read.filter(({ text, rate }) => rate === null && isCost(text.replace(/ kdv(?:si)?$/, '')));
  const columns = read.filter((one) => !costs.includes(one));
  const table = { headerRow, below, columns, hasCosts: costs.length > 0 };
  const spent = sumOf(
    costs.filter(({ text }) => !TAX_NAMED.test(text)).map(({ values }) => values),
    below.length,
  );
  if (headerRow < 0 || below.length < 2 || texts.some(isElsewhere)) return null;
  if (columns.some(({ column, text }) => TAX_NAMED.test(text) && holdsRates(below, column))) return null;
  const rated = columns.filter(({ rate }) => rate !== null);
  const plain = columns.filter(({ rate }) => rate === null);
  const [vats = [], others = []] = [true, false].map((is) =>
    plain.filter(({ text }) => TAX_NAMED.test(text) === is),
  );
  if (rated.some(({ rate }) => rate && !VAT_RATES.includes(rate)) || vats.length > 1) return null;
  const byRates = solvedByRates(rated, plain, below.length);
  if (byRates) {
    const [base, vat] = [byRates.map((one) => one.base), byRates.map((one) => one.vat)].map((all) =>
      sumOf(all, below.length),
    );
    const wholes = [base ?? [], vat ?? [], sumOf([base ?? [], vat ?? []], below.length)];
    return isProven(plain, wholes, spent) ? { ...table, taxed: byRates } : null;
  }
  const ofRates = rated.filter(({ rate }) => rate);
  if (!ofRates.every(({ text }) => TAX_NAMED.test(text)) || (ofRates.length && vats.length)) return null;
  const all = ofRates.length ? ofRates : vats;
  const exempt = rated.filter(({ rate }) => !rate);
  const isOfCost = costs.some((cost) => all.some((vat) => bearsVat(cost.values, vat.values)));
  const isOfSales = !isNone(spent) && !costs.some(({ text }) => TAX_NAMED.test(text));
  if (!all.length || isOfCost) return null;
  const solve = (some: readonly Column[]) =>
    solvedByWhole(all, [...some, ...exempt], spent, isOfDays, isOfSales);
  const lowered = withoutLowering(others, all);
  const whole = solve(others) ?? (lowered && solve(lowered));
  if (whole) return { ...table, taxed: [whole] };
  // Whether it still has to come off, its user is asked.
  const isLowering = ({ text }: Column) => LOWERS.test(text);
  const open = others.some(isLowering) ? solve(others.filter((one) => !isLowering(one))) : null;
  return open && { ...table, columns: columns.filter((one) => !isLowering(one)), taxed: [open] };
}

/** A till's "Ekmek" and "Su" are departments where they add up to its total, a shop's "Kira" beside its sales never is. */
const taxesIn = (sheet: SheetData) =>
  taxesWith(sheet, (text) => COST_NAMED.test(text)) ??
  taxesWith(
    sheet,
    (text) =>
      COST_NAMED.test(text) || /^(?:\w+ )?kira(?:si)?$/.test(text) || sideTold(text, false) === 'spent',
  );

const inLira = (values: Values = []) => values.reduce((sum, value) => sum + value, 0) / 100;

/** Whether a sheet is read as its figures prove it. */
export function isReadSo(
  { rows }: SheetData,
  taxed: readonly Pick<Taxed, 'base' | 'vat'>[],
  hasCosts: boolean,
): boolean {
  const { headerRow = 0, mapping } = detectBookImportLayout(rows) ?? {};
  if (!mapping || mapping.amount === undefined) return false;
  const isTotal = (row: Row) => row.some((cell) => /toplam/i.test(cellText(cell)));
  const sumIn = (column = -1) =>
    rows
      .slice(headerRow + 1)
      .filter((row) => !isTotal(row))
      .reduce((sum, row) => sum + numberIn(row, column).toNumber(), 0);
  const [base, vat] = [taxed.map((one) => inLira(one.base)), taxed.map((one) => inLira(one.vat))].map((all) =>
    all.reduce((sum, one) => sum + one, 0),
  );
  return (
    isNear(sumIn(mapping.amount), base ?? 0, 1) &&
    isNear(sumIn(mapping.vat), vat ?? 0, 1) &&
    (hasCosts || sumIn(mapping.expenseAmount) === 0)
  );
}

/** What a total or a row that doesn't count has in the place of some values: the column that holds them, or two that leave them. */
function likeIn(columns: readonly Column[], values: Values): (row: Row) => Cell {
  const same = columns.find((one) => areNear(one.values, values, 0));
  if (same) return (row) => row[same.column] ?? null;
  const pairs = columns.flatMap((whole) => columns.map((part) => [whole, part] as const));
  const [whole, part] =
    pairs.find(([one, other]) => areNear(less(one.values, other.values), values, 0)) ?? [];
  return (row) =>
    whole && part && cellText(row[whole.column])
      ? numberIn(row, whole.column).minus(numberIn(row, part.column)).toNumber()
      : null;
}

const isMixed = ({ base, vat, rate }: Taxed): boolean =>
  rate === null &&
  !vat.every((tax, at) => VAT_RATES.some((one) => isNear(((base[at] ?? 0) * one) / 100, tax)));

/** A list with its amounts and their VAT as its figures prove them, where it was read otherwise. */
export function withTaxesProven(sheet: SheetData, read: SheetData | undefined): SheetData {
  const solved = isSaidOf(sheet) ? null : taxesIn(sheet);
  // A payroll has other taxes.
  if (!solved || payrollIn(sheet.rows)) return sheet;
  const { headerRow, below, columns, taxed, hasCosts } = solved;
  // Of a discount, of what was sold without VAT, or of a VAT at several rates beside costs, its user would be asked whose it is.
  const isAsked =
    columns.some(({ text, rate }) => rate === 0 || LOWERS.test(text)) ||
    (hasCosts && taxed.some(isMixed)) ||
    // "Net %20" beside "KDV %20" may be taken for something else than its base.
    (taxed.some(({ rate }) => rate !== null) &&
      columns.filter(({ rate }) => rate !== null).length > rateColumns(sheet.rows[headerRow] ?? []).length);
  if (!isAsked && read && isReadSo(read, taxed, hasCosts)) return sheet;
  const money = new Set(columns.map(({ column }) => column));
  const places = new Map(below.map((row, at) => [row, at]));
  const cellOf = (values: Values) => {
    const like = likeIn(columns, values);
    return (row: Row): Cell => {
      const at = places.get(row);
      return at === undefined ? like(row) : (values[at] ?? 0) / 100;
    };
  };
  const named = ({ rate, isAssumed }: Taxed): readonly [string, string] => {
    if (rate !== null) return [`Matrah %${rate}`, `KDV %${rate}`];
    // Beside what was spent the VAT says whose it is.
    return hasCosts ? [isAssumed ? 'Satış' : 'Satış (KDV hariç)', 'Satış KDV'] : ['Matrah', 'KDV'];
  };
  const added = taxed.flatMap((one) => {
    const [ofBase, ofVat] = named(one);
    const own = { heading: ofBase, cellOf: cellOf(one.base) };
    return one.rate === 0 ? [own] : [own, { heading: ofVat, cellOf: cellOf(one.vat) }];
  });
  const whole = withColumns(sheet, headerRow, added);
  return {
    ...whole,
    rows: whole.rows.map((row, at) =>
      at < headerRow
        ? row
        : row.map((cell, column) => (money.has(column) ? (at === headerRow ? WITHIN : null) : cell)),
    ),
  };
}
