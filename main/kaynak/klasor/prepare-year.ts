// One firm-year of a folder becomes a company's source: a read-only copy, a period and a ready mapping.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { zirveKlsHazirla } from '#shared/contracts/kaynak/klasor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { AdayDosya } from '#shared/kaynak/klasor/dosya-ozeti.ts';
import { isFolderSource, klasorKaynakAdi } from '#shared/kaynak/klasor/limits.ts';
import { bosKunye, type Kunye } from '#shared/kaynak/kunye/kunye.ts';
import { icerikAnahtari } from '#shared/kaynak/kunye/satirlar.ts';
import { defteriyle } from '#shared/kaynak/kunye/sirket-karti.ts';
import { ZIRVE_MAPPING } from '#shared/kaynak/mapping/builtin-profiles.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { findActiveBackupBySha } from '../../db/stores/kaynak/source-backups.ts';
import { findPeriodOfDays } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { createPeriod } from '../../sirket/periods/service.ts';
import { discardCopy, keepCopy, localAdminTarget, localSpec } from '../backups/copies.ts';
import { sha256File } from '../backups/inspect.ts';
import { recordCopy, restoreAudit, type TestedCopy } from '../backups/record.ts';
import { restoreLocalCopy } from '../backups/restore.ts';
import { cardFor, companiesByTaxNo, openCard } from '../kunye/company-card.ts';
import { firmOfFolder, yearOfRow } from '../kunye/rows.ts';
import { saveSourceMapping } from '../profiles/profile.ts';
import type { KaynakRuntime } from '../runtime.ts';
import {
  firmOfBooks,
  otherFirmsBooks,
  type ProgramFirm,
  sourceNameFor,
  sourceOfFirm,
} from '../sources/firm.ts';
import { sourceDto, withOptions } from '../sources/source.ts';
import { testConnection } from '../sql/read.ts';
import { inspectCandidate } from './read-file.ts';
import { firmFolderOf } from './root.ts';
import { firmaVeYil, firmsOf, type Tarama } from './scans.ts';
import { type FolderYear, folderYearDays, folderYearPeriod } from './year-period.ts';

/**
 * What the caller asks for: either kunyeKey with dosyaId, or firmaKey, plus the year, the job and
 * whether a new company may be opened.
 */
type Order = InputOf<typeof zirveKlsHazirla>;

type FirmCard = Kunye & { klasorAdi?: string | null };

/**
 * Passed from copyYear, which works outside the company's records, to recordYear, which writes
 * them. Its copy is a TestedCopy when a database was restored for this order, and a DataSourceRow
 * when an existing source already reads the same file content.
 */
export interface PreparedYear {
  kunye: FirmCard;
  year: FolderYear;
  /** The file's new copy, or the source that reads an earlier one. */
  copy: TestedCopy | DataSourceRow;
}

/** The list shows a head office and its branch as one firm, with the fuller file; a period goes on with the firm it holds. */
function fileToGoOn(scan: Tarama, key: string | undefined, yil: number, ctx: HandlerContext) {
  // Starts from the file the merged list shows for the year, which may lie in another firm's
  // folder when two firms share a tax number.
  const found = firmaVeYil(scan, key, yil);
  const company = companiesByTaxNo(ctx).get(found.firma.vkn);
  const period = company && folderYearPeriod(ctx.db, company.id, yearOfFile(scan, found.dosya, yil));
  // Asks whose Zirve books the period already holds. Without a company, a period or such books
  // there is nothing to go on with, and the listed file stands.
  const held =
    period && firmOfBooks(ctx.db, { companyId: company.id, periodId: period.id, program: 'zirve' });
  if (!held) return found;
  // Whole path segments are compared in lower case, so books held under "ada" match a folder ADA
  // but not ADA2.
  const own = scan.dosyalar.filter(({ yol }) => yol.toLowerCase().split('/').includes(held.anahtar));
  // Merging again over the held firm's files alone makes the choice of the year's file fall among
  // them, even if the other firm has a fuller one. The key stays the same because both carry one
  // tax number.
  const year = firmsOf({ ...scan, dosyalar: own })
    .find((firma) => firma.key === key)
    ?.yillar.find((read) => read.yil === yil);
  const dosya = own.find(({ id }) => id === year?.dosyaId);
  // When the held firm has no file for this year, the listed file goes on, and companyFor then
  // decides whether its firm may use the period.
  return dosya ? { ...found, dosya } : found;
}

/**
 * Finds the firm and file by one of two routes. An order with both kunyeKey and dosyaId names a
 * row and its file directly; otherwise firmaKey is looked up in the firms merged from the file
 * contents, and an unknown key ends in BULUNAMADI.
 */
