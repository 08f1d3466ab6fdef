import { wholeNumberProblem } from '#shared/text/whole-number.ts';
import { TextField, type TextProps } from './controlled-fields.tsx';

type Field = Omit<TextProps, 'type' | 'numeric' | 'maxLength' | 'placeholder'>;

export const MoneyField = ({ label, currency, ...field }: Field & { currency?: string }) => (
  <TextField numeric placeholder="0,00" label={currency ? `${label} (${currency})` : label} {...field} />
);

export const PercentField = ({ label, ...field }: Field) => (
  <TextField numeric placeholder="0" label={`${label} (%)`} {...field} />
);

/**
 * A whole number; the screen still checks what was typed. It is a text field: in one for numbers, the mouse wheel would
 * change what stands there.
 */
export const NumberField = ({ min, max, error, ...field }: Field & { min?: number; max?: number }) => (
  <TextField numeric error={error || wholeNumberProblem(field.value, { min, max })} {...field} />
);

/** Its value is year-month-day, or empty. */
export const DateField = (field: Field) => <TextField type="date" {...field} />;

/** Its value is year-month, or empty. */
export const MonthField = (field: Field) => <TextField type="month" {...field} />;
