// Whether one condition is met: by the workplace's and the employee's records, or by what a user answered.
import { addMonthsClamped } from '../../dates/months.ts';
import { formatDateTR } from '../../text/dates.ts';
import { type AutoRule, type Criterion, type EligibilityDefinition, findCriterion } from './catalog.ts';
import type { Answer, HazardClass } from './labels.ts';

/**
 * One subject's answer to one condition. The condition is matched by its text through the
 * catalogue, so an answer given under one incentive also serves another with the same wording. If
 * the catalogue no longer has the id, the answer is passed over.
 */
export interface StoredAnswer {
  criterionId: string;
  /** None: it holds for every month. */
  periodKey: string | null;
  answer: Answer;
  evidenceDoc: string | null;
  evidenceDate: string | null;
  /**
   * Compared as text, so it must be in a format that sorts by time. Of two equal ones, the row
   * that comes first in the list stays.
   */
  updatedAt: string;
}

export interface WorkplaceFacts {
  hazardClass: HazardClass | null;
  criteria: readonly StoredAnswer[];
}

/**
 * The facts that the automatic rules judge by. Null means not entered and leads to an unknown
 * answer, never to an unmet condition.
 */
export interface EmployeeFacts {
  birthDate: string | null;
  hireDate: string | null;
  exitDate: string | null;
  disabled: boolean | null;
  /** By incentive. */
  entitledMonths: Readonly<Record<string, number>>;
  usedMonths: Readonly<Record<string, number>>;
  /** In earlier employments. */
  earlierMonths?: Readonly<Record<string, number>>;
  criteria: readonly StoredAnswer[];
}

type Stored = Pick<StoredAnswer, 'criterionId' | 'periodKey' | 'updatedAt'>;

/**
 * Several incentives have conditions in common, which one subject answers once. Of answers that were given under more
 * than one of them, the newest counts.
 */
export const storedFor = <Row extends Stored>(
  answers: readonly Row[],
  text: string,
  periodKey: string | null,
): Row | undefined =>
  answers
    .filter((stored) => stored.periodKey === periodKey && findCriterion(stored.criterionId)?.text === text)
    .reduce<Row | undefined>(
      (newest, stored) => (newest && newest.updatedAt >= stored.updatedAt ? newest : stored),
      undefined,
    );

/** Among one subject's answers, that for the month beats that for every month. */
export const recordFor = <Row extends Stored>(
  answers: readonly Row[],
  text: string,
  period: string,
): Row | undefined => storedFor(answers, text, period) ?? storedFor(answers, text, null);

/**
 * An answer of the month that says unknown still hides one that holds for every month, because the
 * record is chosen before its answer is looked at.
 */
export const answerTo = (text: string, answers: readonly StoredAnswer[], period: string): Answer =>
  recordFor(answers, text, period)?.answer ?? 'bilinmiyor';

type Noted = { answer: Answer; note: string };
const unknown = (note: string): Noted => ({ answer: 'bilinmiyor', note });
/**
 * Only for facts that are known. Whatever is missing has to go through `unknown` before this is
 * reached, or a gap in the records would count as a refusal.
 */
const judged = (met: boolean, ifMet: string, ifNot: string): Noted =>
  met ? { answer: 'saglandi', note: ifMet } : { answer: 'saglanmadi', note: ifNot };

function hiredInWindow({ hireWindow }: EligibilityDefinition, { hireDate }: EmployeeFacts): Noted {
  if (!hireWindow) return unknown('Katalogda işe giriş penceresi tanımlı değil.');
  if (!hireDate) return unknown('Çalışanın işe giriş tarihi girilmemiş.');
  const { from, fromExclusive, to } = hireWindow;
  // A bound that is null is open. The dates are compared as text, which needs the year-month-day
  // form. With an exclusive start, whoever is hired on that very day is outside and whoever is
  // hired a day later is inside; the end day itself still counts.
  const inside = (!from || (fromExclusive ? hireDate > from : hireDate >= from)) && (!to || hireDate <= to);
  const bounds = [
    from && `başlangıç ${formatDateTR(from)}`,
    from && fromExclusive && 'bu tarih hariç',
    to && `bitiş ${formatDateTR(to)}`,
  ];
  const hired = `İşe giriş tarihi ${formatDateTR(hireDate)} programın işe alım`;
  return judged(
    inside,
    `${hired} penceresinde.`,
    `${hired} penceresi dışında (${bounds.filter(Boolean).join(', ')}).`,
  );
}

