/*
 * Serves three requests on a scanned folder: reading the firm records, correcting a row by hand
 * and turning rows into company cards. The scan is the state they share. Reading has to come
 * first, since it stores the records on the scan and the other two fail without them. A correction
 * is stored there as well, so a later import builds its rows with it. Rows are worked out anew
 * from the scan for each request, and cards are written only by the import.
 */
import { vknBicimiOf } from '#shared/belge/levha/tablo.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type KunyeListesi,
  zirveKlsKunyeAktar,
  zirveKlsKunyeDuzelt,
  zirveKlsKunyeOku,
} from '#shared/contracts/kaynak/klasor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { kunyeDegerlendirmesi } from '#shared/kaynak/kunye/degerlendirme.ts';
import { firmNumbers } from '#shared/kaynak/kunye/firm-numbers.ts';
import {
  GMS_YEDEGI_TANISI,
  type ProgramTanisi,
  programMesaji,
  programTanI,
} from '#shared/kaynak/kunye/program.ts';
import type { KunyeSatiri } from '#shared/kaynak/kunye/satir.ts';
import { yedekEslesmesiOf } from '#shared/kaynak/kunye/satirlar.ts';
import { defteriyle, kartDegerleri } from '#shared/kaynak/kunye/sirket-karti.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { HandlerContext } from '../../router/context.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { girdileriOku } from '../klasor/folders.ts';
import { auditFolderRead, elapsedSince, type Tarama, type TaramaDeposu } from '../klasor/scans.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { cardFor, openCard, requireCardUpdate, updateCard } from './company-card.ts';
import { gmsKunyeleriOku, type OkunanKunyeler, zirveKunyeleriOku } from './readers.ts';
import { contentOf, kunyelerOf, readRows, rowsOf, usableRow } from './rows.ts';

type Read = OkunanKunyeler & { program: ProgramTanisi; sureMs: number };

export function registerZirveKunyeHandlers(runtime: KaynakRuntime, scans: TaramaDeposu): void {
  const { router } = runtime;
  // The slow reading is done in prepare, and list gets its result. The scan is fetched once before
  // the reading and once more after it.
  router.handle(zirveKlsKunyeOku, ({ scanId }, ctx, read: Read) => list(scans.al(scanId, ctx), read, ctx), {
    prepare: ({ scanId, jobId }, ctx) => readFirms(runtime, scans.al(scanId, ctx), jobId, ctx),
  });
  router.handle(zirveKlsKunyeDuzelt, (typed, ctx) => correct(scans.al(typed.scanId, ctx), typed, ctx));
  router.handle(zirveKlsKunyeAktar, (order, ctx) => importCards(scans.al(order.scanId, ctx), order, ctx));
}

/**
 * Finds out which program the folder belongs to by trying the readers. The names in the folder
 * give a first guess, and the records that are actually found can overrule it.
 */
async function readFirms(
  runtime: KaynakRuntime,
  { kok, programKoku, dosyalar }: Tarama,
  jobId: string,
  ctx: HandlerContext,
): Promise<Read> {
  const started = performance.now();
  const listing = await girdileriOku(kok);
  // If the folder can't be listed, the names of the scanned files still remain for the guess.
  const names = [...(listing?.dizinler ?? []), ...(listing?.dosyalar ?? []), ...dosyalar.map(({ ad }) => ad)];
  const guess = programTanI(names, false);
  const read = await runtime.jobs.run(jobId, ctx.requireUser().id, async (job) => {
    const reading = { ...job, kok, programKoku, worker: new ParseWorkerClient(ctx.logger) };
    // The GMS reader is left out only when the names already point to Zirve; a folder of unknown
    // origin is tried with both readers.
    const gms = guess.tur === 'zirve' ? null : await gmsKunyeleriOku(reading);
    if (gms?.kayitlar.length) return { ...gms, program: GMS_YEDEGI_TANISI };
    // With no records but names that point to GMS, the empty result stands and Zirve isn't tried.
    if (gms && guess.tur === 'gms') return { ...gms, program: guess };
    const zirve = await zirveKunyeleriOku(reading);
    // The names are judged a second time, now with the knowledge of whether Zirve records turned
    // up, which the first guess had to take as false.
    return { ...zirve, program: programTanI(names, zirve.kayitlar.length > 0) };
  });
  return { ...read, sureMs: elapsedSince(started) };
}

