// Between what is typed and a tool's input.
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { BOS_ALAN_KURALI, minorToMoneyText, moneyTextToMinor } from '#shared/text/money-input.ts';
import { fractionToPercentText, percentTextToFraction } from '#shared/text/percent.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import {
  type ChoiceField,
  type Field,
  isShown,
  rowsOf,
  type TypedField,
  textOf,
  type Values,
} from './fields.ts';

export type Input = Readonly<Record<string, unknown>>;

const recordOf = (value: unknown): Input => (typeof value === 'object' && value !== null ? { ...value } : {});

/** What the input lacks starts on its field's own first value. */
export const toValues = (fields: readonly Field[], input: Input = {}): Values =>
  Object.assign(
    {},
    ...fields.map((field) =>
      field.kind === 'section'
        ? toValues(field.fields, input)
        : { [field.key]: shownValue(field, input[field.key]) },
    ),
  );

function shownValue(field: Exclude<Field, { kind: 'section' }>, value: unknown): Values[string] {
  switch (field.kind) {
    case 'flag':
      return Boolean(value ?? field.initial);
    case 'list':
      return Array.isArray(value) ? value.map((row) => toValues(field.fields, recordOf(row))) : [];
    case 'amounts':
      return Array.isArray(value)
        ? value.map((amount) => toValues(field.fields, { [field.fields[0]?.key ?? '']: amount }))
        : [];
    case 'group':
      return [toValues(field.fields, recordOf(value))];
    case 'optional':
      return value ? [toValues(field.fields, recordOf(value))] : [];
    default:
      if (value === null || value === undefined) return field.initial ?? '';
      if (field.kind === 'money' && typeof value === 'number') return minorToMoneyText(value);
      if (field.kind === 'rate') return fractionToPercentText(String(value));
      return field.kind === 'number' ? String(value).replace('.', ',') : String(value);
  }
}

/** An empty field is left out, so that the contract's own default holds. What can't be read goes to `errors`. */
export function toInput(
  fields: readonly Field[],
  form: Values,
  errors: FieldErrorMap,
  row = form,
  prefix = '',
): Input {
  const read = (field: Field): Input => {
    const path = prefix + field.key;
    switch (field.kind) {
      case 'section':
        return toInput(field.fields, form, errors, row, prefix);
      case 'flag':
        return { [field.key]: row[field.key] === true };
      case 'list':
      case 'amounts': {
        const inputs = rowsOf(row, field.key).map((inner, index) =>
          toInput(field.fields, form, errors, inner, `${path}.${index}.`),
        );
        return { [field.key]: field.kind === 'list' ? inputs : inputs.flatMap(Object.values) };
      }
      case 'group':
      case 'optional': {
        const [inner] = rowsOf(row, field.key);
        return inner ? { [field.key]: toInput(field.fields, form, errors, inner, `${path}.`) } : {};
      }
      default: {
        const value = convertField(
          errors,
          path,
          () => typedValue(field, textOf(row, field.key).trim()),
          null,
        );
        return value === null ? {} : { [field.key]: value };
      }
    }
  };
  return Object.assign({}, ...fields.filter((field) => isShown(field, row, form)).map(read));
}

function typedValue(field: TypedField | ChoiceField, typed: string): unknown {
  if (!typed) {
    if (field.kind === 'choice' ? field.empty : !field.required) return null;
    if (field.kind === 'choice') throw new RangeError('Listeden seçin.');
    throw new RangeError(field.kind === 'money' ? `Tutarı girin; ${BOS_ALAN_KURALI}` : 'Bu alanı doldurun.');
  }
  switch (field.kind) {
    case 'money':
      return moneyTextToMinor(typed, { signed: field.signed });
    case 'rate':
      return percentTextToFraction(typed);
    case 'number':
      if (!/^\d+(,\d+)?$/.test(typed)) throw new RangeError('Binlik ayırıcı olmadan bir sayı yazın.');
      return Number(typed.replace(',', '.'));
    case 'choice':
      return field.literal ? parseJson(typed) : typed;
    default:
      return typed;
  }
}
