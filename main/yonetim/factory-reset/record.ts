/*
 * Keeps the state of a reset across restarts in two JSON files of the data folder. A confirmation
 * is written as "bekliyor" to the token file and accepted once, while it is fresh, for the same
 * folders and with the matching token. Using it up moves the record to the continuation file as
 * "devam", from which a later start can go on without the token, and "bitti" closes it. The
 * readers answer with a reason for refusal instead of throwing on a missing or damaged record.
 */
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import type { DataPaths } from '../../runtime/data-paths.ts';
import { devamDosyaYolu } from './due.ts';
import { ayniYolMu } from './folders.ts';
import { BELIRTEC_DOSYASI, DEVAM_DOSYASI } from './own-items.ts';

type ResetRoots = Pick<DataPaths, 'dataDir' | 'windowDir'>;

const TOKEN_BYTES = 32;
/** Long enough for the program to close and start again. */
export const BELIRTEC_OMRU_MS = 10 * 60_000;
/** The clock may be set right in between. */
const CLOCK_TOLERANCE_MS = 60_000;
/**
 * Counted from the confirmation, since `olusturma` is carried over unchanged when the deletion
 * begins.
 */
export const DEVAM_OMRU_MS = 24 * 60 * 60_000;

const sifirlamaKaydi = z.object({
  surum: z.literal(1),
  /** "bekliyor": confirmed, waiting for the restart; "devam": the deletion has begun; "bitti": all is deleted. */
  durum: z.enum(['bekliyor', 'devam', 'bitti']),
  /** The token itself is never written. */
  ozet: z.string(),
  dataDir: z.string(),
  windowDir: z.string(),
  olusturma: z.string(),
  yedekYolu: z.string().nullable(),
  /** Who asked for it in the window. */
  kullanici: z.string().nullable(),
});
export type SifirlamaKaydi = z.infer<typeof sifirlamaKaydi>;

const DEVAM_SILINEBILIR = `Bu uyarı her açılışta çıkarsa veri klasöründeki ${DEVAM_DOSYASI} dosyasını silin.`;

/** Why a record is refused. */
export const RED_NEDENLERI = {
  yok: 'Onaylanmış bir sıfırlama bulunamadı; hiçbir şey silinmedi.',
  bozuk: `Sıfırlama kaydı okunamadı; hiçbir şey silinmedi. ${DEVAM_SILINEBILIR}`,
  bitmis: 'Bu sıfırlama onayı daha önce kullanılmış; hiçbir şey silinmedi.',
  eslesmiyor: 'Sıfırlama onayı doğrulanamadı; hiçbir şey silinmedi.',
  yol_farkli: `Sıfırlama başka bir veri klasörü için onaylanmış; hiçbir şey silinmedi. ${DEVAM_SILINEBILIR}`,
  suresi_doldu: 'Sıfırlama onayının süresi doldu; hiçbir şey silinmedi. Sıfırlamayı yeniden başlatın.',
} as const;

type RecordCheck = { ok: true; kayit: SifirlamaKaydi } | { ok: false; neden: keyof typeof RED_NEDENLERI };

const refused = (neden: keyof typeof RED_NEDENLERI) => ({ ok: false, neden }) as const;

export const belirtecDosyaYolu = ({ dataDir }: Pick<DataPaths, 'dataDir'>) => join(dataDir, BELIRTEC_DOSYASI);

export const belirtecUret = (): string => randomBytes(TOKEN_BYTES).toString('hex');

export const belirtecOzeti = (token: string): string => createHash('sha256').update(token).digest('hex');

const writeRecord = (file: string, record: SifirlamaKaydi) =>
  writeFileSync(file, JSON.stringify(record, null, 2));

/** Lets the next start reset the data, once it is given the token. */
export function belirtecYaz(
  { dataDir, windowDir }: ResetRoots,
  {
    token,
    yedekYolu,
    kullanici,
    simdi,
  }: Pick<SifirlamaKaydi, 'yedekYolu' | 'kullanici'> & {
    token: string;
    simdi: Date;
  },
): string {
  const file = belirtecDosyaYolu({ dataDir });
  writeRecord(file, {
    surum: 1,
    durum: 'bekliyor',
    ozet: belirtecOzeti(token),
    dataDir,
    windowDir,
    olusturma: simdi.toISOString(),
    yedekYolu,
    kullanici,
  });
  return file;
}

