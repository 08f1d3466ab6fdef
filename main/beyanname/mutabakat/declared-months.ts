/*
 * Finds, for each requested month, the VAT base that a reconciliation can compare invoices with,
 * and the source reference that tells where it came from. The sources are tried in order of
 * weight: a monthly return, a quarterly return, a saved calculation, then an estimate. A helper
 * returns undefined to let the next source have its turn, whereas a null `matrahMinor` is an
 * answer: the base of that month is not known.
 */
import type { DeclaredBase } from '#shared/beyanname/mutabakat/matching/declaration-test.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { src } from '#shared/money/source-ref.ts';
import type { Db } from '../../db/connection.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { liveDerivedDeclaration } from '../../db/stores/beyanname/estimates.ts';
import { latestMonthlyVat, type TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import { aylikKdv1, type DeclaredMonth } from '../records/coverage.ts';
import { periodVatInputOf, salesBaseOf } from '../records/from-calculation.ts';
import { turetilmisAlanDurumlari } from '../records/view.ts';

const table = 'declarations';

/**
 * A return without a stored base yields undefined, so the month falls through to the next source.
 * A base of zero is kept, since the test is for undefined and not for falsiness.
 */
function filedBase({ ay, row, totals: { matrahMinor } }: DeclaredMonth): DeclaredBase | undefined {
  const label = `KDV-1 beyannamesi (${[ay, row.sourceLabel].filter(Boolean).join(', ')})`;
  const kaynak = src('kayit', row.id, label, {
    table,
    date: row.filedAt ?? localDateIso(new Date(row.updatedAt)),
  });
  return matrahMinor === undefined ? undefined : { ay, matrahMinor, kaynak };
}

/** What a quarterly return declares can't be told apart by month. */
function withinQuarter(row: DeclarationRow, ay: string): DeclaredBase {
  const { id, periodLabel } = row;
  const label = `Üç aylık KDV-1 beyannamesi (${periodLabel})`;
  // The quarter's total travels beside the month's null base and is not divided. For a quarter of
  // 300,000 each of its months carries `matrahMinor` null and 300,000 under `ucAylik`.
  const ucAylik = { label: periodLabel, matrahMinor: storedTotals(row).matrahMinor ?? null };
  return { ay, matrahMinor: null, kaynak: src('kayit', id, label, { table }), ucAylik };
}

function calculatedBase(calculation: TaxCalculationRow, ay: string): DeclaredBase | undefined {
  const { id, title, asOf } = calculation;
  const input = periodVatInputOf(calculation);
  const kaynak = src('kayit', id, `Kayıtlı KDV hesabı: ${title} (${ay})`, {
    table: 'tax_calculations',
    date: asOf,
  });
  return input && { ay, matrahMinor: salesBaseOf(input), kaynak };
}

/**
 * The row is marked `tahmini` so that users of the result can tell it from a declared base, and
 * `kismi` when the base field was derived from incomplete data. The label repeats both for the
 * reader.
 */
function estimatedBase(db: Db, companyId: string, ay: string): DeclaredBase | undefined {
  const row = liveDerivedDeclaration(db, companyId, 'kdv1', ay);
  const matrahMinor = row && storedTotals(row).matrahMinor;
  if (!row || matrahMinor === undefined) return undefined;
  const kismi = turetilmisAlanDurumlari(row).matrahMinor === 'kismi';
  const label = `KDV-1 tahmini, mizandan (${ay}; ${kismi ? 'kısmi, eksik veriyle' : 'tahmini (mizandan)'})`;
  return {
    ay,
    matrahMinor,
    tahmini: true,
    kismi,
    kaynak: src('kayit', row.id, label, { table, date: localDateIso(new Date(row.updatedAt)) }),
  };
}

/** Each month's VAT base: the filed one, else that of its saved calculation, else the estimate. */
export function beyanAylari(db: Db, companyId: string, months: readonly string[]): DeclaredBase[] {
  const { aylar, ucAylik } = aylikKdv1(db, companyId, months);
  // A saved calculation settles the choice: the estimate is consulted when the month has no
  // calculation, not when one exists but gives no input.
  const unfiledBase = (ay: string) => {
    const calculation = latestMonthlyVat(db, companyId, ay);
    return calculation ? calculatedBase(calculation, ay) : estimatedBase(db, companyId, ay);
  };
  // The result has one entry per requested month, in the order given, even where no source is
  // found. Callers can thus pair it with `months` by position.
  return months.map((ay) => {
    const filed = aylar.get(ay);
    const quarterly = ucAylik.get(ay);
    return (
      (filed && filedBase(filed)) ??
      (quarterly && withinQuarter(quarterly, ay)) ??
      unfiledBase(ay) ?? { ay, matrahMinor: null, kaynak: null }
    );
  });
}
