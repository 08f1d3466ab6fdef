/*
 * Lists insurance policies and connects them to their query, bank column, currency totals and edit
 * form. The page keeps no state of its own: useListInput supplies the filter input, that input
 * drives the insurances.list query, and RecordListPage hands rows back to the figures callback.
 * There the rows pass through heldPolicies with today's local date before CurrencyTotals reads
 * their insured sum and premium.
 */
import { UmbrellaIcon } from 'lucide-react';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { heldPolicies } from '#shared/banka/kayit/spans.ts';
import { PLAIN_STATUS_LABELS, PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { POLICY_ALERT_DAYS } from '#shared/banka/limit/thresholds.ts';
import { type Insurance, insuranceContracts } from '#shared/contracts/banka/collaterals.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { type BankField, CURRENCY_FIELD, NOTE_FIELD, OPTIONAL_BANK_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { CurrencyTotals } from '../frame/totals.tsx';
import { INSURANCE_COLUMNS } from './columns.ts';

/**
 * The two money keys are the same properties that the totals further down read, so renaming one
 * means changing both places. Both amounts and both dates are required, while the linked
 * collateral may stay empty.
 */
const FIELDS: readonly BankField[] = [
  { key: 'insurer', label: 'Sigorta şirketi', kind: 'text', required: true, maxLength: 120 },
  { key: 'policyNo', label: 'Poliçe no', kind: 'text', required: true, maxLength: 80 },
  OPTIONAL_BANK_FIELD,
  CURRENCY_FIELD,
  { key: 'insuredMinor', label: 'Sigorta bedeli', kind: 'money', required: true },
  { key: 'premiumMinor', label: 'Prim', kind: 'money', required: true },
  { key: 'startDate', label: 'Başlangıç', kind: 'date', required: true },
  { key: 'endDate', label: 'Bitiş', kind: 'date', required: true },
  { key: 'linkedCollateralId', label: 'Bağlı teminat', kind: 'collateral', wide: true },
  NOTE_FIELD,
];

/**
 * The record list and the totals share this, so a policy is named alike in both: insurer "X" with
 * policy number 42 gives "X · 42".
 */
const labelOf = (row: Insurance) => `${row.insurer} · ${row.policyNo}`;

export function InsurancesPage() {
  // toSpliced(2, 0, …) returns a copy with the bank column in third place and removes nothing. An
  // in-place splice would change the shared INSURANCE_COLUMNS and add another bank column on each
  // render.
  return (
    <RecordListPage
      title="Sigortalar"
      description={`Teminatları koruyan poliçeler; bitişine ${POLICY_ALERT_DAYS.value} gün kalan poliçe için uyarı açılır.`}
      icon={UmbrellaIcon}
      emptyText="Poliçeleri bitiş tarihleriyle girin; yenileme zamanı gelince haber verilir."
      table="insurances"
      query={useApiQuery('insurances.list', useListInput(PLAIN_STATUSES))}
      columns={INSURANCE_COLUMNS.toSpliced(2, 0, useBankColumn<Insurance>())}
      statuses={PLAIN_STATUSES}
      statusLabels={PLAIN_STATUS_LABELS}
      filters={['bank', 'currency', 'status']}
      labelOf={labelOf}
      figures={(rows) => (
        <CurrencyTotals
          title="Sigorta bedeli"
          rows={heldPolicies(rows, localDateIso(new Date()))}
          amount={(row) => row.insuredMinor}
          name={labelOf}
          beside={{ title: 'Prim', amount: (row) => row.premiumMinor }}
        />
      )}
      form={{
        contracts: insuranceContracts,
        fields: FIELDS,
        titles: ['Yeni poliçe', 'Poliçeyi düzenle'],
        saved: ['Poliçe eklendi.', 'Poliçe güncellendi.'],
      }}
    />
  );
}
