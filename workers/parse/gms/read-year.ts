/*
 * Builds the books of one firm's year from the voucher tables of a backup. A reader made from the
 * headers, chart of accounts and voucher types turns each piece of the line table into lines, and
 * a builder gathers those up to the period's end. Once the pieces are used up, the reader is asked
 * whether it misread the data, and only then are the books finished, the warnings reworded for a
 * backup and the fingerprint taken. All of this happens while the archive is open.
 */
import type { LastYear } from '#shared/analiz/accounts/carried.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { GmsFirmasi, GmsYili } from '#shared/kaynak/gms/identity.ts';
import { GMS_TABLOLARI } from '#shared/kaynak/gms/layout.ts';
import { voucherReader } from '#shared/kaynak/gms/vouchers.ts';
import { NO_CLOSING_TYPE, NO_OPENING_TYPE } from '#shared/kaynak/sync/derive.ts';
import { fingerprintFrom, type SourceFingerprint } from '#shared/kaynak/sync/fingerprint.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type Books, BooksBuilder } from '../../sql/books.ts';
import { tableText, voucherTables, withGmsArchive } from './archive.ts';
import { missingVoucherTables, tablesSeen } from './read-backup.ts';

/** A backup has no mapping that its user could mend. */
const IN_BACKUP = new Map([
  [
    NO_CLOSING_TYPE,
    'Yedekte kapanış fişi türü bulunamadı. Dönemin kapanış fişleri kesildiyse gelir tablosu hesapları sıfır görünür; mizanı programınkiyle karşılaştırın.',
  ],
  [
    NO_OPENING_TYPE,
    'Yedekte açılış fişi türü bulunamadı. Önceki yılların fişleri devir olarak mizana katıldı; bakiyeler iki kez sayılmış olabilir, mizanı programınkiyle karşılaştırın.',
  ],
]);

interface YearOrder {
  path: string;
  firma: GmsFirmasi;
  yil: GmsYili;
  periodStart: string;
  periodEnd: string;
  lastYear: LastYear | null;
}

/** One firm's year, derived as a synchronised source's is. */
export const gmsYiliOku = ({
  path,
  firma,
  yil,
  lastYear,
  ...period
}: YearOrder): Promise<Books & { fingerprint: SourceFingerprint }> =>
  withGmsArchive(path, async (arsiv) => {
    const tables = await voucherTables(arsiv, yil);
    if (!tables) throw new ZvError('DOGRULAMA', missingVoucherTables(arsiv, yil));
    // The year's own table wins; the firm's is read only if the year has none. An empty table is
    // still a table and doesn't fall back.
    const ofYearOrFirm = async (table: string) =>
      (await tableText(arsiv, yil.veritabani, yil.yil, table)) ??
      tableText(arsiv, firma.veritabani, null, table);
    const reader = voucherReader({
      fisBaslik: tables.headers,
      hesapPlani: await ofYearOrFirm(GMS_TABLOLARI.hesapPlani),
      fisTipi: await ofYearOrFirm(GMS_TABLOLARI.fisTipi),
    });
    const builder = new BooksBuilder({
      ...period,
      openingRule: 'devir',
      closingRule: 'haric',
      ...reader.types,
    });
    let lineCount = 0;
    for await (const piece of tables.lines) {
      const lines = reader.linesOf(piece);
      // Counted before the filter, so that lines after the period can be told from the difference
      // later on.
      lineCount += lines.length;
      // A line without a date passes; only a date after the period's end keeps a line out.
      builder.add(lines.filter(({ d }) => !d || d <= period.periodEnd));
    }
    // Asked after the last piece, when the reader has seen every line, and before any books are
    // built on them.
    const problem = reader.misunderstanding();
    if (problem) throw new ZvError('DOGRULAMA', `${problem} ${tablesSeen(arsiv, yil)}`);

    const books = builder.finish(reader.chart, lastYear);
    const { totals, stats } = books.derived;
    // Matched by the full warning text; a warning without an entry in the map stays as it is.
    const warnings = books.derived.warnings.map((warning) => IN_BACKUP.get(warning) ?? warning);
    // The books now hold this very array, so a warning pushed below reaches the result too.
    books.derived.warnings = warnings;
    // With 1000 lines seen and 990 read by the builder, 10 are reported as later.
    const later = lineCount - stats.readLines;
    if (later)
      warnings.push(
        `${formatInteger(later)} fiş satırı dönem sonundan sonraki bir tarihi taşıyor; aktarılmadı.`,
      );
    // The line count includes the lines left out, while the last date and both sums come from the
    // finished books. Fixed decimals give equal sums equal text, such as `12.50`.
    const fingerprint = fingerprintFrom({
      lineCount,
      voucherCount: reader.voucherCount,
      lastDate: books.journal.lastDate,
      debitSum: fromMinor(totals.debitTotal).toFixed(2),
      creditSum: fromMinor(totals.creditTotal).toFixed(2),
    });
    return { ...books, fingerprint };
  });
