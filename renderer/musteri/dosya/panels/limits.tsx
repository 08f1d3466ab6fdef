/*
 * Shows a customer's limits with the risk against them, and opens a contract form to add or
 * correct one. Usage, available amount, excess and state come ready with each row and are only
 * displayed here. The panel holds the archive flag, the query and the form, while FileRecordTable
 * draws the table and calls edit.
 */
import { useState } from 'react';
import { todayLocal } from '#kit/fields/today.ts';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import { type CustomerLimit, musteriLimitSave } from '#shared/contracts/musteri/file-records.ts';
import { LIMIT_STATE_LABELS, limitName, MUSTERI_LIMIT_KIND_LABELS } from '#shared/musteri/dosya/codes.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { CURRENCY_FIELD } from '../../../nakit/common/text-form.tsx';
import { useArchive } from '../../common/actions.tsx';
import { FileRecordTable } from './record-table.tsx';

/**
 * Each limit has its own currency, so the column builder is told how to read it from the row.
 * Limits in different currencies can then stand in one table.
 */
const column = columnsOf<CustomerLimit>(({ currency }) => currency);
/**
 * The three states have a colour each: 'icinde' is success, 'dolu' is warning and 'asim' is
 * danger. A new state needs an entry there as well as a label.
 */
const COLUMNS = [
  column.text('Limit türü', limitName),
  column.money('Limit', ({ limitMinor }) => limitMinor),
  column.money('Risk', ({ riskMinor }) => riskMinor),
  column.figure('Kullanım', ({ usage }) => usage, { exportType: 'yuzde' }),
  column.figure('Kullanılabilir', ({ available }) => available),
  column.figure('Aşım', ({ excess }) => excess, { givesWay: true }),
  column.status(LIMIT_STATE_LABELS, ({ state }) => state, 'Durum', {
    icinde: 'success',
    dolu: 'warning',
    asim: 'danger',
  }),
  column.date('Tarih', ({ asOf }) => asOf, { givesWay: true }),
  column.currency(),
];

export function LimitsPanel({ customer }: { customer: CustomerDetail }) {
  // Shared with the table as a pair; its first half is sent with the query, so archived limits are
  // asked for only when they are to be shown.
  const archived = useState(false);
  const list = useApiQuery('musteri.limitList', { customerId: customer.id, includeArchived: archived[0] });
  const archive = useArchive('musteri.limitStatus', 'Limit kaydı');
  const form = useContractForm();
  // Handles both cases: without a row the drawer is titled for a new limit. The fields for limit
  // and risk are not marked required, unlike the kind.
  const edit = (row?: CustomerLimit) =>
    form.open({
      contract: musteriLimitSave,
      row,
      title: row ? 'Limiti düzenle' : 'Limit ekle',
      context: customer.title,
      saved: 'Limit kaydedildi.',
      // The customer is added outside the fields, so the user neither sees nor changes it.
      fixed: () => ({ customerId: customer.id }),
      fields: [
        {
          key: 'limitKind',
          label: 'Limit türü',
          kind: 'select',
          required: true,
          options: labelOptions(MUSTERI_LIMIT_KIND_LABELS),
          initial: 'acik_hesap',
        },
        { key: 'label', label: 'Ad', kind: 'text', hint: 'Aynı türden limitleri ayırmak için.' },
        { key: 'limitMinor', label: 'Limit', kind: 'money' },
        { key: 'riskMinor', label: 'Risk', kind: 'money' },
        { ...CURRENCY_FIELD, initial: 'TRY' },
        { key: 'asOf', label: 'Tutarların tarihi', kind: 'date', initial: todayLocal() },
      ],
    });
  return (
    <>
      <FileRecordTable
        {...{ customer, list, archived, archive }}
        caption="Limit ve riskler"
        columns={COLUMNS}
        addLabel="Limit ekle"
        onEdit={edit}
      />
      {form.drawer}
    </>
  );
}
