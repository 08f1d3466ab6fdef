import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import type { JournalLineClass } from '#shared/belge/yevmiye/line-class.ts';
import type { JournalLine } from '#shared/contracts/belge/yevmiye.ts';
import { formatDate } from '#shared/text/dates.ts';

type Column = DataColumn<JournalLine>;

const CLASS_LABELS: Readonly<Record<JournalLineClass, string | null>> = {
  acilis: 'Açılış',
  kapanis: 'Kapanış',
  normal: null,
};

/** The page comes in the journal's order, in which alone the running balance makes sense. */
const inOrder = { enableSorting: false } as const;

const money = (id: string, header: string, minorOf: (line: JournalLine) => number): Column => ({
  id,
  header,
  accessorFn: minorOf,
  cell: (line) => <MoneyCell minor={minorOf(line)} />,
  meta: { align: 'right', exportType: 'para' },
  ...inOrder,
});

const DATE: Column = {
  id: 'tarih',
  header: 'Tarih',
  accessorFn: ({ tarih }) => tarih,
  cell: ({ tarih }) => formatDate(tarih),
  meta: { alwaysShown: true, exportType: 'tarih' },
  ...inOrder,
};
const VOUCHER: Column = {
  id: 'fisNo',
  header: 'Fiş no',
  accessorFn: ({ fisNo }) => fisNo,
  cell: ({ fisNo, sinif, mizandaMi }) => (
    <span className="flex items-center gap-2">
      {fisNo}
      {CLASS_LABELS[sinif] && <StatusBadge hideSymbol label={CLASS_LABELS[sinif]} />}
      {!mizandaMi && <StatusBadge tone="warning" label="Mizan dışı" />}
    </span>
  ),
  ...inOrder,
};
const ACCOUNT: Column = { id: 'hesap', header: 'Hesap', accessorFn: ({ hesap }) => hesap, ...inOrder };
const DESCRIPTION: Column = {
  id: 'aciklama',
  header: 'Açıklama',
  accessorFn: ({ aciklama }) => aciklama,
  // In a narrow window it gives way to the amounts.
  meta: { maxWidth: 'clamp(8rem, 100vw - 61rem, 18rem)' },
  ...inOrder,
};
const DEBIT = money('borc', 'Borç', ({ borcMinor }) => borcMinor);
const CREDIT = money('alacak', 'Alacak', ({ alacakMinor }) => alacakMinor);

const ledgerColumns = (balance: string): readonly Column[] => [
  DATE,
  VOUCHER,
  ACCOUNT,
  DESCRIPTION,
  DEBIT,
  CREDIT,
  money('bakiye', balance, ({ bakiyeMinor }) => bakiyeMinor),
];
export const LEDGER_COLUMNS = ledgerColumns('Bakiye');
/** The balance walks from the first line that is shown: without the earlier ones it isn't that of the account. */
export const PART_OF_LEDGER_COLUMNS = ledgerColumns('Süzülenlerin bakiyesi');

/** The amounts stand before what may be cut off at the right. */
export const JOURNAL_COLUMNS: readonly Column[] = [
  DATE,
  VOUCHER,
  ACCOUNT,
  {
    id: 'hesapAdi',
    header: 'Hesap adı',
    accessorFn: ({ hesapAdi }) => hesapAdi,
    meta: { maxWidth: '14rem' },
    ...inOrder,
  },
  DEBIT,
  CREDIT,
  DESCRIPTION,
  { id: 'belgeNo', header: 'Belge no', accessorFn: ({ belgeNo }) => belgeNo, ...inOrder },
  { id: 'fisTuru', header: 'Fiş türü', accessorFn: ({ fisTuru }) => fisTuru, ...inOrder },
];
