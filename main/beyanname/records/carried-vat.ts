import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { labelOfMonths, monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { FiledVat } from '../../analiz/defter/filed-vat.ts';
import type { Db } from '../../db/connection.ts';
import {
  currentDeclaration,
  type DeclarationRow,
  getDeclaration,
  listDeclarations,
} from '../../db/stores/beyanname/declarations.ts';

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
  /** The same of an earlier return, from which the amount has come through those between. */
  eskiDuzeltme: () => string | null;
}

/** The month's own return, or that of the quarter that ends with it. */
function labelsOf(lastMonth: string): string[] {
  const [year = 0, month = 0] = lastMonth.split('-').map(Number);
  return [lastMonth, labelOfMonths({ year, month: month - 2 }, { year, month }) ?? lastMonth];
}

/** One that has tax to pay carries nothing. */
function carriedBy(row: DeclarationRow): number | null {
  const { devredenMinor, odenecekMinor } = storedTotals(row);
  return devredenMinor ?? (odenecekMinor ? 0 : null);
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

/** What a return took over is what the one before carried when it was filed. */
export function correctedSince(db: Db, row: DeclarationRow): string | null {
  const [firstMonth] = monthsOfPeriod(row.periodLabel);
  const before = firstMonth && filedBefore(db, row.companyId, `${firstMonth}-01`);
  if (!before) return null;
  const taken = knownTo(db, row, before);
  const [was, now] = [taken && carriedBy(taken), carriedBy(before)];
  if (was === undefined || was === null || now === null || was === now) return null;
  return `${before.periodLabel} KDV beyannamesi sonradan düzeltildi: devreden KDV ${formatTRY(fromMinor(was))} yerine ${formatTRY(fromMinor(now))}. ${row.periodLabel} beyannamesi eski tutarı indirmiş olabilir; onu da düzeltip kaydedin.`;
}

/** Goes back for as long as VAT was carried on: a return that had tax to pay took an error no further. */
function correctedEarlier(db: Db, row: DeclarationRow): string | null {
  const [firstMonth] = monthsOfPeriod(row.periodLabel);
  const before = firstMonth && filedBefore(db, row.companyId, `${firstMonth}-01`);
  return before && carriedBy(before) ? (correctedSince(db, before) ?? correctedEarlier(db, before)) : null;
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
    eskiDuzeltme: () => correctedEarlier(db, row),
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
