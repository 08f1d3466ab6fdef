/*
 * Adds up the withheld tax of the company's counting wage runs in the months that the period
 * touches, leaving out people who had lost their place by the month of the run. The runs are
 * narrowed first, so that workplaces and people are read only when some are left to judge.
 */
import { monthOf } from '#shared/dates/months.ts';
import { sumMinor } from '#shared/money/minor.ts';
import type { Db } from '../../db/connection.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { listArgePersonnel, listCountingArgeRuns } from '../../db/stores/tesvik/personel/records.ts';
import { certifiedWorkplaces } from '../arge/certificates.ts';
import { lostPlaceOf } from './incentive.ts';
import { namesOf } from './views.ts';

/**
 * What the wage incentives on record waive of a period's withheld tax. Who had left by then has earned the month under
 * another record, whose result counts.
 */
export function waivedWageTax(
  db: Db,
  companyId: string,
  { startDate, endDate }: Pick<FiscalPeriodRow, 'startDate' | 'endDate'>,
): bigint {
  // Both end months count whole, even where the period begins or ends within one. Runs with null
  // or zero tax drop out here.
  const runs = listCountingArgeRuns(db, companyId).filter(
    ({ periodKey, withholdingMinor }) =>
      withholdingMinor && periodKey >= monthOf(startDate) && periodKey <= monthOf(endDate),
  );
  if (!runs.length) return 0n;
  const workplaces = certifiedWorkplaces(db, companyId, namesOf(db, companyId).workplaces);
  const people = new Map(listArgePersonnel(db, { companyIds: [companyId] }).map((row) => [row.id, row]));
  const holds = ({ personnelId, periodKey: period }: (typeof runs)[number]) => {
    // A run whose person isn't among the listed personnel still counts; only a known person with a
    // lost place takes it out.
    const person = people.get(personnelId);
    return !person || lostPlaceOf(db, person, { workplaces, period }) === null;
  };
  return sumMinor(runs.filter(holds).map(({ withholdingMinor }) => withholdingMinor));
}
