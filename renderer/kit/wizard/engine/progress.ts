/*
 * Works out from a wizard state how each step stands, whether the user may go on, and where the
 * first problem lies. Nothing is stored: the answers are computed anew from the state and the
 * validation functions at each call. Data steps are judged by their own visible fields, while the
 * check and result steps are judged by the whole input.
 */
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import {
  isDataStep,
  WIZARD_STEPS,
  type WizardDefinition,
  type WizardFieldDefinition,
  type WizardIssue,
  type WizardStepId,
} from './definition.ts';
import {
  fieldOf,
  isFieldRequired,
  isFieldVisible,
  isFilled,
  type WizardFieldState,
  type WizardState,
} from './state.ts';
import { type MissingField, missingFields, validateAll, validateField, validateStep } from './validation.ts';

/** A field's value as the user reads it. */
export function displayValue(field: WizardFieldDefinition, { value, unknown }: WizardFieldState): string {
  const text = value.trim();
  // Comes before the test for empty text, because a field marked unknown is empty as well and
  // would lose its explanation.
  if (unknown) return `${BILGI_BEKLENIYOR} (bilmiyorum / belge bekleniyor)`;
  if (!text) return BILGI_BEKLENIYOR;
  // A value that is no longer among the choices is shown as stored.
  if (field.kind === 'choice') return field.choices?.find((choice) => choice.value === text)?.label ?? text;
  if (field.kind === 'boolean') return text === 'evet' ? 'Evet' : 'Hayır';
  if (field.kind === 'percent') return `%${text}`;
  if (field.kind === 'date' && isValidIsoDate(text)) return formatDateTR(text);
  // Also reached by a date that isn't valid, which is shown as typed. With the unit TL, 5 reads "5
  // TL".
  return field.unit ? `${text} ${field.unit}` : text;
}

/** Still ahead, with errors, incomplete, or complete. */
export type StepStatus = 'bekliyor' | 'hatali' | 'eksik' | 'tamam';

export interface StepSummary {
  id: WizardStepId;
  title: string;
  status: StepStatus;
  /** Numbers of fields. */
  total: number;
  filled: number;
  unknown: number;
  errors: number;
  lines: readonly string[];
}

export function stepSummaries(definition: WizardDefinition, state: WizardState): StepSummary[] {
  // Both lists cover the whole wizard, so they are gathered once for the steps without fields.
  const issues = validateAll(definition, state);
  const missing = missingFields(definition, state);
  return WIZARD_STEPS.map(({ id, title }, index) => {
    const ahead = index > state.step;
    const summary = isDataStep(id)
      ? summarizeFields(definition, state, id, ahead)
      : summarizeWhole(id, issues, missing, ahead);
    return { id, title, ...summary };
  });
}

type Summary = Omit<StepSummary, 'id' | 'title'>;

function summarizeWhole(
  id: WizardStepId,
  issues: readonly WizardIssue[],
  missing: readonly MissingField[],
  ahead: boolean,
): Summary {
  // Errors outrank gaps. While the step is still ahead this status is replaced by "bekliyor", but
  // the error count and the lines are given all the same.
  const status = issues.length ? 'hatali' : missing.length ? 'eksik' : 'tamam';
  const messages = issues.map(({ message }) => message);
  const verdict = missing.length
    ? `${missing.length} alan eksik bilgi olarak işaretlendi.`
    : 'Çelişki bulunmadı.';
  return {
    status: ahead ? 'bekliyor' : status,
    total: 0,
    filled: 0,
    unknown: 0,
    errors: issues.length,
    lines: id === 'sonuc' ? [] : messages.length ? messages : [verdict],
  };
}

function summarizeFields(
  definition: WizardDefinition,
  state: WizardState,
  id: WizardStepId,
  ahead: boolean,
): Summary {
  // Hidden fields drop out here, so total and the other counts cover only what the user can see.
  const fields = definition.fields
    .filter((field) => field.step === id && isFieldVisible(field, state))
    .map((field) => ({ field, current: fieldOf(state, field.key) }));
  const filled = fields.filter(({ current }) => isFilled(current)).length;
  const unknown = fields.filter(({ current }) => current.unknown).length;
  const errors = fields.filter(({ field }) => validateField(definition, state, field.key)).length;
  // An open field makes the step incomplete. A required blank does too, but it is also an error
  // and therefore shows as "hatali".
  const incomplete = fields.some(
    ({ field, current }) => current.unknown || (!isFilled(current) && isFieldRequired(field, state)),
  );
  // A step ahead counts as waiting only until something in it is filled or marked unknown. A step
  // without fields waits while ahead and is complete once reached.
  const untouched = ahead && !filled && !unknown;
  return {
    status: errors ? 'hatali' : untouched ? 'bekliyor' : incomplete ? 'eksik' : 'tamam',
    total: fields.length,
    filled,
    unknown,
    errors,
    lines: fields.map(({ field, current }) => `${field.label}: ${displayValue(field, current)}`),
  };
}

export interface AdvanceVerdict {
  ok: boolean;
  reason: string | null;
  warning: string | null;
}

const stay = (reason: string): AdvanceVerdict => ({ ok: false, reason, warning: null });

/** Whether the user may go on to the next step. Fields that he has left open don't hold him back. */
export function canAdvance(definition: WizardDefinition, state: WizardState): AdvanceVerdict {
  // An index outside the steps gives undefined and is answered with a refusal instead of an
  // exception.
  const id = WIZARD_STEPS[state.step]?.id;
  if (!id) return stay('Geçerli adım bulunamadı.');
  if (id === 'sonuc') return stay('Son adımdasınız.');
  // A data step is held back only by its own fields. The check step runs everything, including the
  // rules across fields, so nothing wrong gets past it to the result.
  const blockers = isDataStep(id)
    ? Object.values(validateStep(definition, state, id))
    : validateAll(definition, state).map(({ message }) => message);
  if (blockers.length)
    return stay(`Devam etmeden önce ${blockers.length} hatayı düzeltin. İlk hata: ${blockers[0]}`);
  // Counted only at the check step. Required blanks have already blocked by then, so what is left
  // are the fields marked unknown.
  const { length } = isDataStep(id) ? [] : missingFields(definition, state);
  const warning = length
    ? `${length} alan eksik; sonuç kısmi olacak ve eksik alanlara bağlı tutarlar hesaba katılmayacak.`
    : null;
  return { ok: true, reason: null, warning };
}

/** The earliest step in which something is wrong or open; none when all is well. */
export function firstProblemStep(definition: WizardDefinition, state: WizardState): number | null {
  // A required blank stands in both lists; that doesn't matter, since only the smallest index is
  // used.
  const problems = [...validateAll(definition, state), ...missingFields(definition, state)];
  const steps = problems.flatMap(({ key }) => {
    // An issue whose key matches no field has no step to lead to and is skipped.
    const step = definition.fields.find((field) => field.key === key)?.step;
    return step ? [WIZARD_STEPS.findIndex(({ id }) => id === step)] : [];
  });
  // Math.min without arguments would give Infinity, hence the test for an empty list.
  return steps.length ? Math.min(...steps) : null;
}
