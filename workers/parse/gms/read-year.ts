import { ZvError } from '#shared/errors/zv-error.ts';
import type { GmsFirmasi, GmsYili } from '#shared/kaynak/gms/identity.ts';
import { GMS_TABLOLARI } from '#shared/kaynak/gms/layout.ts';
import { readVouchers, type YearTables } from '#shared/kaynak/gms/vouchers.ts';
import { fingerprintFrom, type SourceFingerprint } from '#shared/kaynak/sync/fingerprint.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type Books, BooksBuilder } from '../../sql/books.ts';
import { type GmsArsivi, tableText, withGmsArchive } from './archive.ts';
import { missingVoucherTables, tablesSeen } from './read-backup.ts';

interface YearOrder {
  path: string;
  firma: GmsFirmasi;
  yil: GmsYili;
  periodStart: string;
  periodEnd: string;
}

async function tablesOf(arsiv: GmsArsivi, { firma, yil }: YearOrder): Promise<YearTables> {
  const ofYear = (table: string) => tableText(arsiv, yil.veritabani, yil.yil, table);
  const ofYearOrFirm = async (table: string) =>
    (await ofYear(table)) ?? tableText(arsiv, firma.veritabani, null, table);
  const [fisBaslik, fisSatir] = [await ofYear(GMS_TABLOLARI.fisBaslik), await ofYear(GMS_TABLOLARI.fisSatir)];
  if (fisBaslik === null || fisSatir === null)
    throw new ZvError('DOGRULAMA', missingVoucherTables(arsiv, yil));
  return {
    fisBaslik,
    fisSatir,
    hesapPlani: await ofYearOrFirm(GMS_TABLOLARI.hesapPlani),
    fisTipi: await ofYearOrFirm(GMS_TABLOLARI.fisTipi),
  };
}

function vouchersOf(arsiv: GmsArsivi, yil: GmsYili, tables: YearTables) {
  try {
    return readVouchers(tables);
  } catch (error) {
    throw error instanceof ZvError
      ? new ZvError(error.code, `${error.message} ${tablesSeen(arsiv, yil)}`)
      : error;
  }
}

/** One firm's year, derived as a synchronised source's is. */
export const gmsYiliOku = (order: YearOrder): Promise<Books & { fingerprint: SourceFingerprint }> =>
  withGmsArchive(order.path, async (arsiv) => {
    const { periodStart, periodEnd } = order;
    const { lines, voucherCount, chart, ...types } = vouchersOf(
      arsiv,
      order.yil,
      await tablesOf(arsiv, order),
    );
    const builder = new BooksBuilder({
      periodStart,
      periodEnd,
      openingRule: 'devir',
      closingRule: 'haric',
      ...types,
    });
    const inPeriod = lines.filter(({ d }) => !d || d <= periodEnd);
    builder.add(inPeriod);
    const books = builder.finish(chart);
    const { totals, warnings } = books.derived;
    const later = lines.length - inPeriod.length;
    if (later)
      warnings.push(
        `${formatInteger(later)} fiş satırı dönem sonundan sonraki bir tarihi taşıyor; aktarılmadı.`,
      );
    const fingerprint = fingerprintFrom({
      lineCount: lines.length,
      voucherCount,
      lastDate: books.journal.lastDate,
      debitSum: fromMinor(totals.debitTotal).toFixed(2),
      creditSum: fromMinor(totals.creditTotal).toFixed(2),
    });
    return { ...books, fingerprint };
  });
