import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { labelOfMonths, monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatTRY, readDecimal } from '#shared/text/display.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { storedSonuc } from '#shared/vergi/hesap/transfer.ts';
import type { FiledVat } from '../../analiz/defter/filed-vat.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import {
  currentDeclaration,
  type DeclarationRow,
  getDeclaration,
  listDeclarations,
} from '../../db/stores/beyanname/declarations.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';

export interface FiledVatCarry {
  devreden: Decimal;
  /** What it asks back. */
  iade: Decimal;
  /** Both together; unknown where the return has neither a refund nor tax to pay. */
  iadedenOnce: Decimal | null;
  source: SourceRef;
  row: DeclarationRow;
  /** The return before it was corrected after it had taken over what that one first carried. */
  duzeltme: string | null;
  /** Why the amount would be another one had every return been corrected with those before it. */
  devirKusuru: () => string | null;
}

/** The month's own return, or that of the quarter that ends with it. */
function labelsOf(lastMonth: string): string[] {
  const [year = 0, month = 0] = lastMonth.split('-').map(Number);
  return [lastMonth, labelOfMonths({ year, month: month - 2 }, { year, month }) ?? lastMonth];
}

/** One that has tax to pay carries nothing, nor does one that defers the tax of deliveries for export or asks back all that is left. */
function carriedBy(row: DeclarationRow): number | null {
  const {
    devredenMinor,
    odenecekMinor,
    hesaplananMinor,
    indirilecekMinor,
    iadeMinor = 0,
  } = storedTotals(row);
  const isUsedUp =
    hesaplananMinor !== undefined &&
    indirilecekMinor !== undefined &&
    indirilecekMinor <= hesaplananMinor + iadeMinor;
  return devredenMinor ?? (odenecekMinor || isUsedUp ? 0 : null);
}

function filedBefore(db: Db, companyId: string, firstDay: string): DeclarationRow | undefined {
  for (const label of new Set(labelsOf(monthOf(addDays(firstDay, -1))))) {
    const row = currentDeclaration(db, companyId, 'kdv1', label, { includeDraft: false });
    if (row && carriedBy(row) !== null) return row;
  }
  return undefined;
}

/** Of the period to which `inForce` belongs the return that a later one knew when it was filed. */
export function knownTo(db: Db, row: DeclarationRow, inForce: DeclarationRow): DeclarationRow | undefined {
  let known: DeclarationRow | undefined = inForce;
  // An office may note a correction only after the return that already went by it.
  const isLater = ({ createdAt, filedAt }: DeclarationRow) =>
    createdAt > row.updatedAt && !(filedAt && row.filedAt && filedAt < row.filedAt);
  while (known && isLater(known)) {
    const replaced = getDeclaration(db, known.replacesId ?? '');
    known = replaced && replaced.createdAt < known.createdAt ? replaced : undefined;
  }
  return known;
}

/** What a return took over that was made of a calculation and still has its amounts. */
function takenByCalculation(db: Db, row: DeclarationRow): number | null {
  const calculation = row.taxCalculationId && findById({ db }, taxCalculations, row.taxCalculationId);
  const result = calculation ? storedSonuc(calculation.resultJson) : null;
  const amountOf = (key: string) => readDecimal(result && kalemOf(result, key)?.value);
  const own = amountOf('indirilecekKdv');
  // A month that knew of none before it took over nothing.
  const taken = amountOf('oncekiDonemDevreden') ?? ZERO;
  // Amounts that somebody entered since tell no longer what they hold of the carry-over.
  return own && storedTotals(row).indirilecekMinor === decimalToMinor(own.plus(taken))
    ? decimalToMinor(taken)
    : null;
}

const returnBefore = (db: Db, { periodLabel, companyId }: DeclarationRow): DeclarationRow | undefined => {
  const [firstMonth] = monthsOfPeriod(periodLabel);
  return firstMonth ? filedBefore(db, companyId, `${firstMonth}-01`) : undefined;
};

/** What a return took over and what the one before carries today, where these differ. */
function otherCarry(db: Db, row: DeclarationRow) {
  const before = returnBefore(db, row);
  const now = before && carriedBy(before);
  if (!before || typeof now !== 'number') return null;
  const calculated = takenByCalculation(db, row);
  // Else it is what the one before carried when this one was filed.
  const known = calculated === null ? knownTo(db, row, before) : undefined;
  const was = calculated ?? (known ? carriedBy(known) : null);
  return was === null || was === now ? null : { before, was, now, isCalculated: calculated !== null };
}