function yedekOzetiOf(scan: Tarama): KunyeListesi['yedekOzeti'] {
  const { toplam, eslesen, eslesmeyen, firmaYillari, nedenler } = yedekEslesmesiOf(contentOf(scan));
  if (!toplam) return null;
  // Counts pairs of firm and year: a firm with two years and another with one make 3.
  const firmaYil = [...firmaYillari.values()].reduce((sum, years) => sum + years.size, 0);
  return {
    toplam,
    eslesen,
    eslesmeyen,
    firmaYil,
    nedenler: nedenler.map(({ aciklama, sayi }) => ({ neden: aciklama, sayi })),
  };
}

function list(scan: Tarama, { kaynakTuru, sureMs, ...read }: Read, ctx: HandlerContext): KunyeListesi {
  // Of entries with the same key the last one counts, at the place of the first. The forbidden
  // keys are added up after this, so a repeated entry doesn't count twice.
  const kayitlar = [...new Map(read.kayitlar.map((entry) => [entry.key, entry])).values()];
  const yasakAnahtarSayisi = kayitlar.reduce((sum, { kunye }) => sum + kunye.yasakAnahtarSayisi, 0);
  // This must come before rowsOf and yedekOzetiOf, which both read the records from the scan and
  // would throw without them. Corrections made earlier stay on the scan.
  scan.kunyeler = { ...read, kayitlar, yasakAnahtarSayisi, sinirAsildi: scan.sinirAsildi };
  const satirlar = rowsOf(scan, ctx);
  const okunamayan = satirlar.filter(({ durum }) => durum === 'okunamadi').length;
  auditFolderRead(ctx, sureMs, {
    program: read.program.tur,
    kaynakTuru,
    firma: satirlar.length,
    okunamayan,
    yasakAnahtarAtilan: yasakAnahtarSayisi,
    sifreAlaniOkunmadi: true,
    kaynakDosyalaraYazilmadi: true,
  });
  return {
    program: { ...read.program, mesaj: programMesaji(read.program) },
    kaynakTuru,
    satirlar,
    okunamayan,
    yasakAnahtarSayisi,
    degerlendirme: kunyeDegerlendirmesi(satirlar, scan.kunyeler),
    yedekOzeti: yedekOzetiOf(scan),
  };
}

function correct(scan: Tarama, { key, ...typed }: InputOf<typeof zirveKlsKunyeDuzelt>, ctx: HandlerContext) {
  // Asked for first, so that a scan whose firms were never read fails before the input is judged.
  const kunyeler = kunyelerOf(scan);
  // Runs of spaces become one and the title is cut to 200 characters. The minimum length is tested
  // on the result, so a single letter among spaces is refused.
  const unvan = typed.unvan.replace(/\s+/g, ' ').trim().slice(0, 200);
  const [kimlik] = firmNumbers(unvan, [typed.kimlikNo]);
  if (unvan.length < 2) throw new ZvError('DOGRULAMA', 'Unvan en az 2 karakter olmalıdır.');
  // The number has a valid form, but firmNumbers doesn't accept it under this title. That gets a
  // message of its own, ahead of the general one about the form.
  if (!kimlik && vknBicimiOf(typed.kimlikNo))
    throw new ZvError(
      'DOGRULAMA',
      'Şirketin 10 haneli vergi kimlik numarasını yazın; 11 haneli T.C. kimlik numarası bir kişinindir.',
    );
  if (!kimlik)
    throw new ZvError(
      'DOGRULAMA',
      'Vergi / TC kimlik numarası 10 haneli (VKN) ya da 11 haneli (TCKN) olmalıdır.',
    );
  // A copy of the map is changed, not the one on the scan, so a failure further down leaves the
  // earlier corrections as they were.
  const duzeltmeler = new Map(scan.duzeltmeler).set(key, {
    unvan,
    kimlikNo: kimlik.deger,
    kimlikTuru: kimlik.tur,
  });
  // The rows are built on trial with the new correction. Only when the key is found among them
  // does the scan take it over, so an unknown key leaves nothing behind.
  const rows = rowsOf({ ...scan, duzeltmeler }, ctx);
  const satir = rows.find((row) => row.key === key);
  if (!satir) throw new ZvError('BULUNAMADI', 'Satır bulunamadı; klasörü yeniden tarayıp künyeleri okuyun.');
  scan.duzeltmeler = duzeltmeler;
  auditFolderRead(ctx, 0, { elleGirildi: true, kimlikTuru: kimlik.tur, kaynakDosyalaraYazilmadi: true });
  return { satir, degerlendirme: kunyeDegerlendirmesi(rows, kunyeler) };
}

