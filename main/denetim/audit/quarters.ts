/*
 * Supplies a run control that holds the provisional returns filed in a run's fiscal year against
 * the books. quartersFiled selects the returns, quarterOff yields the difference and itemOf words
 * it as a finding. hazirla judges first and hands back a function that writes.
 */
import type { FindingItem } from '#engine/bulgu/item.ts';
import { BULGU_ALT_TUR_BEYAN } from '#shared/bulgu/sources.ts';
import { quarterOff } from '../../beyanname/records/quarter-base.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import type { RunControl } from '../../bulgu/run-controls.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { auditOfPeriod } from '../../db/stores/denetim/audit-risk-runs.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

/** The provisional returns of the fiscal year in which a period lies. */
function quartersFiled(db: Db, companyId: string, period: FiscalPeriodRow): DeclarationRow[] {
  const { taxQuartersOf, fiscalYearOf } = companyYears(db, companyId);
  const labels = taxQuartersOf(fiscalYearOf(period)).map(({ label }) => label);
  // Returns are matched by their exact period label, so the labels of the tax quarters and of the
  // declarations must be spelled alike.
  return listDeclarations(db, { companyId, kinds: ['gecici'], statuses: ['verildi'] }).filter(
    ({ periodLabel }) => labels.includes(periodLabel),
  );
}

/**
 * The key is built from the quarter's label, so it stays the same if another record replaces the
 * return. The record itself is named in sourceRef and restsOn.
 */
const itemOf = ({ id, periodLabel }: DeclarationRow, { text, advice }: { text: string; advice: string }) =>
  ({
    anahtar: `gecici_beyan:${periodLabel}`,
    severity: 'yuksek',
    title: `${periodLabel} geçici vergi beyannamesi defterlere uymuyor`,
    description: text,
    action: advice,
    basis: 'GVK mükerrer md. 120',
    subType: BULGU_ALT_TUR_BEYAN,
    sourceRef: `declarations:${id}`,
    restsOn: [id],
  }) satisfies FindingItem;

/** Whether the books still have the profit and the base of the year's provisional returns: it is told though nobody asked for an audit. */
export const quarterFindings: RunControl = {
  ad: 'Geçici vergi beyannameleri',
  // The version stands beside the id so that an edited return reads differently. The audit's id is
  // here because a saved audit empties the findings below.
  okunan: ({ db, company, period }) => [
    quartersFiled(db, company.id, period).map(({ id, version }) => [id, version]),
    auditOfPeriod(db, company.id, period.id)?.id,
  ],
  hazirla(run, ctx) {
    const { id, companyId, periodId } = run;
    const period = findById(ctx, fiscalPeriods, periodId);
    // A saved audit says it itself.
    const filed =
      period && !auditOfPeriod(ctx.db, companyId, periodId) ? quartersFiled(ctx.db, companyId, period) : [];
    // A return without a difference, or whose difference rests on another run, yields an empty
    // array, which flatMap drops.
    const items = filed.flatMap((row) => {
      const difference = quarterOff(ctx.db, row);
      return difference?.runId === id ? itemOf(row, difference) : [];
    });
    // The write is made even with no items, for instance once an audit has been saved.
    return () =>
      writeViewFindings(ctx, run, {
        sourceType: 'denetim_vdk',
        scopeKey: 'gecici-beyan',
        items,
        unjudged: [],
      });
  },
};
