import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { labelOfMonths } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../db/connection.ts';
import { currentDeclaration, type DeclarationRow } from '../../db/stores/beyanname/declarations.ts';

export interface FiledVatCarry {
  devreden: Decimal;
  /** What it asks back. */
  iade: Decimal;
  /** Both together; unknown where the return has neither a refund nor tax to pay. */
  iadedenOnce: Decimal | null;
  source: SourceRef;
  row: DeclarationRow;
}

/** The month's own return, or that of the quarter that ends with it. */
function labelsOf(lastMonth: string): string[] {
  const [year = 0, month = 0] = lastMonth.split('-').map(Number);
  return [lastMonth, labelOfMonths({ year, month: month - 2 }, { year, month }) ?? lastMonth];
}

/** The VAT that the last return filed before a day carries over (KDVK art. 29/2); one that has tax to pay carries nothing. */
export function beyanEdilenKdvDevri(db: Db, companyId: string, firstDay: string): FiledVatCarry | null {
  for (const label of new Set(labelsOf(monthOf(addDays(firstDay, -1))))) {
    const row = currentDeclaration(db, companyId, 'kdv1', label, { includeDraft: false });
    if (!row) continue;
    const { devredenMinor, odenecekMinor, iadeMinor } = storedTotals(row);
    const minor = devredenMinor ?? (odenecekMinor ? 0 : null);
    if (minor === null) continue;
    const devreden = fromMinor(minor);
    const source = src('kayit', row.id, `Verilen KDV beyannamesi (${label}, sonraki döneme devreden)`, {
      amount: devreden,
      table: 'declarations',
    });
    const iade = fromMinor(iadeMinor ?? 0);
    const iadedenOnce = iadeMinor === undefined && !odenecekMinor ? null : devreden.plus(iade);
    return { devreden, iade, iadedenOnce, source, row };
  }
  return null;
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
