// A picked GMS.NET backup is read on the parse worker, straight from its file.
import type { InputOf } from '#shared/contracts/define.ts';
import type { gmsYedekAktar, gmsYedekKunye } from '#shared/contracts/kaynak/gms-yedek.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { firmaEngeli, type GmsFirmaDetayi } from '#shared/kaynak/gms/identity.ts';
import { GMS_SINIRLAR } from '#shared/kaynak/gms/layout.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { GmsYedekOkumasi } from '#workers/parse/gms/read-backup.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { TaskFailedError } from '../../runtime/threads/task-errors.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { type ProgramFirm, sourceOfFirm } from '../sources/firm.ts';
import { lastYearOf } from '../sync/last-year.ts';
import { prepareBooks, type ReadyBooks } from '../sync/prepare.ts';
import { companiesByTaxNo, fileSourcesOf, firmOf, periodOfGmsYear } from './matching.ts';
import { obstacleOf } from './obstacle.ts';

type Picked = InputOf<typeof gmsYedekKunye>;
export type TransferOrder = InputOf<typeof gmsYedekAktar>;

/**
 * Listing and transfer both start here, so a token for a file of another format is refused before
 * a job or worker is started.
 */
function gmsSession({ sessions }: KaynakRuntime, { token }: Picked, ctx: HandlerContext) {
  const session = sessions.get(token, ctx.requireUser().id, ctx.nowDate.getTime());
  if (session.format.format !== 'gms_xml')
    throw new ZvError('DOGRULAMA', 'Seçilen dosya GMS.NET XML yedeği değil.');
  return session;
}

/**
 * yilOzetleri is true for the listing, and false for the transfer, which reads each chosen year by
 * itself afterwards.
 */
function readBackup(
  ctx: HandlerContext,
  path: string,
  yilOzetleri: boolean,
  { signal, progress }: JobHandle,
) {
  progress('Yedek arşivi açılıyor', 0.02);
  return new ParseWorkerClient(ctx.logger)
    .run('gmsYedegiOku', { path, yilOzetleri }, { signal, onProgress: progress })
    .catch((error) => {
      // A failure that the worker reports for its task becomes a validation error with the same
      // message; other errors pass through unchanged.
      throw error instanceof TaskFailedError ? new ZvError('DOGRULAMA', error.message) : error;
    });
}

const since = (started: number) => Math.round(performance.now() - started);

export type Listing = GmsYedekOkumasi & { sureMs: number };

export async function readListing(
  runtime: KaynakRuntime,
  order: Picked,
  ctx: HandlerContext,
): Promise<Listing> {
  const { path, userId } = gmsSession(runtime, order, ctx);
  const started = performance.now();
  const backup = await runtime.jobs.run(order.jobId, userId, (job) => readBackup(ctx, path, true, job));
  return { ...backup, sureMs: since(started) };
}

export interface ReadYear {
  unvan: string;
  firma: ProgramFirm;
  kimlikNo: string | null;
  kimlikTuru: GmsFirmaDetayi['kimlikTuru'];
  /**
   * Comes from the user's choice in the order by way of the spread of named, not from the backup.
   */
  defterTuru: BookType | null;
  yil: number;
  /** Of the period that takes it. */
  days: Days;
  books: ReadyBooks;
}

/**
 * An item holds either the year read or a sentence in hata. The key, year and title are there in
 * both cases, so a failed year can still be named.
 */
export type TransferItem = { firmaKey: string; yil: number; unvan: string } & (ReadYear | { hata: string });

export interface ReadTransfer {
  items: TransferItem[];
  fileName: string;
  yedekTarihi: string | null;
}

