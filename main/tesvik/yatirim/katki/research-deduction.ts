// The research deduction comes off the earnings first: the reduced rate applies to no more than it leaves.

import { atOnce, type Steps } from '#shared/data/steps.ts';
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { formatTRY } from '#shared/text/display.ts';
import { sifirAlti, topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../../db/connection.ts';
import { type ArgePeriodRow, listArgeIndPeriods } from '../../../db/stores/tesvik/arge/records.ts';
import type { ContributionUseRow } from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { exemptIncomeOf } from '../../arge/calculation.ts';
import { periodDto } from '../../arge/dto.ts';
import { settledResearch } from '../../arge/settled.ts';
import { reducedBaseOf } from './past-years.ts';

interface YearOfCompany {
  companyId: string;
  year: number;
  /** What the ledger takes at the reduced rate. */
  claimed: Decimal;
}

interface FinalisedResearch {
  period: ArgePeriodRow;
  earnings: Decimal | null;
  used: Decimal;
  /** How sure the amount was when it was finalised. */
  surety: Pick<FigureDto, 'status' | 'missing' | 'note'>;
  /** Why it no longer fits. */
  outdated: string | null;
}

/** The deductions of a company's finalised periods of a year, of each kind one. */
export function* finalisedResearch(db: Db, companyId: string, year: number): Steps<FinalisedResearch[]> {
  const periods = listArgeIndPeriods(db, { companyIds: [companyId], statuses: ['aktif'], year });
  const moment = { today: lawDayOf(year), set: legalParameterSet(db).set };
  return (yield* settledResearch(db, periods, moment)).flatMap(({ period, result, outdated }) => {
    const earnings = result.deduction.earnings?.value;
    const { value: used, status, missing, note } = result.totalUsed;
    const surety = { status, missing, note };
    return used ? [{ period, earnings: earnings ? D(earnings) : null, used: D(used), surety, outdated }] : [];
  });
}

/** What a year's finalised research deduction and the exemptions beside it leave of the earnings. */
function* leftByResearch(db: Db, own: readonly (FinalisedResearch & { earnings: Decimal })[]) {
  const used = topla(own.map((one) => one.used));
  // The deductions of one period share its earnings; a year may have several periods.
  const periods = [...new Map(own.map((one) => [one.period.periodFrom, one])).values()];
  const exempt = { certainly: ZERO, perhaps: ZERO };
  for (const { period } of periods) {
    const { exemptIncome } = yield* exemptIncomeOf(db, period, periodDto(period).taxInput);
    if (!exemptIncome) continue;
    const kind = exemptIncome.isLeftIn ? 'certainly' : 'perhaps';
    exempt[kind] = exempt[kind].plus(exemptIncome.amount);
  }
  const left = topla(periods.map(({ earnings }) => earnings))
    .minus(used)
    .minus(exempt.certainly);
  return { used, exempt, left: sifirAlti(left), leastLeft: sifirAlti(left.minus(exempt.perhaps)) };
}

/** Warns of years whose finalised research deduction leaves a smaller base than the ledger takes. */
export function researchWarnings(db: Db, years: readonly YearOfCompany[]): string[] {
  return years.flatMap(({ companyId, year, claimed }) => {
    const own = atOnce(finalisedResearch(db, companyId, year)).flatMap(({ earnings, ...one }) =>
      one.period.periodKind === 'yillik' && earnings ? { ...one, earnings } : [],
    );
    if (!own.length) return [];
    const { used, exempt, left, leastLeft } = atOnce(leftByResearch(db, own));
    const outdated = own.flatMap((one) => one.outdated ?? []);
    if (claimed.lessThanOrEqualTo(leastLeft)) return outdated;
    const research = `${year}: kesinleşmiş Ar-Ge / tasarım indirimi (${formatTRY(used)})`;
    const others = (amount: Decimal) =>
      `teknokent, patent, hizmet ihracatı ve yatırımcı istisna ve indirimleri (${formatTRY(amount)})`;
    const taken = `deftere indirimli oranla yazılan matrah ${formatTRY(claimed)}.`;
    return [
      ...outdated,
      claimed.greaterThan(left)
        ? `${research}${exempt.certainly.isZero() ? '' : ` ile ${others(exempt.certainly)}`} düşülünce kalan matrah ${formatTRY(left)}; ${taken} Kullanım kayıtlarını düzeltin.`
        : `${research} hesabında "İndirim öncesi kazanç" ${others(exempt.perhaps)} düşülmeden yazıldıysa kalan matrah ${formatTRY(leastLeft)}; ${taken} Kazancı kontrol edin.`,
    ];
  });
}

/** The bases that active records add up to, by company and year. */
export const claimedYears = (uses: readonly ContributionUseRow[]): YearOfCompany[] =>
  [
    ...Map.groupBy(
      uses.filter(({ status }) => status === 'aktif'),
      ({ companyId, period }) => `${companyId} ${periodYear(period)}`,
    ).values(),
  ].flatMap((ofYear) => {
    const [first] = ofYear;
    return first
      ? [
          {
            companyId: first.companyId,
            year: periodYear(first.period),
            claimed: topla(ofYear.map(reducedBaseOf)),
          },
        ]
      : [];
  });
