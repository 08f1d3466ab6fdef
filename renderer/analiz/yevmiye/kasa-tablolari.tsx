/*
 * Defines the three detail tables of the cash account: its months, its days below zero and its
 * largest movements. Each table pairs a fixed column list with rows taken from the cash record,
 * and small column builders are shared between them. The tables don't handle an empty list
 * themselves, as the caller renders them only when there are rows.
 */
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { CashRecord } from '#shared/contracts/belge/yevmiye-denetim.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { moneyColumn } from './money-column.tsx';

/**
 * The accessor keeps the plain number while the cell shows it formatted, so the column's value
 * stays a number and not display text.
 */
const count = <Row,>(id: string, header: string, countOf: (row: Row) => number): DataColumn<Row> => ({
  id,
  header,
  accessorFn: countOf,
  cell: (row) => formatInteger(countOf(row)),
  meta: { align: 'right', exportType: 'tamsayi' },
});

/**
 * A function and not a constant, so that each table gets a column typed for its own rows; any row
 * with a tarih text fits.
 */
const day = <Row extends { tarih: string }>(): DataColumn<Row> => ({
  id: 'tarih',
  header: 'Gün',
  // The value stays the stored date text; only the cell turns it into a readable day.
  accessorFn: ({ tarih }) => tarih,
  cell: ({ tarih }) => formatDate(tarih),
  meta: { exportType: 'tarih' },
});

type Month = CashRecord['aylar'][number];
/**
 * The row id of this table is the month itself, so each month may occur once.
 */
const MONTH_COLUMNS: readonly DataColumn<Month>[] = [
  { id: 'ay', header: 'Ay', accessorFn: ({ ay }) => ay, cell: ({ ay }) => formatMonth(ay) },
  moneyColumn('borc', 'Borç', ({ borc }) => borc),
  moneyColumn('alacak', 'Alacak', ({ alacak }) => alacak),
  moneyColumn('aySonu', 'Ay sonu bakiyesi', ({ aySonuBakiye }) => aySonuBakiye),
  moneyColumn('enDusuk', 'En düşük bakiye', ({ enDusukBakiye }) => enDusukBakiye),
  count('satir', 'Satır', ({ hareketSayisi }) => hareketSayisi),
  count('eksiGun', 'Eksi gün', ({ eksiGunSayisi }) => eksiGunSayisi),
];

export const Months = ({ months }: { months: readonly Month[] }) => (
  <DataTable
    caption="Aylara göre kasa"
    storageKey="analiz.kasa-aylar"
    {...useExportScope()}
    maxHeight="none"
    data={months}
    columns={MONTH_COLUMNS}
    getRowId={({ ay }) => ay}
  />
);

type NegativeDay = CashRecord['eksiGunler'][number];
const NEGATIVE_DAY_COLUMNS: readonly DataColumn<NegativeDay>[] = [
  day(),
  moneyColumn('bakiye', 'Gün sonu bakiyesi', ({ bakiye }) => bakiye),
];

/**
 * The list may be cut short by its source. The note then names the number of rows actually shown,
 * not the full number of negative days: with 50 rows delivered it says the first 50.
 */
export const NegativeDays = ({ kasa: { eksiGunler, eksiGunlerKesildi } }: { kasa: CashRecord }) => (
  <div className="grid min-w-0 gap-2">
    <DataTable
      caption="Eksi bakiyeli günler"
      storageKey="analiz.kasa-eksi-gunler"
      {...useExportScope()}
      data={eksiGunler}
      columns={NEGATIVE_DAY_COLUMNS}
      getRowId={({ tarih }) => tarih}
    />
    {eksiGunlerKesildi && (
      <p className="text-muted text-sm">Yalnız ilk {formatInteger(eksiGunler.length)} gün gösteriliyor.</p>
    )}
  </div>
);

type Movement = CashRecord['enYuksek'][number];
const MOVEMENT_COLUMNS: readonly DataColumn<Movement>[] = [
  day(),
  { id: 'fisNo', header: 'Fiş no', accessorFn: ({ fisNo }) => fisNo },
  { id: 'aciklama', header: 'Açıklama', accessorFn: ({ aciklama }) => aciklama },
  moneyColumn('borc', 'Borç', ({ borc }) => borc),
  moneyColumn('alacak', 'Alacak', ({ alacak }) => alacak),
];

/**
 * The row id is the position in the list, because a voucher can have several lines and nothing in
 * these columns is sure to be unique. The lookup goes by object identity, so the table must get
 * the very same objects: a copied row would give -1.
 */
export const LargestMovements = ({ movements }: { movements: readonly Movement[] }) => (
  <DataTable
    caption="En yüksek kasa hareketleri"
    storageKey="analiz.kasa-en-yuksek"
    {...useExportScope()}
    maxHeight="none"
    data={movements}
    columns={MOVEMENT_COLUMNS}
    getRowId={(movement) => String(movements.indexOf(movement))}
  />
);
