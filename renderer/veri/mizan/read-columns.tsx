/*
 * Lists what the upload session says was read: the sheet when others were left out, the recognised
 * columns of amounts with their headings and sums, then the headings of the columns that weren't
 * recognised. A column's key decides on which side it falls, and labelOf turns the key into a
 * label by looking at the other columns, too.
 */
import type { UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import { formatMoney } from '#shared/text/display.ts';

const LABELS: Readonly<Record<string, string>> = {
  openingDebit: 'Devir borç',
  openingCredit: 'Devir alacak',
  debit: 'Borç',
  credit: 'Alacak',
  debitBalance: 'Borç bakiyesi',
  creditBalance: 'Alacak bakiyesi',
  tutar: 'Tutar',
};

type Column = UploadSessionDto['amountColumns'][number];

/**
 * A balance without its counterpart isn't one side but the only figure: debitBalance alone reads
 * “Bakiye”, while next to creditBalance it reads “Borç bakiyesi”. A key without a label shows as
 * it is.
 */
function labelOf({ key }: Column, columns: readonly Column[]): string {
  const isSingle = (creditKey: string) => columns.every((other) => other.key !== creditKey);
  if (key === 'debitBalance' && isSingle('creditBalance')) return 'Bakiye';
  if (key === 'openingDebit' && isSingle('openingCredit')) return 'Devir';
  return LABELS[key ?? ''] ?? key ?? '';
}

/** What was taken from the file, in its own words: the sheet, and each column of amounts with its sum. */
export function ReadColumns({ session }: { session: UploadSessionDto }) {
  const { sheetName, unreadSheets, amountColumns: columns } = session;
  const read = columns.filter(({ key }) => key !== null);
  const unread = columns.filter(({ key }) => key === null);
  // Unread columns alone don't open the section; they are listed only beside a read column or an
  // unread sheet.
  if (!read.length && !unreadSheets.length) return null;
  return (
    <section aria-label="Dosyadan okunanlar" className="rounded-md border bg-surface px-3 py-2 text-sm">
      <dl className="grid grid-cols-[auto_1fr_auto] gap-x-3 gap-y-1 [&_dt]:text-muted">
        {unreadSheets.length > 0 && (
          <div className="contents">
            <dt>Sayfa</dt>
            <dd className="wrap-anywhere col-span-2">
              {sheetName}
              <span className="text-muted"> · okunmayan: {unreadSheets.join(', ')}</span>
            </dd>
          </div>
        )}
        {read.map((column) => (
          <div key={column.column} className="contents">
            <dt>{labelOf(column, columns)}</dt>
            <dd className="wrap-anywhere">← {column.heading}</dd>
            <dd className="text-right tabular-nums">{column.total && formatMoney(column.total)}</dd>
          </div>
        ))}
        {unread.length > 0 && (
          <div className="contents">
            <dt>Okunmayan</dt>
            <dd className="wrap-anywhere col-span-2">{unread.map(({ heading }) => heading).join(', ')}</dd>
          </div>
        )}
      </dl>
    </section>
  );
}
