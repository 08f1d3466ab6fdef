import { z } from 'zod';
import { defined } from '../../money/defined.ts';

/** How the imported total met the control total that the user typed. */
export const IMPORT_TOPLAM_DURUMLARI = ['tutar-sutunu-yok', 'girilmedi', 'eslesiyor', 'fark'] as const;
export type ImportTotalStatus = (typeof IMPORT_TOPLAM_DURUMLARI)[number];

/** "ayrildi": its file and rows are taken while they are written. */
export const IMPORT_RUN_STATUSES = ['ayrildi', 'uygulandi', 'iptal'] as const;
export type ImportRunStatus = (typeof IMPORT_RUN_STATUSES)[number];

export const IMPORT_SATIR_SINIRI = defined(
  50_000,
  'Uygulama sınırı: bir içe aktarmanın satır kimlikleri tek istekte taşınır.',
  '2026-01-01',
);

/** The kind of data, as the import's definition names it. */
export const kindSchema = z.string().trim().min(1).max(60);

export const periodKeySchema = z.string().max(60);

const count = z.int().min(0);

/** What the user is told of an import when it is done. */
export const importOzetSchema = z.object({
  kind: kindSchema,
  fileName: z.string(),
  companyLabel: z.string(),
  periodLabel: z.string(),
  currency: z.string(),
  totalRows: count,
  acceptedRows: count,
  errorRows: count,
  duplicateInFileRows: count,
  duplicateHistoryRows: count,
  blankRows: count,
  totalStatus: z.enum(IMPORT_TOPLAM_DURUMLARI),
  /** Kuruş as text. */
  totalMinor: z.string().nullable(),
  differenceAcceptedReason: z.string().nullable(),
  sentences: z.array(z.string()),
});
export type ImportSummary = z.output<typeof importOzetSchema>;
