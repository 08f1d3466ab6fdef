// What each incentive would give for one insured person in one month, whether or not he is eligible.
import { daysInMonth } from '../../dates/months.ts';
import { D, Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { PAYROLL_CODES as CODES } from '../../parametre/payroll-codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import {
  asEstimated,
  inputSource,
  missingMoney,
  missingParameterMessage,
  moneyFigure,
  periodDate,
  readAll,
} from '../calculation.ts';
import { premiumBounds } from '../ucret/compute.ts';
import { plain } from '../ucret/explain.ts';
import { NO_MONTH_LENGTH, type PremiumLimits, premiumDays } from '../ucret/parameters.ts';
import { EXPIRED_INCENTIVES, SGK_INCENTIVES, type SgkIncentive } from './incentives.ts';
import type { IncentiveResult } from './results.ts';

const COVERED_SHORT_TERM_RATE = defined(
  D('0.01'),
  '4447 sayılı Kanun md. 50: kısa vadeli sigorta primi tutarının yüzde biri karşılanır.',
  '2009-10-01',
);

/** Whoever is taken to such a country is insured for no more; the wage alone doesn't tell to which he went. */
const ABROAD_CEILING = defined(
  D(3),
  '5510 sayılı Kanun md. 82: sosyal güvenlik sözleşmesi olmayan ülkelere götürülen işçide üst sınır alt sınırın 3 katıdır.',
  '2014-10-01',
);

/** An incentive as a rate on one of three quantities. */
interface Formula {
  /** Its employees may have the lower ceiling of work abroad. */
  abroad: boolean;
  on: 'kazanc' | 'taban' | 'gun';
  rate: Decimal;
  /** The rate when the points were taken first; none when they can't be added. */
  afterPoints: Decimal | null;
  doubt: string | null;
  sources: SourceRef[];
}

/** A month's legal values, read once for any number of employees. */
export interface IncentiveRates extends PremiumLimits {
  pointRate: Decimal;
  pointSource: SourceRef;
  /** By key; for an incentive whose own value the ledger lacks, the sentence that says so. */
  formulas: ReadonlyMap<string, Formula | string>;
}

/** Of the incentives in `certain` the records tell that their rate is the right one. */
export function readIncentiveRates(
  reader: ParameterReader,
  period: string,
  manufacturing: boolean,
  certain: readonly string[] = [],
): IncentiveRates | string[] {
  const asOf = periodDate(period);
  const pointCode = manufacturing ? CODES.treasuryManufacturing : CODES.treasuryGeneral;
  const values = readAll(reader, asOf, [
    CODES.minimumWage,
    CODES.pekCeilingMultiplier,
    CODES.fullMonthDays,
    pointCode,
    CODES.sgkEmployeeRate,
    CODES.sgkEmployerRate,
    CODES.unemploymentEmployeeRate,
    CODES.unemploymentEmployerRate,
  ]);
  if (!values) return reader.missing().map(missingParameterMessage);
  const [minimumWage, ceilingMultiplier, fullMonthDays, pointRate, employee, employer, ...unemployment] =
    values;
  if (fullMonthDays.lte(0)) return [NO_MONTH_LENGTH];

  function formulaOf({
    key,
    doubt,
    rule,
    rateCode,
    dailyAmountCode,
    notCombinableWithPoints,
  }: SgkIncentive): Formula | string {
    const code = rateCode ?? dailyAmountCode;
    const own = code ? reader.decimal(code, asOf) : ONE;
    if (!own) return missingParameterMessage({ code: code ?? '', asOf });
    const formula = (
      on: Formula['on'],
      rate: Decimal,
      afterPoints: Decimal,
      ...codes: string[]
    ): Formula => ({
      abroad: rule.kind === 'oran' && rule.abroad === true,
      on,
      rate,
      afterPoints: notCombinableWithPoints ? null : afterPoints,
      doubt: certain.includes(key) ? null : doubt,
      sources: [...codes, ...(code ? [code] : [])].map((used) => reader.source(used, asOf)),
    });
    const bothSides = [CODES.sgkEmployeeRate, CODES.sgkEmployerRate];
    switch (rule.kind) {
      case 'puan':
        return formula('kazanc', pointRate, ZERO, pointCode);
      case 'isveren-payi':
        return formula(
          rule.on,
          employer.times(own),
          employer.minus(pointRate).times(own),
          CODES.sgkEmployerRate,
        );
      case 'tum-primler':
        return formula('taban', Decimal.sum(employee, employer, ...unemployment), ZERO, ...bothSides);
      case 'odenek-alan':
        return formula(
          'taban',
          employee.plus(employer).minus(own).plus(COVERED_SHORT_TERM_RATE.value),
          ZERO,
          ...bothSides,
        );
      case 'oran':
        return formula('kazanc', own, own);
      case 'gunluk':
        return formula('gun', own, own);
    }
  }
  const formulas = new Map(SGK_INCENTIVES.map((incentive) => [incentive.key, formulaOf(incentive)]));
  return {
    minimumWage,
    ceilingMultiplier,
    fullMonthDays,
    monthLength: daysInMonth(period),
    pointRate,
    pointSource: reader.source(pointCode, asOf),
    formulas,
  };
}