async function hazirlaHedefi(
  scan: Tarama,
  { kunyeKey, dosyaId, firmaKey, yil }: Order,
  ctx: HandlerContext,
): Promise<{ kunye: FirmCard; dosya: AdayDosya }> {
  if (kunyeKey && dosyaId) return yearOfRow(scan, kunyeKey, dosyaId, yil, ctx);
  const { firma, dosya } = fileToGoOn(scan, firmaKey, yil, ctx);
  // What the user typed fills in just those fields the content left null or undefined; a value
  // read from the file wins.
  const typed = scan.duzeltmeler.get(icerikAnahtari(firma.key));
  const kunye = bosKunye({
    unvan: firma.ad ?? typed?.unvan ?? null,
    kimlikNo: firma.vkn ?? typed?.kimlikNo ?? null,
    kimlikTuru: firma.vknTuru ?? typed?.kimlikTuru ?? null,
    firmaKodu: firma.kodlar[0] ?? null,
  });
  // The folder name is looked up from the chosen file, not the listed one, because fileToGoOn may
  // have changed it. It is null where no information file lies above the file.
  return { kunye: { ...kunye, klasorAdi: await firmFolderOf(dosya.path) }, dosya };
}

/** With the days of its vouchers, which tell the fiscal year. */
const yearOfFile = (scan: Tarama, { id }: AdayDosya, yil: number): FolderYear => ({
  ...scan.ozetler.get(id)?.yil,
  yil,
});

/** The firm's company, if it has one. Whatever would refuse the year refuses it here, before anything is restored. */
function companyFor(ctx: HandlerContext, kunye: FirmCard, { yeniSirketAc }: Order, year: FolderYear) {
  // The tax number is what ties the firm to a company, so a year without it stops before the file
  // is hashed or restored.
  if (!kunye.kimlikNo)
    throw new ZvError(
      'DOGRULAMA',
      'Bu firmanın vergi numarası içerikten okunamadı (Bilgi bekleniyor); şirketle eşleştirilemediği için analiz hazırlanamaz.',
    );
  const company = cardFor(ctx, kunye.kimlikNo, yeniSirketAc);
  // Without a company there is no period either, so both checks below are passed over. The empty
  // result later tells recordYear that the card is new.
  const period = company && folderYearPeriod(ctx.db, company.id, year);
  if (period?.status === 'arsiv')
    throw new ZvError(
      'DOGRULAMA',
      `Şirketin ${year.yil} dönemi arşivde duruyor; önce Şirketler ekranından dönemi geri alın.`,
    );
  // The text that otherFirmsBooks returns is the message shown to the user. This keeps two firms
  // with one tax number from mixing their books in one period.
  const refusal =
    period &&
    otherFirmsBooks(
      ctx.db,
      { companyId: company.id, periodId: period.id, program: 'zirve' },
      firmOfFolder(kunye),
    );
  if (refusal) throw new ZvError('DOGRULAMA', refusal);
  return company;
}

/**
 * Looks for a copy of the same content among the company's active backups, by SHA-256, so the
 * file's name and date play no part. Its source counts if it is ready and still points at this
 * very backup.
 */
function readerOfFile(db: Db, companyId: string, sha256: string): DataSourceRow | undefined {
  const backup = findActiveBackupBySha(db, companyId, sha256);
  const source = backup?.dataSourceId ? findById({ db }, dataSources, backup.dataSourceId) : undefined;
  // The source may have gone on to a newer file's copy.
  return source?.status === 'hazir' && source.backupId === backup?.id ? source : undefined;
}

/**
 * Checks the order, then hashes, restores and tests the file in a cancellable job. Nothing is
 * written to the company's records here; the result goes to recordYear.
 */
export async function copyYear(
  runtime: KaynakRuntime,
  scan: Tarama,
  order: Order,
  ctx: HandlerContext,
): Promise<PreparedYear> {
  const { kunye, dosya } = await hazirlaHedefi(scan, order, ctx);
  const year = yearOfFile(scan, dosya, order.yil);
  // Runs before the job so that a year that would be refused costs no hashing and no restore. The
  // company found here is also needed to look for an earlier copy.
  const company = companyFor(ctx, kunye, order, year);
  const { restorable, request } = await inspectCandidate(dosya);
  // Kept outside the job so that the catch below knows the database's name even when the job fails
  // after the restore.
  let made: string | undefined;
  try {
    const copy = await runtime.jobs.run(
      order.jobId,
      ctx.requireUser().id,
      async ({ signal, progress: onProgress }) => {
        onProgress('Dosyanın özeti (SHA-256) hesaplanıyor', 0.02);
        const sha256 = await sha256File(dosya.path, undefined, signal);
        // A new company has no earlier copies, so the search is skipped for it. If a source is
        // found the job ends here, and made stays undefined.
        const reader = company && readerOfFile(ctx.db, company.id, sha256);
        if (reader) return reader;
        // The label joins the year and the last four digits of the number: 2025 and 1234567890
        // give zkh20257890.
        const label = `zkh${order.yil}${kunye.kimlikNo?.slice(-4)}`;
        const restored = await restoreLocalCopy(runtime, {
          ...request,
          label,
          stamp: ctx.now,
          signal,
          onProgress,
        });
        // Set before the connection test, so a failed or cancelled test still leaves a name to
        // drop.
        made = restored.databaseName;
        const spec = localSpec(made);
        const test = await testConnection({ runtime, signal, onProgress }, spec, ctx.now);
        // The copy must prove to be read-only before it becomes a source; the throw leads to the
        // catch, which drops it.
        if (!test.readOnly)
          throw new ZvError(
            'DOGRULAMA',
            'Kopya salt okunur doğrulanamadı; güvenlik gereği kullanılmadı ve silindi.',
          );
        return {
          file: { fileName: dosya.ad, sha256, sizeBytes: dosya.boyutBayt, format: restorable },
          restored,
          spec,
          test,
        };
      },
    );
    return { kunye, year, copy };
  } catch (error) {
    // Awaited, so the drop is over before the caller sees the error. A reused copy is left alone,
    // as made is set only after a restore.
    if (made) await discardCopy(runtime, localAdminTarget(runtime), made);
    throw error;
  }
}

