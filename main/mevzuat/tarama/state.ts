// What the daily scan keeps in the settings.
import { z } from 'zod';
import {
  type DenetimAyari,
  type DenetimDurumu,
  MEVZUAT_DENETIM_DURUM_ADLARI,
  MEVZUAT_DENETIM_KIPLERI,
  MEVZUAT_DENETIM_VARSAYILAN,
  SAAT_DESENI,
  TARAMA_DURUMLARI,
  type TaramaDurumu,
  type YeniOzelgeKaydi,
} from '#shared/mevzuat/tarama/denetim.ts';
import { MEVZUAT_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';

const { denetimAyar, denetimDurum, taramaDurum, taramaOzelgeler } = MEVZUAT_SETTING_KEYS;

/**
 * Each field falls back by itself: with an unknown `kip` and a `saat` of '08:00', the time is kept
 * and only `kip` takes its default.
 */
const settingsSchema = z.object({
  kip: z.enum(MEVZUAT_DENETIM_KIPLERI).catch(MEVZUAT_DENETIM_VARSAYILAN.kip),
  saat: z.string().regex(SAAT_DESENI).catch(MEVZUAT_DENETIM_VARSAYILAN.saat),
});

/** `surum` is 0 while nothing is stored. */
export function okuAyar(db: Db): DenetimAyari & { surum: number } {
  // The field defaults cannot help when the value is no object at all, such as a setting never
  // stored; then the whole default applies.
  const stored = settingsSchema.safeParse(getSetting(db, denetimAyar)).data ?? MEVZUAT_DENETIM_VARSAYILAN;
  return { ...stored, surum: getSettingRow(db, denetimAyar)?.version ?? 0 };
}

/** Gives the new version. */
export const yazAyar = (repo: RepoContext, { kip, saat }: DenetimAyari, surum?: number): number =>
  putSetting(
    repo,
    denetimAyar,
    { kip, saat },
    {
      reason: 'Bugünün Resmî Gazete sayısını denetleme ayarı değiştirildi',
      ...(surum && { expectedVersion: surum }),
    },
  ).version;

/**
 * Null is allowed but a missing key is not, unless a field adds a default.
 */
const text = z.string().nullable();
const issueFields = { tarih: text, sayi: z.number().nullable(), ogeSayisi: z.number().nullable() };
/**
 * Object.keys gives plain strings, so the cast brings back the union. A kind added to the table of
 * names is accepted here without further change.
 */
const checkKinds = Object.keys(MEVZUAT_DENETIM_DURUM_ADLARI) as (keyof typeof MEVZUAT_DENETIM_DURUM_ADLARI)[];

/**
 * Nothing falls back by field here: one invalid field makes the whole record read as null, as if
 * no check had been made.
 */
const checkSchema = z.object({
  durum: z.enum(checkKinds),
  ileti: z.string(),
  ...issueFields,
  zaman: z.string(),
  basariliZaman: text,
});

/** None before the first look. */
export const okuDenetimDurumu = (db: Db): DenetimDurumu | null =>
  checkSchema.safeParse(getSetting(db, denetimDurum)).data ?? null;

/**
 * The two fields with a default may be absent from a stored record. Without the default such a
 * record would fail as a whole and read as never scanned.
 */
const scanSchema = z.object({
  durum: z.enum(TARAMA_DURUMLARI),
  ileti: z.string(),
  zaman: text,
  basariliZaman: text,
  ozelgeDenemeZamani: text,
  ozelgeBoslugu: z.object({ tamTarih: z.string(), sonTarih: z.string() }).nullable().default(null),
  ozelgeSonKimlik: z.number().nullable().default(null),
  gazete: z.object({ durum: z.enum(['tamam', 'atlandi', 'hata']), ileti: z.string(), ...issueFields }),
  ozelge: z.object({
    durum: z.enum(['tamam', 'kismen', 'atlandi', 'hata']),
    ileti: z.string(),
    kanunSayisi: z.number(),
    yeni: z.number(),
  }),
  eslesen: z.number(),
});

/**
 * One shared object is handed out whenever no valid record is found, so callers must copy it and
 * not change it.
 */
const NEVER: TaramaDurumu = {
  durum: 'yok',
  ileti: '',
  zaman: null,
  basariliZaman: null,
  ozelgeDenemeZamani: null,
  ozelgeBoslugu: null,
  ozelgeSonKimlik: null,
  gazete: { durum: 'atlandi', ileti: '', tarih: null, sayi: null, ogeSayisi: null },
  ozelge: { durum: 'atlandi', ileti: '', kanunSayisi: 0, yeni: 0 },
  eslesen: 0,
};

export const okuTaramaDurumu = (db: Db): TaramaDurumu =>
  scanSchema.safeParse(getSetting(db, taramaDurum)).data ?? NEVER;

/**
 * The list is valid only as a whole: a single bad entry makes it read as empty.
 */
const rulingsSchema = z.array(
  z.object({
    tarama: z.string(),
    belgeId: z.string(),
    baslik: z.string(),
    kanunNo: z.string(),
    ozelgeNo: text,
    ozelgeTarihi: text,
  }),
);

/** The rulings that the last scans found, the newest scan first. */
export const okuYeniOzelgeler = (db: Db): YeniOzelgeKaydi[] =>
  rulingsSchema.safeParse(getSetting(db, taramaOzelgeler)).data ?? [];

/**
 * These records are the program's own notes, so they are written without history, unlike the
 * user's setting. No expected version is given either, and the new one is dropped.
 */
const put = (repo: RepoContext, key: string, value: unknown): void =>
  void putSetting(repo, key, value, { history: false });

export const yazDenetimDurumu = (repo: RepoContext, durum: DenetimDurumu): void =>
  put(repo, denetimDurum, durum);
export const yazTaramaDurumu = (repo: RepoContext, durum: TaramaDurumu): void =>
  put(repo, taramaDurum, durum);
/**
 * Replaces the stored list, so entries that are to stay must be passed again, in the order in
 * which they are to be read.
 */
export const yazYeniOzelgeler = (repo: RepoContext, kayitlar: readonly YeniOzelgeKaydi[]): void =>
  put(repo, taramaOzelgeler, kayitlar);
