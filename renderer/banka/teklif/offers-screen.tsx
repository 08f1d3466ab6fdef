/*
 * Lists the loan offers taken from banks and opens their comparison. The filters are read once and
 * used twice: for the list query, and as the scope of the comparison dialog, which therefore
 * covers the same selection. The dialog is mounted only while it is open and runs its own query
 * then. A report for the same page supplies a button and the summary passed on as ozet.
 */
import { ScaleIcon } from 'lucide-react';
import { useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { PLAIN_STATUS_LABELS, PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { OFFER_FREQUENCY_LABELS, PRINCIPAL_METHOD_LABELS } from '#shared/banka/kredi/terms.ts';
import { type Offer, offerContracts } from '#shared/contracts/banka/offers.ts';
import { BANK_OFFERS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { BANK_FIELD, type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { useBankColumn, useBankNames } from '../frame/lookups.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { useBankReport, useFilterParams } from '../frame/report.tsx';
import { activeOnes } from '../frame/totals.tsx';
import { ComparisonDialog } from './comparison-dialog.tsx';

/**
 * What a user enters for one offer. Initial values are given as form text, not as numbers, which
 * is why the fee starts as '0,00' with a decimal comma. The rates are yearly percentages: a
 * monthly 3 is entered as 36. The tax rate is one sum, so two taxes of 5 and 15 are entered as 20.
 */
const FIELDS: readonly BankField[] = [
  BANK_FIELD,
  CURRENCY_FIELD,
  { key: 'amountMinor', label: 'Kredi tutarı', kind: 'money', required: true },
  { key: 'termMonths', label: 'Vade (ay)', kind: 'integer', required: true, initial: '12' },
  {
    key: 'nominalRate',
    label: 'Nominal faiz',
    kind: 'percent',
    required: true,
    hint: 'Yıllık oran; aylık oranı 12 ile çarpın.',
  },
  {
    key: 'taxRate',
    label: 'Faiz vergisi',
    kind: 'percent',
    initial: '0',
    hint: 'BSMV ve varsa KKDF oranlarının toplamı. Konutu olmayanın konut kredisinde BSMV yoktur.',
  },
  {
    key: 'frequency',
    label: 'Ödeme sıklığı',
    kind: 'select',
    required: true,
    options: labelOptions(OFFER_FREQUENCY_LABELS),
    initial: 'aylik',
  },
  {
    key: 'principalMethod',
    label: 'Anapara yöntemi',
    kind: 'select',
    required: true,
    options: labelOptions(PRINCIPAL_METHOD_LABELS),
    initial: 'esit_taksit',
  },
  { key: 'upfrontFeeMinor', label: 'Peşin masraf', kind: 'money', initial: '0,00' },
  { key: 'collateralRequirement', label: 'Teminat şartı', kind: 'text', maxLength: 500 },
  NOTE_FIELD,
];

/**
 * Money cells take the currency of their own row, as one list can hold offers in several
 * currencies.
 */
const column = columnsOf<Offer>((row) => row.currency);
/**
 * Frequency and principal method are stored as codes and looked up in the same label tables that
 * fill the form's selects, so list and form use the same words. The bank column is missing here
 * because it depends on a hook.
 */
const COLUMNS = [
  column.money('Kredi tutarı', (row) => row.amountMinor),
  column.count('Vade (ay)', (row) => row.termMonths),
  column.percent('Nominal faiz', (row) => row.nominalRate),
  column.percent('Faiz vergisi', (row) => row.taxRate, { givesWay: true }),
  column.money('Peşin masraf', (row) => row.upfrontFeeMinor),
  column.text('Ödeme sıklığı', (row) => OFFER_FREQUENCY_LABELS[row.frequency]),
  column.text('Anapara yöntemi', (row) => PRINCIPAL_METHOD_LABELS[row.principalMethod]),
  column.text('Teminat şartı', (row) => row.collateralRequirement),
  column.currency(),
];

/**
 * Brings together list, report and comparison; the only state of its own is whether the dialog is
 * open.
 */
export function OffersPage() {
  // Kept in a variable because the comparison has to start from the very filters the list was
  // loaded with.
  const input = useListInput(PLAIN_STATUSES);
  const query = useApiQuery('offers.list', input);
  // Offers hold just a bank id, so the row label needs this lookup to name the bank.
  const { name } = useBankNames();
  // A plain flag is enough, since the comparison works on the filtered set and not on chosen rows.
  const [comparing, setComparing] = useState(false);
  // A hook, like the filter parameters passed to it, so it has to run on each render and not only
  // when the report is asked for.
  const report = useBankReport(BANK_OFFERS_REPORT_CODE, 'Teklif Karşılaştırma raporu', useFilterParams());
  // The compare button is held back with a reason until the loaded list has at least one active
  // offer. Before the data arrives the list counts as empty, so the reason shows then too; null is
  // what enables the button. One active offer is enough, and its group then appears without a
  // badge for the cheapest.
  return (
    <RecordListPage
      title="Teklif Karşılaştırma"
      description="Bankaların kredi teklifleri; tutarı ve vadesi aynı olanlar toplam maliyetine göre sıralanır."
      icon={ScaleIcon}
      emptyText="Aldığınız teklifleri faizi, vergisi ve masrafıyla girin; hangisinin ucuz olduğunu görün."
      table="offers"
      query={query}
      columns={[useBankColumn<Offer>(), ...COLUMNS]}
      statuses={PLAIN_STATUSES}
      statusLabels={PLAIN_STATUS_LABELS}
      filters={['bank', 'currency', 'status']}
      labelOf={(row) => `${name(row.bankId)} · ${formatMoneyMinor(row.amountMinor, row.currency)} teklifi`}
      ozet={report.ozet}
      actions={
        <>
          {report.button}
          <ActionButton
            variant="outline"
            disabledReason={
              activeOnes(query.data ?? []).length ? null : 'Karşılaştırılacak aktif teklif yok.'
            }
            onClick={() => setComparing(true)}
          >
            <ScaleIcon />
            Karşılaştır
          </ActionButton>
        </>
      }
      form={{
        contracts: offerContracts,
        fields: FIELDS,
        titles: ['Yeni teklif', 'Teklifi düzenle'],
        saved: ['Teklif eklendi.', 'Teklif güncellendi.'],
      }}
    >
      {comparing && (
        // An offer in the archive is no longer to be had, and so can't be the cheapest.
        <ComparisonDialog scope={{ ...input, includeArchived: false }} onClose={() => setComparing(false)} />
      )}
    </RecordListPage>
  );
}