/**
 * Null covers a missing file, broken JSON and a wrong shape alike, so callers test for existence
 * first to tell "yok" from "bozuk".
 */
export function kayitOku(file: string): SifirlamaKaydi | null {
  try {
    return sifirlamaKaydi.safeParse(JSON.parse(readFileSync(file, 'utf8'))).data ?? null;
  } catch {
    return null;
  }
}

const sameRoots = (record: SifirlamaKaydi, { dataDir, windowDir }: ResetRoots) =>
  ayniYolMu(record.dataDir, dataDir) && ayniYolMu(record.windowDir, windowDir);

/**
 * Negative when the record's time lies ahead of `now`, NaN when it can't be parsed.
 */
const ageOf = ({ olusturma }: SifirlamaKaydi, now: Date) => now.getTime() - Date.parse(olusturma);

/**
 * `timingSafeEqual` throws on buffers of different length, hence the length test before it. A
 * digest damaged by non-hex characters decodes to a shorter buffer and simply doesn't match.
 */
function matches(digest: string, token: string): boolean {
  const [stored, given] = [Buffer.from(digest, 'hex'), Buffer.from(belirtecOzeti(token), 'hex')];
  return stored.length === given.length && timingSafeEqual(stored, given);
}

export function belirtecDogrula(roots: ResetRoots, token: string, simdi: Date): RecordCheck {
  const file = belirtecDosyaYolu(roots);
  if (!existsSync(file)) return refused('yok');
  const kayit = kayitOku(file);
  if (!kayit) return refused('bozuk');
  // Asked before the token is compared, so a used record answers "bitmis" whatever token comes
  // with it.
  if (kayit.durum !== 'bekliyor') return refused('bitmis');
  if (!matches(kayit.ozet, token)) return refused('eslesmiyor');
  if (!sameRoots(kayit, roots)) return refused('yol_farkli');
  // A record made at 12:00 is accepted from 11:59 to 12:10, both ends included.
  const age = ageOf(kayit, simdi);
  // An unreadable time has no age and fits no bound.
  return age >= -CLOCK_TOLERANCE_MS && age <= BELIRTEC_OMRU_MS
    ? { ok: true, kayit }
    : refused('suresi_doldu');
}

/** The reset that a start before this one began and didn't finish. */
export function devamKaydiOku(roots: ResetRoots, simdi?: Date): RecordCheck {
  const file = devamDosyaYolu(roots);
  if (!existsSync(file)) return refused('yok');
  const kayit = kayitOku(file);
  // "bekliyor" belongs in the token file alone; found here, the record can't be relied on as a
  // deletion that has begun.
  if (!kayit || kayit.durum === 'bekliyor') return refused('bozuk');
  if (kayit.durum === 'bitti') return refused('bitmis');
  if (!sameRoots(kayit, roots)) return refused('yol_farkli');
  // Without `simdi` the age doesn't matter; with it, an unreadable time compares as false and is
  // refused as expired.
  return !simdi || ageOf(kayit, simdi) <= DEVAM_OMRU_MS ? { ok: true, kayit } : refused('suresi_doldu');
}

/** Uses the token up: from here on the reset can only be continued. */
export function belirtecTuket(roots: ResetRoots, kayit: SifirlamaKaydi): void {
  // Written before the token file goes: if the program stops between the two steps, the next start
  // still finds the reset to continue. The other way round, both records could be lost.
  writeRecord(devamDosyaYolu(roots), { ...kayit, durum: 'devam' });
  const file = belirtecDosyaYolu(roots);
  try {
    rmSync(file, { force: true });
  } catch {
    // A file that can't be removed is overwritten instead, so that `belirtecDogrula` refuses the
    // token as used. If this fails too, the error reaches the caller.
    writeRecord(file, { ...kayit, durum: 'bitti' });
  }
}

/**
 * Overwrites the continuation record rather than removing it; `devamKaydiOku` then answers
 * "bitmis" and nothing is deleted again.
 */
export const devamBitirildiIsaretle = (roots: ResetRoots, kayit: SifirlamaKaydi): void =>
  writeRecord(devamDosyaYolu(roots), { ...kayit, durum: 'bitti' });
