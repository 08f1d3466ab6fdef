/*
 * Works out what a report's file name tells of its subject: the code of one company and a label
 * for the time covered. A stored period comes first for the label, then a month or year among the
 * parameters, then a single day.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { FileSubject } from '#shared/rapor/file-name.ts';
import { type ReportParamSpec, textParam } from '#shared/rapor/params.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../db/connection.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { ReportOrigin } from './build.ts';
import { tekTarih } from './kunye.ts';

export const companyOfFile = (db: Db, companyId: string | null | undefined): FileSubject => ({
  company: companyId && getCompany(db, companyId)?.code,
});

/** The report's own company, or the only one of which it tells; its period, month, year or day. */
export function fileSubject(
  db: Db,
  {
    companyId,
    companyIds,
    periodId,
    params,
  }: Pick<ReportOrigin, 'companyId' | 'companyIds' | 'periodId' | 'params'>,
  specs: readonly ReportParamSpec[],
  now: Date,
): FileSubject {
  const period = periodId && getFiscalPeriod(db, periodId);
  // The month is found by its type, so its key may differ between reports; the year is read under
  // the fixed key 'yil'.
  const month = specs.find(({ type }) => type === 'ay');
  const day = tekTarih(params, specs);
  // With two companies and no companyId, the company stays null. A report whose only time is the
  // day 2025-03-05 gets no label when made on that day, but that date when made a day later.
  return {
    ...companyOfFile(db, companyId ?? (companyIds.length === 1 ? companyIds[0] : null)),
    label: period
      ? formatPeriod(period)
      : ((month && textParam(params, month.key)) ??
        textParam(params, 'yil') ??
        // The name tells the day of its making anyhow.
        (day === localDateIso(now) ? null : day)),
  };
}