type CardOutcome = Omit<ResultOf<typeof zirveKlsKunyeAktar>['satirlar'][number], 'key'>;

function importCards(
  scan: Tarama,
  { keys, guncellemeGerekcesi: reason, defterTuru }: InputOf<typeof zirveKlsKunyeAktar>,
  ctx: HandlerContext,
) {
  // Checked once before the first row, so that a refusal comes before any card is written and not
  // halfway through the list.
  if (reason) requireCardUpdate(ctx);
  const rows = readRows(scan, ctx);
  const program = kunyelerOf(scan).program.etiket;
  return {
    satirlar: keys.map((key) => ({ key, ...importCard(ctx, rows, { key, program, reason, defterTuru }) })),
  };
}

/** A row is refused before anything of it is written, so that the others go on. */
function checkedRow(ctx: HandlerContext, rows: readonly KunyeSatiri[], key: string) {
  try {
    const row = usableRow(rows, key);
    // The card is looked up inside the try as well, so a ZvError from there also refuses just this
    // row.
    return { row, card: cardFor(ctx, row.kimlikNo, true) };
  } catch (error) {
    // The message itself is the sign of refusal, which importCard tells by its type. Any other
    // error is passed on and ends the whole request.
    if (error instanceof ZvError) return error.message;
    throw error;
  }
}

function importCard(
  ctx: HandlerContext,
  rows: readonly KunyeSatiri[],
  order: { key: string; program: string; reason: string | null; defterTuru: BookType | null },
): CardOutcome {
  const { key, program, reason, defterTuru } = order;
  const checked = checkedRow(ctx, rows, key);
  if (typeof checked === 'string') return { durum: 'hata', companyId: null, mesaj: checked };
  const { card } = checked;
  const { kunye: row, uyari } = defteriyle(checked.row, defterTuru);
  // Called for an existing card as well as for a missing one. What the user is told depends on
  // card, which was fetched before this call.
  const company = openCard(ctx, card, row, program, row.klasorAdi);
  const { gecersiz } = kartDegerleri(row);
  // Begins with a space because it is appended to a finished sentence, and is empty when no field
  // was left out.
  const leftOut = gecersiz.length ? ` Biçime uymadığı için yazılmayan alanlar: ${gecersiz.join(', ')}.` : '';
  const companyId = company.id;
  if (!card)
    return {
      durum: 'olusturuldu',
      companyId,
      mesaj: `Şirket kartı açıldı.${uyari ? ` ${uyari}` : ''}${leftOut}`,
    };
  // Without a reason an existing card isn't updated. With a reason but no differing field the
  // count is 0 as well, and both cases end as 'mevcut'.
  const changed = reason ? updateCard(ctx, company, row, reason) : 0;
  if (changed)
    return {
      durum: 'guncellendi',
      companyId,
      mesaj: `Şirket kartında ${changed} alan güncellendi.${leftOut}`,
    };
  return {
    durum: 'mevcut',
    companyId,
    mesaj: card.status === 'arsiv' ? 'Şirket kartı arşivden çıkarıldı.' : 'Kayıtlı şirket kartı kullanıldı.',
  };
}
