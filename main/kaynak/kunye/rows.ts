// The rows of a scanned folder, with what the program already holds of each firm.
import { vknBicimiOf } from '#shared/belge/levha/tablo.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { AdayDosya } from '#shared/kaynak/klasor/dosya-ozeti.ts';
import { isFolderSource } from '#shared/kaynak/klasor/limits.ts';
import type { Aktarim, KunyeSatiri } from '#shared/kaynak/kunye/satir.ts';
import { type KlasorIcerigi, kunyeSatirlari } from '#shared/kaynak/kunye/satirlar.ts';
import { gercekKisiMi } from '#shared/kaynak/kunye/sirket-karti.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { listAnalysisRuns } from '../../db/stores/analiz/analysis-runs.ts';
import { listTrialBalances } from '../../db/stores/analiz/trial-balances.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { type GelirGiderRow, getGelirGiderYillik } from '../../db/stores/kaynak/gelir-gider.ts';
import { listTrialBalanceSyncs } from '../../db/stores/kaynak/source-syncs.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { firmsOf, type Tarama } from '../klasor/scans.ts';
import { type FolderYear, folderYearPeriod } from '../klasor/year-period.ts';
import { type ProgramFirm, sourceOfFirm } from '../sources/firm.ts';
import { backupOf } from '../sources/source.ts';
import { companiesByTaxNo, digitsOf } from './company-card.ts';

/**
 * The scan holds no firm records until list in service.ts has stored them there, so any earlier
 * call ends in BULUNAMADI, whose text tells the user to scan and read again.
 */
export function kunyelerOf({ kunyeler }: Tarama): NonNullable<Tarama['kunyeler']> {
  if (!kunyeler)
    throw new ZvError('BULUNAMADI', 'Firma künyeleri bulunamadı; klasörü yeniden tarayıp künyeleri okuyun.');
  return kunyeler;
}

/**
 * The two fields come after the spread so that they replace whatever the scan itself holds under
 * these names. As kunyelerOf throws, no content can be built from a scan whose firms haven't been
 * read.
 */
export const contentOf = (scan: Tarama): KlasorIcerigi => ({
  ...scan,
  firmalar: firmsOf(scan),
  kayitlar: kunyelerOf(scan).kayitlar,
});

/** A firm that was founded in the year may have expenses only. */
const hasBookRecords = (summary: GelirGiderRow | undefined) =>
  Boolean(summary?.gelirRows || summary?.giderRows);

/**
 * Tells how far one year of a source has got. A usable trial balance is looked for first, then its
 * analysis; the book is looked at only when there is no such trial balance, so defter: false next
 * to a mizanId means that it wasn't checked.
 */
function aktarimOf(db: Db, source: DataSourceRow, year: FolderYear, file: AdayDosya | undefined): Aktarim {
  const { id, companyId } = source;
  // A rejected trial balance can't be analysed: the year is read anew.
  const isUsable = (mizanId: string | null) =>
    mizanId !== null && findById({ db }, trialBalances, mizanId)?.status !== 'reddedildi';
  // A successful sync whose trial balance was rejected is passed over, and the search goes on to
  // the next one in the list.
  const synced = listTrialBalanceSyncs(db, id).find(
    ({ status, trialBalanceId }) => status === 'basarili' && isUsable(trialBalanceId),
  );
  const mizanId = synced?.trialBalanceId ?? null;
  // Analyses and books are looked up by period. Without a period for the year both are false, but
  // a trial balance that was found is still reported.
  const periodId = folderYearPeriod(db, companyId, year)?.id;
  if (!periodId) return { mizanId, analiz: false, defter: false };
  if (mizanId) {
    // A run counts only if it was made on this very trial balance; one made on another trial
    // balance of the same period doesn't.
    const analiz = listAnalysisRuns(db, { periodId }).some(({ run }) => run.trialBalanceId === mizanId);
    // What was left half done goes on with the vouchers that the file holds by now.
    const isOutdated = !analiz && file && file.degisimMs > Date.parse(backupOf(db, source)?.restoredAt ?? '');
    // Without a restore date Date.parse('') gives NaN, and a comparison with NaN is false, so the
    // year isn't marked as changed. The key is then absent, not false.
    return { mizanId, analiz, defter: false, ...(isOutdated && { dosyaDegisti: true }) };
  }
  // The year counts as held by a book if a trial balance of the period came from one, or if the
  // yearly summary has income or expense rows.
  const defter =
    listTrialBalances(db, { periodId, includeBookAnchors: true }).some(
      ({ sourceType }) => sourceType === 'defter',
    ) || hasBookRecords(getGelirGiderYillik(db, companyId, periodId));
  return { mizanId, analiz: false, defter };
}

