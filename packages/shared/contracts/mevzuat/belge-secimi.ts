import { z } from 'zod';
import { ESLEME_BELGE_TURLERI, ESLEME_MADDE_TURLERI } from '../../mevzuat/esleme/adlar.ts';

/** A document, or one of its articles, as a user names it. */
export const belgeSecimi = {
  belgeTur: z.enum(ESLEME_BELGE_TURLERI),
  belgeNo: z
    .string()
    .trim()
    .regex(/^\d{1,6}(?:\/\d{1,6})?$/, 'Belgenin numarasını rakamla yazın (ör. 5520).')
    // "0193" would never meet a change of law 193.
    .overwrite((no) => no.replace(/^0+(?=\d)/, '')),
  maddeTuru: z.enum(ESLEME_MADDE_TURLERI).nullable(),
  maddeNo: z.string().trim().max(20, 'Madde numarası en fazla 20 karakter.').nullable(),
};