/** `isDeclared`: the earnings are those of the premium declaration, which keeps to the employee's own ceiling. */
export function quantitiesOf(
  rates: IncentiveRates,
  earnings: Decimal,
  given: number | null | undefined,
  isDeclared = false,
) {
  const gun = premiumDays(rates, given);
  const { floor, ceiling } = premiumBounds(rates, gun);
  const kazanc = Decimal.min(Decimal.max(earnings, floor), ceiling);
  return { gun, taban: floor, ceiling, kazanc, isDeclared, points: toMoney(kazanc.times(rates.pointRate)) };
}
type Quantities = ReturnType<typeof quantitiesOf>;

export function amountsOf(
  { abroad, on, rate, afterPoints, doubt }: Formula,
  quantities: Quantities,
  pointApplies: boolean,
) {
  const most = quantities.taban.times(ABROAD_CEILING.value);
  const isCut = abroad && !quantities.isDeclared && quantities[on].gt(most);
  const base = isCut ? most : quantities[on];
  const support = toMoney(base.times(rate));
  const added = pointApplies && afterPoints;
  const figureOf = (value: Decimal, sources: readonly SourceRef[]) => {
    const known = moneyFigure(value, [...sources]);
    if (doubt) return asEstimated(known, doubt);
    return isCut
      ? asEstimated(
          known,
          `Sosyal güvenlik sözleşmesi olmayan ülkede kazanç en çok ${tl(most)} sayılır (5510 md. 82); sözleşme varsa destek ${tl(toMoney(quantities[on].times(rate)))}.`,
        )
      : known;
  };
  return {
    support,
    withPoints: added ? quantities.points.plus(toMoney(base.times(afterPoints))) : support,
    figureOf,
  };
}

function formulaText(
  { on, rate, afterPoints }: Formula,
  quantities: Quantities,
  pointApplies: boolean,
): string {
  const term = (factor: Decimal) =>
    on === 'gun'
      ? `${plain(quantities.gun)} gün × ${tl(factor)}`
      : `${tl(quantities[on])} × ${percent(factor)}`;
  if (!afterPoints) return `${term(rate)}; puan indirimiyle birlikte uygulanmaz.`;
  return pointApplies && !afterPoints.isZero()
    ? `${term(rate)}; puan indirimiyle ${tl(quantities.points)} + ${term(afterPoints)}.`
    : `${term(rate)}.`;
}

export interface IncentiveInput {
  period: string;
  /** The month's premium base. */
  earnings: Decimal;
  days?: number | null;
  manufacturing: boolean;
  /** The workplace may take the Treasury's points; by default it may. */
  pointApplies?: boolean;
}

export function calculateSgkIncentives(
  set: ParameterSet,
  { period, earnings, days, manufacturing, pointApplies = true }: IncentiveInput,
): IncentiveResult {
  const reader = new ParameterReader(set);
  const rates = readIncentiveRates(reader, period, manufacturing);
  const heading = { period, expired: [...EXPIRED_INCENTIVES], ...reader.summary() };
  if (Array.isArray(rates))
    return {
      ...heading,
      ok: false,
      errors: rates,
      items: [],
      pointReduction: missingMoney(rates.join(' '), reader.missingCodes()),
      steps: [],
      warnings: [],
    };

  const quantities = quantitiesOf(rates, earnings, days);
  const base = inputSource('pek', 'Prime esas kazanç', earnings);
  const items = SGK_INCENTIVES.map(
    ({ rule: _rule, rateCode, dailyAmountCode, doubt, conditions, ...entry }) => {
      const formula = rates.formulas.get(entry.key) ?? '';
      // A daily amount has another law each year.
      const daily = dailyAmountCode && reader.version(dailyAmountCode, periodDate(period));
      const law = daily && {
        legalBasis: daily.basis,
        validity: [daily.validFrom, daily.validTo].map((day) => (day ? formatDateTR(day) : '')).join(' – '),
      };
      const item = { ...entry, conditions: [...conditions], ...law };
      if (typeof formula === 'string') {
        const unknown = missingMoney(formula, [rateCode ?? dailyAmountCode ?? entry.key]);
        return { ...item, available: false, support: unknown, withPoints: unknown, explanation: formula };
      }
      const { support, withPoints, figureOf } = amountsOf(formula, quantities, pointApplies);
      const sources = [base, ...formula.sources];
      const amount = figureOf(support, sources);
      // A doubt stands among the conditions.
      const explanation = (!doubt && amount.note) || formulaText(formula, quantities, pointApplies);
      return {
        ...item,
        available: true,
        support: amount,
        withPoints: figureOf(withPoints, sources),
        explanation,
      };
    },
  );
  const { gun, taban, ceiling, kazanc, points } = quantities;
  return {
    ...heading,
    ok: true,
    errors: [],
    items: items.sort((a, b) => (b.withPoints.value ?? D(-1)).comparedTo(a.withPoints.value ?? -1)),
    pointReduction: moneyFigure(points, [base, rates.pointSource]),
    steps: [
      `Prime esas kazanç ${plain(gun)} günün alt sınırı ${tl(taban)} ile üst sınırı ${tl(ceiling)} arasında tutuldu: ${tl(kazanc)}.`,
      `Hazine puan indirimi = ${tl(kazanc)} × ${percent(rates.pointRate)} = ${tl(points)}.`,
    ],
    warnings: [
      'Tutarlar, şartlar sağlansaydı alınacak desteği gösterir; bir sigortalı için aynı ayda kural olarak tek teşvik kullanılır. Uygunluk için SGK Teşvik Uygunluğu ekranını kullanın.',
    ],
  };
}
