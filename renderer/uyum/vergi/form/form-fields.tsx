import { PlusIcon, Trash2Icon } from 'lucide-react';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { DateField, MoneyField, PercentField } from '#kit/fields/typed-fields.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { toValues } from './conversion.ts';
import {
  type Field,
  type FormContext,
  isShown,
  type RowsField,
  rowsOf,
  textOf,
  type Values,
} from './fields.ts';

interface Place {
  values: Values;
  onChange(values: Values): void;
  errors: FieldErrorMap;
  context: FormContext;
  /** The path of these values within the input. */
  prefix: string;
}

export function FormFields({ fields, ...place }: Place & { fields: readonly Field[] }) {
  return (
    <div className="grid min-w-0 grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-x-4 gap-y-3">
      {fields
        .filter((field) => isShown(field, place.values, place.context.form))
        .map((field) => (
          <OneField key={field.key} field={field} {...place} />
        ))}
    </div>
  );
}

/** Whether one of the fields, or anything within them, was refused. */
export const hasError = (fields: readonly Field[], errors: FieldErrorMap, prefix = ''): boolean =>
  fields.some((field) =>
    field.kind === 'section'
      ? hasError(field.fields, errors, prefix)
      : Object.keys(errors).some((path) => `${path}.`.startsWith(`${prefix}${field.key}.`)),
  );

function OneField({ field, ...place }: Place & { field: Field }) {
  const { values, onChange, errors, context, prefix } = place;
  const { key, label, hint } = field;
  const set = (value: Values[string]) => onChange({ ...values, [key]: value });
  const box = { label, hint, error: errors[prefix + key], value: textOf(values, key), onChange: set };
  switch (field.kind) {
    case 'hidden':
      return null;
    case 'money':
      return <MoneyField {...box} required={field.required} />;
    case 'rate':
      return <PercentField {...box} required={field.required} />;
    case 'date':
      return <DateField {...box} required={field.required} />;
    case 'number':
    case 'month':
    case 'text':
      return (
        <TextField
          {...box}
          required={field.required}
          numeric={field.kind === 'number'}
          type={field.kind === 'month' ? 'month' : 'text'}
        />
      );
    case 'choice':
      return (
        <SelectField
          {...box}
          options={field.options(context)}
          emptyLabel={field.empty}
          className={field.wide ? 'col-span-2' : undefined}
        />
      );
    case 'flag':
      return (
        <CheckField
          label={label}
          hint={hint}
          checked={values[key] === true}
          onChange={set}
          className="min-h-9 content-center self-center"
        />
      );
    case 'section':
      return field.folded ? (
        <Ayrinti baslik={label} acik={hasError(field.fields, errors, prefix)} className="col-span-full">
          <FormFields fields={field.fields} {...place} />
        </Ayrinti>
      ) : (
        <fieldset
          aria-label={label}
          className="col-span-full grid min-w-0 gap-3 border-t pt-3 first:border-t-0 first:pt-0"
        >
          <Heading label={label} hint={hint} />
          <FormFields fields={field.fields} {...place} />
        </fieldset>
      );
    default:
      return <Rows field={field} rows={rowsOf(values, key)} set={set} {...{ errors, context, prefix }} />;
  }
}

const Heading = ({ label, hint }: { label: string; hint?: string }) => (
  <div>
    <h3 className="font-medium">{label}</h3>
    {hint && <p className="text-muted text-xs">{hint}</p>}
  </div>
);

interface RowsProps extends Omit<Place, 'values' | 'onChange'> {
  field: RowsField;
  rows: readonly Values[];
  set(rows: readonly Values[]): void;
}

function Rows({ field, rows, set, prefix, ...place }: RowsProps) {
  const { kind, key, label, hint, fields, row: name = 'Satır' } = field;
  const path = prefix + key;
  const single = kind === 'group' || kind === 'optional';
  const add = () => set([...rows, toValues(fields)]);
  const fieldsOf = (row: Values, index: number) => (
    <FormFields
      {...place}
      fields={fields}
      values={row}
      onChange={(changed) => set(rows.with(index, changed))}
      prefix={single ? `${path}.` : `${path}.${index}.`}
    />
  );
  const [only] = rows;
  return (
    <fieldset aria-label={label} className="col-span-full grid min-w-0 gap-3">
      {kind === 'optional' ? (
        <CheckField
          label={label}
          hint={hint}
          checked={Boolean(only)}
          onChange={(on) => (on ? add() : set([]))}
        />
      ) : (
        <Heading label={label} hint={hint} />
      )}
      {single && only && fieldsOf(only, 0)}
      {!single &&
        rows.map((row, index) => (
          <fieldset
            // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place, and its fields hold no state
            key={index}
            aria-label={`${name} ${index + 1}`}
            className="grid min-w-0 grid-cols-[auto_1fr_auto] items-start gap-3 rounded-md border bg-sunken/40 p-3"
          >
            <span className="font-medium text-muted text-sm tabular-nums">{index + 1}.</span>
            {fieldsOf(row, index)}
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={`${name} ${index + 1} kaldırılsın`}
              onClick={() => set(rows.toSpliced(index, 1))}
            >
              <Trash2Icon />
            </Button>
          </fieldset>
        ))}
      {place.errors[path] && (
        <p role="alert" className="text-danger text-sm">
          {place.errors[path]}
        </p>
      )}
      {!single && (
        <Button variant="outline" size="sm" className="justify-self-start" onClick={add}>
          <PlusIcon />
          {name} ekle
        </Button>
      )}
    </fieldset>
  );
}
