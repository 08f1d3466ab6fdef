/*
 * Declares a pair of procedures keyed by `runId`: one values a run's foreign currency accounts at
 * the period-end rate and proposes journal entries, the other stores the amounts and options which
 * that calculation takes. Saving answers with `ok` alone, so a caller reads again to get the new
 * figures and `version`.
 */
import { z } from 'zod';
import {
  KREDI_ZARAR_HESAPLARI,
  KUR_DEGERLEME_SATIR_DURUMLARI,
  KUR_TURLERI,
} from '../../kapanis/revaluation.ts';
import { journalEntryProposalSchema } from '../../vergi/yevmiye/proposal.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, nullableText, optionalText, orNone, versionSchema } from '../fields.ts';

/**
 * Returned whole but saved through `partial()`, so a save may send one option and leave out the
 * others. An option added here becomes required in the read output and stays optional in the save.
 */
export const revaluationOptionsSchema = z.object({
  kasaKuru: z.enum(KUR_TURLERI),
  borcKuru: z.enum(KUR_TURLERI),
  krediZararHesabi: z.enum(KREDI_ZARAR_HESAPLARI),
});

/**
 * A line may lack its currency, amount or counter account and still be listed, with `status` and
 * `message` to explain it. Test these fields for null before using the figures beside them.
 */
export const kurDegerlemeGetir = defineProcedure({
  name: 'kurDegerleme.getir',
  description:
    'Bir çalıştırmanın dövizli hesaplarını dönem sonu kuruyla değerler ve yevmiye maddesini önerir.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    valuationDate: z.string(),
    lines: z.array(
      z.object({
        accountCode: z.string(),
        accountName: z.string(),
        currency: nullableText,
        currencySource: z.enum(['girdi', 'ad']).nullable(),
        foreignAmount: nullableText,
        rateKindLabel: nullableText,
        rate: figure,
        recorded: figure,
        revalued: figure,
        difference: figure,
        counterAccount: nullableText,
        status: z.enum(KUR_DEGERLEME_SATIR_DURUMLARI),
        message: z.string(),
      }),
    ),
    lineCount: z.int(),
    missingCount: z.int(),
    reviewCount: z.int(),
    gain: figure,
    loss: figure,
    net: figure,
    journal: z.array(journalEntryProposalSchema),
    secenekler: revaluationOptionsSchema,
    version: z.int().nullable(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type KurDegerlemeView = z.output<typeof kurDegerlemeGetir.output>;

/**
 * Codes are trimmed before the length check, so ' 12 ' counts as two characters and fails the
 * minimum of 3. One save takes at most 5000 accounts.
 */
export const kurDegerlemeKaydet = defineProcedure({
  name: 'kurDegerleme.kaydet',
  description: 'Dövizli hesapların döviz tutarlarını ve değerleme seçeneklerini kaydeder.',
  input: z.object({
    runId: idSchema,
    hesaplar: z
      .array(
        z.object({
          accountCode: z.string().trim().min(3, 'Hesap kodunu yazın.').max(60),
          currency: orNone(currencySchema),
          /** As typed: "10.000,50". */ foreignAmount: optionalText(30),
        }),
      )
      .max(5000),
    secenekler: revaluationOptionsSchema.partial(),
    version: orNone(versionSchema),
  }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Yalnız bir yevmiye önerisinin girdisidir; muhasebe tutarını değiştirmez.',
});

export const kurDegerlemeContracts = [kurDegerlemeGetir, kurDegerlemeKaydet] as const;
