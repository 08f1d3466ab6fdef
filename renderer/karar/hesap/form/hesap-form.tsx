/*
 * Draws a calculator's form from its list of items and reports each edit as a new set of values.
 * HesapForm filters the items by their conditions and passes fields to FieldControl and lists to
 * ListEditor, which draws the fields of its rows with the same FieldControl. Nothing is kept here:
 * the caller owns values and errors and must pass the changed values back in. Edits copy the form
 * or the row, so the values received are never altered.
 */
import { Plus, Trash2 } from 'lucide-react';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import {
  DateField,
  MoneyField,
  NumberField,
  PercentField,
  SelectField,
  TextField,
} from '../../form/fields.tsx';
import {
  type FieldItem,
  type FormItem,
  type FormValues,
  type ListItem,
  rowName,
  rowsOf,
  type Scalars,
  scalarsOf,
  typedOver,
  visible,
} from './config.ts';

const GRID = 'grid content-start gap-x-4 gap-y-3 @sm:grid-cols-2 @4xl:grid-cols-3';
/** A drop-down can't carry an empty value. */
const EMPTY_OPTION = '__bos__';

/** The letters of a choice that half the form's width has room for. */
const LONGEST_IN_HALF = 23;

interface ControlProps {
  item: FieldItem;
  value: string;
  error: string | undefined;
  currency: string | undefined;
  onChange(text: string): void;
}

function FieldControl({ item, currency, ...state }: ControlProps) {
  const { label, required, hint, options = [] } = item;
  // One long choice is enough: a label of 24 letters gives the field the full width, one of 23
  // doesn't.
  const wide = item.wide || options.some((option) => option.label.length > LONGEST_IN_HALF);
  const control = { ...state, label, required, hint, className: wide ? 'col-span-full' : undefined };
  switch (item.type) {
    case 'hidden':
      return null;
    case 'money':
    case 'signedMoney':
      return <MoneyField {...control} currency={currency} />;
    case 'percent':
    case 'signedPercent':
      return <PercentField {...control} />;
    case 'integer':
      return <NumberField {...control} />;
    case 'quantity':
    case 'exchangeRate':
      // Quantities and exchange rates stay free text, so that what is typed reaches the conversion
      // unchanged.
      return <TextField {...control} numeric />;
    case 'date':
      return <DateField {...control} />;
    case 'text':
      return <TextField {...control} maxLength={120} />;
    case 'select':
      // An empty option is swapped for the marker on the way in and back on the way out, so the
      // marker never enters the form's values. An empty value picks that option only if the
      // choices have one; otherwise nothing is selected.
      return (
        <SelectField
          {...control}
          options={options.map((option) => ({ ...option, value: option.value || EMPTY_OPTION }))}
          value={state.value || (options.some(({ value }) => !value) ? EMPTY_OPTION : '')}
          onChange={(value) => state.onChange(value === EMPTY_OPTION ? '' : value)}
        />
      );
  }
}

interface ListProps {
  list: ListItem;
  rows: readonly Scalars[];
  errors: FieldErrorMap;
  currency: string | undefined;
  onChange(rows: readonly Scalars[]): void;
}

function ListEditor({ list, rows, errors, currency, onChange }: ListProps) {
  const { key, min, max, fields } = list;
  // Cash flows are named by their period, which starts at 0.
  const firstNumber = key === 'flowsMinor' ? 0 : 1;
  // Conditions and currencyKey are looked up in the row itself, so a row's field can't depend on a
  // field of the form; only the fallback currency comes from outside. Errors are found by list,
  // position and field, such as flowsMinor.2.value for the third row. The buttons stop at min and
  // max, and a removal moves later rows up, so their numbers and error keys shift with them.
  return (
    <fieldset className="col-span-full grid min-w-0 gap-3">
      <legend className="mb-1 font-semibold">{list.label}</legend>
      {list.hint && <p className="text-muted text-sm">{list.hint}</p>}
      {errors[key] && (
        <p role="alert" className="text-danger text-sm">
          {errors[key]}
        </p>
      )}
      <div className={fields.length === 1 ? GRID : 'grid gap-3'}>
        {[...rows.entries()].map(([position, row]) => (
          <div key={position} className="@container grid content-start gap-2 rounded-md border p-3">
            <div className="flex items-center justify-between gap-2">
              <h3 className="truncate font-medium">
                {[`${position + firstNumber}. ${rowName(list)}`, row.label || row.name]
                  .filter(Boolean)
                  .join(' · ')}
              </h3>
              <ActionButton
                type="button"
                size="sm"
                variant="ghost"
                disabledReason={rows.length <= min ? `En az ${min} satır gerekir.` : null}
                onClick={() => onChange(rows.toSpliced(position, 1))}
              >
                <Trash2 /> Çıkar
              </ActionButton>
            </div>
            <div className={GRID}>
              {fields
                .filter((item) => visible(item, row))
                .map((item) => (
                  <FieldControl
                    key={item.key}
                    item={item}
                    value={row[item.key] ?? ''}
                    error={errors[`${key}.${position}.${item.key}`]}
                    currency={item.currencyKey ? row[item.currencyKey] : currency}
                    onChange={(text) =>
                      onChange(rows.with(position, { ...row, ...typedOver(item, row, text) }))
                    }
                  />
                ))}
            </div>
          </div>
        ))}
      </div>
      <div>
        <ActionButton
          type="button"
          size="sm"
          variant="outline"
          disabledReason={rows.length >= max ? `En fazla ${max} satır girilebilir.` : null}
          onClick={() => onChange([...rows, list.newItem()])}
        >
          <Plus /> {list.itemLabel} ekle
        </ActionButton>
      </div>
    </fieldset>
  );
}

interface Props {
  items: readonly FormItem[];
  values: FormValues;
  errors: FieldErrorMap;
  onChange(values: FormValues): void;
}

export function HesapForm({ items, values, errors, onChange }: Props) {
  // Lists are left out here, so an item's condition can depend only on the form's single texts.
  const scalars = scalarsOf(values);
  const draw = (item: FormItem) => {
    if (item.kind === 'section')
      return (
        <h3 key={item.title} className="col-span-full font-semibold">
          {item.title}
        </h3>
      );
    // A list replaces its rows as a whole, while a field merges what typedOver returns, which may
    // clear the source along with setting the text.
    return item.kind === 'list' ? (
      <ListEditor
        key={item.key}
        list={item}
        rows={rowsOf(values, item.key)}
        errors={errors}
        currency={scalars.currency}
        onChange={(rows) => onChange({ ...values, [item.key]: rows })}
      />
    ) : (
      <FieldControl
        key={item.key}
        item={item}
        value={scalars[item.key] ?? ''}
        error={errors[item.key]}
        currency={scalars[item.currencyKey ?? 'currency']}
        onChange={(text) => onChange({ ...values, ...typedOver(item, scalars, text) })}
      />
    );
  };
  // A hidden item is only not drawn: its text stays in the values and is back when its condition
  // holds again.
  return (
    <div className="@container">
      <div className={GRID}>{items.filter((item) => visible(item, scalars)).map(draw)}</div>
    </div>
  );
}
