// A tool's form is a list of fields whose keys are those of its input.
import type { Option } from '#kit/form/option-select.tsx';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';

/** As typed. A group is a list of one row, or of none when it is switched off. */
export interface Values {
  readonly [key: string]: string | boolean | readonly Values[] | undefined;
}

export interface FormContext {
  /** The whole form, also for a field within a row. */
  form: Values;
  oneriler?: VergiOnerileri;
}

interface Common {
  key: string;
  label: string;
  hint?: string;
  /** A field that isn't shown isn't sent either. */
  when?(row: Values, form: Values): boolean;
}

export interface TypedField extends Common {
  kind: 'money' | 'rate' | 'number' | 'date' | 'month' | 'text' | 'hidden';
  required?: boolean;
  signed?: boolean;
  initial?: string;
}

export interface ChoiceField extends Common {
  kind: 'choice';
  options(context: FormContext): readonly Option[];
  /** Offers "none" under this name; otherwise one must be chosen. */
  empty?: string;
  /** The options' values are numbers or truth values in the input. */
  literal?: boolean;
  initial?: string;
  wide?: boolean;
}

export interface FlagField extends Common {
  kind: 'flag';
  initial?: boolean;
}

export interface RowsField extends Common {
  /** An `optional` group is switched on by a box with its label; the rows of `amounts` are bare amounts. */
  kind: 'list' | 'amounts' | 'group' | 'optional';
  fields: readonly Field[];
  /** Names one row. */
  row?: string;
}

/** Only arranges its fields. */
export interface Section extends Common {
  kind: 'section';
  fields: readonly Field[];
  folded?: boolean;
}

export type Field = TypedField | ChoiceField | FlagField | RowsField | Section;

type More<Of> = Partial<Omit<Of, 'kind' | 'key' | 'label'>>;

const typed =
  (kind: TypedField['kind']) =>
  (key: string, label: string, more?: More<TypedField>): TypedField => ({ kind, key, label, ...more });

export const money = typed('money');
export const rate = typed('rate');
export const number = typed('number');
export const date = typed('date');
export const month = typed('month');
export const text = typed('text');

export const required = { required: true } as const;
export const year = (key = 'yil', label = 'Hesap yılı'): TypedField => number(key, label, required);

/** Set by "Forma al": the run whose lines the result may cite. */
export const sourceRun = typed('hidden')('kaynakRunId', '');

export const flag = (key: string, label: string, more?: More<FlagField>): FlagField => ({
  kind: 'flag',
  key,
  label,
  ...more,
});

type Names = Readonly<Record<string, string>> | readonly Option[] | ChoiceField['options'];

const isList = (names: Names): names is readonly Option[] => Array.isArray(names);

/** A fixed choice that can't stay empty starts on its first option. */
export function choice(key: string, label: string, names: Names, more?: More<ChoiceField>): ChoiceField {
  if (typeof names === 'function') return { kind: 'choice', key, label, options: names, ...more };
  const options = isList(names)
    ? names
    : Object.entries(names).map(([value, name]) => ({ value, label: name }));
  return {
    kind: 'choice',
    key,
    label,
    options: () => options,
    initial: more?.empty ? '' : options[0]?.value,
    ...more,
  };
}

const rows =
  (kind: RowsField['kind']) =>
  (key: string, label: string, fields: readonly Field[], more?: More<RowsField>): RowsField => ({
    kind,
    key,
    label,
    fields,
    ...more,
  });

export const list = rows('list');
export const amounts = rows('amounts');
export const group = rows('group');
export const optional = rows('optional');

export const section = (label: string, fields: readonly Field[], more?: More<Section>): Section => ({
  kind: 'section',
  key: label,
  label,
  fields,
  ...more,
});

/** Shown while a field of the same row holds one of the values. */
export const is = (key: string, ...values: readonly (string | boolean)[]) => ({
  when: (row: Values) => values.some((value) => row[key] === value),
});

export const isShown = (field: Field, row: Values, form: Values): boolean => field.when?.(row, form) ?? true;

/** A field that isn't shown keeps what was typed, but tells nothing. */
export const shownValues = (fields: readonly Field[], form: Values): Values =>
  Object.assign(
    {},
    ...fields
      .filter((field) => isShown(field, form, form))
      .map((field) =>
        field.kind === 'section' ? shownValues(field.fields, form) : { [field.key]: form[field.key] },
      ),
  );

export const textOf = (values: Values, key: string): string => {
  const value = values[key];
  return typeof value === 'string' ? value : '';
};

export const rowsOf = (values: Values, key: string): readonly Values[] => {
  const value = values[key];
  return typeof value === 'object' ? value : [];
};
