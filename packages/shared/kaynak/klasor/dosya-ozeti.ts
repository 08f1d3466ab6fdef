// What was read out of one database file of a scanned folder.
import { z } from 'zod';

export const DOSYA_TURLERI = ['mdf', 'bak', 'yed'] as const;
export const DOSYA_DURUMLARI = ['okundu', 'okunamadi', 'atlandi', 'bekliyor'] as const;

/**
 * A file found by the scan, before its content is read. Its path, ad and companionPath have no
 * place in the summary below.
 */
export interface AdayDosya {
  id: string;
  path: string;
  /** From the scan's root, with forward slashes. */
  yol: string;
  ad: string;
  tur: (typeof DOSYA_TURLERI)[number];
  boyutBayt: number;
  degisimMs: number;
  /** A data file's log. */
  companionPath: string | null;
}

/**
 * Null stands for a value that isn't known, which keeps it apart from an empty text or a count of
 * 0.
 */
const text = z.string().nullable();
const count = z.number().nullable();

export const dosyaOzetiSchema = z.object({
  id: z.string(),
  yol: z.string(),
  tur: z.enum(DOSYA_TURLERI),
  boyutBayt: z.number(),
  degisim: z.string(),
  durum: z.enum(DOSYA_DURUMLARI),
  neden: text,
  rol: z.enum(['yil', 'genel', 'kayit_listesi', 'belirsiz']).nullable(),
  tabloSayisi: count,
  kartlar: z.array(z.object({ ad: text, vkn: text, kod: text, vergiDairesi: text })),
  yil: z.object({ fisSatiri: count, ilkTarih: text, sonTarih: text, hesapSayisi: count }).nullable(),
  defterTablolari: z.array(
    z.object({ table: z.string(), rol: z.enum(['serbest_meslek', 'isletme', 'belirsiz']), satir: count }),
  ),
  bordro: z.object({ var: z.boolean() }).nullable(),
  yasakSutunSayisi: z.int(),
});
/**
 * Derived from the schema, so a field changed there changes the type as well.
 */
export type DosyaOzeti = z.output<typeof dosyaOzetiSchema>;
export type FirmaKarti = DosyaOzeti['kartlar'][number];

/**
 * The summary of a file without read content: what the scan knows is carried over, and the rest is
 * null or empty. The change time becomes an ISO text in UTC; a degisimMs that is no valid time
 * makes toISOString throw.
 */
export const bos = (
  { id, yol, tur, boyutBayt, degisimMs }: AdayDosya,
  durum: DosyaOzeti['durum'],
  neden: string | null,
): DosyaOzeti => ({
  id,
  yol,
  tur,
  boyutBayt,
  degisim: new Date(degisimMs).toISOString(),
  durum,
  neden,
  rol: null,
  tabloSayisi: null,
  kartlar: [],
  yil: null,
  defterTablolari: [],
  bordro: null,
  yasakSutunSayisi: 0,
});
