import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { vatContradiction } from '#shared/beyanname/records/vat-result.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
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
import { type CarryError, calculatedCarry, errorAfter } from '../../vergi/girdiler/saved.ts';

type ReadReturn = Pick<DeclarationRow, 'companyId' | 'periodLabel' | 'totalsJson' | 'updatedAt' | 'filedAt'> &
  FromCalculation;
type FromCalculation = Pick<DeclarationRow, 'totalsJson'> & Partial<Pick<DeclarationRow, 'taxCalculationId'>>;

/** What was carried into a return, as that one knew it: of a later correction `correctedSince` tells. */
function carriedInto(db: Db, row: ReadReturn): number | null {
  const taken = takenByCalculation(db, row);
  if (taken !== null) return taken;
  const [firstMonth] = monthsOfPeriod(row.periodLabel);
  const before = firstMonth && filedBefore(db, row.companyId, `${firstMonth}-01`);
  return before ? carriedBy(knownTo(db, row, before) ?? before) : null;
}

/** Why a return's amounts can't all be right. */
export const contradictionOf = (db: Db, row: ReadReturn): string | null =>
  vatContradiction(storedTotals(row), carriedInto(db, row));

/**
 * One with more VAT reckoned than deducted carries nothing on, whatever it says is to be paid, unless it forgot more than
 * that.
 */
function carryInDoubt(db: Db, row: DeclarationRow): string | null {
  const { hesaplananMinor = 0, indirilecekMinor = 0, odenecekMinor = 0, devredenMinor } = storedTotals(row);
  const mayCarry =
    devredenMinor || indirilecekMinor > hesaplananMinor || (carriedInto(db, row) ?? 0) > odenecekMinor;
  return mayCarry ? contradictionOf(db, row) : null;
}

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
  /** Why the amount may be none that its return can carry. */
  celiski: string | null;
  /** By how much it would be another amount had every return been corrected with those before it, and why. */
  devirKusuru: () => CarryError | null;
}

