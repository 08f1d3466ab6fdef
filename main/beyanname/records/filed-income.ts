/*
 * Lists a company's filed returns as uniform records of profit, base and tax, each with its period
 * and dates. Every row is first given one of three kinds, and a row that fits none is dropped
 * before its stored totals are read.
 */
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { granularityOf } from '#shared/sirket/periods/period-label.ts';
import type { FiledIncome } from '../../analiz/defter/filed-income.ts';
import type { Db } from '../../db/connection.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';

/** A person's yearly return, which has no kind of its own. */
export const isAnnualIncomeTax = ({ kind, note, periodLabel }: DeclarationRow): boolean =>
  kind === 'diger' && otherTaxIn(note) === 'gelir' && granularityOf(periodLabel) === 'yil';

/**
 * Corporate and personal yearly returns both become `yillik`. Null leaves out a `diger` record of
 * another tax and a `kurumlar` one whose label is no year.
 */
function kindOf(row: DeclarationRow): FiledIncome['kind'] | null {
  const { kind, periodLabel } = row;
  if (kind === 'gecici' || kind === 'muhtasar') return kind;
  const isAnnual = kind === 'kurumlar' && granularityOf(periodLabel) === 'yil';
  return isAnnual || isAnnualIncomeTax(row) ? 'yillik' : null;
}

/** What the company's returns in force say of its profit and of the tax that it withheld. */
export const filedIncomeReturns = (db: Db, companyId: string): FiledIncome[] =>
  listDeclarations(db, {
    companyId,
    kinds: ['gecici', 'muhtasar', 'kurumlar', 'diger'],
    statuses: ['verildi'],
  }).flatMap((row) => {
    const kind = kindOf(row);
    if (!kind) return [];
    // The tax of a `muhtasar` return is its total, or what is payable where no total is stored.
    const { ticariKarMinor, matrahMinor, hesaplananMinor, toplamMinor, odenecekMinor } = storedTotals(row);
    // An amount that the return lacks stays null, apart from a stated zero.
    const amountOf = (minor: number | undefined) => (minor === undefined ? null : fromMinor(minor));
    return {
      id: row.id,
      filedOn: row.filedAt ?? row.createdAt,
      notedAt: row.updatedAt,
      kind,
      periodLabel: row.periodLabel,
      periodId: row.periodId,
      profit: amountOf(ticariKarMinor),
      base: amountOf(matrahMinor),
      tax: amountOf(kind === 'muhtasar' ? (toplamMinor ?? odenecekMinor) : hesaplananMinor),
    };
  });