/** Why a return has to be corrected, too: the one before carries over another amount than it took. */
export function correctedSince(db: Db, row: DeclarationRow): string | null {
  const other = otherCarry(db, row);
  if (!other) return null;
  const [was, now] = [other.was, other.now].map((minor) => formatTRY(fromMinor(minor)));
  return other.isCalculated
    ? `${row.periodLabel} beyannamesi önceki aydan ${was} devraldı; o ayın verilen beyannamesi bugün ${now} devrediyor. ${row.periodLabel} beyannamesini de düzeltip kaydedin.`
    : `${other.before.periodLabel} KDV beyannamesi sonradan düzeltildi: devreden KDV ${was} yerine ${now}. ${row.periodLabel} beyannamesi eski tutarı indirmiş olabilir; onu da düzeltip kaydedin.`;
}

/** By how much another amount a return would carry over had all those before it been corrected with one of them, and why. */
interface CarryError {
  minor: number;
  why: string;
}
const knownErrors = knownUntilWritten<CarryError | null>();

function carryError(db: Db, row: DeclarationRow): CarryError | null {
  const known = knownErrors(db);
  const found = known.get(row.id);
  if (found !== undefined) return found;
  const before = returnBefore(db, row);
  const [other, earlier] = [otherCarry(db, row), before ? carryError(db, before) : null];
  const why = correctedSince(db, row) ?? earlier?.why;
  const carried = carriedBy(row) ?? 0;
  const left = carried || -(storedTotals(row).odenecekMinor ?? 0);
  const taken = (other ? other.now - other.was : 0) + (earlier?.minor ?? 0);
  // What had to be paid takes up what more would have come.
  const minor = Math.max(0, left + taken) - carried;
  const error = why && minor ? { minor, why } : null;
  known.set(row.id, error);
  return error;
}

/** The VAT that the last return filed before a day carries over (KDVK art. 29/2). */
export function beyanEdilenKdvDevri(db: Db, companyId: string, firstDay: string): FiledVatCarry | null {
  const row = filedBefore(db, companyId, firstDay);
  const minor = row && carriedBy(row);
  if (!row || typeof minor !== 'number') return null;
  const devreden = fromMinor(minor);
  const label = `Verilen KDV beyannamesi (${row.periodLabel}, sonraki döneme devreden)`;
  const source = src('kayit', row.id, label, { amount: devreden, table: 'declarations' });
  const { odenecekMinor, iadeMinor } = storedTotals(row);
  const iade = fromMinor(iadeMinor ?? 0);
  const iadedenOnce = iadeMinor === undefined && !odenecekMinor ? null : devreden.plus(iade);
  return {
    devreden,
    iade,
    iadedenOnce,
    source,
    row,
    duzeltme: correctedSince(db, row),
    devirKusuru: () => carryError(db, row)?.why ?? null,
  };
}

/** What the estimate of a period's trial balance carries on. */
export function tahminEdilenKdvDevri(db: Db, companyId: string, periodId: string): Decimal | null {
  const [estimate] = listDeclarations(db, { companyId, periodId, kinds: ['kdv1'], statuses: ['turetilmis'] });
  const { devredenMinor } = estimate ? storedTotals(estimate) : {};
  return devredenMinor === undefined ? null : fromMinor(devredenMinor);
}

/** What a month's own filed return has calculated, and deducted with what was carried over; none where it lacks both. */
export function beyanEdilenKdv(db: Db, companyId: string, month: string) {
  const row = currentDeclaration(db, companyId, 'kdv1', month, { includeDraft: false });
  const { hesaplananMinor, indirilecekMinor } = row ? storedTotals(row) : {};
  if (!row || (hesaplananMinor === undefined && indirilecekMinor === undefined)) return null;
  const source = src('kayit', row.id, `Verilen KDV beyannamesi (${month})`, { table: 'declarations' });
  const amountOf = (minor: number | undefined) =>
    minor === undefined ? null : figure(fromMinor(minor), [source], { unit: 'para' });
  return { hesaplanan: amountOf(hesaplananMinor), indirilecek: amountOf(indirilecekMinor) };
}

/** What the company's VAT returns in force say. */
export const filedReturns = (db: Db, companyId: string): FiledVat[] =>
  listDeclarations(db, { companyId, kinds: ['kdv1'], statuses: ['verildi'] }).map((row) => {
    const { matrahMinor, hesaplananMinor, odenecekMinor, iadeMinor = 0 } = storedTotals(row);
    const amountOf = (minor: number | undefined) => (minor === undefined ? null : fromMinor(minor));
    const carriedMinor = carriedBy(row) ?? undefined;
    const left = (carriedMinor ?? 0) + iadeMinor;
    return {
      periodLabel: row.periodLabel,
      base: amountOf(matrahMinor),
      calculated: amountOf(hesaplananMinor),
      balance: amountOf(left ? -left : odenecekMinor),
      carried: amountOf(carriedMinor),
    };
  });
