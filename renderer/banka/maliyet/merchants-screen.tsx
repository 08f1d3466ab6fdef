/*
 * Shows the POS agreements made with banks as a plain record list with an entry form. The page
 * supplies the query, columns, fields and wording, and RecordListPage does the rest; unlike the
 * costs page it adds no totals, report or year filter.
 */
import { CreditCardIcon } from 'lucide-react';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { PLAIN_STATUS_LABELS, PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { type Merchant, merchantContracts } from '#shared/contracts/banka/costs.ts';
import { BANK_FIELD, type BankField, NOTE_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { MERCHANT_COLUMNS } from './columns.ts';

/**
 * The shared bank field is copied before being widened, so other forms that use it keep their own
 * width. The initial day count is the text '1', because the form holds entries as text. Terminal
 * number and IBAN may stay blank.
 */
const FIELDS: readonly BankField[] = [
  { ...BANK_FIELD, wide: true },
  { key: 'merchantNo', label: 'Üye işyeri no', kind: 'text', required: true, maxLength: 40 },
  { key: 'terminalNo', label: 'Terminal no', kind: 'text', maxLength: 40 },
  { key: 'commissionPct', label: 'Komisyon', kind: 'percent', required: true },
  {
    key: 'valueDays',
    label: 'Valör günü',
    kind: 'integer',
    required: true,
    initial: '1',
    hint: 'Tahsilatın hesaba geçtiği gün sayısı.',
  },
  { key: 'iban', label: 'IBAN', kind: 'text', maxLength: 42, wide: true },
  NOTE_FIELD,
];

/**
 * The hooks are called inside the props, which is allowed because they run unconditionally and in
 * the same order on each render. Each row is named by its merchant number, as in 'Üye işyeri 123'.
 */
export function MerchantsPage() {
  return (
    <RecordListPage
      title="Üye İşyerleri (POS)"
      description="Bankalarla yapılan POS anlaşmaları; komisyon oranı ve valör günüyle."
      icon={CreditCardIcon}
      emptyText="POS anlaşmalarınızı girin; bankaların komisyon ve valörünü yan yana görün."
      table="merchants"
      query={useApiQuery('merchants.list', useListInput(PLAIN_STATUSES))}
      columns={[useBankColumn<Merchant>(), ...MERCHANT_COLUMNS]}
      statuses={PLAIN_STATUSES}
      statusLabels={PLAIN_STATUS_LABELS}
      filters={['bank', 'status']}
      labelOf={(row) => `Üye işyeri ${row.merchantNo}`}
      form={{
        contracts: merchantContracts,
        fields: FIELDS,
        titles: ['Yeni üye işyeri', 'Üye işyerini düzenle'],
        saved: ['Üye işyeri eklendi.', 'Üye işyeri güncellendi.'],
      }}
    />
  );
}
