import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { combineSum } from '#shared/money/combine.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';

/** What the filed returns of a fiscal year's quarters ask to be paid; the annual tax takes it off. */
export function beyanEdilenGeciciVergi(
  db: Db,
  companyId: string,
  ofYear: readonly TaxQuarter[],
): Figure | null {
  const { taxQuarterNamed } = companyYears(db, companyId);
  const quarters = ofYear.filter(({ label, startDate }) => taxQuarterNamed(label)?.startDate === startDate);
  const filed = new Map(
    listDeclarations(db, { companyId, kinds: ['gecici'], statuses: ['verildi'] }).map((row) => [
      row.periodLabel,
      row,
    ]),
  );
  const known = quarters.flatMap(({ label }, place) => (filed.has(label) ? place : []));
  // Between two that are filed none can be missing; before and after them the company may have owed none.
  const owed = quarters.slice(known[0] ?? quarters.length, (known.at(-1) ?? -1) + 1);
  const parts = owed.map(({ label }) => {
    const row = filed.get(label);
    const { odenecekMinor } = row ? storedTotals(row) : {};
    if (!row || odenecekMinor === undefined)
      return missing('', [], [`${label} geçici vergi beyannamesinde ödenecek vergi`], 'para');
    const amount = fromMinor(odenecekMinor);
    const source = src('kayit', row.id, `Geçici vergi beyannamesi ${label}`, {
      amount,
      table: 'declarations',
    });
    return figure(amount, [source], { unit: 'para' });
  });
  return parts.some(({ value }) => value) ? combineSum(parts, 'para') : null;
}