function oldEnough(
  { minAgeExclusive: age }: EligibilityDefinition,
  { birthDate, hireDate }: EmployeeFacts,
): Noted {
  if (age === null) return unknown('Katalogda yaş şartı tanımlı değil.');
  if (!birthDate || !hireDate) return unknown('Yaş şartı için doğum ve işe giriş tarihi gerekir.');
  // The age is taken on the day of hire, not today. For 18 the limit is the birth date plus 216
  // months: whoever is hired on his 18th birthday is not yet older, a day later he is.
  return judged(
    hireDate > addMonthsClamped(birthDate, age * 12),
    `İşe girişte ${age} yaşından büyük.`,
    `İşe girişte ${age} yaşından büyük değil.`,
  );
}

function autoAnswer(
  rule: AutoRule,
  definition: EligibilityDefinition,
  { hazardClass }: WorkplaceFacts,
  employee: EmployeeFacts | null,
): Noted {
  // Comes before the check for an employee, since this rule needs the workplace alone and can be
  // answered when nobody is chosen.
  if (rule === 'cokTehlikeli')
    return hazardClass
      ? judged(
          hazardClass === 'cok-tehlikeli',
          'İşyeri kaydında tehlike sınıfı çok tehlikeli.',
          'İşyeri kaydında tehlike sınıfı çok tehlikeli değil.',
        )
      : unknown('İşyerinin tehlike sınıfı girilmemiş.');
  if (!employee) return unknown('Çalışan seçilmedi.');
  if (rule === 'iseGirisPenceresi') return hiredInWindow(definition, employee);
  if (rule === 'yasUstu') return oldEnough(definition, employee);
  // What is left here is the rule 'engelli'. A new AutoRule without a branch of its own above
  // would be judged by the disability record too.
  if (employee.disabled === null) return unknown('Çalışanın engel durumu girilmemiş.');
  return judged(
    employee.disabled,
    'Çalışan kaydında engelli olarak işaretli (engel oranı belgesi ayrıca saklanmalı).',
    'Çalışan kaydında engelli olarak işaretli değil.',
  );
}

export interface EvaluatedCriterion extends Pick<Criterion, 'id' | 'text' | 'scope'> {
  answer: Answer;
  /**
   * 'kayit' says that a record was found, even if its answer is unknown; 'yok' says that there was
   * none.
   */
  source: 'otomatik' | 'kayit' | 'yok';
  /** Of an automatic answer, its reason. */
  evidenceDoc: string | null;
  evidenceDate: string | null;
}

/**
 * Automatic conditions are judged by the facts alone, and a stored answer to one is not consulted.
 * The others take the stored answer of whichever subject the scope names.
 */
export function evaluateOne(
  { id, text, scope, auto }: Criterion,
  definition: EligibilityDefinition,
  workplace: WorkplaceFacts,
  employee: EmployeeFacts | null,
  period: string,
): EvaluatedCriterion {
  if (auto) {
    const { answer, note } = autoAnswer(auto, definition, workplace, employee);
    return { id, text, scope, answer, source: 'otomatik', evidenceDoc: note, evidenceDate: null };
  }
  // With no employee chosen, a condition of the employee finds no answers and comes out as
  // unknown.
  const stored = recordFor((scope === 'isyeri' ? workplace : employee)?.criteria ?? [], text, period);
  const { answer = 'bilinmiyor', evidenceDoc = null, evidenceDate = null } = stored ?? {};
  return { id, text, scope, answer, source: stored ? 'kayit' : 'yok', evidenceDoc, evidenceDate };
}
