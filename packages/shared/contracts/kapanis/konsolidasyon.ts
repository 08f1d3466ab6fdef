/*
 * Declares the group consolidation: a preview that joins the latest analyses of the chosen
 * companies, the period lengths on offer, and the elimination records that the preview applies.
 * Eliminations belong to a `periodKey`, which the preview also returns, so its answer leads to the
 * records of the same period. The access settings, the save base and the company fields are
 * exported and used by `grup.ts` as well; a change to them alters both sets of contracts.
 */
import { z } from 'zod';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { positiveMinor } from '../amounts.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  orNone,
  reasonSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';

export const GROUP_READ = { permission: 'read', module: 'analiz' } as const;
/**
 * Spread into the writing contracts here and in `grup.ts`. First saves and corrections share one
 * procedure, so 'edit' covers both.
 */
export const GROUP_WRITE = {
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Yönetimin kendi kaydıdır; şirketin defterlerini değiştirmez.',
} as const;

/** With `id` and `version` a save corrects that record. */
export const savedRecord = z.object({ id: orNone(idSchema), version: orNone(versionSchema) });
/**
 * `version` is required here, unlike in `savedRecord`, because a status change concerns a record
 * that already exists.
 */
export const statusChange = z.object({ id: idSchema, version: versionSchema, reason: reasonSchema });
export const groupCompanies = z.array(idSchema).min(1, 'En az bir şirket seçin.').max(200);
/**
 * Carries its own message, which a form shows when the choice is empty or missing.
 */
export const chosenCompany = z.ulid('Bir şirket seçin.');

/**
 * The part after the slash is the length in months, without a leading zero: 2024/9 and 2024/12
 * pass, 2024/09 and 2024/13 fail. Accepting 2024/09 would give one period two keys.
 */
const periodKey = z.string().regex(/^\d{4}\/([1-9]|1[0-2])$/, 'Yıl ve dönem uzunluğunu seçin.');
const plainStatus = z.enum(['aktif', 'arsiv']);
/**
 * Common to the stored elimination and its row in the preview. The record adds company ids, status
 * and version; the preview adds company names and whether the row was `applied`.
 */
const eliminated = {
  id: z.string(),
  accountCode: z.string(),
  amountMinor: z.int(),
  balanceDay: nullableText,
  reason: z.string(),
};
const eliminationSchema = z.object({
  ...eliminated,
  periodKey: z.string(),
  fromCompanyId: z.string(),
  toCompanyId: z.string(),
  status: plainStatus,
  version: z.int(),
  createdAt: z.string(),
  updatedAt: z.string(),
});
export type Elimination = z.output<typeof eliminationSchema>;

/** `perCompany` follows the order of the view's companies. */
const lines = z.array(
  z.object({
    key: z.string(),
    itemCode: z.string(),
    label: z.string(),
    level: z.int(),
    isTotal: z.boolean(),
    consolidated: figure,
    perCompany: z.array(figure),
  }),
);

/**
 * A company without a period or a run can still be in `companies`, with null run fields and a
 * `status` that says which is lacking. Find a company's figure by its index there: the second
 * company is `perCompany[1]` in each line.
 */
export const konsolidasyonOnizleme = defineProcedure({
  ...GROUP_READ,
  name: 'konsolidasyon.onizleme',
  description:
    'Seçilen şirketlerin son analizlerini birleştirir ve eliminasyonları uygular. Hiçbir kaydı değiştirmez.',
  input: z.object({
    year: yilSchema,
    interimMonths: z.int().min(1).max(12),
    companyIds: groupCompanies,
    jobId: jobIdSchema,
  }),
  output: z.object({
    periodKey: z.string(),
    periodLabel: z.string(),
    /** The day of the group's balance sheet. */
    balanceDay: nullableText,
    companies: z.array(
      z.object({
        companyId: z.string(),
        name: z.string(),
        runId: nullableText,
        runLabel: nullableText,
        status: z.enum(['hazir', 'donem_yok', 'calistirma_yok']),
        note: z.string(),
      }),
    ),
    eliminations: z.array(
      z.object({
        ...eliminated,
        fromName: z.string(),
        toName: z.string(),
        applied: z.boolean(),
        note: z.string(),
      }),
    ),
    disclaimer: z.string(),
    available: z.boolean(),
    warnings: z.array(z.string()),
    balanceSheet: lines,
    incomeStatement: lines,
    ratios: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        unit: z.string(),
        value: figure,
        band: nullableText,
        bandLabel: nullableText,
      }),
    ),
  }),
});
export type ConsolidationView = z.output<typeof konsolidasyonOnizleme.output>;

/**
 * `sonAnaliz` is nullable, so a caller needs a starting choice of its own for when no analysed
 * period is found.
 */
export const konsolidasyonDonemler = defineProcedure({
  ...GROUP_READ,
  name: 'konsolidasyon.donemler',
  description:
    'Kullanıcının gördüğü şirketlerin dönemlerinin kaç aylık olduğunu ve analizi olan son dönemi verir.',
  input: z.object({}),
  output: z.object({
    uzunluklar: z.array(z.int()),
    sonAnaliz: z.object({ year: z.int(), interimMonths: z.int() }).nullable(),
  }),
});

export const konsolidasyonEliminasyonlar = defineProcedure({
  ...GROUP_READ,
  name: 'konsolidasyon.eliminasyonlar',
  description: 'Bir dönemin eliminasyon kayıtlarını verir; kullanıcının göremediği şirketlerinkini vermez.',
  input: z.object({ periodKey, includeArchived: z.boolean().default(false) }),
  output: z.array(eliminationSchema),
});

/**
 * Trimming comes before the pattern, so ' 120.01' passes. The pattern looks at the first three
 * characters alone, hence 12.01 fails and 120 passes. `reason` is piped so that a missing text
 * gets its own message and a present one still meets `reasonSchema`.
 */
export const konsolidasyonEliminasyonKaydet = defineProcedure({
  ...GROUP_WRITE,
  name: 'konsolidasyon.eliminasyonKaydet',
  description: 'İki şirket arasındaki bir eliminasyonu kaydeder.',
  input: savedRecord.extend({
    periodKey,
    fromCompanyId: chosenCompany,
    toCompanyId: chosenCompany,
    accountCode: z
      .string('Hesap kodunu yazın.')
      .trim()
      .max(60)
      .regex(/^\d{3}/, 'Hesap kodu üç rakamla başlamalıdır (ör. 120.01).'),
    amountMinor: positiveMinor('Tutar sıfırdan büyük olmalıdır (ör. 500.000,00).'),
    balanceDay: optionalDate,
    reason: z.string('Açıklamayı yazın.').pipe(reasonSchema),
  }),
  output: eliminationSchema,
});

export const konsolidasyonEliminasyonDurum = defineProcedure({
  ...GROUP_WRITE,
  name: 'konsolidasyon.eliminasyonDurum',
  description: 'Eliminasyonu arşive alır ya da yeniden etkinleştirir.',
  input: statusChange.extend({ status: plainStatus }),
  output: eliminationSchema,
});

export const konsolidasyonContracts = [
  konsolidasyonOnizleme,
  konsolidasyonDonemler,
  konsolidasyonEliminasyonlar,
  konsolidasyonEliminasyonKaydet,
  konsolidasyonEliminasyonDurum,
] as const;
