// Whether one incentive applies to one employee, or to a workplace, in one month.
import { addMonths, monthEnd, monthOf, monthRange } from '../../dates/months.ts';
import { holdsIn } from '../../dates/span.ts';
import { formatDateTR } from '../../text/dates.ts';
import {
  answerTo,
  type EmployeeFacts,
  type EvaluatedCriterion,
  evaluateOne,
  type WorkplaceFacts,
} from './answers.ts';
import { criteriaOf, type EligibilityDefinition } from './catalog.ts';
import type { Answer, Outcome } from './labels.ts';

export interface BaseOutcome {
  outcome: Outcome;
  /** The most telling first. */
  reasons: string[];
  criteria: EvaluatedCriterion[];
  /**
   * Null for a workplace, for an outcome settled before the criteria were read, and where neither
   * the employee's record nor the catalogue gives a duration.
   */
  entitledMonths: number | null;
  remainingMonths: number | null;
}

/** The sentence without its end; none for someone who was insured on any day of the month. */
export function notInsured(
  { hireDate, exitDate }: Pick<EmployeeFacts, 'hireDate' | 'exitDate'>,
  period: string,
): string | null {
  if (holdsIn({ from: hireDate, to: exitDate }, period)) return null;
  // Whoever left in an earlier month is told so; otherwise the hire date is the explanation.
  // Someone who left on 15 May gets the first sentence from June on, and someone hired on 10
  // August gets the second one for July.
  return exitDate && monthOf(exitDate) < period
    ? `Çalışan ${formatDateTR(exitDate)} tarihinde işten ayrıldığı için bu dönemde sigortalı değil`
    : `Çalışan ${formatDateTR(hireDate ?? '')} tarihinde işe girdiği için bu dönemde sigortalı değil`;
}

function outOfTime(
  { name, validFrom, validTo, earlier }: EligibilityDefinition,
  employee: EmployeeFacts | null,
  period: string,
): string | null {
  // Months are compared as text, which works because the year comes first. The month in which the
  // programme ends still counts: with validTo on 2025-12-31, 2025-12 passes and 2026-01 is
  // refused.
  if (validTo && period > monthOf(validTo))
    return `${name} programının süresi ${formatDateTR(validTo)} tarihinde bitti; bu dönemde uygulanamaz.`;
  if (period < monthOf(validFrom))
    return (
      earlier ?? `${name} programı ${formatDateTR(validFrom)} tarihinde başlıyor; bu dönemde uygulanamaz.`
    );
  const absent = employee && notInsured(employee, period);
  return absent && `${absent}.`;
}

/** An outcome that the workplace decides, but not for whoever is excepted by what was answered on him. */
export function exceptFor(
  { exceptions }: EligibilityDefinition,
  outcome: BaseOutcome,
  employee: EmployeeFacts,
  period: string,
): BaseOutcome {
  // Only an explicit "saglanmadi" takes the workplace's outcome away from the employee; an
  // exception still unanswered leaves it as it was.
  const unmet = exceptions.find((text) => answerTo(text, employee.criteria, period) === 'saglanmadi');
  return unmet ? { ...outcome, outcome: 'uygun-degil', reasons: [`Şart sağlanmıyor: ${unmet}`] } : outcome;
}

/** The months of an incentive that earlier employments have used up for this one, too. */
export const spentEarlier = (
  { key, oncePerPerson }: Pick<EligibilityDefinition, 'key' | 'oncePerPerson'>,
  { earlierMonths }: Pick<EmployeeFacts, 'earlierMonths'>,
): number => (oncePerPerson && earlierMonths?.[key]) || 0;