/**
 * Attaches a fresh copy to the firm's folder source for that year, or creates the source if the
 * firm has none.
 */
function bindCopy(
  runtime: KaynakRuntime,
  ctx: HandlerContext,
  companyId: string,
  yil: number,
  firma: ProgramFirm | null,
  copy: TestedCopy,
): DataSourceRow {
  const sources = listDataSources(ctx.db, { companyId }).filter(
    (source) => isFolderSource(source, yil) && source.accessMode === 'yedek_yerel',
  );
  // The search goes by firm and not just by year, so a branch with its head office's tax number
  // gets a source of its own instead of replacing the other's copy.
  const reader = sourceOfFirm(sources, firma) ?? {
    companyId,
    name: sourceNameFor(klasorKaynakAdi(yil), firma, sources),
    program: 'zirve' as const,
    optionsJson: '{}',
  };
  // The firm is stored in the source's options, where a known one is written again on each
  // renewal; without one the options stay as they were.
  const { source, backup } = recordCopy(
    runtime,
    ctx.repo,
    firma ? { ...reader, optionsJson: withOptions(reader, { firma }) } : reader,
    copy,
  );
  ctx.audit(restoreAudit(backup, { yil, kaynakDosyalaraYazilmadi: true }));
  ctx.beforeAnswer(() => keepCopy(runtime, backup.databaseName));
  return source;
}

/**
 * Writes the prepared year into the records: card, period, source and mapping, in that order,
 * since each later step needs the ids of the earlier ones.
 */
export function recordYear(
  runtime: KaynakRuntime,
  order: Order,
  ctx: HandlerContext,
  { kunye, year, copy }: PreparedYear,
): ResultOf<typeof zirveKlsHazirla> {
  // Only a TestedCopy has the restored field, so this tells a new database from a source row that
  // was found again.
  const isNew = 'restored' in copy;
  try {
    // Checked a second time because the records may have changed while the job was running: the
    // period may have been archived or filled by another firm.
    const card = companyFor(ctx, kunye, order, year);
    const { kunye: firm, uyari } = defteriyle(kunye, order.defterTuru);
    const { id: companyId } = openCard(ctx, card, firm, 'Zirve');
    const days = folderYearDays(ctx.db, companyId, year);
    const present = findPeriodOfDays(ctx.db, companyId, days);
    // The year is taken from the first day and not from the order: days that start on 2024-07-01
    // give 2024, even when 2025 was asked for.
    const named = { year: Number(days.startDate.slice(0, 4)), interimMonths: FULL_YEAR_MONTHS, label: null };
    const period = present ?? createPeriod({ companyId, ...named, ...days }, ctx);
    const bound = isNew ? bindCopy(runtime, ctx, companyId, order.yil, firmOfFolder(kunye), copy) : copy;
    // A source that already has a mapping keeps it, along with the user's changes to it; the ready
    // mapping goes to one that has none.
    const source = bound.profileId
      ? bound
      : saveSourceMapping(ctx.repo, bound, `${bound.name} eşlemesi`, ZIRVE_MAPPING);
    return {
      companyId,
      sourceId: source.id,
      periodId: period.id,
      donemEklendi: !present,
      source: sourceDto(ctx.db, source),
      uyarilar: [
        ...(uyari && !card ? [uyari] : []),
        ...(isNew
          ? copy.restored.warnings
          : ['Bu dosya daha önce salt okunur kopya olarak hazırlanmıştı; mevcut kopya kullanıldı.']),
      ],
    };
  } catch (error) {
    // The function is synchronous, so the drop is started without waiting for it. A reused copy
    // must stay, since its source still reads from it.
    if (isNew) void discardCopy(runtime, localAdminTarget(runtime), copy.restored.databaseName);
    throw error;
  }
}
