/*
 * Narrows a select of strings to a union: the options follow the order of values, and the chosen
 * string is looked up there again, so onChange gets a member, or the current value if none
 * matches.
 */
import type { ComponentProps } from 'react';
import { SelectField } from './controlled-fields.tsx';

interface Props<Value extends string>
  extends Omit<ComponentProps<typeof SelectField>, 'options' | 'onChange' | 'emptyLabel'> {
  values: readonly Value[];
  labels: Readonly<Record<Value, string>>;
  value: Value;
  onChange(value: NoInfer<Value>): void;
}

/** A select among the members of a union, which keeps their type. */
export function ChoiceField<Value extends string>({ values, labels, onChange, ...field }: Props<Value>) {
  return (
    <SelectField
      {...field}
      options={values.map((value) => ({ value, label: labels[value] }))}
      onChange={(chosen) => onChange(values.find((value) => value === chosen) ?? field.value)}
    />
  );
}
