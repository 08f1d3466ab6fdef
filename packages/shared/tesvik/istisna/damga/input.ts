import { z } from 'zod';
import { nullableMinor } from '../../../contracts/amounts.ts';
import {
  currencySchema,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../../../contracts/fields.ts';
import { DAMGA_DOC_KINDS, DAMGA_EXEMPTION_BASES } from '../../veri/stamp-duty-kinds.ts';
import { ANSWERS } from '../catalogue.ts';

const COPIES_MESSAGE = 'Nüsha sayısı 1 veya daha büyük bir tam sayı olmalıdır.';
const RATE_MESSAGE = 'Kur sıfırdan büyük bir sayı olmalıdır.';

/** An exchange rate as decimal text. */
export const fxRateSchema = z
  .string()
  .regex(/^\d{1,9}(\.\d{1,6})?$/, RATE_MESSAGE)
  .refine((text) => /[1-9]/.test(text), RATE_MESSAGE);

export const damgaInputSchema = z.object({
  docKind: z.enum(DAMGA_DOC_KINDS),
  /** The day whose legal parameters hold. */
  date: requiredDate('Belge tarihini seçin.'),
  basis: z.enum(DAMGA_EXEMPTION_BASES),
  /** By the conditions of the basis; one without an answer is open. */
  answers: z.record(z.string().max(40), z.enum(ANSWERS)).default({}),
  evidence: z.enum(ANSWERS).default('bilinmiyor'),
  otherNote: optionalText(500),
  currency: currencySchema.default('TRY'),
  /** None for a paper that is taxed by a fixed amount. */
  amountMinor: nullableMinor,
  fxRate: orNone(fxRateSchema),
  fxSource: optionalText(200),
  fxDate: optionalDate,
  copies: z
    .int(COPIES_MESSAGE)
    .min(1, COPIES_MESSAGE)
    .max(1000, 'En fazla 1.000 nüsha yazılabilir.')
    .default(1),
  feeMinor: nullableMinor,
});
export type DamgaInputDto = z.output<typeof damgaInputSchema>;
