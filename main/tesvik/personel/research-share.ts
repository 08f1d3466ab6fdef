// What of an insured person's earnings the premium support for research staff covers.
import type { Steps } from '#shared/data/steps.ts';
import { daysHeld, monthSpan } from '#shared/dates/span.ts';
import { D, ZERO } from '#shared/money/decimal.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { employmentOf } from '#shared/tesvik/personel/segments.ts';
import { wageCoverageOf } from '#shared/tesvik/personel/wage-share.ts';
import type { ResearchShares } from '../../bordro/sgk/research-share.ts';
import type { Db } from '../../db/connection.ts';
import {
  isPaidRun,
  listArgePersonnel,
  listCountingArgeRuns,
} from '../../db/stores/tesvik/personel/records.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { lostPlaceOf } from './incentive.ts';
import { loadStaffMonth } from './month.ts';

/** By the month's time records; where they leave it open, by the wage incentive that was saved for it. */
export function* researchSharesOf(db: Db, companyId: string, period: string): Steps<ResearchShares> {
  const staff = listArgePersonnel(db, { companyIds: [companyId] });
  if (!staff.some(({ sgkEmployeeId }) => sgkEmployeeId)) return new Map();
  const reader = new ParameterReader(legalParameterSet(db).set);
  const month = yield* loadStaffMonth(db, reader, companyId, period);
  const saved = new Map(
    listCountingArgeRuns(db, companyId)
      .filter((run) => run.periodKey === period && isPaidRun(run))
      .map((run) => [run.personnelId, run]),
  );
  const parts = month.people.flatMap((own) => {
    const { id, sgkEmployeeId } = own.person;
    if (!sgkEmployeeId) return [];
    const run = saved.get(id);
    const ofRun = run?.grossMinor ? D(run.coveredWageMinor ?? 0).div(run.grossMinor) : null;
    // Who moves within the month has a record for each of his places.
    const days = daysHeld(employmentOf(own.person), monthSpan(period));
    const isOutside = own.status?.role === 'kapsam_disi' || lostPlaceOf(db, own.person, month) !== null;
    const { lower, upper, unverifiedMinutes } = wageCoverageOf(own);
    // Whoever answers for the support says of the time left open that it was research.
    const share = unverifiedMinutes.isZero() ? (lower ?? ofRun) : (ofRun ?? upper);
    return { sgkEmployeeId, days, share: isOutside ? ZERO : share };
  });
  return new Map(
    [...Map.groupBy(parts, ({ sgkEmployeeId }) => sgkEmployeeId)].flatMap(([id, ofPerson]) => {
      const all = ofPerson.reduce((sum, { days }) => sum + days, 0);
      if (!all || ofPerson.some(({ share }) => share === null)) return [];
      const covered = ofPerson.reduce((sum, { days, share }) => sum.plus((share ?? ZERO).times(days)), ZERO);
      return [[id, covered.div(all)] as const];
    }),
  );
}
