/*
 * Finds what is wrong with the input and what is still open, as two separate questions. A field is
 * checked alone first: presence, kind, the page's own check, the reason for an override, then the
 * pending review. Rules across fields run only when that finds nothing. A field marked unknown is
 * no error, but it does appear among the missing ones; a required blank is both.
 */
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { parseNumberTR } from '#shared/text/number-cell.ts';
import {
  findField,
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
  needsReason,
  valuesOf,
  type WizardState,
} from './state.ts';

const UNKNOWN_LABEL = 'Bilmiyorum / belge bekleniyor';
const quoted = (label: string) => `"${label}"`;

/**
 * Reads the text as a number and leaves the range to the caller's refuse. A Decimal is an object,
 * so a value of zero is truthy and isn't taken for unreadable.
 */
function numberError(text: string, unreadable: string, refuse: (value: Decimal) => string | null) {
  const { value } = parseNumberTR(text);
  return value ? refuse(value) : unreadable;
}

/** Whether a text is a value of the field's kind. */
export function kindError({ kind, label, choices }: WizardFieldDefinition, value: string): string | null {
  const text = value.trim();
  const name = quoted(label);
  switch (kind) {
    case 'text':
      return null;
    case 'money':
      return numberError(text, `${name} için geçerli bir tutar yazın (örneğin 1.234,56).`, (amount) =>
        amount.lessThan(0) ? `${name} negatif olamaz.` : null,
      );
    case 'percent':
      // Both ends are allowed: 0 and 100 pass, 100,5 doesn't.
      return numberError(text, `${name} için geçerli bir oran yazın (örneğin 20 ya da 12,5).`, (rate) =>
        rate.lessThan(0) || rate.greaterThan(100)
          ? `${name} yüzde olarak 0 ile 100 arasında olmalıdır.`
          : null,
      );
    case 'integer':
      // Takes digits with an optional minus and no separators: -12 passes, while 1.000 and 1,5 are
      // refused.
      return /^-?\d+$/.test(text) ? null : `${name} için tam sayı yazın.`;
    case 'date':
      return isValidIsoDate(text) ? null : `${name} için geçerli bir tarih seçin.`;
    case 'choice':
      return choices?.some((choice) => choice.value === text)
        ? null
        : `${name} için listeden bir seçenek seçin.`;
    case 'boolean':
      return text === 'evet' || text === 'hayir' ? null : `${name} için Evet ya da Hayır seçin.`;
  }
}

/**
 * Returns only the first fault, so the order of the checks decides which message the user sees.
 */
function fieldError(field: WizardFieldDefinition, state: WizardState): string | null {
  const current = fieldOf(state, field.key);
  // A hidden field is never faulty, whatever text it still holds, so the user isn't blocked by
  // something he can't see.
  if (!isFieldVisible(field, state) || current.unknown) return null;
  const name = quoted(field.label);
  const text = current.value.trim();
  if (!text) {
    if (!isFieldRequired(field, state)) return null;
    // The hint about marking the value unknown is given only where setFieldUnknown would accept
    // it.
    return field.allowUnknown
      ? `${name} boş bırakılamaz. Değeri bilmiyorsanız "${UNKNOWN_LABEL}" seçin; sonuç eksik bilgi olarak işaretlenir.`
      : `${name} boş bırakılamaz.`;
  }
  // The page's check runs only on text that is right for its kind, so it needn't handle unreadable
  // numbers. null and undefined both mean no objection.
  const wrong = kindError(field, text) ?? field.validate?.(text, valuesOf(state));
  if (wrong) return wrong;
  // A reason of blanks alone counts as none.
  if (needsReason(current) && !current.override?.reason.trim())
    return `${name} için önceden doldurulan değeri değiştirdiniz; değişikliğin gerekçesini yazın.`;
  // Setting the value again, even to the same text, clears the mark.
  if (current.needsReview)
    return `${name} bağlı olduğu bir alan değiştiği için yeniden kontrol edilmeli; değeri doğruysa onaylayın.`;
  return null;
}

/**
 * A key that the definition doesn't have gives null, the same as a field without fault.
 */
export function validateField(definition: WizardDefinition, state: WizardState, key: string): string | null {
  const field = findField(definition, key);
  return field ? fieldError(field, state) : null;
}

/** The faults of single fields, in the order of the definition. */
const fieldIssues = (fields: readonly WizardFieldDefinition[], state: WizardState): WizardIssue[] =>
  fields.flatMap((field) => {
    const message = fieldError(field, state);
    return message ? [{ key: field.key, label: field.label, message }] : [];
  });

/** The messages of a step's fields by their keys. */
export function validateStep(
  { fields }: WizardDefinition,
  state: WizardState,
  step: WizardStepId,
): Readonly<Record<string, string>> {
  const ofStep = fields.filter((field) => field.step === step);
  return Object.fromEntries(fieldIssues(ofStep, state).map(({ key, message }) => [key, message]));
}

/** Everything wrong with the input. Rules across fields are tried once each field is right by itself. */
export function validateAll(definition: WizardDefinition, state: WizardState): readonly WizardIssue[] {
  const issues = fieldIssues(definition.fields, state);
  // The values include those of hidden fields, and an open field comes as empty text. A rule
  // across fields has to reckon with both.
  return issues.length ? issues : (definition.crossChecks?.(valuesOf(state)) ?? []);
}

export interface MissingField {
  key: string;
  label: string;
  step: WizardStepId;
  /** The user doesn't know it yet, or a field that must be filled is empty. */
  reason: 'bilinmiyor' | 'bos';
  whereToFind: string;
  note: string;
  required: boolean;
}

/**
 * Lists the visible fields without a usable value that are either marked unknown or required. An
 * optional blank is left out: with oran optional, it appears here only once it is marked unknown,
 * and then with required false.
 */
export const missingFields = ({ fields }: WizardDefinition, state: WizardState): MissingField[] =>
  fields.flatMap((field) => {
    const { key, label, step, whereToFind } = field;
    const current = fieldOf(state, key);
    const required = isFieldRequired(field, state);
    if (!isFieldVisible(field, state) || isFilled(current) || !(current.unknown || required)) return [];
    // The mark wins over the blank, so a required field that the user left open is reported as
    // "bilinmiyor".
    const reason = current.unknown ? 'bilinmiyor' : 'bos';
    return [{ key, label, step, reason, whereToFind, note: current.unknownNote, required }];
  });
