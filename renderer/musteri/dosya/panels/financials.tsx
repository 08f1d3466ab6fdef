/*
 * Keeps a customer's financial summaries, one per period, with amounts that may be left unknown.
 * The money fields of the form come from the label table, so a label added there reaches both the
 * form and the payload. FileRecordTable opens the drawer through setForm, build turns the typed
 * texts into minor units, and the save mutation sends the result. Ratios and totals arrive already
 * derived with each row.
 */
import { useState } from 'react';
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import {
  RecordFormDrawer,
  type RecordFormField,
  type RecordFormValues,
} from '#kit/form/record-form-drawer.tsx';
import { defaultsOf, shownOf } from '#kit/form/record-values.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import type { CustomerFinancial } from '#shared/contracts/musteri/file-records.ts';
import { MUSTERI_FINANCIAL_ITEM_LABELS } from '#shared/musteri/dosya/codes.ts';
import { moneyTextToMinor } from '#shared/text/money-input.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useArchive } from '../../common/actions.tsx';
import { FileRecordTable } from './record-table.tsx';

const column = columnsOf<CustomerFinancial>();
const COLUMNS = [
  column.text('Dönem', ({ periodLabel }) => periodLabel),
  column.money('Net satışlar', ({ items }) => items.net_satislar),
  column.money('Net kâr', ({ items }) => items.net_kar),
  column.figure('Toplam varlık', ({ derived }) => derived.totalAssets),
  column.figure('Cari oran', ({ derived }) => derived.currentRatio),
  column.figure('Özkaynak oranı', ({ derived }) => derived.equityRatio, { exportType: 'yuzde' }),
  column.figure('Net kâr marjı', ({ derived }) => derived.netMargin, { exportType: 'yuzde' }),
];

const ITEM_FIELDS = Object.entries(MUSTERI_FINANCIAL_ITEM_LABELS).map(
  ([key, label]): RecordFormField => ({ key, label, kind: 'money' }),
);
/**
 * periodLabel stands apart from ITEM_FIELDS because it is saved beside the items, not among them.
 */
const FIELDS: readonly RecordFormField[] = [
  { key: 'periodLabel', label: 'Dönem', kind: 'text', required: true, wide: true, placeholder: '2025' },
  ...ITEM_FIELDS,
];
/** The stored items; a record keeps them as one text. */
function recordOf(json: unknown): object {
  // Anything but text, and any text that parses to a number or null, ends as an empty object, so
  // shownOf is given an object in each case.
  const items = typeof json === 'string' ? parseJson(json) : null;
  return typeof items === 'object' && items !== null ? items : {};
}
/**
 * Equity and net profit can fall below zero. For net_kar the conversion therefore runs with signed
 * true, for net_satislar with signed false.
 */
const MAY_BE_NEGATIVE = ['ozkaynaklar', 'net_kar'];

export function FinancialsPanel({ customer }: { customer: CustomerDetail }) {
  const archived = useState(false);
  const list = useApiQuery('musteri.financialList', {
    customerId: customer.id,
    includeArchived: archived[0],
  });
  const archive = useArchive('musteri.financialStatus', 'Mali özet');
  const save = useApiMutation('musteri.financialSave');
  // Closing sets open to false but keeps the row. Dropping it as well would switch the title and
  // initial values to those of a new record while the drawer is still closing. The add button
  // clears it, since it passes no row.
  const [{ open, row }, setForm] = useState<{ open: boolean; row?: CustomerFinancial | undefined }>({
    open: false,
  });

  // One errors map is handed to each conversion and returned with the payload, so several bad
  // amounts can be reported together. For a new summary id and version are undefined; for an edit
  // they come from the row that was opened.
  function build(values: RecordFormValues) {
    const errors: FieldErrorMap = {};
    const amountOf = (key: string) =>
      convertField(
        errors,
        key,
        () => moneyTextToMinor(String(values[key]), { signed: MAY_BE_NEGATIVE.includes(key) }),
        null,
      );
    // Goes through ITEM_FIELDS rather than the submitted values, which keeps periodLabel out of
    // the items.
    const items = Object.fromEntries(ITEM_FIELDS.map(({ key }) => [key, amountOf(key)]));
    return {
      errors,
      payload: {
        customerId: customer.id,
        id: row?.id,
        version: row?.version,
        periodLabel: String(values.periodLabel),
        items,
      },
    };
  }

  return (
    <>
      <FileRecordTable
        {...{ customer, list, archived, archive }}
        caption="Mali özetler"
        columns={COLUMNS}
        addLabel="Mali özet ekle"
        onEdit={(edited) => setForm({ open: true, row: edited })}
      />
      <RecordFormDrawer
        open={open}
        onOpenChange={() => setForm({ open: false, row })}
        title={row ? 'Mali özeti düzenle' : 'Mali özet ekle'}
        context={customer.title}
        description="Bilinmeyen kalemi boş bırakın; boş kalem sıfır sayılmaz."
        successMessage="Mali özet kaydedildi."
        fields={FIELDS}
        initial={defaultsOf(FIELDS, row && { ...row.items, periodLabel: row.periodLabel })}
        currentToValues={({ itemsJson }) => shownOf(ITEM_FIELDS, recordOf(itemsJson))}
        build={build}
        mutate={(summary) => save.mutateAsync(summary)}
      />
    </>
  );
}
