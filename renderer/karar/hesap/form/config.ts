// How a calculator describes its form.
import { HESAP_KIND_LABELS, type HesapKind } from '#shared/karar/hesap/kinds.ts';
import { KNOWN_CURRENCIES } from '#shared/kur/currencies.ts';

export type Scalars = Readonly<Record<string, string>>;
/** The typed texts by their flat, dotted keys; a list holds one such map for each row. */
export type FormValues = Readonly<Record<string, string | readonly Scalars[]>>;
export type RequestInput = Record<string, unknown>;

type Condition = (values: Scalars) => boolean;

export interface FieldItem {
  kind: 'field';
  key: string;
  label: string;
  type:
    | 'text'
    | 'money'
    | 'signedMoney'
    | 'percent'
    | 'signedPercent'
    | 'integer'
    | 'quantity'
    | 'exchangeRate'
    | 'select'
    | 'date'
    | 'hidden';
  required?: boolean;
  hint?: string;
  options?: readonly { value: string; label: string }[];
  valueType?: 'number' | 'boolean';
  min?: number;
  max?: number;
  /** The field that names this amount's currency, where it isn't the form's. */
  currencyKey?: string;
  wide?: boolean;
  /** What a record brings: typed over, it no longer is that record's. */
  ofRecord?: boolean;
  when?: Condition;
}

export interface ListItem {
  kind: 'list';
  key: string;
  label: string;
  itemLabel: string;
  min: number;
  max: number;
  fields: readonly FieldItem[];
  newItem(): Scalars;
  when?: Condition;
  hint?: string;
}

export type FormItem = FieldItem | ListItem | { kind: 'section'; title: string; when?: Condition };

export interface HesapToolConfig {
  kind: HesapKind;
  title: string;
  description: string;
  explainer: Record<'purpose' | 'data' | 'read' | 'example', string>;
  items: readonly FormItem[];
  initial(): FormValues;
  example(): FormValues;
  /** For an operation whose input isn't shaped like the form. */
  finalize?(input: RequestInput): RequestInput;
}

/** `example` gives only what differs from a fresh form. */
export const tool = (config: Omit<HesapToolConfig, 'title'>): HesapToolConfig => ({
  ...config,
  title: HESAP_KIND_LABELS[config.kind],
  example: () => ({ ...config.initial(), ...config.example() }),
});

type Settings = Omit<FieldItem, 'kind' | 'key' | 'label' | 'type'>;

export const field = (
  key: string,
  label: string,
  type: FieldItem['type'],
  settings: Settings = {},
): FieldItem => ({ kind: 'field', key, label, type, ...settings });

export const needed: typeof field = (key, label, type, settings) =>
  field(key, label, type, { required: true, ...settings });

export const options = (...pairs: (readonly [string | number, string])[]) =>
  pairs.map(([value, label]) => ({ value: String(value), label }));

export const choice = (
  key: string,
  label: string,
  choices: FieldItem['options'],
  settings?: Settings,
): FieldItem => needed(key, label, 'select', { options: choices, ...settings });

export const is =
  (key: string, value: string): Condition =>
  (values) =>
    values[key] === value;
export const not =
  (key: string, value: string): Condition =>
  (values) =>
    values[key] !== value;

/** The fields, each shown only while `when` holds beside its own condition. */
export const only = (when: Condition, ...fields: FieldItem[]): FieldItem[] =>
  fields.map((item) => ({ ...item, when: (values) => when(values) && visible(item, values) }));

export const visible = ({ when }: { when?: Condition }, values: Scalars): boolean => when?.(values) ?? true;

export const CURRENCIES = KNOWN_CURRENCIES.map((value) => ({ value, label: value }));
export const currency = (): FieldItem => choice('currency', 'Para birimi', CURRENCIES);

/** What changes when a field is typed over; a form or row that was filled from a record names it in `sourceId`. */
export const typedOver = ({ key, ofRecord }: FieldItem, { sourceId }: Scalars, text: string): Scalars => ({
  [key]: text,
  ...(ofRecord && sourceId && { sourceId: '', sourceLabel: '' }),
});

export const scalarsOf = (values: FormValues): Scalars =>
  Object.fromEntries(
    Object.entries(values).flatMap(([key, value]) => (typeof value === 'string' ? [[key, value]] : [])),
  );

export function rowsOf(values: FormValues, key: string): readonly Scalars[] {
  const rows = values[key];
  return typeof rows === 'object' ? rows : [];
}

export const rowName = ({ itemLabel }: ListItem): string => itemLabel.toLocaleLowerCase('tr');
