/*
 * Declares the contracts for checking the latest trial balance of a source against figures
 * recorded elsewhere. One operation answers with the account totals, the comparisons and the
 * account codes behind them; the other saves those code sets or puts the defaults back. Both
 * answer with the same shape of code sets, so a caller can replace the sets it read with the saved
 * ones. Nothing is computed here: the schemas only fix what may go in and come out.
 */
import { z } from 'zod';
import { CAPRAZ_COMPARISON_KEYS, CROSS_CHECK_KEYS } from '../../kaynak/capraz/items.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone, versionSchema } from '../fields.ts';
import { SOURCE_PERIOD_EXEMPT } from './baglanti.ts';
import { dataSourceSchema } from './kaynak.ts';

const texts = z.array(z.string());
/**
 * A Zod 4 record over an enum is exhaustive: each key of CROSS_CHECK_KEYS must be present, with an
 * empty list where no code applies, or the parse fails.
 */
const codesSchema = z.record(z.enum(CROSS_CHECK_KEYS), texts);

const overviewSchema = z.object({
  available: z.boolean(),
  reason: nullableText,
  source: z.object({ sourceLabel: z.string(), asOf: z.string(), profileVerified: z.boolean() }).nullable(),
  codes: codesSchema,
  defaultCodes: codesSchema,
  codesCustom: z.boolean(),
  items: z.array(
    z.object({
      key: z.enum(CROSS_CHECK_KEYS),
      label: z.string(),
      side: z.enum(['borc', 'alacak']),
      codes: texts,
      matchedCodes: texts,
      unmatchedCodes: texts,
      accountCount: z.int(),
      /** Of very many those with the largest balances. */
      accounts: z.array(
        z.object({ code: z.string(), name: z.string(), reverse: z.boolean(), balance: figureDtoSchema }),
      ),
      total: figureDtoSchema,
    }),
  ),
  comparisons: z.array(
    z.object({
      key: z.enum(CAPRAZ_COMPARISON_KEYS),
      label: z.string(),
      accounting: figureDtoSchema,
      recorded: figureDtoSchema,
      diff: figureDtoSchema,
      status: z.enum(['uyumlu', 'farkli', 'karsilastirilamadi']),
      note: z.string(),
    }),
  ),
  warnings: texts,
});
export type CrossCheckOverview = z.output<typeof overviewSchema>;

export const kaynakCaprazOzet = defineProcedure({
  name: 'kaynakCapraz.ozet',
  description:
    'Muhasebe programından alınan son mizanı bakiye, çek, kredi, Findeks ve muavin kayıtlarıyla karşılaştırır; farkları bulgu olarak işler.',
  input: z.object({ companyId: idSchema, sourceId: orNone(idSchema), periodId: orNone(idSchema) }),
  output: overviewSchema,
  permission: 'read',
  module: 'analiz',
});

/**
 * The input record takes plain string keys, so a partial set passes this schema, while the answer
 * must again hold a list for each key. The version sent is that of the source, and the answer
 * brings the source back with its current one.
 */
export const kaynakCaprazKodlar = defineProcedure({
  name: 'kaynakCapraz.kodlar',
  description:
    'Kaynağın çapraz kontrolde kullanılan hesap kodu kümelerini kaydeder veya varsayılana döndürür.',
  input: z.object({ sourceId: idSchema, version: versionSchema, codes: orNone(z.record(z.string(), texts)) }),
  output: z.object({ source: dataSourceSchema, codes: codesSchema, codesCustom: z.boolean() }),
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: SOURCE_PERIOD_EXEMPT,
});

export const caprazContracts = [kaynakCaprazOzet, kaynakCaprazKodlar] as const;
