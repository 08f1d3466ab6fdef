import { KURULUS_DEVAM_SORULARI } from './continuation.ts';
import { crossChecks, type KurulusAnswers, type KurulusIssue } from './cross-checks.ts';
import { KURULUS_FIELDS, type KurulusField } from './fields.ts';
import { KURULUS_STEP_TEMPLATES } from './steps.ts';
import {
  KURULUS_DEVAM_KINDS,
  type KurulusArea,
  type KurulusKind,
  type KurulusStepState,
} from './vocabulary.ts';

const MOST_CHARACTERS = 200;

function fieldMessage({ kind, label, required, choices }: KurulusField, value: string): string | null {
  if (!value) return required ? `"${label}" boş bırakılamaz.` : null;
  switch (kind) {
    case 'text':
      return value.length > MOST_CHARACTERS
        ? `"${label}" en fazla ${MOST_CHARACTERS} karakter olabilir.`
        : null;
    case 'choice':
      return choices?.some((choice) => choice.value === value)
        ? null
        : `"${label}" için listeden bir seçenek seçin.`;
    case 'boolean':
      return value === 'evet' || value === 'hayir' ? null : `"${label}" için Evet ya da Hayır seçin.`;
  }
}

/** The answers that the wizard of this kind asks for, trimmed; what is left open is left out. */
export const answersOf = (kind: KurulusKind, values: KurulusAnswers): KurulusAnswers =>
  Object.fromEntries(
    KURULUS_FIELDS[kind].flatMap(({ key }) => {
      const value = values[key]?.trim();
      return value ? [[key, value]] : [];
    }),
  );

/** What keeps a process from being started with these answers. */
export function answerIssues(kind: KurulusKind, answers: KurulusAnswers): KurulusIssue[] {
  const issues = KURULUS_FIELDS[kind].flatMap((field) => {
    const message = fieldMessage(field, answers[field.key] ?? '');
    return message ? [{ key: field.key, label: field.label, message }] : [];
  });
  return issues.length ? issues : crossChecks(kind, answers);
}

const NO_INCENTIVES = 'Sihirbazda süren bir teşvik ya da destek olmadığı belirtildi.';

export interface PlannedStep {
  stepKey: string;
  area: KurulusArea;
  title: string;
  state: KurulusStepState;
  note: string | null;
}

/** The steps of a process; those that an answer rules out say so and can be opened again. */
export const plannedSteps = (kind: KurulusKind, answers: KurulusAnswers): PlannedStep[] =>
  KURULUS_STEP_TEMPLATES.filter(({ kinds }) => kinds.includes(kind)).map(
    ({ key, area, title, skipWhen, forIncentives }): PlannedStep => {
      const note =
        (skipWhen?.oneOf.includes(answers[skipWhen.field] ?? '') && skipWhen.note) ||
        (forIncentives && !plannedQuestions(kind, answers).length && NO_INCENTIVES) ||
        null;
      return { stepKey: key, area, title, state: note ? 'uygulanmaz' : 'bekliyor', note };
    },
  );

/** The incentives whose continuation is in question: all that the company doesn't surely lack. */
export const plannedQuestions = (kind: KurulusKind, answers: KurulusAnswers): string[] =>
  KURULUS_DEVAM_KINDS.includes(kind)
    ? KURULUS_DEVAM_SORULARI.filter(({ field }) => answers[field] !== 'hayir').map(({ key }) => key)
    : [];
