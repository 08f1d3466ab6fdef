import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';

/** What the filed returns of a fiscal year's quarters ask to be paid; the annual tax takes it off. */
export function beyanEdilenGeciciVergi(
  db: Db,
  companyId: string,
  quarters: readonly TaxQuarter[],
): Figure | null {
  const labels = new Set(quarters.map(({ label }) => label));
  const parts = listDeclarations(db, { companyId, kinds: ['gecici'], statuses: ['verildi'] }).flatMap(
    ({ id, periodLabel, totalsJson }) => {
      const { odenecekMinor } = labels.has(periodLabel) ? storedTotals({ totalsJson }) : {};
      return odenecekMinor === undefined ? [] : { id, periodLabel, amount: fromMinor(odenecekMinor) };
    },
  );
  if (!parts.length) return null;
  const sources = parts.map(({ id, periodLabel, amount }) =>
    src('kayit', id, `Geçici vergi beyannamesi ${periodLabel}`, { amount, table: 'declarations' }),
  );
  return figure(topla(parts.map(({ amount }) => amount)), sources, { unit: 'para' });
}
