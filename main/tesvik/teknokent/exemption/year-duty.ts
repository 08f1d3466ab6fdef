// Law 4691 add. art. 3: a year's exemption obliges to invest a part of it, in however many files it was worked out.
import type { Steps } from '#shared/data/steps.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { type ArisingDuty, arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import type { Db } from '../../../db/connection.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { listTgbCalculations, type TgbCalculationRow } from '../../../db/stores/tesvik/teknokent/records.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { dutiesOfYear, isOwedByPartners, recordedDuty } from '../../girisim/recorded.ts';
import { exemptIncomeWithin } from './year-exemption.ts';

interface IncomeYear {
  /** By its name, as the recorded duty has it. */
  incomeYear: number;
  startDate: string;
  endDate: string;
}

export interface ExemptYear {
  companyId: string;
  incomeYear: number;
  yearEnd: string;
  exempt: Figure;
}

/** The fiscal year of a file whose duty can be told: it is over, or the file goes to its last day. */
export function yearToInvestFor(
  db: Db,
  { companyId, periodTo }: Pick<TgbCalculationRow, 'companyId' | 'periodTo'>,
  today: string,
): IncomeYear | null {
  const years = companyYears(db, companyId);
  const { startDate, endDate } = years.fiscalYearAt(periodTo);
  if (endDate >= today && periodTo !== endDate) return null;
  return { incomeYear: years.nameAt(endDate), startDate, endDate };
}

export function* exemptYear(
  db: Db,
  companyId: string,
  { incomeYear, startDate: from, endDate: to }: IncomeYear,
): Steps<ExemptYear | null> {
  const exempt = yield* exemptIncomeWithin(db, companyId, { from, to });
  return exempt && { companyId, incomeYear, yearEnd: to, exempt };
}

/** Nobody finalises an exemption: it stands once its year is over. */
export function* exemptYears(
  db: Db,
  companyIds: readonly string[] | null,
  today: string,
): Steps<(ExemptYear & { /** The last of its files. */ fileId: string })[]> {
  const last = new Map<string, { file: TgbCalculationRow; year: IncomeYear }>();
  for (const file of listTgbCalculations(db, { companyIds, statuses: ['aktif'] })) {
    const year = file.periodTo < today ? yearToInvestFor(db, file, today) : null;
    const key = `${file.companyId} ${year?.endDate}`;
    if (year && file.periodTo > (last.get(key)?.file.periodTo ?? '')) last.set(key, { file, year });
  }
  const found = [];
  for (const { file, year } of last.values()) {
    const exempt = yield* exemptYear(db, file.companyId, year);
    if (exempt) found.push({ ...exempt, fileId: file.id });
  }
  return found;
}

/** What of a year's duty nobody has recorded yet. */
export function exemptionDuty(db: Db, year: ExemptYear | null, today: string): ArisingDuty | null {
  if (!year?.exempt.value) return null;
  const { companyId, incomeYear, yearEnd } = year;
  const benefit = {
    regime: 'tgb_4691',
    label: `${incomeYear} teknokent istisnası`,
    incomeYear,
    yearEnd,
    amountMinor: decimalToMinor(year.exempt.value),
    byPartners: isOwedByPartners(db, companyId),
  } as const;
  // Which partners owe anything, only their records tell.
  if (benefit.byPartners && dutiesOfYear(db, companyId, benefit).length) return null;
  const { set } = legalParameterSet(db);
  return arisingDuty(benefit, set, today, recordedDuty(db, companyId, benefit, { set, today }));
}
