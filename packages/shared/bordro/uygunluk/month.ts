// One workplace's month: every employee's options, and the one incentive that is recommended for each.
import { ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { missingMoney, moneyFigure } from '../calculation.ts';
import { readIncentiveRates } from '../tesvik/amounts.ts';
import { POINTS_KEY } from '../tesvik/incentives.ts';
import type { WorkplaceFacts } from './answers.ts';
import { eligibilityDefinition } from './catalog.ts';
import { type EmployeeInput, type IncentiveOption, optionsOf } from './options.ts';
import { baseOutcome } from './outcome.ts';
import { afterQuota, chooseIncentives, type Headcounts, isChoosable, slotsOf } from './quota.ts';

export interface WorkplaceMonthInput {
  period: string;
  workplace: WorkplaceFacts & Headcounts & { manufacturing: boolean };
  employees: readonly EmployeeInput[];
}

export interface EmployeeResult {
  employeeId: string;
  code: string;
  /** Without it the month is not saved for him. */
  ok: boolean;
  errors: string[];
  options: IncentiveOption[];
  chosenKey: string | null;
  chosenReason: string;
  warnings: string[];
  totalSupport: Figure;
}

function recommendation(
  options: readonly IncentiveOption[],
  chosen: IncentiveOption | undefined,
  errors: readonly string[],
) {
  const undecided = options.filter((option) => isChoosable(option) && option.outcome === 'bilgi-eksik');
  if (chosen?.total.value) {
    const { key, name, total } = chosen;
    const better = undecided
      .filter((option) => option.total.value?.gt(total.value ?? ZERO))
      .map((option) => option.bildirgeKodu ?? option.name);
    return {
      chosenKey: key,
      chosenReason: `Uygun seçenekler içinde en yüksek toplam desteği ${name} veriyor: ${tl(total.value)}.`,
      totalSupport: { ...total, sources: [src('hesap', key, name)] },
      warnings: better.length
        ? [`Bilgisi eksik şu teşvikler daha yüksek destek verebilir: ${[...new Set(better)].join(', ')}.`]
        : [],
    };
  }
  const open =
    errors[0] ?? (undecided.length ? 'Uygun teşvik belirlenemedi; bilgisi eksik şartları tamamlayın.' : null);
  return {
    chosenKey: null,
    chosenReason: open ?? 'Bu ay için uygun bir teşvik yok.',
    totalSupport: open ? missingMoney(open) : moneyFigure(ZERO, []),
    warnings: [],
  };
}

const setOffWarnings = (options: readonly IncentiveOption[]) =>
  options
    .filter(({ group, outcome }) => group === 'mahsup' && outcome === 'uygun')
    .map(
      ({ name, support }) =>
        `${name} (${tl(support.value)}) prim borcundan ayrıca mahsup edilir; öneriye ve toplama katılmadı.`,
    );

export function evaluateWorkplaceMonth(
  set: ParameterSet,
  { period, workplace, employees }: WorkplaceMonthInput,
) {
  const pointsDefinition = eligibilityDefinition(POINTS_KEY);
  if (!pointsDefinition) throw new Error(`SGK teşvik kataloğunda ${POINTS_KEY} anahtarı yok.`);
  const reader = new ParameterReader(set);
  const rates = readIncentiveRates(reader, period, workplace.manufacturing);
  const month = { period, workplace, rates, points: baseOutcome(pointsDefinition, workplace, null, period) };
  const quotas = { son6ay: slotsOf(workplace, 'son6ay'), oncekiYil: slotsOf(workplace, 'oncekiYil') };

  const staff = employees.map((employee) => ({ employee, ...optionsOf(employee, month) }));
  const choices = chooseIncentives(
    staff.map(({ options }) => options),
    quotas,
  );
  const results = staff.map(({ employee: { id, code }, errors, options: offered }, index): EmployeeResult => {
    const options = offered.map((option) => afterQuota(option, choices[index], quotas));
    const { warnings, ...choice } = recommendation(options, choices[index], errors);
    return {
      employeeId: id,
      code,
      ok: !errors.length,
      errors,
      options,
      ...choice,
      warnings: [...warnings, ...setOffWarnings(options)],
    };
  });
  return { period, quotas: Object.values(quotas), employees: results, ...reader.summary() };
}
