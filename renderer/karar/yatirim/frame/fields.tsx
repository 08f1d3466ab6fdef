import { PlusIcon, XIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { TONE_CLASS } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  CardSection,
  CurrencyField,
  DateField,
  MoneyField,
  PercentField,
  SelectField,
  TextField,
} from '../../form/fields.tsx';
import { type Badge, isKept } from './badges.ts';
import type { TextForm } from './definition.ts';
import { rowsOf, withoutRow } from './values.ts';

/** `labels` stands for a choice among its keys. */
type Control =
  'para' | 'yuzde' | 'sayi' | 'metin' | 'tarih' | 'birim' | { labels: Readonly<Record<string, string>> };

export type FieldSpec = readonly [
  name: string,
  label: string,
  control: Control,
  more?: { hint?: string; required?: boolean },
];

export const REQUIRED = { required: true };
export const CURRENCY: FieldSpec = ['currency', 'Para birimi', 'birim'];

function SourceBadge({ badge, kept }: { badge: Badge; kept: boolean }) {
  return (
    <span
      title={kept ? badge.caption : 'Önerilen değer elle değiştirildi.'}
      className={classes(
        'max-w-full justify-self-start truncate rounded-full border px-2 text-xs',
        TONE_CLASS[kept ? 'accent' : 'neutral'],
      )}
    >
      {kept ? badge.caption : 'elle'}
    </span>
  );
}

function controlOf({ values, errors, set }: TextForm, [name, label, control, more]: FieldSpec) {
  const props = {
    ...more,
    label,
    value: values[name] ?? '',
    error: errors[name],
    onChange: (text: string) => set({ [name]: text }),
  };
  switch (control) {
    case 'para':
      return <MoneyField {...props} />;
    case 'yuzde':
      return <PercentField {...props} />;
    case 'sayi':
      return <TextField numeric maxLength={30} {...props} />;
    case 'metin':
      return <TextField maxLength={120} {...props} />;
    case 'tarih':
      return <DateField {...props} />;
    case 'birim':
      return <CurrencyField {...props} />;
    default:
      return <SelectField options={labelOptions(control.labels)} {...props} />;
  }
}

interface FieldsProps {
  form: TextForm;
  fields: readonly (FieldSpec | false)[];
  /** For many short values. */
  narrow?: boolean;
}

export function Fields({ form, fields, narrow }: FieldsProps) {
  const columns = narrow
    ? 'grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))]'
    : 'grid-cols-[repeat(auto-fill,minmax(11rem,1fr))]';
  return (
    <div className={classes('grid items-start gap-3', columns)}>
      {fields.map((spec) => {
        if (!spec) return null;
        const [name] = spec;
        const badge = form.badges?.[name];
        return (
          <div key={name} className="grid min-w-0 grid-cols-1 gap-1">
            {controlOf(form, spec)}
            {badge && <SourceBadge badge={badge} kept={isKept(name, badge, form.values)} />}
          </div>
        );
      })}
    </div>
  );
}

interface GroupProps extends FieldsProps {
  title: string;
  description?: string;
  children?: ReactNode;
}

export const FieldGroup = ({ title, description, children, ...fields }: GroupProps) => (
  <CardSection title={title} description={description}>
    <Fields {...fields} />
    {children}
  </CardSection>
);

interface ListProps extends Omit<FieldsProps, 'fields'> {
  list: string;
  title: string;
  description?: string;
  /** Follows a row's number: "2. emsal". */
  noun: string;
  cells: readonly FieldSpec[];
  /** Cells that aren't shown just now but move with their row. */
  hiddenCells?: readonly string[];
  most: number;
}

/** Rows that can be added and removed. */
export function RowList({
  form,
  list,
  title,
  description,
  noun,
  cells,
  hiddenCells = [],
  most,
  narrow,
}: ListProps) {
  const rows = rowsOf(form.values, list);
  const names = [...cells.map(([name]) => name), ...hiddenCells];
  const add = (
    <Button
      type="button"
      size="sm"
      variant="outline"
      disabled={rows.length >= most}
      onClick={() => form.set({ [list]: String(rows.length + 1) })}
    >
      <PlusIcon aria-hidden />
      Satır ekle
    </Button>
  );
  return (
    <CardSection title={title} description={description} actions={add}>
      {rows.map((row) => (
        <fieldset key={row} aria-label={`${row + 1}. ${noun}`} className="grid min-w-0 gap-1 border-t pt-2">
          <div className="flex items-center justify-between font-medium text-muted text-xs">
            {row + 1}. {noun}
            <Button
              type="button"
              size="icon-xs"
              variant="ghost"
              aria-label={`${row + 1}. ${noun} satırını kaldır`}
              onClick={() => form.set(withoutRow(form.values, list, names, row))}
            >
              <XIcon aria-hidden />
            </Button>
          </div>
          <Fields
            form={form}
            narrow={narrow}
            fields={cells.map(([name, ...rest]): FieldSpec => [`${list}.${row}.${name}`, ...rest])}
          />
        </fieldset>
      ))}
    </CardSection>
  );
}
