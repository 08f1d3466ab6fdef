// What the calculation files of a technopark's exemption come to for a year or a part of it.
import type { Steps } from '#shared/data/steps.ts';
import type { Figure } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import type { Exemption } from '#shared/tesvik/teknokent/exemption.ts';
import type { Db } from '../../../db/connection.ts';
import { knownUntilWritten } from '../../../db/stores/known-until-written.ts';
import { namedFiscalYear } from '../../../db/stores/sirket/fiscal-years.ts';
import { listTgbRevenues } from '../../../db/stores/tesvik/teknokent/lines.ts';
import {
  listTgbCalculations,
  listTgbPoolLines,
  type TgbCalculationRow,
} from '../../../db/stores/tesvik/teknokent/records.ts';
import { afterMissedDuty } from '../../girisim/missed-duty.ts';
import { exemptionOf } from './calculation.ts';
import { countsTwice, type DateRange, daysWithoutFile, outermost, overlaps } from './file-days.ts';

const MORE_INCOME = 'İstisna hesabı olmayan aylarda da proje geliri var.';

/** A year's research deduction, its tax form and its sworn adviser's file all ask for the same. */
const reckoned = knownUntilWritten<Reckoned>();

type Reckoned = Pick<Exemption, 'exemptIncome' | 'loss'>;

function* reckon(db: Db, companyId: string, files: readonly TgbCalculationRow[]): Steps<Reckoned> {
  const known = reckoned(db);
  const key = files.map(({ id, periodTo }) => `${id} ${periodTo}`).join(' ');
  const result = known.get(key) ?? (yield* exemptionOf(db, companyId, files)).exemption;
  known.set(key, { exemptIncome: result.exemptIncome, loss: result.loss });
  return result;
}

/** The exempt income of a range, by those of a company's files that hold its days; none without any. */
export function* zoneExemption(
  db: Db,
  companyId: string,
  range: DateRange,
  all: readonly TgbCalculationRow[],
): Steps<{
  exemptIncome: Figure /** Of the exempt activity; none where it earned. */;
  loss: Figure | null;
  outdated: string | null;
} | null> {
  const files = outermost(all.filter((file) => overlaps(range, file)));
  if (!files.length) return null;
  const hasMore = daysWithoutFile(range, files).some(
    (days) => listTgbRevenues(db, { companyIds: [companyId], ...days, limit: 1 }).length > 0,
  );
  const { exemptIncome, loss } = yield* reckon(db, companyId, files);
  const sources = files.map(({ id, title }) =>
    src('kayit', id, `Teknokent istisna hesabı “${title}”`, { table: 'tgb_calculations' }),
  );
  const outdated = [...new Set(files.flatMap((file) => countsTwice(file, files, range) ?? []))].join(' ');
  const known = (one: Figure) => settledFigure({ ...one, sources }, hasMore ? MORE_INCOME : null);
  return { exemptIncome: known(exemptIncome), loss: loss && known(loss), outdated: outdated || null };
}

/**
 * The files of a part of a fiscal year. Where those that end within it leave some of its days out, one for more of the year
 * has them: its lines are dated. The costs of the whole company aren't, so that a file which names such is left aside.
 */
export function filesWithin(
  db: Db,
  companyId: string,
  range: DateRange,
  yearEnd: string,
): { files: readonly TgbCalculationRow[]; leftAside: readonly TgbCalculationRow[] } {
  const ofYear = listTgbCalculations(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ periodFrom, periodTo }) => periodFrom >= range.from && periodFrom <= range.to && periodTo <= yearEnd,
  );
  const within = ofYear.filter(({ periodTo }) => periodTo <= range.to);
  if (!daysWithoutFile(range, within).length) return { files: within, leftAside: [] };
  const beyond = ofYear.filter(({ periodTo }) => periodTo > range.to);
  const leftAside = beyond.filter(({ id }) => listTgbPoolLines(db, [id]).length > 0);
  const cut = beyond.filter((file) => !leftAside.includes(file));
  return { files: [...within, ...cut.map((file) => ({ ...file, periodTo: range.to }))], leftAside };
}

function* exemptionWithin(db: Db, companyId: string, range: DateRange, yearEnd = range.to) {
  return yield* zoneExemption(db, companyId, range, filesWithin(db, companyId, range, yearEnd).files);
}

/** What a company's files exempt of the income between two days; none without any. */
export function* exemptIncomeWithin(
  db: Db,
  companyId: string,
  range: DateRange,
  yearEnd?: string,
): Steps<Figure | null> {
  const zone = yield* exemptionWithin(db, companyId, range, yearEnd);
  return zone && settledFigure(zone.exemptIncome, zone.outdated);
}

/** What the exempt activity has lost in a fiscal year, or up to one of its days: the other earnings don't bear it (KVK art. 5/3). */
export function* teknokentZarari(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  year: number,
  until?: string,
): Steps<Figure | null> {
  const { startDate: from, endDate } = namedFiscalYear(db, companyId, year, periodId);
  const zone = yield* exemptionWithin(db, companyId, { from, to: until ?? endDate }, endDate);
  return zone?.loss ? settledFigure(zone.loss, zone.outdated) : null;
}

/** What a technopark exempts of a fiscal year's income up to one of its days, or what is left of the whole year's today; none without any. */
export function* teknokentIstisnasi(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  year: number,
  moment: { until: string } | { today: string },
): Steps<Figure | null> {
  const { startDate: from, endDate } = namedFiscalYear(db, companyId, year, periodId);
  const to = 'until' in moment ? moment.until : endDate;
  const whole = yield* exemptIncomeWithin(db, companyId, { from, to }, endDate);
  if (!whole?.value?.gt(0)) return null;
  const duty = { companyId, regime: 'tgb_4691', incomeYear: year, yearEnd: endDate } as const;
  return 'today' in moment ? afterMissedDuty(db, duty, whole, moment.today) : whole;
}
