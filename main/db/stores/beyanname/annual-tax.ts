import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { tarifeUygula } from '#shared/vergi/gelir/tariff.ts';
import { GV_KODLARI } from '#shared/vergi/parameter-codes.ts';
import type { Db } from '../../connection.ts';
import { findLegalParameter } from '../parametre/legal-parameters.ts';
import { type DeclarationRow, listDeclarations, slotHolder } from './declarations.ts';

const { tarifeOranlari, dilim1, dilim2, dilim3, dilim4 } = GV_KODLARI;

/** Of a calendar year's income other than wages (GVK md. 103); null when the year's tariff isn't known. */
function incomeTaxOn(db: Db, baseMinor: number, year: string): number | null {
  const valueOn = (code: string) => findLegalParameter(db, code, lawDayOf(year))?.value;
  const limits = [dilim1, dilim2, dilim3, dilim4].flatMap((code) => valueOn(code) ?? []);
  const rates = tarifeOranlari.flatMap((code) => valueOn(code) ?? []);
  if (rates.length < tarifeOranlari.length || limits.length < rates.length - 1) return null;
  const tariff = rates.map((rate, index) => ({
    ust: limits[index] ? D(limits[index]) : null,
    oran: D(rate),
  }));
  return decimalToMinor(tarifeUygula(minorToDecimal(baseMinor), tariff).vergi);
}

/** What a year's annual return calculates, before it takes anything off. That of income tax is recorded without it. */
function annualTaxOf(db: Db, row: DeclarationRow): number | null {
  const { hesaplananMinor = null, matrahMinor } = storedTotals(row);
  if (row.kind === 'kurumlar' || matrahMinor === undefined) return hesaplananMinor;
  return incomeTaxOn(db, matrahMinor, row.periodLabel);
}

/** A fiscal year by its name and the labels of its provisional periods, in order. */
export interface TaxYear {
  year: string;
  /** The period that closes it: a liquidation's first year bears the same name. */
  periodId: string | null;
  quarters: readonly string[];
}

export interface LeftToAnnualTax {
  minor: number;
  /** It has left at least so much: less where its tax, or what was withheld, isn't known. */
  leastMinor: number;
}

const LEFT_ALL: LeftToAnnualTax = { minor: Number.POSITIVE_INFINITY, leastMinor: 0 };
/** By so much of what the quarters asked for a year's tax may come out lower than its last quarter has reckoned it. */
const LOWER_SHARE = 0.05;

/**
 * What a year's annual return has left of the provisional tax: that was unpaid, stands in the annual tax and is no longer owed
 * beside it (GVK mükerrer md. 120). The return also takes off what was withheld, of which the provisional returns tell their
 * part. Where the returns don't tell that or the tax, it may have left all that it must (KVK md. 34/4), but no more than it asks
 * for, or have taken that off as paid. Null while the year isn't declared.
 */
export function leftToAnnualTax(
  db: Db,
  companyId: string,
  { year, periodId, quarters }: TaxYear,
  /** What the return asks for that only the office's work tells of; null where nobody has written it. */
  sentByOffice: { askedMinor: number | null } | null,
  /** What the office has written of a quarter whose return isn't recorded. */
  accruedOf: (quarter: string) => number | null,
): LeftToAnnualTax | null {
  const filed = { companyId, statuses: ['verildi'] } as const;
  const annual =
    slotHolder(db, { companyId, kind: 'kurumlar', periodLabel: year, periodId }, 'verildi') ??
    listDeclarations(db, { ...filed, kinds: ['diger'], periodLabel: year }).find(
      ({ note }) => otherTaxIn(note) === 'gelir',
    );
  if (!annual && !sentByOffice) return null;
  const askedMinor = annual ? storedTotals(annual).odenecekMinor : sentByOffice?.askedMinor;
  if (askedMinor === undefined || askedMinor === null) return LEFT_ALL;
  const stored = new Map(
    listDeclarations(db, { ...filed, kinds: ['gecici'] }).map((row) => [row.periodLabel, storedTotals(row)]),
  );
  const dueOf = (quarter: string) => stored.get(quarter)?.odenecekMinor ?? accruedOf(quarter) ?? 0;
  const sumOf = (of: readonly string[]) => of.reduce((sum, quarter) => sum + dueOf(quarter), 0);
  const declaredMinor = sumOf(quarters);
  const most = { minor: askedMinor + declaredMinor * LOWER_SHARE, leastMinor: 0 };
  const taxMinor = annual ? annualTaxOf(db, annual) : null;
  if (taxMinor === null) return most;
  // Each quarter reckons the tax of the whole year until then, and takes off what those before it asked for, also those
  // that a former office declared.
  const lastAt = quarters.findLastIndex((quarter) => stored.has(quarter));
  const last = stored.get(quarters[lastAt] ?? '');
  const withheldMinor = Math.max(0, (last?.hesaplananMinor ?? 0) - sumOf(quarters.slice(0, lastAt + 1)));
  const leftMinor = declaredMinor - (taxMinor - askedMinor - withheldMinor);
  // More was taken off than the quarters tell of, as withheld tax for instance.
  if (leftMinor < 0) return most;
  // Whatever was withheld is taken off beside the provisional tax, of which so much more is left.
  if (leftMinor > 0 && last?.hesaplananMinor === undefined) return { ...most, leastMinor: leftMinor };
  const minor = Math.min(declaredMinor, leftMinor);
  return { minor, leastMinor: minor };
}
