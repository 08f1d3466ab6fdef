import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { moneyTextToMinor } from '#shared/text/money-input.ts';
import { percentTextToFraction } from '#shared/text/percent.ts';

/** What is wrong with a form's fields: one message by field name. */
export type FieldErrorMap = Record<string, string>;

/** Converts a typed text; what can't be read leaves its message under the field and gives the fallback. */
export function convertField<T>(errors: FieldErrorMap, field: string, convert: () => T, fallback: T): T {
  try {
    return convert();
  } catch (error) {
    errors[field] = error instanceof Error && error.message ? error.message : 'Değer geçerli değil.';
    return fallback;
  }
}

interface MoneyRules {
  signed?: boolean;
  /** Zero isn't allowed either. */
  positive?: boolean;
}

/** The kuruş of an amount that must be there; 0 beside a message. */
export function requiredMoney(
  errors: FieldErrorMap,
  field: string,
  text: string,
  message: string,
  { signed = false, positive = false }: MoneyRules = {},
): number {
  const read = () => {
    const minor = moneyTextToMinor(text, { signed });
    if (minor === null || (positive && minor <= 0)) throw new RangeError(message);
    return minor;
  };
  return convertField(errors, field, read, 0);
}

/** The fraction of a percentage that must be there; zero beside a message. */
export function requiredRate(
  errors: FieldErrorMap,
  field: string,
  text: string,
  message: string,
  signed = false,
): string {
  const read = () => {
    const fraction = percentTextToFraction(text, { signed });
    if (fraction === null) throw new RangeError(message);
    return fraction;
  };
  return convertField(errors, field, read, '0.000000');
}

/** What the main process refused, by field; the first message of each counts. */
export const fieldErrorsOf = (error: unknown): FieldErrorMap =>
  Object.fromEntries(
    fieldIssuesOf(error)
      .reverse()
      .map(({ path, message }) => [path, message]),
  );
