import { z } from 'zod';
import { COMPANY_STATUSES } from '../../sirket/companies/company-types.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, reasonSchema, versionSchema } from '../fields.ts';
import { COMPANY_DELETE_CONFIRM_TEXT, tableCountSchema } from './archiving.ts';

/** Every one of them takes a backup of all data. */
export const COMPANY_PURGE_MAX_BATCH = 10;

export const ALL_COMPANIES_REQUIRED =
  'Verileriyle birlikte silme, bütün şirketlerin yedeğini alır; bunu yalnız tüm şirketlere erişimi olan kullanıcılar yapabilir.';

const groupCountSchema = z.object({
  key: z.string(),
  label: z.string(),
  count: z.int(),
  tables: z.array(tableCountSchema),
});

export const purgePreviewSchema = z.object({
  id: z.string(),
  code: z.string(),
  name: z.string(),
  status: z.enum(COMPANY_STATUSES),
  version: z.int(),
  /** Nothing stands in the way. */
  eligible: z.boolean(),
  blockers: z.array(z.string()),
  warnings: z.array(z.string()),
  groups: z.array(groupCountSchema),
  /** Without the company itself. */
  totalRecords: z.int(),
  /** Differs once a record has come or gone. */
  fingerprint: z.string(),
  disk: z.object({
    storedFiles: z.int(),
    /** Databases restored to the program's own LocalDB. */
    localCopies: z.int(),
    /** Databases on another server, which the program can't drop. */
    instanceCopies: z.int(),
    reportFiles: z.int(),
  }),
});
export type PurgePreview = z.output<typeof purgePreviewSchema>;

/** What is left on disk of a deleted company. */
export const purgeLeftoverSchema = z.object({
  id: z.string(),
  kind: z.enum(['dosya', 'yerel_kopya', 'ornek_kopya']),
  companyCode: z.string(),
  label: z.string(),
  /** Why it is still there. */
  message: z.string().nullable(),
  attempts: z.int(),
  server: z.string().nullable(),
});

const write = {
  permission: 'delete',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Kapalı dönem ve aylar şirketle birlikte gider; kullanıcı bunu silmeden önce görüp onaylar.',
} as const;

export const companiesVeriliSilOnizleme = defineProcedure({
  name: 'companies.veriliSilOnizleme',
  description:
    'Şirketlerle birlikte nelerin silineceğini sayar ve silmeyi engelleyenleri söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({ ids: z.array(idSchema).min(1).max(COMPANY_PURGE_MAX_BATCH) }),
  output: z.object({ items: z.array(purgePreviewSchema), backupDir: z.string() }),
  permission: 'delete',
  module: 'yonetim',
});

export const companiesVeriliSil = defineProcedure({
  name: 'companies.veriliSil',
  description:
    'Arşivdeki şirketi bütün verisiyle kalıcı siler. Önce şifreli yedek alır; yedek alınamazsa hiçbir kayıt silinmez.',
  input: z.object({
    id: idSchema,
    /** Version and fingerprint of the preview that the user saw. */
    version: versionSchema,
    fingerprint: z.string().max(32),
    /** The company's name as the user typed it. */
    confirmName: z.string().max(300),
    reason: reasonSchema,
    confirm: z.literal(COMPANY_DELETE_CONFIRM_TEXT),
    /** The user knows that nothing but the backup brings the data back. */
    acknowledged: z.literal(true),
    /** Companies that are to be deleted after this one. */
    next: z.array(idSchema).max(COMPANY_PURGE_MAX_BATCH).default([]),
  }),
  output: z.object({
    id: z.string(),
    code: z.string(),
    name: z.string(),
    deletedRecords: z.int(),
    groups: z.array(groupCountSchema),
    backup: z.object({
      fileName: z.string(),
      path: z.string(),
      sizeBytes: z.int(),
      sha256: z.string(),
      createdAt: z.string(),
    }),
    /** What the clean-up of the disk has to remove. */
    pendingCleanup: z.int(),
    /** Reports that users saved; they stay where they are. */
    reportFiles: z.array(z.string()),
    /** The fingerprints of the next companies, where records that they shared with this one have changed them. */
    recounted: z.array(z.object({ id: z.string(), before: z.string(), after: z.string() })).optional(),
  }),
  companyId: ({ id }) => id,
  ...write,
});

export const companiesVeriliSilTemizlik = defineProcedure({
  name: 'companies.veriliSilTemizlik',
  description:
    'Silinen şirketlerin diskte kalan dosyalarını ve veri tabanı kopyalarını siler; silinemeyenleri nedeniyle bildirir.',
  input: z.object({
    /** What the user removed by hand. */
    dismissIds: z.array(z.string()),
  }),
  output: z.object({ cleaned: z.int(), dismissed: z.int(), leftovers: z.array(purgeLeftoverSchema) }),
  ...write,
});

export const companiesVeriliSilTemizlikDurumu = defineProcedure({
  name: 'companies.veriliSilTemizlikDurumu',
  description: 'Silinen şirketlerden diskte kalanları listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ items: z.array(purgeLeftoverSchema) }),
  permission: 'delete',
  module: 'yonetim',
});

export const companyPurgeContracts = [
  companiesVeriliSilOnizleme,
  companiesVeriliSil,
  companiesVeriliSilTemizlik,
  companiesVeriliSilTemizlikDurumu,
] as const;
