// Reads the folder of the former legislation panel. Nothing in it is changed.
import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { EskiPanelOzeti, EskiPanelSatirDto } from '#shared/contracts/mevzuat/eski-panel.ts';
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import { bolumle } from '#shared/mevzuat/eski-panel/dosya-adi.ts';
import {
  type EskiPanelDosyasi,
  type EskiPanelDurumu,
  ICE_AKTARMA_SINIRLARI,
  okumaSirasi,
  planlaEskiPanel,
} from '#shared/mevzuat/eski-panel/siniflama.ts';
import { type MevzuatTuru, mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import type { MevzuatKaydi } from '#shared/mevzuat/kayit/record.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { sha256Hex } from '#workers/parse/file-format.ts';
import type { MevzuatDosyasi, MevzuatOkumasi } from '#workers/parse/mevzuat/read-text.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatSurumOzetleri } from '../../db/stores/mevzuat/depo/versions.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { eskiRaporKaydi, mevzuatKaydi } from '../depo/records.ts';

/** The folders that are read, by the name under which their files are known. */
function candidates(folder: string): [name: string, path: string][] {
  // The case of the picked folder's name doesn't matter. Choosing the parent or "cache" itself
  // gives the same names, such as cache/a.txt, so messages and later steps don't depend on the
  // choice.
  const own = basename(folder).toLowerCase();
  if (own === 'cache')
    return [
      ['cache', folder],
      ['cache/arsiv', join(folder, 'arsiv')],
    ];
  if (own === 'raporlar') return [['raporlar', folder]];
  return ['cache', 'cache/arsiv', 'raporlar'].map((name) => [name, join(folder, name)]);
}

/** The files of the chosen folder by their relative names. Links aren't followed. */
export async function klasorTara(folder: string) {
  const klasorler: string[] = [];
  const dosyalar = new Map<string, string>();
  for (const [name, path] of candidates(folder)) {
    // A folder that is missing or can't be opened is passed over and stays out of klasorler. An
    // empty one is listed, though it brings no files.
    const entries = await readdir(path, { withFileTypes: true }).catch(() => null);
    if (!entries) continue;
    klasorler.push(name);
    // Subfolders are passed over as well; cache/arsiv is read only because it is a candidate of
    // its own.
    for (const entry of entries)
      if (entry.isFile()) dosyalar.set(`${name}/${entry.name}`, join(path, entry.name));
  }
  return { klasorler, dosyalar };
}

/**
 * The outcome for one file: neden says why it is in its state and duzeltme what the user can do
 * about it. Both are null for a ready file.
 */
export interface IncelenenDosya {
  dosya: EskiPanelDosyasi;
  durum: EskiPanelDurumu;
  neden: string | null;
  duzeltme: string | null;
  tur: MevzuatTuru | null;
  numara: string | null;
  ad: string | null;
  maddeSayisi: number | null;
  /** Only of a file that is to be stored. */
  kayit: MevzuatKaydi | null;
}

type Bilgi = Partial<Omit<IncelenenDosya, 'dosya' | 'durum'>>;
/**
 * known is spread last, so it replaces the nulls and the caller names only the fields it has.
 */
const row = (dosya: EskiPanelDosyasi, durum: EskiPanelDurumu, known: Bilgi = {}): IncelenenDosya => ({
  dosya,
  durum,
  neden: null,
  duzeltme: null,
  tur: null,
  numara: null,
  ad: null,
  maddeSayisi: null,
  kayit: null,
  ...known,
});

const NOTHING_TO_DO = 'İşlem gerekmiyor.';
const FROM_PORTAL = 'Belgeyi “Belge indir” ile Mevzuat Bilgi Sistemi’nden (mevzuat.gov.tr) ';
const TAKE_AGAIN = `${FROM_PORTAL}yeniden alın.`;
const LEAVE_OUT = `Dosyayı içe aktarmanın dışında bırakın. ${FROM_PORTAL}alın.`;

const failed = (dosya: EskiPanelDosyasi, neden: string, duzeltme = TAKE_AGAIN) =>
  row(dosya, 'hatali', { neden, duzeltme });

/**
 * A file with its bytes in memory. okuma stays null for reports, for files whose bytes the store
 * knows, and where the worker gave no answer.
 */
interface OkunanDosya {
  dosya: EskiPanelDosyasi;
  bytes: Uint8Array;
  sha256: string;
  okuma: MevzuatOkumasi | null;
}

const FORMS: Readonly<Record<string, MevzuatDosyasi['bicim']>> = { pdf: 'pdf', txt: 'metin' };
/**
 * Extensions without an entry in FORMS are read as HTML, so html and htm need none.
 */
const formOf = ({ uzanti }: EskiPanelDosyasi) => FORMS[uzanti] ?? 'html';

/**
 * The key names the document that a file belongs to: files with equal keys become versions of one
 * document. Without a key from the plan it is built from the lowercased stem, so a report with the
 * stem Hafta gets eski-rapor:hafta. The prefix keeps reports and laws of the same name apart, and
 * the wording in mukerrer relies on it.
 */
const sourceKey = (dosya: EskiPanelDosyasi): string =>
  dosya.kaynakAnahtari ??
  `${dosya.amac === 'rapor' ? 'eski-rapor' : 'eski-panel'}:${dosya.stem.toLowerCase()}`;

/** A copy says what was in force on its day. */
const arsivErisimi = ({ arsivTarihi }: EskiPanelDosyasi, now: string): string =>
  arsivTarihi && isValidIsoDate(arsivTarihi) ? `${arsivTarihi}T00:00:00.000Z` : now;

/**
 * Reports are handled here without the worker. One with no usable text gives no record and fails;
 * otherwise it counts as a single article.
 */
export function raporDosyasiIncele({ dosya, bytes, sha256 }: OkunanDosya, now: string): IncelenenDosya {
  const kayit = eskiRaporKaydi({
    html: decodeTextBytes(bytes),
    dosyaAdi: dosya.yol,
    kaynakAnahtari: sourceKey(dosya),
    kaynakSha256: sha256,
    erisimTarihi: now,
    bayt: bytes.length,
  });
  return kayit
    ? row(dosya, 'hazir', { tur: 'eski_rapor', ad: kayit.belge.ad, maddeSayisi: 1, kayit })
    : failed(dosya, 'Rapor dosyasında okunabilir metin bulunamadı.', 'Raporu eski panelden yeniden üretin.');
}

/**
 * Turns the worker's reading into a row. Each reason for an unreadable text returns from the
 * switch, which is what lets the compiler see parsed afterwards; a further reason needs a case of
 * its own.
 */
export function mevzuatDosyasiIncele(
  { dosya, bytes, sha256 }: OkunanDosya,
  okuma: MevzuatOkumasi,
  now: string,
): IncelenenDosya {
  if (okuma.durum === 'okunamadi')
    switch (okuma.eksik) {
      case 'metin':
        return failed(dosya, 'Dosyanın metni okunamadı (bozuk ya da korumalı dosya).');
      case 'kalite':
        return failed(dosya, okuma.neden);
      case 'bicim':
        // A new download wouldn't help with a file that isn't legislation, so the advice is to
        // leave it out.
        return failed(dosya, `Dosya bir mevzuat metni olarak tanınamadı: ${okuma.neden}`, LEAVE_OUT);
    }
  const { parsed } = okuma;
  // The access date of an archive copy is its own day: 2020-01-01 becomes
  // 2020-01-01T00:00:00.000Z. A file without a valid archive date gets the time of this run.
  const kayit = mevzuatKaydi({
    parsed,
    kaynakAnahtari: sourceKey(dosya),
    kaynakTuru: 'eski-panel',
    kaynakBicimi: formOf(dosya),
    kaynakUrl: null,
    resmiUrl: null,
    erisimTarihi: arsivErisimi(dosya, now),
    kaynakSha256: sha256,
    bayt: bytes.length,
    not: `Eski panel dosyası: ${dosya.yol}`,
  });
  const { tur, numara, ad, maddeler } = parsed;
  return row(dosya, 'hazir', { tur, numara, ad, maddeSayisi: maddeler.length, kayit });
}

type KayitliSurum = ReturnType<typeof listMevzuatSurumOzetleri>[number];

/** Knows which texts the store has and which the files before this one bring. */
class BilinenMetinler {
  readonly #db: Db;
  /**
   * Versions by source key, as they were when the key was first asked for. An empty list is kept
   * too, so an unknown document is looked up once.
   */
  readonly #stored = new Map<string, KayitliSurum[]>();
  /** The files that bring a text, by its document and digest. */
  readonly #brought = new Map<string, string>();
  /** The text that will be a document's newest one after the import so far. */
  readonly #newest = new Map<string, string>();

  constructor(db: Db) {
    this.#db = db;
  }

  stored(key: string): KayitliSurum[] {
    const known = this.#stored.get(key) ?? listMevzuatSurumOzetleri(this.#db, key);
    this.#stored.set(key, known);
    return known;
  }

  /**
   * Why the text needn't be written. An old copy is kept once; the present text must be the newest one afterwards, so
   * that it is written again behind an old copy.
   */
  mukerrer({ klasor }: EskiPanelDosyasi, key: string, digest: string): string | null {
    // A text accepted earlier in this run comes before the stored ones, because it will be written
    // after them. The first stored version is taken as the newest.
    const newest = this.#newest.get(key) ?? this.stored(key)[0]?.sha256;
    // Suppose the archive brings A and then B, and the present file is A again. The newest is B,
    // so A isn't a duplicate and becomes the third version. If the present file were B, the search
    // would go on and report it as a duplicate.
    if (klasor !== 'arsiv' && newest !== digest) return null;
    // Texts from this folder are looked up before the stored ones, so the message can name the
    // file that has the same text.
    const file = this.#brought.get(`${key}|${digest}`);
    if (file) return `Aynı metin bu klasörde ${bolumle(file).ad} içinde de var.`;
    const version = this.stored(key).find(({ sha256 }) => sha256 === digest);
    if (!version) return null;
    const what = key.startsWith('eski-rapor:') ? 'rapor' : 'metin';
    return `Aynı ${what} zaten kayıtlı (sürüm ${version.surumNo}); yeniden yazılmaz.`;
  }

  /**
   * To be called only for accepted texts, in reading order and after mukerrer was asked. Called
   * earlier, it would make a file a duplicate of itself.
   */
  add({ yol }: EskiPanelDosyasi, key: string, digest: string): void {
    this.#brought.set(`${key}|${digest}`, yol);
    this.#newest.set(key, digest);
  }
}

type Okuyucu = Pick<ParseWorkerClient, 'run'>;

const forWorker = ({ dosya, bytes }: OkunanDosya): MevzuatDosyasi => ({
  bytes,
  bicim: formOf(dosya),
  ipuclari: { turIpucu: dosya.turIpucu, numaraIpucu: dosya.numaraIpucu, adIpucu: dosya.stem },
});

/** So much is in memory and read on one thread at a time. */
const AT_ONCE = { files: 20, bytes: 40 * 1024 * 1024 };

interface Aday {
  dosya: EskiPanelDosyasi;
  path: string;
  size: number;
}

/**
 * Groups files by number and total size. Only the last batch is tried, so the reading order is
 * kept, which the duplicate check depends on. Sizes of 30, 15 and 5 MB give two batches: 30 + 15
 * is over 40, so the second holds 15 and 5. A file that is over the limit alone still gets a
 * batch.
 */
function inBatches(files: readonly Aday[]): Aday[][] {
  const batches: Aday[][] = [];
  let bytes = 0;
  for (const file of files) {
    const last = batches.at(-1);
    if (last && last.length < AT_ONCE.files && bytes + file.size <= AT_ONCE.bytes) last.push(file);
    else {
      batches.push([file]);
      // The size of the new batch's first file is added below, as for a file that joined an
      // existing batch.
      bytes = 0;
    }
    bytes += file.size;
  }
  return batches;
}

export interface KlasorIncelemesi {
  klasorler: string[];
  satirlar: IncelenenDosya[];
}

/**
 * Scans the folder, plans what to do with each name, and then reads and judges the files batch by
 * batch. Each planned file ends up as one row, whether read or not. Nothing is written here; the
 * records wait in the rows until the import stores them.
 */
export async function klasoruIncele(
  db: Db,
  folder: string,
  now: string,
  worker: Okuyucu,
): Promise<KlasorIncelemesi> {
  const { enCokDosya, dosyaBayti } = ICE_AKTARMA_SINIRLARI.value;
  const { klasorler, dosyalar } = await klasorTara(folder);
  const planned = planlaEskiPanel([...dosyalar.keys()]);
  const rows = new Map<string, IncelenenDosya>();
  const note = (found: IncelenenDosya) => void rows.set(found.dosya.yol, found);
  const toRead: Aday[] = [];
  // yazimSirasi sorts by the same function. The two must agree, since BilinenMetinler foresees
  // which text will be the newest after writing. toSorted leaves planned as it was for the answer.
  for (const dosya of planned.toSorted(okumaSirasi)) {
    const { durum, neden, duzeltme, yol } = dosya;
    const path = dosyalar.get(yol);
    if (durum !== 'okunacak' || !path) {
      // 'okunacak' is a plan, not an outcome, so a file without a path becomes 'atlandi'. Other
      // states are taken over with their reasons.
      note(row(dosya, durum === 'okunacak' ? 'atlandi' : durum, { neden, duzeltme }));
      continue;
    }
    const size = await stat(path).then(
      (found) => found.size,
      () => null,
    );
    // Compared with null, because an empty file has size 0 and still goes on to be read. Files
    // that are too large are turned away before their bytes are loaded.
    if (size === null) note(unreadable(dosya));
    else if (size > dosyaBayti) note(failed(dosya, 'Dosya beklenenden büyük olduğu için okunmadı.'));
    else toRead.push({ dosya, path, size });
  }

  const known = new BilinenMetinler(db);
  let ready = 0;
  for (const batch of inBatches(toRead)) {
    // Once the limit is reached, later batches aren't read from disk, but their files still get a
    // row below.
    const left = ready < enCokDosya ? batch : [];
    // Keyed by the dosya object itself, which readAll hands back unchanged.
    const read = new Map((await readAll(left, known, worker)).map((file) => [file.dosya, file]));
    for (const { dosya } of batch) {
      const file = read.get(dosya);
      // Checked for each file, since the limit can be reached in the middle of a batch. It must
      // come before the check for a missing file; otherwise files that were left unread on purpose
      // would be reported as unreadable.
      if (ready >= enCokDosya) note(beyondLimit(dosya));
      else if (!file) note(unreadable(dosya));
      else {
        const found = await judge(file, known, now, worker);
        // Duplicates and failures take no place. With a limit of 3, the outcomes ready, duplicate,
        // ready, ready leave the fifth file out.
        if (found.durum === 'hazir') ready++;
        note(found);
      }
    }
  }
  // Rows were collected in reading order; the answer returns to the order of the plan.
  return { klasorler, satirlar: planned.flatMap(({ yol }) => rows.get(yol) ?? []) };
}

const unreadable = (dosya: EskiPanelDosyasi) =>
  failed(
    dosya,
    'Dosya okunamadı (silinmiş ya da erişim izni yok).',
    'Dosyanın yerinde olduğunu ve açık olmadığını kontrol edip yeniden deneyin.',
  );

const beyondLimit = (dosya: EskiPanelDosyasi) =>
  row(dosya, 'atlandi', {
    neden: `Bir seferde en çok ${ICE_AKTARMA_SINIRLARI.value.enCokDosya} dosya okunur.`,
    duzeltme: 'İçe aktarmayı tamamladıktan sonra aynı klasörü yeniden seçin.',
  });

/** Files that can't be read are missing in the answer. */
async function readAll(
  batch: readonly Aday[],
  known: BilinenMetinler,
  worker: Okuyucu,
): Promise<OkunanDosya[]> {
  const files: OkunanDosya[] = [];
  for (const { dosya, path } of batch) {
    // One unreadable file doesn't stop the batch. An empty file gives an empty buffer, which is
    // truthy, so it isn't taken for a failure.
    const bytes = await readFile(path).catch(() => null);
    if (bytes) files.push({ dosya, bytes, sha256: sha256Hex(bytes), okuma: null });
  }
  // A file that was imported before is known by its bytes.
  const unread = files.filter((file) => file.dosya.amac === 'mevzuat' && !knownBytes(file, known));
  // The answers are matched to the files by position, so both lists must keep the same order. With
  // nothing to read, the worker isn't called.
  const texts = unread.length ? await worker.run('mevzuatlariOku', { files: unread.map(forWorker) }) : [];
  unread.forEach((file, index) => {
    // A missing answer stays null, and judge then has that file read on its own.
    file.okuma = texts[index] ?? null;
  });
  return files;
}

/**
 * Compares the digest of the raw file with the source digest of the stored versions. The other
 * digest, sha256, belongs to the version's text and can be equal for files with different bytes.
 */
const knownBytes = ({ dosya, sha256 }: OkunanDosya, known: BilinenMetinler): KayitliSurum | undefined =>
  known.stored(sourceKey(dosya)).find(({ kaynakSha256 }) => kaynakSha256 === sha256);

/**
 * Decides about one file in two rounds: first by its bytes, which needs no parsing, then by the
 * digest of its text. Files must come in reading order, because each accepted text changes what
 * counts as the newest one for those after it.
 */
async function judge(
  file: OkunanDosya,
  known: BilinenMetinler,
  now: string,
  worker: Okuyucu,
): Promise<IncelenenDosya> {
  const { dosya } = file;
  const key = sourceKey(dosya);
  const before = knownBytes(file, known);
  // Known bytes alone aren't enough: a present text that an older copy would displace has to be
  // written again, so mukerrer decides here too.
  const again = before && known.mukerrer(dosya, key, before.sha256);
  if (again) {
    // The file wasn't parsed, so its details come from the stored version.
    const { tur, numara, ad, maddeSayisi } = before;
    return row(dosya, 'mukerrer', {
      tur,
      numara,
      ad,
      maddeSayisi,
      neden: again,
      duzeltme: NOTHING_TO_DO,
    });
  }
  // okuma is also null when the bytes were known but the text must be written again; the worker
  // then reads this one file now.
  const found =
    dosya.amac === 'rapor'
      ? raporDosyasiIncele(file, now)
      : mevzuatDosyasiIncele(file, file.okuma ?? (await worker.run('mevzuatOku', forWorker(file))), now);
  // A failed file isn't added to the known texts, so it can't make a later file a duplicate.
  if (!found.kayit) return found;
  const { sha256 } = found.kayit.surum;
  const neden = known.mukerrer(dosya, key, sha256);
  // The details stay visible in the row, but without a record it can't be written.
  if (neden) return { ...found, durum: 'mukerrer', neden, duzeltme: NOTHING_TO_DO, kayit: null };
  known.add(dosya, key, sha256);
  return found;
}

/**
 * Leaves out the record, which is only needed for writing. turAdi is null where the kind is
 * unknown.
 */
export const satirDto = ({ dosya, ...found }: IncelenenDosya): EskiPanelSatirDto => ({
  yol: dosya.yol,
  durum: found.durum,
  neden: found.neden,
  duzeltme: found.duzeltme,
  tur: found.tur,
  turAdi: found.tur && mevzuatTurAdi(found.tur),
  numara: found.numara,
  ad: found.ad,
  maddeSayisi: found.maddeSayisi,
  arsivTarihi: dosya.arsivTarihi,
});

/**
 * Three states are counted together as atlanan. Nine files of which 4 are ready, 1 failed, 1
 * planned as skipped, 1 forbidden and 2 unsupported give hazir 4, hatali 1 and atlanan 4. Articles
 * are summed for ready rows only, so toplamMadde says how many an import would bring, not how many
 * were seen.
 */
export function ozetle(rows: readonly IncelenenDosya[]): EskiPanelOzeti {
  const countOf = (...states: EskiPanelDurumu[]) => rows.filter(({ durum }) => states.includes(durum)).length;
  return {
    toplamDosya: rows.length,
    hazir: countOf('hazir'),
    hatali: countOf('hatali'),
    mukerrer: countOf('mukerrer'),
    atlanan: countOf('atlandi', 'yasak', 'desteklenmiyor'),
    toplamMadde: rows.reduce(
      (sum, { durum, maddeSayisi }) => sum + (durum === 'hazir' ? (maddeSayisi ?? 0) : 0),
      0,
    ),
  };
}

/** What is to be stored, in the order in which a document's texts followed each other. */
export const yazimSirasi = (rows: readonly IncelenenDosya[]) =>
  rows
    .flatMap(({ dosya, durum, kayit }) => (durum === 'hazir' && kayit ? [{ dosya, kayit }] : []))
    .sort((a, b) => okumaSirasi(a.dosya, b.dosya));
