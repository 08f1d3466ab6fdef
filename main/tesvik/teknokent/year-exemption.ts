// What the calculation files of a technopark's exemption come to for a year or a part of it.
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { combineSum } from '#shared/money/combine.ts';
import type { Figure } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import type { Db } from '../../db/connection.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listTgbRevenues } from '../../db/stores/tesvik/teknokent/lines.ts';
import { listTgbCalculations, type TgbCalculationRow } from '../../db/stores/tesvik/teknokent/records.ts';
import { afterMissedDuty } from '../girisim/missed-duty.ts';
import { buildIstisna } from './exemption.ts';

/** Both days belong to it. */
export interface DateRange {
  from: string;
  to: string;
}

type ZoneFile = Pick<TgbCalculationRow, 'id' | 'title' | 'periodFrom' | 'periodTo'>;

export const overlaps = (
  { from, to }: DateRange,
  period: Pick<ZoneFile, 'periodFrom' | 'periodTo'>,
): boolean => period.periodFrom <= to && period.periodTo >= from;

/** A quarter's file says again what the year's file already holds. */
const outermost = <Period extends Pick<ZoneFile, 'id' | 'periodFrom' | 'periodTo'>>(
  files: readonly Period[],
): Period[] =>
  files.filter(
    (file, index) =>
      !files.some(
        (other, place) =>
          other.id !== file.id &&
          other.periodFrom <= file.periodFrom &&
          other.periodTo >= file.periodTo &&
          // Of two for the same days the first listed counts.
          (other.periodFrom < file.periodFrom || other.periodTo > file.periodTo || place < index),
      ),
  );

/** Why a file's income can't be added to that of the others: some of its days count elsewhere, too. */
export function countsTwice(file: ZoneFile, files: readonly ZoneFile[], range: DateRange): string | null {
  if (file.periodFrom < range.from || file.periodTo > range.to)
    return `“${file.title}” hesabı bu dosyanın hesap dönemini aşıyor; dönemi yıla göre düzeltin.`;
  const other = files.find(
    (each) => each.id !== file.id && overlaps({ from: file.periodFrom, to: file.periodTo }, each),
  );
  return other
    ? `“${file.title}” ve “${other.title}” hesaplarının günleri birbirine biniyor; ortak günlerin kazancı iki kez toplanır. Birini düzeltin ya da arşivleyin.`
    : null;
}

/** The days of a range that none of its files holds. */
function daysWithoutFile(
  { from, to }: DateRange,
  files: readonly Pick<ZoneFile, 'periodFrom' | 'periodTo'>[],
): DateRange[] {
  const gaps: DateRange[] = [];
  let next = from;
  for (const { periodFrom, periodTo } of files.toSorted((a, b) => a.periodFrom.localeCompare(b.periodFrom))) {
    if (periodFrom > next) gaps.push({ from: next, to: addDays(periodFrom, -1) });
    if (periodTo >= next) next = addDays(periodTo, 1);
  }
  return next > to ? gaps : [...gaps, { from: next, to }];
}

/** A year's research deduction, its tax form and its sworn adviser's file all ask for the same. */
const reckoned = knownUntilWritten<Figure>();

function* exemptIncomeOf(db: Db, file: TgbCalculationRow): Steps<Figure> {
  const known = reckoned(db);
  const income = known.get(file.id) ?? (yield* buildIstisna(db, file)).exemption.exemptIncome;
  known.set(file.id, income);
  return income;
}

interface ZoneExemption {
  parts: { file: TgbCalculationRow; exemptIncome: Figure; outdated: string | null }[];
  /** Some of the range's income lies on days that no file holds. */
  isPartial: boolean;
}

/** The exempt income of a range, by those of a company's files that hold its days, each day once. */
export function* zoneExemption(
  db: Db,
  companyId: string,
  range: DateRange,
  all: readonly TgbCalculationRow[],
): Steps<ZoneExemption> {
  const files = outermost(all.filter((file) => overlaps(range, file)));
  const isPartial = daysWithoutFile(range, files).some(
    (days) => listTgbRevenues(db, { companyIds: [companyId], ...days, limit: 1 }).length > 0,
  );
  const parts: ZoneExemption['parts'] = [];
  for (const file of files) {
    const exemptIncome = yield* exemptIncomeOf(db, file);
    parts.push({ file, exemptIncome, outdated: countsTwice(file, files, range) });
  }
  return { parts, isPartial };
}

/** What a company's files exempt of the income between two days; none without any. */
export function* exemptIncomeWithin(
  db: Db,
  companyId: string,
  { from, to }: DateRange,
): Steps<Figure | null> {
  const files = listTgbCalculations(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ periodFrom, periodTo }) => periodFrom >= from && periodTo <= to,
  );
  if (!files.length) return null;
  const { parts, isPartial } = yield* zoneExemption(db, companyId, { from, to }, files);
  const sum = combineSum(
    parts.map(({ file: { id, title }, exemptIncome, outdated }) => {
      const source = src('kayit', id, `Teknokent istisna hesabı “${title}”`, { table: 'tgb_calculations' });
      return settledFigure({ ...exemptIncome, sources: [source] }, outdated);
    }),
    'para',
  );
  return isPartial ? settledFigure(sum, 'İstisna hesabı olmayan aylarda da proje geliri var.') : sum;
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
  const whole = yield* exemptIncomeWithin(db, companyId, { from, to });
  if (!whole?.value?.gt(0)) return null;
  const duty = { companyId, regime: 'tgb_4691', incomeYear: year, yearEnd: endDate } as const;
  return 'today' in moment ? afterMissedDuty(db, duty, whole, moment.today) : whole;
}
