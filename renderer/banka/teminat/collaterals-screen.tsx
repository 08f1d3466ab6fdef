/*
 * Lists collaterals such as guarantee letters and mortgages, with a tab for each type above the
 * table. The chosen tab lives in the list filters and not in local state; it narrows the rows and
 * also presets the type in the form. The form shows its mortgage fields by type and checks its
 * values with a shared rule. Totals count only the collaterals held as of today's local date.
 */
import { ShieldIcon } from 'lucide-react';
import { labelOptions } from '#kit/form/label-options.ts';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { collateralGaps } from '#shared/banka/kayit/rules.ts';
import { heldCollaterals } from '#shared/banka/kayit/spans.ts';
import {
  COLLATERAL_STATUS_LABELS,
  COLLATERAL_STATUSES,
  COLLATERAL_TYPE_LABELS,
  PUBLIC_PRIVATE_LABELS,
} from '#shared/banka/kayit/vocabulary.ts';
import { type Collateral, collateralContracts } from '#shared/contracts/banka/collaterals.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { type BankField, CURRENCY_FIELD, NOTE_FIELD, OPTIONAL_BANK_FIELD } from '../form/values.ts';
import { useListFilters, useListInput } from '../frame/filters.ts';
import { joined, useBankColumn } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { CurrencyTotals } from '../frame/totals.tsx';
import { COLLATERAL_COLUMNS } from './columns.ts';

/**
 * Stands for the tab with all types and is not a collateral type itself. It is never written to
 * the filters, so it must not equal a real type code.
 */
const ALL_TYPES = 'tumu';
/**
 * Used for both the form's select and the tabs, which keeps their labels and order the same.
 */
const TYPES = labelOptions(COLLATERAL_TYPE_LABELS);
/**
 * Reads the form's current values, so the mortgage fields come and go as the user changes the
 * type.
 */
const isMortgage = ({ collateralType }: RecordFormValues) => collateralType === 'ipotek';

/**
 * The bank can be picked from the list or written as free text, so neither field is marked
 * required; what has to be filled in for which type is left to the form's check. The appraisal
 * value is a separate amount and has no part in the totals, which sum the collateral amount alone.
 */
const FIELDS: readonly BankField[] = [
  {
    key: 'collateralType',
    label: 'Tür',
    kind: 'select',
    required: true,
    options: TYPES,
    initial: 'teminat_mektubu',
  },
  { key: 'documentNo', label: 'Belge / mektup no', kind: 'text', maxLength: 80 },
  OPTIONAL_BANK_FIELD,
  {
    key: 'bankNameText',
    label: 'Banka (serbest metin)',
    kind: 'text',
    maxLength: 120,
    hint: 'Banka listede yoksa adını yazın.',
  },
  { key: 'amountMinor', label: 'Teminat tutarı', kind: 'money', required: true },
  CURRENCY_FIELD,
  {
    key: 'counterparty',
    label: 'Muhatap',
    kind: 'text',
    maxLength: 200,
    hint: 'Teminat mektubunda zorunludur.',
  },
  {
    key: 'publicPrivate',
    label: 'Kamu / özel',
    kind: 'select',
    options: labelOptions(PUBLIC_PRIVATE_LABELS),
  },
  { key: 'startDate', label: 'Alış tarihi', kind: 'date' },
  { key: 'maturityDate', label: 'Vade', kind: 'date' },
  { key: 'linkedProductId', label: 'Bağlı kredi', kind: 'product', wide: true },
  {
    key: 'appraisalMinor',
    label: 'Ekspertiz değeri',
    kind: 'money',
    section: 'İpotek',
    visibleWhen: isMortgage,
    hint: 'Teminat tutarına eklenmez.',
  },
  { key: 'mortgageDegree', label: 'İpotek derecesi', kind: 'integer', visibleWhen: isMortgage },
  { key: 'propertyDesc', label: 'Gayrimenkul', kind: 'textarea', wide: true, visibleWhen: isMortgage },
  NOTE_FIELD,
];

/**
 * Names a collateral by its type and document number, both as a row of the list and within the
 * totals.
 */
const labelOf = (row: Collateral) => joined(COLLATERAL_TYPE_LABELS[row.collateralType], row.documentNo);

export function CollateralsPage() {
  // The type is the filter as the page understands it, and is undefined when no tab is chosen. The
  // raw filters are needed as well, to write them back whole.
  const [{ type, raw }, setFilters] = useListFilters();
  // A tab change spreads the raw filters first, so the bank, currency and status stay as they
  // were. Picking a type stores its code under tur; picking "Tümü" stores false, which takes the
  // type filter away. With no type, keeps lets each row through. The search texts add the property
  // description and the free bank name, which the columns may not show.
  return (
    <RecordListPage
      title="Teminatlar"
      description="Teminat mektupları, ipotekler ve bankalara verilen öteki teminatlar."
      icon={ShieldIcon}
      emptyText="Verdiğiniz teminatları tutarı, vadesi ve bağlı olduğu krediyle girin."
      table="collaterals"
      query={useApiQuery('collaterals.list', useListInput(COLLATERAL_STATUSES))}
      columns={[useBankColumn<Collateral>(), ...COLLATERAL_COLUMNS]}
      statuses={COLLATERAL_STATUSES}
      statusLabels={COLLATERAL_STATUS_LABELS}
      filters={['bank', 'currency', 'status']}
      keeps={(row) => !type || row.collateralType === type}
      labelOf={labelOf}
      searchTexts={(row) => [row.propertyDesc, row.bankNameText]}
      figures={(rows) => (
        <CurrencyTotals
          title="Aktif teminat"
          rows={heldCollaterals(rows, localDateIso(new Date()))}
          amount={(row) => row.amountMinor}
          name={labelOf}
        />
      )}
      above={
        <TabBar
          tabs={[{ value: ALL_TYPES, label: 'Tümü' }, ...TYPES]}
          value={type ?? ALL_TYPES}
          onChange={(chosen) => setFilters({ ...raw, tur: chosen !== ALL_TYPES && chosen })}
        />
      }
      form={{
        contracts: collateralContracts,
        fields: FIELDS,
        titles: ['Yeni teminat', 'Teminatı düzenle'],
        saved: ['Teminat eklendi.', 'Teminat güncellendi.'],
        presets: { collateralType: type },
        // Runs the shared rule on the four values it depends on. Form values have a wider type
        // than the rule accepts, so each is turned into a string first.
        check: ({ collateralType, bankId, bankNameText, counterparty }) =>
          collateralGaps({
            collateralType: String(collateralType),
            bankId: String(bankId),
            bankNameText: String(bankNameText),
            counterparty: String(counterparty),
          }),
      }}
    />
  );
}
