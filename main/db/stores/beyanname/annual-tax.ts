import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { tarifeUygula } from '#shared/vergi/gelir/tariff.ts';
import { GV_KODLARI } from '#shared/vergi/parameter-codes.ts';
import type { Db } from '../../connection.ts';
import { findLegalParameter } from '../parametre/legal-parameters.ts';
import { type DeclarationRow, listDeclarations } from './declarations.ts';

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

/**
 * Whether a year's annual return takes off no more than was paid of the provisional tax: then what is unpaid of that
 * stands in the annual tax and is no longer owed beside it (GVK mükerrer md. 120).
 */
export function isLeftToAnnualTax(db: Db, companyId: string, year: string, unpaidMinor: number): boolean {
  const filed = { companyId, statuses: ['verildi'] } as const;
  const annual = listDeclarations(db, { ...filed, kinds: ['kurumlar', 'diger'], periodLabel: year }).find(
    ({ kind, note }) => kind === 'kurumlar' || otherTaxIn(note) === 'gelir',
  );
  const { odenecekMinor } = annual ? storedTotals(annual) : {};
  const taxMinor = annual && odenecekMinor !== undefined ? annualTaxOf(db, annual) : null;
  if (taxMinor === null || odenecekMinor === undefined) return false;
  const provisional = listDeclarations(db, { ...filed, kinds: ['gecici'], year: Number(year) });
  const declaredMinor = provisional.reduce((sum, row) => sum + (storedTotals(row).odenecekMinor ?? 0), 0);
  return taxMinor - odenecekMinor <= declaredMinor - unpaidMinor;
}
