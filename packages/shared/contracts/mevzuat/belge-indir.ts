/*
 * Declares the one call that fetches a legislation text by kind and number and stores it, replying
 * with whether that made a new document, a new version or no change.
 */
import { z } from 'zod';
import { INDIRILEBILIR_TURLER } from '../../mevzuat/kaynak/metin/basvuru.ts';
import { defineProcedure } from '../define.ts';
import { nullableText } from '../fields.ts';
import { MEVZUAT_WRITE } from './access.ts';

/**
 * The number is trimmed before the pattern is tested: " 5520 " passes as "5520", while "5520/1"
 * and a seven-digit number fail.
 */
export const mevzuatBelgeIndir = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'import',
  name: 'mevzuat.belgeIndir',
  description:
    'Bir mevzuat metnini Mevzuat Bilgi Sistemi’nden indirip depoya yazar; değişmemiş metni yeniden yazmaz.',
  input: z.object({
    tur: z.enum(INDIRILEBILIR_TURLER),
    /** It becomes a part of the address. */
    no: z
      .string()
      .trim()
      .regex(/^\d{1,6}$/, 'Belge numarası yalnız rakamlardan oluşur; numarayı düzeltip yeniden deneyin.'),
  }),
  output: z.object({
    sonuc: z.enum(['yeni_belge', 'yeni_surum', 'degismedi']),
    ileti: z.string(),
    belgeId: z.string(),
    ad: z.string(),
    numara: nullableText,
    surumNo: z.int(),
    maddeSayisi: z.int(),
    kaynakUrl: nullableText,
  }),
});

export const belgeIndirContracts = [mevzuatBelgeIndir] as const;
