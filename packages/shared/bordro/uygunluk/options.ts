// Every incentive of the catalogue for one employee: whether it applies, and what it would give.
import { daysHeld, monthSpan } from '../../dates/span.ts';
import { type Decimal, toMoney } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { formatPercent } from '../../text/display.ts';
import { missingMoney } from '../calculation.ts';
import { amountsOf, type IncentiveRates, quantitiesOf } from '../tesvik/amounts.ts';
import { ARGE_SUPPORT_KEY } from '../tesvik/incentives.ts';
import { premiumDays } from '../ucret/parameters.ts';
import type { EmployeeFacts, WorkplaceFacts } from './answers.ts';
import { type AdditionalBasis, ELIGIBILITY_DEFINITIONS, type EligibilityDefinition } from './catalog.ts';
import { type BaseOutcome, baseOutcome, exceptFor, notInsured } from './outcome.ts';

export interface EmployeeInput extends EmployeeFacts {
  id: string;
  code: string;
  fullMonthWage: Decimal | null;
  days: number | null;
  /** The premium base that was declared. */
  realizedPek: Decimal | null;
  /** The part of it that research has earned, which alone has the support for research staff; none where no record tells. */
  researchShare?: Decimal | null;
}

export interface IncentiveOption
  extends BaseOutcome,
    Pick<EligibilityDefinition, 'key' | 'bildirgeKodu' | 'kanun' | 'name' | 'group'> {
  needsSlot: AdditionalBasis | null;
  support: Figure;
  /** With the Treasury's points where they may be added. */
  total: Figure;
}

/** What is the same for all employees of a workplace in a month. */
export interface MonthFacts {
  period: string;
  workplace: WorkplaceFacts;
  /** Or why they couldn't be read. */
  rates: IncentiveRates | string[];
  /** Whether the Treasury's points apply. */
  pointsOf(employee: EmployeeFacts): BaseOutcome;
}

const NO_RESEARCH = 'Ar-Ge personeli kayıtlarına göre bu ayın ücretinde teşvike giren çalışma yok.';

/** What the records of the research staff say of the support for them. */
function withShare(option: IncentiveOption, share: Decimal | null): IncentiveOption {
  if (option.outcome !== 'uygun' || !share || share.gte(1)) return option;
  if (share.isZero()) return { ...option, outcome: 'uygun-degil', reasons: [NO_RESEARCH] };
  const text = `Destek, kazancın yalnız Ar-Ge çalışmasına düşen ${formatPercent(share)} payı üzerindendir (Ar-Ge personeli kayıtları).`;
  return { ...option, reasons: [text, ...option.reasons] };
}

/** None for a whole month, which has its full count of premium days however long it is. */
function daysInsured({ hireDate, exitDate }: EmployeeFacts, period: string): number | null {
  const month = monthSpan(period);
  const days = daysHeld({ from: hireDate, to: exitDate }, month);
  return days < daysHeld({}, month) ? days : null;
}

export function optionsOf(
  employee: EmployeeInput,
  { period, workplace, rates, pointsOf }: MonthFacts,
): { errors: string[]; options: IncentiveOption[] } {
  const { fullMonthWage: wage, realizedPek } = employee;
  const days = employee.days ?? daysInsured(employee, period);
  const points = pointsOf(employee);
  const absent = notInsured(employee, period);
  const known = Array.isArray(rates) ? null : rates;
  const quantities =
    !absent && wage && known
      ? quantitiesOf(
          known,
          realizedPek ?? toMoney(wage.times(premiumDays(known, days)).div(known.fullMonthDays)),
          days,
          realizedPek !== null,
        )
      : null;

  const options = ELIGIBILITY_DEFINITIONS.map((definition): IncentiveOption => {
    const { key, bildirgeKodu, kanun, name, group, additionalBasis: needsSlot } = definition;
    const base =
      group === 'puan'
        ? points
        : exceptFor(definition, baseOutcome(definition, workplace, employee, period), employee, period);
    const option = { key, bildirgeKodu, kanun, name, group, needsSlot, ...base };
    const formula = quantities && known?.formulas.get(key);
    if (quantities && formula && typeof formula !== 'string') {
      const share = key === ARGE_SUPPORT_KEY ? (employee.researchShare ?? null) : null;
      const { support, withPoints, figureOf } = amountsOf(
        formula,
        share ? { ...quantities, kazanc: quantities.kazanc.times(share) } : quantities,
        points.outcome === 'uygun',
      );
      return withShare({ ...option, support: figureOf(support, []), total: figureOf(withPoints, []) }, share);
    }
    const why = wage
      ? (typeof formula === 'string' && formula) ||
        (absent ? `${absent}.` : 'Destek tutarı için gerekli oran ya da tutar Parametreler defterinde yok.')
      : 'Tam ay referans ücret girilmediği için destek tutarı hesaplanamadı.';
    const judged =
      base.outcome === 'uygun'
        ? ({ outcome: 'bilgi-eksik', reasons: [why] } satisfies Partial<BaseOutcome>)
        : base;
    const unknown = missingMoney(judged.reasons[0] ?? 'Tutar hesaplanamadı.');
    return { ...option, ...judged, support: unknown, total: unknown };
  });

  if (absent) return { errors: [`${absent}; değerlendirilmedi.`], options };
  if (!wage) return { errors: ['Tam ay referans ücret girilmediği için tutar hesaplanamadı.'], options };
  return { errors: Array.isArray(rates) ? rates : [], options };
}