/** A firm-year that can't be read doesn't stop the others. */
export function readTransfer(
  runtime: KaynakRuntime,
  order: TransferOrder,
  ctx: HandlerContext,
  rows: RowsAhead,
): Promise<ReadTransfer> {
  const { path, userId, fileName } = gmsSession(runtime, order, ctx);
  // Narrowed to the companies given for this user, with archived cards among them: obstacleOf must
  // see such a card to ask for consent.
  const companies = companiesByTaxNo(ctx.db, companyIdsEvenArchived(ctx));
  return runtime.jobs.run(order.jobId, userId, async (job) => {
    const { firmalar, yedekTarihi } = await readBackup(ctx, path, false, job);
    // Shared by the calls of readItem, which run one after another; the limit is for the whole
    // order, not for a single year.
    let lineTotal = 0;

    async function readItem(choice: TransferOrder['secimler'][number]): Promise<TransferItem> {
      // A key that isn't in the backup leaves firma undefined and detay null, and the title falls
      // back to the key itself.
      const { firma, detay = null } = firmalar.find((one) => one.firma.key === choice.firmaKey) ?? {};
      const named = { ...choice, unvan: detay?.unvan ?? firma?.ad ?? choice.firmaKey };
      const yil = firma?.yillar.find((one) => one.yil === choice.yil);
      if (!firma || !yil) return { ...named, hata: 'Seçilen firma-yıl yedekte bulunamadı.' };
      const engel = firmaEngeli(detay);
      if (engel) return { ...named, hata: engel };
      const kimlikNo = detay?.kimlikNo ?? null;
      const company = companies.get(kimlikNo);
      const period = company && periodOfGmsYear(ctx.db, company.id, yil);
      // The days of an existing period win over those of the backup. If the period runs from
      // 2024-09-16 to 2025-06-30 and the backup's year from 2024-07-01, the books are read from
      // 2024-09-16. Without a period, companyYears works out the days from the backup's own.
      const { startDate, endDate } =
        period ??
        companyYears(ctx.db, company?.id ?? null).daysOf({
          year: yil.yil,
          interimMonths: FULL_YEAR_MONTHS,
          startDate: yil.baslangic,
          endDate: yil.bitis,
        });
      const days = { startDate, endDate };
      const started = performance.now();
      try {
        const lastYear = company ? await lastYearOf(ctx.db, { companyId: company.id, ...days }) : null;
        const year = { path, firma, yil, periodStart: startDate, periodEnd: endDate, lastYear };
        const books = await new ParseWorkerClient(ctx.logger).run('gmsYiliOku', year, { signal: job.signal });
        // Added before the check, so a refused year counts too. With a limit of 100, years of 60,
        // 50 and 10 lines give one accepted year and two refused, as the total stays above the
        // limit.
        lineTotal += books.fingerprint.lineCount;
        if (lineTotal > GMS_SINIRLAR.enFazlaSatir)
          return {
            ...named,
            hata: 'Seçilen firma-yılların toplam satırı sınırı aşıyor; daha az firma-yıl seçin.',
          };
        if (!books.derived.lines.length) return { ...named, hata: 'Bu yılda aktarılacak fiş satırı yok.' };
        const whose = firmOf(firma);
        // Asked before prepareBooks, so a refused year has been read but isn't prepared. company
        // is undefined here for a firm without a card.
        const obstacle = obstacleOf(ctx, order, { firma: whose, kimlikNo, yil: yil.yil, days }, company);
        if (obstacle) return { ...named, hata: obstacle };
        const sourceId = company && sourceOfFirm(fileSourcesOf(ctx.db, company.id), whose)?.id;
        // readAt is the time of the backup when it names one, not the time of the transfer;
        // otherwise an old backup would look newer than the one already taken. A time without a
        // zone is read as local time. sourceId and periodId stay undefined where there is none
        // yet.
        const place = {
          program: 'gms',
          company,
          sourceId,
          periodId: period?.id,
          readAt: yedekTarihi ? new Date(yedekTarihi) : ctx.nowDate,
          books: null,
          writer: ctx.repo,
        } as const;
        // The time is taken here, so it covers the look at last year and the worker's reading but
        // not the preparation below.
        const read = { ...books, truncated: false, durationMs: since(started) };
        // prepareBooks is awaited while the object is built, still within the try, so its failure
        // also ends in hata.
        return {
          ...named,
          firma: whose,
          kimlikNo,
          kimlikTuru: detay?.kimlikTuru ?? null,
          days,
          books: await prepareBooks(rows, place, read, job),
        };
      } catch (error) {
        // A cancelled job has to stop as a whole. Without this the cancellation would be listed as
        // the failure of one year and the loop would go on to the next.
        job.signal.throwIfAborted();
        const hata = kullaniciIletisi(error, 'Firma-yıl okunamadı; ayrıntı günlük dosyasına yazıldı.', {
          gunluk: (line) => ctx.logger.error(line),
          baglam: 'GMS firma-yıl okuma',
        });
        return { ...named, hata };
      }
    }

    const items: TransferItem[] = [];
    const { length } = order.secimler;
    for (const [index, choice] of order.secimler.entries()) {
      // The share counts the years already done: at the third of four the text says 3 / 4 and the
      // bar stands at 2 / 4 = 0.5.
      job.progress(`${choice.yil} yılı okunuyor (${index + 1} / ${length})`, index / length);
      // Awaited one by one, which keeps the items in the order of the choices and lineTotal
      // correct.
      items.push(await readItem(choice));
    }
    return { items, fileName, yedekTarihi };
  });
}