/** The month's own return, or that of the quarter that ends with it. */
export function labelsOf(lastMonth: string): string[] {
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
export function knownTo(
  db: Db,
  row: Pick<DeclarationRow, 'updatedAt' | 'filedAt'>,
  inForce: DeclarationRow,
): DeclarationRow | undefined {
  let known: DeclarationRow | undefined = inForce;
  // An office may note a correction only after the return that already went by it.
  const isLater = ({ createdAt, filedAt }: DeclarationRow) =>
    createdAt > row.updatedAt && !(filedAt && row.filedAt && filedAt < row.filedAt);
  while (known && isLater(known)) {
    const replaced = getDeclaration(db, known.replacesId ?? '');
    if (replaced && replaced.createdAt < known.createdAt) known = replaced;
    // An earlier period's first return was filed first, whenever it was noted, unless their days say otherwise.
    else return known.filedAt && row.filedAt ? undefined : known;
  }
  return known;
}

/** What a return took over that was made of a calculation and still has its amounts. */
function takenByCalculation(db: Db, row: FromCalculation): number | null {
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

/** What carries VAT into a month: the return before it, else that month's saved calculation, else the latest before a gap. */
interface CarryBefore {
  periodLabel: string;
  isReturn: boolean;
  isNext: boolean;
  /** As whoever took it over knew it; null when it was noted later. */
  was: number | null;
  now: number;
  /** When it was saved as it is today. */
  since: string;
  error: CarryError | null;
}

type Taker = Pick<DeclarationRow, 'companyId' | 'updatedAt' | 'filedAt'>;

/** Who hasn't recorded a whole year has begun anew. */
const MONTHS_LOOKED_BACK = 12;

function carryBefore(db: Db, taker: Taker, firstMonth: string): CarryBefore | null {
  const { companyId, updatedAt } = taker;
  for (const back of Array(MONTHS_LOOKED_BACK).keys()) {
    const month = addMonths(firstMonth, -back);
    const isNext = back === 0;
    const filed = filedBefore(db, companyId, `${month}-01`);
    const now = filed && carriedBy(filed);
    if (filed && typeof now === 'number') {
      const known = knownTo(db, taker, filed);
      const was = known ? carriedBy(known) : null;
      return {
        periodLabel: filed.periodLabel,
        isReturn: true,
        isNext,
        was,
        now,
        since: filed.createdAt,
        error: carryError(db, filed),
      };
    }
    const saved = calculatedCarry(db, companyId, addMonths(month, -1), updatedAt);
    if (saved) return { ...saved, isReturn: false, isNext };
  }
  return null;
}

/** What a return took over and what is carried into it today, where these differ. */
function otherCarry(db: Db, row: DeclarationRow, before: CarryBefore | null) {
  if (!before) return null;
  const { now, isReturn, isNext } = before;
  const taken = takenByCalculation(db, row);
  const isCalculated = taken !== null && isReturn && isNext;
  // What somebody typed beside a calculation, or after a gap with nothing carried out of it, is his.
  const isOwn = taken !== null && !isCalculated && (isNext ? taken !== before.was : !taken);
  const was = isCalculated ? taken : before.was;
  return was === null || was === now || isOwn ? null : { ...before, was, isCalculated };
}

function whyOther(periodLabel: string, other: NonNullable<ReturnType<typeof otherCarry>>): string {
  const [was, now] = [other.was, other.now].map((minor) => formatTRY(fromMinor(minor)));
  if (other.isCalculated)
    return `${periodLabel} beyannamesi önceki aydan ${was} devraldı; o ayın verilen beyannamesi bugün ${now} devrediyor. ${periodLabel} beyannamesini de düzeltip kaydedin.`;
  const changed = other.isReturn ? 'KDV beyannamesi sonradan düzeltildi' : 'KDV hesabı sonradan yenilendi';
  const taken = other.isNext
    ? `${periodLabel} beyannamesi eski tutarı indirmiş olabilir`
    : `Aradaki ayın devreden KDV’si kayıtlı değil; ${periodLabel} döneminin devraldığı tutar da değişmiş olabilir`;
  return `${other.periodLabel} ${changed}: devreden KDV ${was} yerine ${now}. ${taken}; onu da düzeltip kaydedin.`;
}

const knownBefore = knownUntilWritten<CarryBefore | null>();

function beforeReturn(db: Db, row: DeclarationRow): CarryBefore | null {
  const known = knownBefore(db);
  const found = known.get(row.id);
  if (found !== undefined) return found;
  const [firstMonth] = monthsOfPeriod(row.periodLabel);
  const before = firstMonth ? carryBefore(db, row, firstMonth) : null;
  known.set(row.id, before);
  return before;
}

/** Why a return has to be corrected, too: another amount is carried into it than it took. */
export function correctedSince(db: Db, row: DeclarationRow): string | null {
  const other = otherCarry(db, row, beforeReturn(db, row));
  return other && whyOther(row.periodLabel, other);
}

const knownErrors = knownUntilWritten<CarryError | null>();

/** By how much another amount a return would carry over had all those before it been corrected with one of them, and why. */
function carryError(db: Db, row: DeclarationRow): CarryError | null {
  const known = knownErrors(db);
  const found = known.get(row.id);
  if (found !== undefined) return found;
  const before = beforeReturn(db, row);
  const other = otherCarry(db, row, before);
  const why = other ? whyOther(row.periodLabel, other) : before?.error?.why;
  const since = (other ?? before?.error)?.since ?? '';
  const taken = (other ? other.now - other.was : 0) + (before?.error?.minor ?? 0);
  const error = why
    ? errorAfter({ carried: carriedBy(row) ?? 0, due: dueOf(row) }, { minor: taken, why, since })
    : null;
  known.set(row.id, error);
  return error;
}

/** Deliveries for export defer a part of what is due, which takes up what more is carried over all the same. */
function dueOf(row: DeclarationRow): number {
  const { odenecekMinor = 0, hesaplananMinor = 0, indirilecekMinor } = storedTotals(row);
  return Math.max(odenecekMinor, indirilecekMinor === undefined ? 0 : hesaplananMinor - indirilecekMinor);
}

/** What changed before a gap in the records, since a later month was calculated with what it took over from that. */
export function changedBeforeGap(db: Db, taker: Taker, month: string): CarryError | null {
  const before = carryBefore(db, taker, month);
  if (!before || before.isNext) return null;
  const { was, now, since, error } = before;
  if (was === null || was === now) return error;
  return {
    minor: now - was + (error?.minor ?? 0),
    why: whyOther(month, { ...before, was, isCalculated: false }),
    since,
  };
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
    celiski: carryInDoubt(db, row),
    devirKusuru: () => carryError(db, row),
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

/** What a return's sales owe beyond its deductions, also where deliveries for export defer a part of it. */
function dueBy(db: Db, row: DeclarationRow): number | undefined {
  const { odenecekMinor, hesaplananMinor, indirilecekMinor } = storedTotals(row);
  if (hesaplananMinor === undefined || indirilecekMinor === undefined) return odenecekMinor;
  const due = hesaplananMinor - indirilecekMinor;
  // Some state only their month's own deduction.
  return due <= (odenecekMinor ?? 0) || carriedInto(db, row) ? odenecekMinor : due;
}

/** What the company's VAT returns in force say. */
export function filedReturns(db: Db, companyId: string): FiledVat[] {
  const filed = listDeclarations(db, { companyId, kinds: ['kdv1', 'kdv2'], statuses: ['verildi'] });
  const ownCharge = (periodLabel: string) =>
    filed
      .filter((row) => row.kind === 'kdv2' && row.periodLabel === periodLabel)
      .reduce((sum, row) => sum + (storedTotals(row).odenecekMinor ?? 0), 0);
  return filed
    .filter(({ kind }) => kind === 'kdv1')
    .map((row) => {
      const { matrahMinor, hesaplananMinor, iadeMinor = 0 } = storedTotals(row);
      const amountOf = (minor: number | undefined) => (minor === undefined ? null : fromMinor(minor));
      const carriedMinor = carriedBy(row) ?? undefined;
      const left = (carriedMinor ?? 0) + iadeMinor;
      return {
        id: row.id,
        periodLabel: row.periodLabel,
        base: amountOf(matrahMinor),
        calculated: amountOf(hesaplananMinor),
        balance: amountOf(left ? -left : dueBy(db, row)),
        carried: amountOf(carriedMinor),
        ownCharge: fromMinor(ownCharge(row.periodLabel)),
        filedOn: row.filedAt ?? row.createdAt,
        notedAt: row.updatedAt,
      };
    });
}
