/*
 * Decides whether a factory reset may run and then empties the program's folders. A token from the
 * command line is checked against its record; without one, the continuation record of an
 * unfinished reset is looked up, and that path needs the user's consent. The folders are validated
 * before anything is asked or deleted, and the token is consumed before the deletion starts. The
 * continuation record survives the emptying and goes last, so a reset that stops halfway can be
 * found again at the next start.
 */
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { LOCK_FILE } from '#shell/folder-lock.ts';
import type { DataPaths } from '../../runtime/data-paths.ts';
import { devamDosyaYolu } from './due.ts';
import { icerigiSil, type KalanOge, type SilmeSecenekleri } from './empty-folder.ts';
import { icindeMi } from './folders.ts';
import { GUNCELLEME_KLASORU, izinliMi } from './own-items.ts';
import {
  belirtecDogrula,
  belirtecTuket,
  devamBitirildiIsaretle,
  devamKaydiOku,
  RED_NEDENLERI,
  type SifirlamaKaydi,
} from './record.ts';
import { type SifirlamaOrtami, SifirlamaYoluHatasi, silinecekKokleriDogrula } from './roots.ts';

export interface SifirlamaGirdisi {
  paths: DataPaths;
  /** From the command line of a start that a confirmed reset asked for. */
  belirtec?: string;
  simdi: Date;
  ortam: SifirlamaOrtami;
  /** The user agreed to finish what an earlier start left half done. */
  devamOnaylandi: boolean;
  silme?: SilmeSecenekleri;
}

interface SilmeRaporu {
  yedekYolu: string | null;
  silinen: number;
  /** An earlier reset was finished. */
  devam: boolean;
  /**
   * Meant for display: an entry can carry a remark in brackets after the path.
   */
  atlanan: string[];
}

export type SifirlamaSonucu =
  | { durum: 'yok' }
  | { durum: 'reddedildi'; neden: string }
  | { durum: 'onay_bekliyor'; yedekYolu: string | null; olusturma: string }
  | ({ durum: 'eksik'; kalan: KalanOge[] } & SilmeRaporu)
  | ({ durum: 'tamam' } & SilmeRaporu);

const SHOWN_ITEMS = 15;
/** What the program and its window keep in the window folder, in lower case. */
const PENCERE_OGELERI = new Set(['tarayici', 'gecici', 'kurulum-kimligi', 'guncelleme', LOCK_FILE]);

const refused = (neden: string) => ({ durum: 'reddedildi', neden }) as const;

/** Carries out a confirmed reset, or finishes a half-done one, before the data is opened. */
export function fabrikaSifirlamayiUygula(input: SifirlamaGirdisi): SifirlamaSonucu {
  const { paths, belirtec, simdi, ortam, devamOnaylandi } = input;
  // A token takes precedence, so a start that has one does not look at the continuation record.
  const check = belirtec ? belirtecDogrula(paths, belirtec, simdi) : devamKaydiOku(paths, simdi);
  if (!check.ok)
    return belirtec ? refused(RED_NEDENLERI[check.neden]) : withoutContinuation(check.neden, paths);
  const { kayit } = check;
  try {
    // Comes before the question to the user, so a continuation for unsuitable folders is refused
    // and not offered.
    silinecekKokleriDogrula(paths, ortam);
  } catch (error) {
    // Only the validation's own error becomes a refusal; anything unexpected goes on to the
    // caller.
    if (error instanceof SifirlamaYoluHatasi) return refused(error.message);
    throw error;
  }
  if (!belirtec && !devamOnaylandi) {
    const { yedekYolu, olusturma } = kayit;
    return { durum: 'onay_bekliyor', yedekYolu, olusturma };
  }
  // Consumed before the first deletion, so the same token cannot start a second reset even if this
  // one stops midway.
  if (belirtec) belirtecTuket(paths, kayit);
  return sil(kayit, input, !belirtec);
}

function withoutContinuation(neden: keyof typeof RED_NEDENLERI, paths: DataPaths): SifirlamaSonucu {
  // Having no record, or a finished one, is the ordinary start and must stay silent.
  if (neden === 'yok' || neden === 'bitmis') return { durum: 'yok' };
  if (neden !== 'suresi_doldu') return refused(RED_NEDENLERI[neden]);
  // Without the removal each later start would report the same stale record again.
  removeIfPossible(devamDosyaYolu(paths));
  return refused(
    'Yarım kalan sıfırlamanın kaydı çok eski (24 saatten fazla); hiçbir şey silinmedi ve kayıt kaldırıldı.',
  );
}

