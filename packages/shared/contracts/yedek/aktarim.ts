import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, reasonSchema } from '../fields.ts';
import { newPassword, typedPassword } from '../users/auth.ts';

const managed = { permission: 'manageUsers', module: 'yonetim' } as const;

/** Where the records of one company of the former program go. */
const companyTarget = z.discriminatedUnion('mode', [
  z.object({ mode: z.literal('mevcut'), companyId: idSchema }),
  z.object({
    mode: z.literal('yeni'),
    code: z.string().trim().min(1, 'Şirket kodu yazın.').max(20),
    name: z.string().trim().min(1, 'Şirket unvanı yazın.').max(200),
  }),
  z.object({ mode: z.literal('atla') }),
]);
export type LegacyCompanyTarget = z.infer<typeof companyTarget>;

const legacyImportOptions = z.object({
  /** What becomes of records that an earlier import brought: they stay, or they are brought up to date. */
  conflict: z.enum(['atla', 'guncelle']),
  /** By the company's name in the former program; what isn't named is left out. */
  companies: z.record(z.string(), companyTarget),
  /** The program's bank for one of the former program, by its id there; without one the name decides. */
  banks: z.record(z.string(), idSchema).default({}),
  /** Accounts for those who have none here: they may only read, and choose a password of their own when they sign in. */
  users: z
    .discriminatedUnion('import', [
      z.object({ import: z.literal(false) }),
      z.object({ import: z.literal(true), temporaryPassword: newPassword }),
    ])
    .default({ import: false }),
});
export type LegacyImportOptions = z.infer<typeof legacyImportOptions>;

const counts = z.object({
  read: z.int(),
  created: z.int(),
  updated: z.int(),
  /** Imported before and left as they are. */
  existing: z.int(),
  /** Refused, each with a reason among the lines. */
  failed: z.int(),
});
export type LegacyImportCounts = z.infer<typeof counts>;

export const legacyImportReport = z.object({
  /** null for a preview. */
  id: z.string().nullable(),
  mode: z.enum(['onizleme', 'uygulama']),
  at: z.string(),
  by: z.string().nullable(),
  fileName: z.string(),
  /** When the former program wrote the backup. */
  sourceCreatedAt: z.string(),
  conflict: legacyImportOptions.shape.conflict,
  safetyCopy: z.string().nullable(),
  totals: counts,
  tables: z.array(counts.extend({ label: z.string() })),
  /** Why rows were refused, and how many for that reason. */
  lines: z.array(z.object({ label: z.string(), message: z.string(), rows: z.int() })),
  /** Which company and bank of this program took the records of which one there. */
  mappings: z.array(z.object({ label: z.string(), from: z.string(), to: z.string() })).default([]),
});
export type LegacyImportReport = z.infer<typeof legacyImportReport>;

/** The report of an import that was applied. */
export const storedLegacyReport = legacyImportReport.extend({ id: z.string() });
export type StoredLegacyReport = z.infer<typeof storedLegacyReport>;

export const aktarimSec = defineProcedure({
  name: 'aktarim.sec',
  description: 'Eski programın (Orvane) yedek dosyasını seçtirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('ok'), fileToken: z.string(), fileName: z.string() }),
    z.object({ status: z.literal('iptal') }),
  ]),
  ...managed,
});

export const aktarimAc = defineProcedure({
  name: 'aktarim.ac',
  description:
    'Seçilen eski yedeği açar, bütünlüğünü denetler ve içindeki şirketleri özetler. Hiçbir kaydı değiştirmez.',
  input: z.object({ fileToken: z.string(), password: typedPassword.optional() }),
  output: z.discriminatedUnion('status', [
    z.object({
      status: z.literal('ok'),
      summary: z.object({
        createdAt: z.string(),
        totalRows: z.int(),
        companies: z.array(
          z.object({ name: z.string(), rows: z.int(), suggestedCompanyId: z.string().nullable() }),
        ),
        banks: z.array(
          z.object({ id: z.string(), name: z.string(), suggestedBankId: z.string().nullable() }),
        ),
        /** Those whose sign-in name is unknown here. */
        newUsers: z.array(z.string()),
      }),
    }),
    z.object({ status: z.enum(['parola_gerekli', 'hata']), message: z.string() }),
  ]),
  ...managed,
});

export const aktarimOnizle = defineProcedure({
  name: 'aktarim.onizle',
  description: 'Aktarımın sonucunu gösterir; yapılan her şey geri alınır, hiçbir kayıt değişmez.',
  input: z.object({ fileToken: z.string(), options: legacyImportOptions }),
  output: legacyImportReport,
  ...managed,
});

export const aktarimUygula = defineProcedure({
  name: 'aktarim.uygula',
  description: 'Güvenlik kopyası alıp eski yedekteki kayıtları aktarır ve aktarım raporunu saklar.',
  input: z.object({
    fileToken: z.string(),
    options: legacyImportOptions,
    reason: reasonSchema,
    confirm: z.literal('AKTAR', 'Onaylamak için AKTAR yazın.'),
  }),
  output: z.object({ report: storedLegacyReport }),
  ...managed,
  audit: true,
  periodExempt:
    'Aktarım, kapanmış aylar da içinde olmak üzere eski programdaki kayıtları olduğu gibi getirir.',
});

export const aktarimRaporlar = defineProcedure({
  name: 'aktarim.raporlar',
  description: 'Eski programdan yapılan aktarımların saklanan raporlarını en yenisinden başlayarak verir.',
  input: z.object({}),
  output: z.array(storedLegacyReport),
  ...managed,
});

export const aktarimContracts = [
  aktarimSec,
  aktarimAc,
  aktarimOnizle,
  aktarimUygula,
  aktarimRaporlar,
] as const;
