import { type ReactNode, useState } from 'react';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, heldBeside, readForm } from '#kit/form/record-values.ts';
import { useWrite, type Write } from '#renderer/app/api/write.ts';
import { CURRENCY_OPTIONS, LOOKUP_KINDS, useBankNames, useLookupOptions } from '../frame/lookups.ts';
import { useBankaScope } from '../frame/scope.ts';
import type { BankField } from './values.ts';

type Edited = { id: string; version: number };

export interface RecordFormSpec<Row> {
  contracts: { create: Write; update: Write };
  fields: readonly BankField[];
  /** Of a new record, then of one that is corrected; so are the two that tell of success. */
  titles: readonly [string, string];
  saved: readonly [string, string];
  description?: string;
  /** Stands in the place of the company, for a record that has none. */
  context?: string;
  presets?: Readonly<Record<string, string | undefined>>;
  /** The record as the form should show it. */
  shown?(row: Row): object;
  /** Puts what was read into the form in which the operation takes it. */
  shape?(payload: Readonly<Record<string, unknown>>): object;
  /** What is wrong across fields. */
  check?(values: RecordFormValues): Readonly<Record<string, string | undefined>>;
  onSaved?(record: unknown): void;
}

interface FormProps<Row> {
  spec: RecordFormSpec<Row>;
  row: Row | undefined;
  companyId: string | undefined;
  open: boolean;
  onClose(): void;
}

function BankRecordForm<Row extends Edited>({ spec, row, companyId, open, onClose }: FormProps<Row>) {
  const { fields, contracts } = spec;
  const contract = row ? contracts.update : contracts.create;
  const write = useWrite(contract);
  const { companyName } = useBankaScope();
  const { banks, name: bankName } = useBankNames();
  const lookups = useLookupOptions(companyId, (kind) => open && fields.some((field) => field.kind === kind));
  // A closed bank takes no new record, also where the form is opened among its old ones.
  const isClosed = banks.some(({ id, status }) => id === spec.presets?.bankId && status !== 'aktif');
  const presets = isClosed ? { ...spec.presets, bankId: undefined } : spec.presets;
  const initial = defaultsOf(fields, row && (spec.shown?.(row) ?? row), presets);

  const drawn = ({ kind, ...field }: BankField): RecordFormField => {
    const lookup = LOOKUP_KINDS.find((known) => known === kind);
    const options = lookup ? lookups[lookup] : kind === 'currency' ? CURRENCY_OPTIONS : field.options;
    if (kind === 'combo') return { ...field, kind };
    if (!options) return { ...field, kind: TYPED_KINDS.find((known) => known === kind) ?? 'text' };
    // What the record already names stays in sight, also when it can no longer be chosen.
    const kept = String(initial[field.key] ?? '');
    const gone = kept && !options.some(({ value }) => value === kept);
    const label =
      kind === 'bank' ? `${bankName(kept)} (kapalı)` : lookup ? 'Önceki seçim (etkin değil)' : kept;
    return {
      ...field,
      kind: 'select',
      options: gone ? [...options, { value: kept, label }] : options,
      ...(!field.required && { emptyLabel: field.emptyLabel ?? 'Seçilmedi' }),
      ...(kind === 'bank' &&
        !options.length && { hint: 'Etkin banka yok; önce Bankalar ekranından ekleyin.' }),
    };
  };

  const build = (values: RecordFormValues) => {
    const fixed = { ...heldBeside(fields, contract.input, row), companyId };
    const { errors, payload } = readForm(fields, values, contract.input, fixed, spec.shape);
    return { errors: { ...errors, ...spec.check?.(values) }, payload };
  };
  const which = row ? 1 : 0;
  return (
    <RecordFormDrawer
      open={open}
      onOpenChange={onClose}
      title={spec.titles[which]}
      description={spec.description}
      context={spec.context ?? `Şirket: ${companyName(companyId ?? '')}`}
      initial={initial}
      fields={fields.map(drawn)}
      successMessage={spec.saved[which]}
      build={build}
      mutate={(payload) => write(payload).then(spec.onSaved)}
      currentToValues={(current) =>
        row ? defaultsOf(fields, spec.shown?.({ ...row, ...current }) ?? { ...row, ...current }) : {}
      }
    />
  );
}

const TYPED_KINDS = ['textarea', 'date', 'money', 'percent', 'integer', 'number'] as const;

/** The form of one kind of record: `open()` begins a new one in the company, `open(row)` corrects that one. */
export function useRecordForm<Row extends Edited & { companyId?: string }>(
  spec: RecordFormSpec<Row>,
  companyId: string | undefined,
): { open(row?: Row): void; drawer: ReactNode } {
  const [shown, setShown] = useState<{ row: Row | undefined; open: boolean; opening: number } | null>(null);
  return {
    open: (row) => setShown({ row, open: true, opening: (shown?.opening ?? 0) + 1 }),
    drawer: shown && (
      <BankRecordForm
        key={shown.opening}
        spec={spec}
        row={shown.row}
        companyId={shown.row?.companyId ?? companyId}
        open={shown.open}
        onClose={() => setShown({ ...shown, open: false })}
      />
    ),
  };
}
