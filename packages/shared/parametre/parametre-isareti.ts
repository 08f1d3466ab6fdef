import { z } from 'zod';
import { nullableText } from '../contracts/fields.ts';

const change = {
  etkiId: z.string(),
  ozet: z.string(),
  belgeEtiketi: z.string(),
  maddeEtiketi: nullableText,
  yururlukTarihi: nullableText,
};

/** A legal value whose article has changed since somebody last looked. */
export const parametreIsaretiSchema = z.object({
  ...change,
  kod: z.string(),
  /** How many changes concern it. */
  etkiSayisi: z.int(),
  tespitZamani: z.string(),
});
export type ParametreIsareti = z.output<typeof parametreIsaretiSchema>;

/** The change of the law behind a value that was updated. */
export const mevzuatGerekcesiSchema = z.object({ ...change, durumAdi: z.string(), rota: z.string() });
export type MevzuatGerekcesi = z.output<typeof mevzuatGerekcesiSchema>;
