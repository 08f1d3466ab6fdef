/*
 * Lists the guarantees given for loans and follows those whose document is still to come back from
 * the bank. The status 'iade_bekliyor' drives both the late mark on the review date and the totals
 * above the table. Each guarantee hangs on a loan, so the loan's label and status are shown beside
 * its own data.
 */
import { SignatureIcon } from 'lucide-react';
import { columnsOf, hasPassed } from '#kit/table/columns-of.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import {
  CLOSABLE_STATUS_LABELS,
  GUARANTEE_STATUS_LABELS,
  GUARANTEE_STATUSES,
} from '#shared/banka/kayit/vocabulary.ts';
import { type Guarantee, guaranteeContracts } from '#shared/contracts/banka/collaterals.ts';
import { type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { useListInput } from '../frame/filters.ts';
import { RecordListPage } from '../frame/record-list-page.tsx';
import { CurrencyTotals } from '../frame/totals.tsx';

/**
 * The loan and the guarantor are required: one ties the record to its product, the other gives it
 * its name in the list. The amount may be left empty.
 */
const FIELDS: readonly BankField[] = [
  { key: 'productId', label: 'Bağlı kredi', kind: 'product', required: true, wide: true },
  { key: 'guarantor', label: 'Kefil', kind: 'text', required: true, maxLength: 200 },
  { key: 'beneficiary', label: 'Lehtar', kind: 'text', maxLength: 200 },
  { key: 'amountMinor', label: 'Kefalet tutarı', kind: 'money' },
  CURRENCY_FIELD,
  { key: 'reviewDate', label: 'İnceleme tarihi', kind: 'date' },
  { key: 'documentRef', label: 'Belge referansı', kind: 'text', maxLength: 120 },
  NOTE_FIELD,
];

/**
 * Shared by the late mark and the totals, so a row marked late is always one that the totals were
 * given, too.
 */
const isWaiting = (row: Guarantee) => row.status === 'iade_bekliyor';
/**
 * A guarantor "Ali" gives "Ali kefaleti". Two guarantees by the same person read alike here, so
 * don't use it as a key.
 */
const labelOf = (row: Guarantee) => `${row.guarantor} kefaleti`;

const column = columnsOf<Guarantee>((row) => row.currency);
/**
 * The status column here is that of the loan, with the loan's own labels; the guarantee's status
 * has a separate set, passed to the page. Seeing a closed loan beside a guarantee tells the user
 * that the document can be asked for.
 */
const COLUMNS = [
  column.text('Kefil', (row) => row.guarantor),
  column.text('Bağlı kredi', (row) => row.productLabel),
  column.status(CLOSABLE_STATUS_LABELS, (row) => row.productStatus ?? '', 'Kredi'),
  column.text('Lehtar', (row) => row.beneficiary),
  column.money('Kefalet tutarı', (row) => row.amountMinor),
  column.date('İnceleme tarihi', (row) => row.reviewDate, {
    // The review date matters only while the return is awaited; in other states a passed date
    // stays unmarked.
    late: (row) => isWaiting(row) && hasPassed(row.reviewDate),
  }),
  column.text('Belge referansı', (row) => row.documentRef),
  column.currency(),
];

export function GuaranteesPage() {
  // Unlike lists that add a bank column from a hook, this one uses its fixed columns as they are,
  // and status is its only filter. The totals take just the waiting rows, so of 5 guarantees with
  // 2 waiting, 2 are handed on to be summed.
  return (
    <RecordListPage
      title="Kefaletler"
      description="Krediler için verilen kefaletler; belgesi bankadan geri alınana kadar izlenir."
      icon={SignatureIcon}
      emptyText="Kefaleti bağlı olduğu krediyle girin; kredi kapandığında belgeyi geri istemeyi unutmazsınız."
      table="guarantee_returns"
      query={useApiQuery('guarantees.list', useListInput(GUARANTEE_STATUSES))}
      columns={COLUMNS}
      statuses={GUARANTEE_STATUSES}
      statusLabels={GUARANTEE_STATUS_LABELS}
      filters={['status']}
      labelOf={labelOf}
      figures={(rows) => (
        <CurrencyTotals
          title="İade bekleyen"
          rows={rows.filter(isWaiting)}
          amount={(row) => row.amountMinor}
          name={labelOf}
        />
      )}
      form={{
        contracts: guaranteeContracts,
        fields: FIELDS,
        titles: ['Yeni kefalet', 'Kefaleti düzenle'],
        saved: ['Kefalet eklendi.', 'Kefalet güncellendi.'],
      }}
    />
  );
}