/** The program keeps each firm in a folder of its own; a firm that only a data file names has none. */
export const firmOfFolder = ({ klasorAdi }: { klasorAdi?: string | null }): ProgramFirm | null =>
  klasorAdi ? { anahtar: klasorAdi.toLowerCase(), ad: klasorAdi } : null;

/** The rows of a scan. A person whose card carries the other of his two numbers goes by that one. */
export function readRows(scan: Tarama, { db }: HandlerContext): KunyeSatiri[] {
  // Archived cards are included, so that a firm in the archive is still recognised by its number.
  const onCards = new Set(listCompanies(db, { includeArchived: true }).map(digitsOf));
  return kunyeSatirlari(contentOf(scan)).map((row) => {
    const other =
      !onCards.has(row.kimlikNo ?? '') && gercekKisiMi(row) ? vknBicimiOf(row.digerKimlikNo) : null;
    // The numbers change places and neither is lost: with kimlikNo A and digerKimlikNo B, and only
    // B on a card, the row comes out with B first and A second. The kind has to move along with
    // the number. If A is on a card too, other is null and the row stays as it was.
    return other && onCards.has(other.deger)
      ? { ...row, kimlikNo: other.deger, kimlikTuru: other.tur, digerKimlikNo: row.kimlikNo }
      : row;
  });
}

export function rowsOf(scan: Tarama, ctx: HandlerContext): KunyeSatiri[] {
  const companies = companiesByTaxNo(ctx);
  // A year names its file by id alone, and that file may be in either list, hence one map for
  // both. If an id were in both, the backup file would win, as the later entry.
  const files = new Map([...scan.dosyalar, ...scan.yedekDosyalari].map((file) => [file.id, file]));
  // Grouped once before the loop, so that the rows don't each need a query of their own.
  const sources = Map.groupBy(listDataSources(ctx.db), ({ companyId }) => companyId);
  return readRows(scan, ctx).map((row) => {
    const company = companies.get(row.kimlikNo);
    if (!company) return row;
    return {
      ...row,
      kayit: { tur: 'mevcut', companyId: company.id, ad: company.name, arsivde: company.status === 'arsiv' },
      yillar: row.yillar.map((year) => {
        // A company can have several sources, so they are narrowed first to the folder sources of
        // this year and then to the firm of the row's folder.
        const ofYear = (sources.get(company.id) ?? []).filter((source) => isFolderSource(source, year.yil));
        const source = sourceOfFirm(ofYear, firmOfFolder(row));
        return source
          ? { ...year, eklendi: true, aktarim: aktarimOf(ctx.db, source, year, files.get(year.dosyaId)) }
          : year;
      }),
    };
  });
}

export function usableRow(rows: readonly KunyeSatiri[], key: string): KunyeSatiri & { kimlikNo: string } {
  const row = rows.find((listed) => listed.key === key);
  if (!row)
    throw new ZvError('BULUNAMADI', 'Firma künyesi bulunamadı; klasörü yeniden tarayıp künyeleri okuyun.');
  // The reason that the row already carries goes before the general text about an unreadable
  // number.
  if (row.neden || !row.kimlikNo)
    throw new ZvError(
      'DOGRULAMA',
      row.neden ?? 'Bu firmanın vergi / TC kimlik numarası okunamadı; yıl verisi hazırlanamaz.',
    );
  // The check above narrows the property but not the row's type, so kimlikNo is set once more to
  // give callers a string.
  return { ...row, kimlikNo: row.kimlikNo };
}

/** Only a file that the row offers for the year is taken. */
export function yearOfRow(scan: Tarama, key: string, dosyaId: string, yil: number, ctx: HandlerContext) {
  // readRows is enough here: the exchange of a person's numbers matters for the result, the state
  // of earlier imports doesn't.
  const kunye = usableRow(readRows(scan, ctx), key);
  // Year and file must match in the same entry: a file offered for 2023 is refused for 2024.
  const isOffered = kunye.yillar.some((year) => year.yil === yil && year.dosyaId === dosyaId);
  const dosya = isOffered && [...scan.dosyalar, ...scan.yedekDosyalari].find(({ id }) => id === dosyaId);
  if (!dosya)
    throw new ZvError(
      'BULUNAMADI',
      `Bu firmanın ${yil} yılı için veri dosyası klasörde bulunamadı; klasörü yeniden tarayın.`,
    );
  return { kunye, dosya };
}
