// The firms of a folder are read without opening a database. What can't be listed or opened is passed over.
import { stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { ZIRVE_SINIRLAR } from '#shared/kaynak/klasor/limits.ts';
import {
  arsivDamgasi,
  bosKunye,
  isKunyeDosyasi,
  type KunyeKaydi,
  kunyeAyristir,
} from '#shared/kaynak/kunye/kunye.ts';
import { compareText } from '#shared/text/folding.ts';
import { KUNYE_BAYT } from '#workers/parse/firm-archive.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import type { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { inspectBackupFileGms } from '../backups/inspect.ts';
import { dosyaKimligi, REPORT_EVERY } from '../klasor/find-files.ts';
import {
  filesIn,
  girdileriOku,
  relativePath,
  stopIfCancelled,
  veriKlasoruAdi,
  walk,
  YEDEK_KLASORU,
} from '../klasor/folders.ts';
import { decodeConfigText, readLimited } from '../ortam/config/text.ts';

const DEEPEST_FIRM_FOLDER = 3;
const FILES_BETWEEN_REPORTS = 25;
const GMS_BACKUPS_OPENED = 5;

interface Reading extends JobHandle {
  kok: string;
  programKoku: string | null;
  worker: Pick<ParseWorkerClient, 'run'>;
}

export interface OkunanKunyeler {
  kaynakTuru: 'ini' | 'zip' | 'yok';
  kayitlar: KunyeKaydi[];
  atlananKokKunyesi: number;
  arsivdenTamamlanan: number;
}

const fromArchives = (kayitlar: KunyeKaydi[]): OkunanKunyeler => ({
  kaynakTuru: kayitlar.length ? 'zip' : 'yok',
  kayitlar,
  atlananKokKunyesi: 0,
  arsivdenTamamlanan: 0,
});

const archivesNear = ({ kok, programKoku }: Reading) =>
  filesIn([kok, programKoku ?? kok].flatMap((folder) => [join(folder, YEDEK_KLASORU), folder]));

async function iniDosyalariniBul({ kok, signal, progress }: Reading) {
  const start = join(kok, veriKlasoruAdi(await girdileriOku(kok)) ?? '');
  const paths: string[] = [];
  let visited = 0;
  for await (const { path, name, isFile } of walk(start, DEEPEST_FIRM_FOLDER)) {
    stopIfCancelled(signal);
    if (isFile && isKunyeDosyasi(name)) paths.push(path);
    if (++visited % REPORT_EVERY === 0)
      progress(`${visited} girdi gezildi, ${paths.length} künye dosyası bulundu`, null);
    if (visited >= ZIRVE_SINIRLAR.value.maxGezilenGirdi) break;
  }
  return { start, paths: paths.sort((a, b) => compareText(dirname(a), dirname(b))) };
}

async function arsivKayitlari(reading: Reading): Promise<KunyeKaydi[]> {
  const [newest] = (await archivesNear(reading))
    .map(({ path, name }) => ({ path, stamp: arsivDamgasi(name) ?? '' }))
    .filter(({ stamp }) => stamp)
    .sort((a, b) => b.stamp.localeCompare(a.stamp) || a.path.localeCompare(b.path));
  if (!newest) return [];
  reading.progress('Yedek içindeki firma künyeleri okunuyor', 0.5);
  const firms = await reading.worker.run(
    'readFirmArchive',
    { path: newest.path },
    { signal: reading.signal },
  );
  return firms.map((firm) => ({
    ...firm,
    key: dosyaKimligi(`zip/${firm.klasorAdi}`),
    klasorYolu: '',
    kaynak: 'zip',
  }));
}

export async function zirveKunyeleriOku(reading: Reading): Promise<OkunanKunyeler> {
  const { start, paths } = await iniDosyalariniBul(reading);
  const proper = paths.filter((path) => dirname(path) !== start);
  const files = proper.length ? proper : paths;
  const read: KunyeKaydi[] = [];
  for (const [index, path] of files.entries()) {
    stopIfCancelled(reading.signal);
    if (index % FILES_BETWEEN_REPORTS === 0)
      reading.progress(`Firma künyesi ${index + 1} / ${files.length}`, index / files.length);
    const bytes = await readLimited(path, KUNYE_BAYT);
    const kunye = bytes
      ? kunyeAyristir(decodeConfigText(bytes))
      : bosKunye({ neden: 'Firma tanıtım dosyası okunamadı ya da çok büyük.' });
    const klasorYolu = relativePath(reading.kok, dirname(path));
    read.push({
      key: dosyaKimligi(klasorYolu),
      klasorAdi: basename(dirname(path)),
      klasorYolu,
      kunye,
      kaynak: 'ini',
    });
  }
  if (!read.length) return fromArchives(await arsivKayitlari(reading));
  const archived = read.some(({ kunye }) => kunye.neden) ? await arsivKayitlari(reading) : [];
  const sound = new Map(
    archived.filter(({ kunye }) => !kunye.neden).map(({ klasorAdi, kunye }) => [klasorAdi, kunye]),
  );
  const mend = ({ kunye, klasorAdi }: KunyeKaydi) => (kunye.neden ? sound.get(klasorAdi) : undefined);
  return {
    kaynakTuru: 'ini',
    kayitlar: read.map((entry) => ({ ...entry, kunye: mend(entry) ?? entry.kunye })),
    atlananKokKunyesi: paths.length - files.length,
    arsivdenTamamlanan: read.filter(mend).length,
  };
}

async function gmsZipAdaylari(reading: Reading): Promise<string[]> {
  const zips: { path: string; time: number }[] = [];
  for (const { path, name } of await archivesNear(reading)) {
    const file = /\.zip$/i.test(name) && !arsivDamgasi(name) && (await stat(path).catch(() => null));
    if (file) zips.push({ path, time: file.mtimeMs });
  }
  return zips
    .sort((a, b) => b.time - a.time)
    .slice(0, GMS_BACKUPS_OPENED)
    .map(({ path }) => path);
}

export async function gmsKunyeleriOku(reading: Reading): Promise<OkunanKunyeler> {
  const { signal, progress, worker } = reading;
  const backups = await gmsZipAdaylari(reading);
  const entries = new Map<string, KunyeKaydi>();
  for (const [index, path] of backups.entries()) {
    stopIfCancelled(signal);
    progress(`Yedek arşivi ${index + 1} / ${backups.length} inceleniyor`, index / backups.length);
    if ((await inspectBackupFileGms(path).catch(() => null))?.format.format !== 'gms_xml') continue;
    for (const { firma, detay } of (
      await worker.run('gmsYedegiOku', { path, yilOzetleri: false }, { signal })
    ).firmalar) {
      const place = `gms/${basename(path)}/${firma.key}`;
      const identity = detay?.kimlikNo ?? place;
      if (entries.has(identity)) continue;
      const neden = detay?.kimlikNo
        ? null
        : 'Bu firmanın vergi kimlik numarası GMS.NET yedeğinden okunamadı; şirketle eşleştirilemez.';
      const kunye = bosKunye({
        ...detay,
        unvan: detay?.unvan ?? firma.ad,
        firmaKodu: firma.firmaKodu,
        neden,
      });
      entries.set(identity, {
        key: dosyaKimligi(place),
        klasorAdi: firma.veritabani ?? firma.firmaKodu ?? '',
        klasorYolu: '',
        kunye,
        kaynak: 'zip',
      });
    }
  }
  return fromArchives([...entries.values()]);
}
