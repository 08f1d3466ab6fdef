/*
 * Raises one finding when the filed corporate return of a closed year disagrees with the records.
 * `toldOf` decides whether there is anything to tell and `itemOf` words it. `annualFindings` uses
 * `toldOf` both for what it reports as read and for what it writes, so the two rest on the same
 * test.
 */
import type { FindingItem } from '#engine/bulgu/item.ts';
import { BULGU_ALT_TUR_BEYAN } from '#shared/bulgu/sources.ts';
import { yearLeftBehind } from '../../beyanname/records/annual-return.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import type { RunControl } from '../../bulgu/run-controls.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import { kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

/** What is told of the corporate return of the year that a period closes. */
function toldOf(db: Db, companyId: string, period: FiscalPeriodRow | undefined) {
  // A period from January to June of a calendar year stops here; only the one that closes its
  // fiscal year goes on.
  if (!period || !companyYears(db, companyId).closesYear(period)) return null;
  const filed = kurumlarDeclarationOf(db, companyId, period.id, period.year);
  // Stays false unless the return has the status `verildi`, so a draft isn't compared with the
  // records.
  const text = filed?.status === 'verildi' && yearLeftBehind(db, filed);
  return filed && text ? { id: filed.id, periodLabel: filed.periodLabel, text } : null;
}

/**
 * The key is made from the period label, not from the return's id, so it stays the same if another
 * return takes over for that period. The id is kept in `sourceRef` and `restsOn`.
 */
const itemOf = ({ id, periodLabel, text }: NonNullable<ReturnType<typeof toldOf>>) =>
  ({
    anahtar: `kurumlar_beyan:${periodLabel}`,
    severity: 'yuksek',
    title: `${periodLabel} kurumlar vergisi beyannamesi kayıtlara uymuyor`,
    description: text,
    action: 'Beyannameyi kayıtlarla karşılaştırın; yanlış olan tarafı düzeltin.',
    basis: 'KVK md. 9, 11 ve 34',
    subType: BULGU_ALT_TUR_BEYAN,
    sourceRef: `declarations:${id}`,
    restsOn: [id],
  }) satisfies FindingItem;

/** Whether the year's corporate return has the costs, losses and prepaid tax of its records: told though nobody asked for an audit. */
export const annualFindings: RunControl = {
  ad: 'Kurumlar vergisi beyannamesi',
  okunan: ({ db, company, period }) => toldOf(db, company.id, period),
  hazirla(run, ctx) {
    // All reading happens while preparing; the function returned below only writes what was found
    // here.
    const told = toldOf(ctx.db, run.companyId, findById(ctx, fiscalPeriods, run.periodId));
    return () =>
      writeViewFindings(ctx, run, {
        sourceType: 'denetim_vdk',
        scopeKey: 'kurumlar-beyan',
        items: told ? [itemOf(told)] : [],
        unjudged: [],
      });
  },
};
