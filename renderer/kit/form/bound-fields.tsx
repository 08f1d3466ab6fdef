import type { ComponentProps } from 'react';
import { Controller, type FieldPath, type FieldValues, type UseFormReturn } from 'react-hook-form';
import { wholeNumberProblem } from '#shared/text/whole-number.ts';
import { CheckField } from '../fields/controlled-fields.tsx';
import { figures } from '../primitives/field-box.ts';
import { Input, Textarea } from '../primitives/input.tsx';
import { FormField } from './form-field.tsx';
import { type Option, OptionSelect } from './option-select.tsx';

export interface BoundFieldProps<Values extends FieldValues> {
  form: UseFormReturn<Values>;
  name: FieldPath<Values>;
  label: string;
  required?: boolean;
  hint?: string;
  className?: string;
}

export const fieldId = (name: string) => `f-${name}`;

export function errorOf<Values extends FieldValues>(
  { getFieldState, formState }: UseFormReturn<Values>,
  name: FieldPath<Values>,
): string | undefined {
  return getFieldState(name, formState).error?.message;
}

/** The row of a bound field without its control. */
function rowOf<Values extends FieldValues>({ form, name, ...row }: BoundFieldProps<Values>) {
  const { label, required, hint, className } = row;
  return { label, required, hint, className, htmlFor: fieldId(name), error: errorOf(form, name) };
}

type InputProps<Values extends FieldValues> = BoundFieldProps<Values> & {
  control: ComponentProps<typeof Input>;
  /** What keeps the form from being sent. */
  problemOf?(text: string): string | null;
};

function BoundInput<Values extends FieldValues>({ control, problemOf, ...field }: InputProps<Values>) {
  const rules = problemOf && { validate: (value: unknown) => problemOf(String(value ?? '')) ?? true };
  return (
    <FormField {...rowOf(field)}>
      <Input id={fieldId(field.name)} {...control} {...field.form.register(field.name, rules)} />
    </FormField>
  );
}

type TextProps<Values extends FieldValues> = BoundFieldProps<Values> & {
  disabled?: boolean;
  placeholder?: string;
  maxLength?: number;
  /** For codes that are compared letter by letter. */
  mono?: boolean;
  /** Holds a number. */
  numeric?: boolean;
};

export function TextInputField<Values extends FieldValues>({
  disabled,
  placeholder,
  maxLength,
  mono,
  numeric,
  ...field
}: TextProps<Values>) {
  const inputMode = numeric ? 'decimal' : undefined;
  const className = mono ? 'font-mono' : undefined;
  return <BoundInput {...field} control={{ disabled, placeholder, maxLength, inputMode, className }} />;
}

type MoneyProps<Values extends FieldValues> = BoundFieldProps<Values> & {
  disabled?: boolean;
  currency?: string;
};

export function MoneyInputField<Values extends FieldValues>({
  disabled,
  currency,
  label,
  ...field
}: MoneyProps<Values>) {
  return (
    <BoundInput
      {...field}
      label={currency ? `${label} (${currency})` : label}
      control={{ disabled, inputMode: 'decimal', placeholder: '0,00', className: figures }}
    />
  );
}

type PlainProps<Values extends FieldValues> = BoundFieldProps<Values> & { disabled?: boolean };

export function PercentInputField<Values extends FieldValues>({
  disabled,
  label,
  ...field
}: PlainProps<Values>) {
  return (
    <BoundInput
      {...field}
      label={`${label} (%)`}
      control={{ disabled, inputMode: 'decimal', placeholder: '0', className: figures }}
    />
  );
}

export function DateInputField<Values extends FieldValues>({ disabled, ...field }: PlainProps<Values>) {
  return <BoundInput {...field} control={{ disabled, type: 'date', className: 'tabular-nums' }} />;
}

type NumberProps<Values extends FieldValues> = PlainProps<Values> & { min?: number; max?: number };

export function NumberInputField<Values extends FieldValues>({
  disabled,
  min,
  max,
  ...field
}: NumberProps<Values>) {
  return (
    <BoundInput
      {...field}
      control={{ disabled, inputMode: 'numeric', className: figures }}
      problemOf={(text) => wholeNumberProblem(text, { min, max })}
    />
  );
}

type ComboProps<Values extends FieldValues> = BoundFieldProps<Values> & {
  suggestions: readonly Option[];
  maxLength?: number;
};

/** Offers known texts but takes any. */
export function ComboInputField<Values extends FieldValues>({
  suggestions,
  maxLength,
  ...field
}: ComboProps<Values>) {
  const id = fieldId(field.name);
  const listId = `${id}-oneriler`;
  return (
    <FormField {...rowOf(field)}>
      <Input id={id} list={listId} maxLength={maxLength} {...field.form.register(field.name)} />
      <datalist id={listId}>
        {suggestions.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </datalist>
    </FormField>
  );
}

type AreaProps<Values extends FieldValues> = BoundFieldProps<Values> & { rows?: number };

export function TextAreaField<Values extends FieldValues>({ rows = 3, ...field }: AreaProps<Values>) {
  return (
    <FormField {...rowOf(field)}>
      <Textarea id={fieldId(field.name)} rows={rows} {...field.form.register(field.name)} />
    </FormField>
  );
}

type SelectProps<Values extends FieldValues> = BoundFieldProps<Values> & {
  disabled?: boolean;
  options: readonly Option[];
  /** Offers "none" under this name. */
  emptyLabel?: string;
};

export function SelectInputField<Values extends FieldValues>({
  disabled,
  options,
  emptyLabel,
  ...field
}: SelectProps<Values>) {
  return (
    <FormField {...rowOf(field)}>
      <Controller
        control={field.form.control}
        name={field.name}
        render={({ field: { value, onChange, onBlur, ref } }) => (
          <OptionSelect
            id={fieldId(field.name)}
            ref={ref}
            label={field.label}
            value={value === null || value === undefined ? '' : String(value)}
            onChange={onChange}
            onBlur={onBlur}
            options={options}
            emptyLabel={emptyLabel}
            disabled={disabled}
          />
        )}
      />
    </FormField>
  );
}

export function CheckInputField<Values extends FieldValues>({ disabled, ...field }: PlainProps<Values>) {
  return (
    <Controller
      control={field.form.control}
      name={field.name}
      render={({ field: { value, onChange } }) => (
        <CheckField
          label={field.label}
          hint={field.hint}
          className={field.className}
          checked={value === true}
          disabled={disabled}
          onChange={onChange}
        />
      )}
    />
  );
}