/** The months that are left with this one, and why there are none. */
function remainingOf(
  definition: EligibilityDefinition,
  entitled: number,
  employee: EmployeeFacts | null,
  period: string,
): { months: number; ended: string } {
  const hireDate = employee?.hireDate;
  const earlier = employee ? spentEarlier(definition, employee) : 0;
  const used = earlier + (employee?.usedMonths[definition.key] ?? 0);
  // Two limits run side by side and the smaller one wins. With 12 months entitled, 4 spent earlier
  // and 3 used here, 5 are unused and own is 8. If the term runs from a hire in 2025-01, 6 months
  // have passed by 2025-07, so own leaves 2 (July and August) and the result is 2, not 5.
  const own = Math.max(entitled - earlier, 0);
  const passed = definition.termFromHire && hireDate ? monthRange(monthOf(hireDate), period).length - 1 : 0;
  const lastDay = monthEnd(addMonths(monthOf(hireDate ?? period), own - 1));
  // The text is built each time but read only when no month is left. Then either the months are
  // used up, or the term from the hire date ran out first, which is why the second wording names
  // its last day.
  return {
    months: Math.max(Math.min(entitled - used, own - passed), 0),
    ended:
      used >= entitled
        ? `${entitled} aylık hakkın ${used} ayı kullanıldı.`
        : `işe girişte başlayan ${own} ay ${formatDateTR(lastDay)} tarihinde bitti.`,
  };
}

const DURATION_UNKNOWN =
  'Yararlanma süresi bilinmiyor: bu teşvikin süresi sigortalıya ya da belgeye göre değişir; SGK kaydındaki ya da belgedeki hak edilen ay sayısını girin.';

export function baseOutcome(
  definition: EligibilityDefinition,
  workplace: WorkplaceFacts,
  employee: EmployeeFacts | null,
  period: string,
): BaseOutcome {
  const decided = (outcome: Outcome, reason: string) => ({
    outcome,
    reasons: [reason],
    criteria: [],
    entitledMonths: null,
    remainingMonths: null,
  });
  // These two exits come before the criteria are evaluated, so a definition still awaiting
  // confirmation is never judged, and a month out of range gives a single reason rather than a
  // list of unmet conditions.
  if (definition.verification === 'resmi-teyit-bekliyor')
    return decided(definition.verification, definition.verificationNote);
  const excluded = outOfTime(definition, employee, period);
  if (excluded) return decided('uygun-degil', excluded);

  const criteria = criteriaOf(definition).map((criterion) =>
    evaluateOne(criterion, definition, workplace, employee, period),
  );
  const answered = (wanted: Answer, words: string) =>
    criteria.filter(({ answer }) => answer === wanted).map(({ text }) => `${words}: ${text}`);
  const unmet = answered('saglanmadi', 'Şart sağlanmıyor');
  const open = answered('bilinmiyor', 'Şart için bilgi ya da dayanak belge yok');

  // The employee's own figure goes before the catalogue's duration, and a recorded 0 is kept as 0.
  const entitledMonths = employee && (employee.entitledMonths[definition.key] ?? definition.durationMonths);
  const remaining =
    entitledMonths === null ? null : remainingOf(definition, entitledMonths, employee, period);
  const remainingMonths = remaining?.months ?? null;
  const timed = employee !== null && definition.durationKind !== 'suresiz';
  // The duration has to be added before the outcome is picked below: an expired right counts like
  // an unmet condition, an unknown one like an unanswered condition.
  if (timed && remainingMonths === 0) unmet.push(`Yararlanma süresi doldu: ${remaining?.ended}`);
  if (timed && entitledMonths === null) open.push(DURATION_UNKNOWN);

  const counts = { criteria, entitledMonths, remainingMonths };
  // One unmet condition outweighs any number of open ones, yet the open ones are still listed
  // after it.
  if (unmet.length) return { outcome: 'uygun-degil', reasons: [...unmet, ...open], ...counts };
  if (open.length) return { outcome: 'bilgi-eksik', reasons: open, ...counts };
  return {
    outcome: 'uygun',
    reasons: ['Tüm şartlar sağlandı ve yararlanma süresi devam ediyor.'],
    ...counts,
  };
}
