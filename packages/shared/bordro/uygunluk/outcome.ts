// Whether one incentive applies to one employee, or to a workplace, in one month.
import { monthOf } from '../../dates/months.ts';
import { formatDateTR } from '../../text/dates.ts';
import { type EmployeeFacts, type EvaluatedCriterion, evaluateOne, type WorkplaceFacts } from './answers.ts';
import { criteriaOf, type EligibilityDefinition } from './catalog.ts';
import type { Answer, Outcome } from './labels.ts';

export interface BaseOutcome {
  outcome: Outcome;
  /** The most telling first. */
  reasons: string[];
  criteria: EvaluatedCriterion[];
  entitledMonths: number | null;
  remainingMonths: number | null;
}

/** The sentence without its end; none for someone who was insured on any day of the month. */
export function notInsured({ hireDate, exitDate }: EmployeeFacts, period: string): string | null {
  if (hireDate && monthOf(hireDate) > period)
    return `Çalışan ${formatDateTR(hireDate)} tarihinde işe girdiği için bu dönemde sigortalı değil`;
  if (exitDate && monthOf(exitDate) < period)
    return `Çalışan ${formatDateTR(exitDate)} tarihinde işten ayrıldığı için bu dönemde sigortalı değil`;
  return null;
}

function outOfTime(
  { name, validFrom, validTo }: EligibilityDefinition,
  employee: EmployeeFacts | null,
  period: string,
): string | null {
  if (validTo && period > monthOf(validTo))
    return `${name} programının süresi ${formatDateTR(validTo)} tarihinde bitti; bu dönemde uygulanamaz.`;
  if (period < monthOf(validFrom))
    return `${name} programı ${formatDateTR(validFrom)} tarihinde başlıyor; bu dönemde uygulanamaz.`;
  const absent = employee && notInsured(employee, period);
  return absent && `${absent}.`;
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

  const entitledMonths = employee && (employee.entitledMonths[definition.key] ?? definition.durationMonths);
  const used = employee?.usedMonths[definition.key] ?? 0;
  const remainingMonths = entitledMonths === null ? null : Math.max(entitledMonths - used, 0);
  const timed = employee !== null && definition.durationKind !== 'suresiz';
  if (timed && remainingMonths === 0)
    unmet.push(`Yararlanma süresi doldu: ${entitledMonths} aylık hakkın ${used} ayı kullanıldı.`);
  if (timed && entitledMonths === null) open.push(DURATION_UNKNOWN);

  const counts = { criteria, entitledMonths, remainingMonths };
  if (unmet.length) return { outcome: 'uygun-degil', reasons: [...unmet, ...open], ...counts };
  if (open.length) return { outcome: 'bilgi-eksik', reasons: open, ...counts };
  return {
    outcome: 'uygun',
    reasons: ['Tüm şartlar sağlandı ve yararlanma süresi devam ediyor.'],
    ...counts,
  };
}
