// One workplace's month: every employee's options, and the one incentive that is recommended for each.
import { monthOf } from '../../dates/months.ts';
import { ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { missingMoney, moneyFigure } from '../calculation.ts';
import { readIncentiveRates } from '../tesvik/amounts.ts';
import { POINTS_KEY } from '../tesvik/incentives.ts';
import type { EmployeeFacts, WorkplaceFacts } from './answers.ts';
import { type AdditionalBasis, eligibilityDefinition } from './catalog.ts';
import { type EmployeeInput, type IncentiveOption, optionsOf } from './options.ts';
import { baseOutcome, exceptFor, spentEarlier } from './outcome.ts';
import { afterQuota, chooseIncentives, type Headcounts, isChoosable, Places } from './quota.ts';

export interface WorkplaceMonthInput {
  period: string;
  workplace: WorkplaceFacts & Headcounts & { manufacturing: boolean };
  /** Incentives whose rate the company's records confirm. */
  certain?: readonly string[];
  /**
   * The results come back in this order.
   */
  employees: readonly EmployeeInput[];
  /** Whose places of the month are taken already: employees who aren't evaluated with these. */
  placed?: readonly { basis: AdditionalBasis; hireDate: string | null }[];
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
  /**
   * Zero where no incentive applies, but a missing figure where that is still undecided. The
   * chosen key is null in both cases, so it can't tell them apart.
   */
  totalSupport: Figure;
}

/**
 * Expects the options as they are after the quota, since an incentive that got no place must no
 * longer count as undecided or better.
 */
function recommendation(
  options: readonly IncentiveOption[],
  chosen: IncentiveOption | undefined,
  errors: readonly string[],
) {
  const undecided = options.filter((option) => isChoosable(option) && option.outcome === 'bilgi-eksik');
  if (chosen?.total.value) {
    const { key, name, total } = chosen;
    // Options that lack an answer can still have a calculated total, which makes this comparison
    // possible. Those without an amount drop out. Several may share a declaration code, hence the
    // set below.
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
  // An error of the employee goes before the general hint. Either one leaves the total missing,
  // because a zero would say that nothing is due.
  const open =
    errors[0] ?? (undecided.length ? 'Uygun teşvik belirlenemedi; bilgisi eksik şartları tamamlayın.' : null);
  return {
    chosenKey: null,
    chosenReason: open ?? 'Bu ay için uygun bir teşvik yok.',
    totalSupport: open ? missingMoney(open) : moneyFigure(ZERO, []),
    warnings: [],
  };
}

/**
 * These amounts reduce the premium debt separately, so they are reported beside the recommendation
 * and never added to its total.
 */
const setOffWarnings = (options: readonly IncentiveOption[]) =>
  options
    .filter(({ group, outcome }) => group === 'mahsup' && outcome === 'uygun')
    .map(({ key, name, support }) => {
      const limit = eligibilityDefinition(key)?.limit;
      return `${name}: prim borcundan ayrıca en çok ${tl(support.value)} mahsup edilir; öneriye ve toplama katılmadı.${limit ? ` ${limit}` : ''}`;
    });

const spentWarnings = (options: readonly IncentiveOption[], employee: EmployeeFacts) =>
  options.flatMap(({ key, name, outcome }) => {
    const definition = eligibilityDefinition(key);
    const months = employee.earlierMonths?.[key];
    // Months used in an earlier employment matter only where the duration is limited and the
    // incentive isn't ruled out anyway.
    if (!months || !definition || outcome === 'uygun-degil' || definition.durationKind === 'suresiz')
      return [];
    const used = `${name}: önceki çalışmasında ${months} ay kullanıldı`;
    return spentEarlier(definition, employee)
      ? `${used} ve süreden düşüldü. Yeniden yararlanmak için o çalışmadan sonra alınmış mesleki belge ya da diploma gerekir (4447 geçici md. 10).`
      : `${used}, süreden düşülmedi. Sürenin yeni işe girişle baştan başlayıp başlamadığını SGK’dan teyit edin.`;
  });

/**
 * Works in stages: all employees are judged first, then the places are shared out among them, and
 * only then are the options final and a recommendation can be worded. The stages can't be merged
 * into one loop, since who gets a place depends on what the others would gain.
 */
export function evaluateWorkplaceMonth(
  set: ParameterSet,
  { period, workplace, employees, placed = [], certain }: WorkplaceMonthInput,
) {
  const pointsDefinition = eligibilityDefinition(POINTS_KEY);
  if (!pointsDefinition) throw new Error(`SGK teşvik kataloğunda ${POINTS_KEY} anahtarı yok.`);
  const reader = new ParameterReader(set);
  const rates = readIncentiveRates(reader, period, workplace.manufacturing, certain);
  // The points are judged once for the workplace, without an employee, and then adjusted for each
  // employee's own exceptions.
  const ofWorkplace = baseOutcome(pointsDefinition, workplace, null, period);
  const pointsOf = (employee: EmployeeFacts) => exceptFor(pointsDefinition, ofWorkplace, employee, period);
  const month = { period, workplace, rates, pointsOf };
  const places = new Places(workplace);
  // A hire is measured by the average of the month of hire. Without a hire date the evaluated
  // month stands in.
  const quotaOf = (basis: AdditionalBasis, hireDate: string | null) =>
    places.above(basis, monthOf(hireDate ?? period));
  const staff = employees.map((employee) => ({
    employee,
    ...optionsOf(employee, month),
    quotaOf: (basis: AdditionalBasis) => quotaOf(basis, employee.hireDate),
  }));
  // All averages stand before the first place is given.
  for (const one of staff)
    for (const { needsSlot, outcome } of one.options)
      if (needsSlot && outcome === 'uygun') one.quotaOf(needsSlot);
  // All quotas are looked up before the first place is taken, as a place above one average also
  // uses up one above a lower average. These places go before the choices, so the employees here
  // share only what is left.
  const taken = placed.map(({ basis, hireDate }) => quotaOf(basis, hireDate));
  for (const quota of taken) places.take(quota);
  // Has one entry per employee in the order of staff, undefined where nothing could be chosen. The
  // index below relies on that.
  const choices = chooseIncentives(staff, places);
  const results = staff.map((claimant, index): EmployeeResult => {
    const { id, code } = claimant.employee;
    const { errors } = claimant;
    // A place that wasn't given turns an eligible option into a refused one, or into an open one
    // where the count of insured is unknown.
    const options = claimant.options.map((option) => afterQuota(option, choices[index], claimant, places));
    const { warnings, ...choice } = recommendation(options, choices[index], errors);
    return {
      employeeId: id,
      code,
      ok: !errors.length,
      errors,
      options,
      ...choice,
      warnings: [...warnings, ...setOffWarnings(options), ...spentWarnings(options, claimant.employee)],
    };
  });
  // Both kinds of quota are reported even if no employee needed one. Doing this after the choices
  // keeps the added quota out of the allocation.
  for (const basis of ['son6ay', 'oncekiYil'] as const)
    if (!places.quotas().some((quota) => quota.basis === basis)) places.above(basis, period);
  return { period, quotas: places.quotas(), employees: results, ...reader.summary() };
}