function removeIfPossible(file: string): void {
  try {
    rmSync(file, { force: true });
  } catch {
    // Whoever needs to know looks whether it is still there.
  }
}

/** Empties the data folder and the window folder. */
export function sil(
  kayit: SifirlamaKaydi,
  { paths, silme }: Pick<SifirlamaGirdisi, 'paths' | 'silme'>,
  devam: boolean,
): SifirlamaSonucu {
  const { dataDir, windowDir } = paths;
  const continuation = devamDosyaYolu(paths);
  // Losing the continuation record during the emptying would make a partial reset look like none.
  const koru = [continuation, join(windowDir, GUNCELLEME_KLASORU), join(windowDir, LOCK_FILE)];
  const atlanan: string[] = [];
  const kalan: KalanOge[] = [];
  let silinen = 0;
  const empty = (root: string, options: SilmeSecenekleri) => {
    // The options of this call are spread last, so silme cannot lift the protection.
    const result = icerigiSil(root, { ...silme, ...options });
    silinen += result.silinen;
    kalan.push(...result.kalan);
    atlanan.push(...result.atlanan);
  };

  const liesInData = icindeMi(windowDir, dataDir);
  // Four cases follow. A recognised window folder outside the data folder is emptied here, one
  // inside it is left to the pass over the data folder. An unrecognised one is reported and, if it
  // lies inside, also protected from that pass.
  if (!pencereKlasoruTaninanMi(windowDir)) {
    atlanan.push(`${windowDir} (pencere klasörü tanınmadı)`);
    if (liesInData) koru.push(windowDir);
  } else if (!liesInData) empty(windowDir, { koru });
  // Here izinliMi limits the deletion to the program's own items; foreign files come back in
  // atlanan.
  empty(dataDir, { koru, izinli: izinliMi });

  const report = { yedekYolu: kayit.yedekYolu, silinen, devam, atlanan };
  if (kalan.length) return { durum: 'eksik', kalan, ...report };
  removeIfPossible(continuation);
  // If the file cannot be removed, marking it finished makes the next start read it as bitmis and
  // stay silent. If that fails too, the result must be eksik, because the record would still offer
  // to delete data entered later.
  if (existsSync(continuation))
    try {
      devamBitirildiIsaretle(paths, kayit);
    } catch {
      return { durum: 'eksik', kalan: [{ yol: continuation, kod: 'EBUSY' }], ...report };
    }
  return { durum: 'tamam', ...report };
}

function pencereKlasoruTaninanMi(windowDir: string): boolean {
  try {
    const names = readdirSync(windowDir);
    // An empty folder holds nothing to lose and passes. Otherwise one known name is enough, in any
    // case: Tarayici matches as tarayici.
    return !names.length || names.some((name) => PENCERE_OGELERI.has(name.toLowerCase()));
  } catch {
    // A missing folder counts as recognised, one that exists but cannot be read does not.
    return !existsSync(windowDir);
  }
}

/** Tells the user what stayed and what he can do. */
export function kalanOzeti(kalan: readonly KalanOge[], dataDir: string): string {
  return [
    `Sıfırlama tamamlanamadı: ${kalan.length} öğe silinemedi (genellikle başka bir program dosyayı kullanıyordur):`,
    ...kalan.slice(0, SHOWN_ITEMS).map(({ yol, kod }) => `- ${yol} (${kod ?? 'bilinmiyor'})`),
    ...(kalan.length > SHOWN_ITEMS ? [`... ve ${kalan.length - SHOWN_ITEMS} öğe daha.`] : []),
    `Kalanlar bir sonraki açılışta kendiliğinden yeniden silinmeye çalışılır. Programı kapatıp bu dosyaları kullanan programları kapattıktan sonra yeniden açın; hata sürerse ${dataDir} klasörünün içindekileri elle silebilirsiniz (fabrika-sifirla.devam dosyasını da silin). Sıfırlama yedeğini geri yüklemeden önce veri klasöründeki fabrika-sifirla.devam dosyasını silin; aksi hâlde program geri yüklenen veriyi silmeyi önerir.`,
  ].join('\n');
}
