// What the maker's feed says of the newest parameter package.
import { z } from 'zod';
import { orNone } from '../../contracts/fields.ts';

export const PARAMETER_FEED_STATUSES = [
  'kapali',
  'hata',
  'cevrimdisi',
  'reddedildi',
  'guncel',
  'yeni_paket',
  'iceri_aktarildi',
] as const;
export type FeedStatus = (typeof PARAMETER_FEED_STATUSES)[number];
export type FeedProblemStatus = Extract<FeedStatus, 'kapali' | 'hata' | 'cevrimdisi' | 'reddedildi'>;

/**
 * The Record type asks for a label for each status, so a status added to the list won't compile
 * until it has one.
 */
export const PARAMETER_FEED_STATUS_LABELS: Readonly<Record<FeedStatus, string>> = {
  kapali: 'Dış bağlantı kapalı',
  hata: 'Denetim başarısız',
  cevrimdisi: 'Sunucuya ulaşılamadı',
  reddedildi: 'Paket reddedildi',
  guncel: 'Güncel',
  yeni_paket: 'Yeni paket hazır',
  iceri_aktarildi: 'İçe aktarıldı',
};

/**
 * One to six parts of up to nine digits, so each part converts to an exact number. "1.2." and
 * "v1.2" don't match.
 */
const FEED_VERSION = /^\d{1,9}(\.\d{1,9}){0,5}$/;
export const isFeedVersion = (version: string): boolean => FEED_VERSION.test(version);

/** 1.2 equals 1.2.0, and 1.10 is above 1.9. */
export function compareFeedVersions(a: string, b: string): number {
  const [left, right] = [a.split('.'), b.split('.')];
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    // Parts are compared as numbers, and a missing one counts as 0. Both versions should have
    // passed isFeedVersion: a part that isn't a number gives NaN, which is falsy and would pass
    // for equal.
    const difference = Number(left[index] ?? 0) - Number(right[index] ?? 0);
    if (difference) return Math.sign(difference);
  }
  return 0;
}

/**
 * Parsing also changes values: the digest is put in lower case before its pattern is tested, so
 * capitals are accepted, and a source's date is cut to its first ten characters. Code that
 * compares digests should use the parsed one.
 */
export const feedPackageSchema = z.object({
  version: z.string().regex(FEED_VERSION, 'Sürüm noktayla ayrılmış tam sayılardan oluşmalıdır'),
  publishedAt: z.iso.datetime({ offset: true }),
  /** Resolved against the feed's address. */
  file: z.string().min(1).max(300),
  sha256: z
    .string()
    .toLowerCase()
    .regex(/^[0-9a-f]{64}$/, 'Özet 64 onaltılık karakter olmalıdır'),
  sizeBytes: z.int().min(1),
  parameterCount: z.int().min(0),
  calendarCount: z.int().min(0),
  notes: orNone(z.string().max(2000)),
  sources: z
    .array(
      z.object({
        title: z.string().max(300),
        url: z.string().max(1000),
        date: orNone(z.string().transform((time) => time.slice(0, 10))),
      }),
    )
    .max(200),
});
export type FeedPackage = z.output<typeof feedPackageSchema>;
