/*
 * Contracts for the trace that an applied spreadsheet leaves, by which a second import of the same
 * file or row is refused. veriAkisi.gecmisDenetle asks beforehand without writing;
 * veriAkisi.islemAyir then reserves the run before the rows are written, and veriAkisi.islemBirak
 * lets go of it if they can't be. veriAkisi.islemKaydet records a run with the same input, and
 * veriAkisi.islemIptal cancels one with a reason. The imported data itself is written by the
 * calling module and not through these operations.
 */
import { z } from 'zod';
import {
  IMPORT_RUN_STATUSES,
  IMPORT_SATIR_SINIRI,
  IMPORT_TOPLAM_DURUMLARI,
  importOzetSchema,
  kindSchema,
  periodKeySchema,
} from '../../belge/imports/import-runs.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';
import { issueAt } from '../rules/issue-at.ts';

const count = z.int().min(0);

/** What was counted and summed up when a spreadsheet was applied. A correcting file may well have a negative total. */
const countsAndTotals = {
  rowCount: count,
  errorCount: count,
  duplicateCount: count,
  totalMinor: signedMinor.nullable(),
  totalStatus: z.enum(IMPORT_TOPLAM_DURUMLARI),
  declaredTotalMinor: signedMinor.nullable(),
};

/**
 * A run as it is served. kind, periodKey and currency are plain text here, while the input checks
 * them with their own schemas.
 */
export const importIslemSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  kind: z.string(),
  periodKey: z.string().nullable(),
  fileName: z.string(),
  fileSha256: z.string(),
  currency: z.string(),
  acceptedCount: count,
  ...countsAndTotals,
  differenceReason: z.string().nullable(),
  appliedAt: z.string(),
  status: z.enum(IMPORT_RUN_STATUSES),
  summary: importOzetSchema,
});
export type ImportIslem = z.output<typeof importIslemSchema>;

/**
 * One limit for checking and for recording, so a file that passes the check isn't refused later
 * for its number of rows.
 */
const MOST_ROWS = IMPORT_SATIR_SINIRI.value;

/**
 * Only lowercase digits a to f pass: the same hash written in capitals is refused, which keeps one
 * file from having two spellings.
 */
const sha256Schema = z.string().regex(/^[0-9a-f]{64}$/, 'Dosya özeti 64 haneli onaltılık metin olmalıdır.');
const identitySchema = z.string().min(1).max(600);

/**
 * The refinement compares fields with each other, which their own schemas can't do. It doesn't
 * compare rowCount with the accepted, faulty and duplicate rows.
 */
const islemInput = z
  .object({
    companyId: idSchema,
    kind: kindSchema,
    periodKey: periodKeySchema.nullable(),
    fileName: z.string().trim().min(1).max(260),
    fileSha256: sha256Schema,
    currency: currencySchema,
    acceptedCount: z.int().min(1, 'Uygulanan en az bir satır olmalıdır.'),
    ...countsAndTotals,
    /** Why a difference to the control total is accepted. */
    differenceReason: optionalText(500),
    /** The column of each field; null for one that was not mapped. */
    mapping: z.record(z.string().max(60), z.int().nullable()),
    summary: importOzetSchema,
    identities: z.array(z.object({ identity: identitySchema, rowNo: z.int().min(1) })).max(MOST_ROWS),
  })
  .superRefine(({ totalStatus, differenceReason, identities, acceptedCount }, issues) => {
    // The test covers a reason that is missing, null or empty. With any other totalStatus the
    // reason may stay away.
    if (totalStatus === 'fark' && !differenceReason)
      issueAt(issues, ['differenceReason'], 'Toplam farkı varsa farkı kabul etme gerekçesi yazılmalıdır.');
    // Each applied row must leave its identity, or it could be imported again unnoticed: 120
    // accepted rows with 119 identities are refused. As the identities are limited to MOST_ROWS,
    // this limits acceptedCount too.
    if (identities.length !== acceptedCount)
      issueAt(issues, ['identities'], 'Satır kimliği sayısı uygulanan satır sayısıyla aynı olmalıdır.');
  });

/**
 * Shared by reserving and recording, so both take the same input and are audited alike.
 * auditFields names a short selection; the mapping and the long list of identities are not in it.
 */
const recording = {
  input: islemInput,
  output: importIslemSchema,
  permission: 'import',
  audit: true,
  periodExempt:
    'İşlem kaydı uygulanan verinin izidir; muhasebe tutarı oluşturmaz. Verinin kendisi çağıran modülün mutasyonuyla ve o modülün ay kapanışı denetimiyle yazılır.',
  auditFields: ['companyId', 'kind', 'periodKey', 'fileName', 'rowCount', 'acceptedCount', 'totalStatus'],
} as const;

/**
 * Comes before the rows are written, yet needs the full input: counts, totals and identities must
 * be worked out by then.
 */
export const veriAkisiIslemAyir = defineProcedure({
  name: 'veriAkisi.islemAyir',
  description:
    'Standart içe aktarmanın satırları yazılmadan önce işlemi ayırır. Aynı dosya ya da aynı satır etkin bir işlemde varsa reddeder.',
  ...recording,
});

export const veriAkisiIslemKaydet = defineProcedure({
  name: 'veriAkisi.islemKaydet',
  description:
    'Standart içe aktarma akışının işlem özetini ve uygulanan satırların kimlik özetlerini kaydeder. Aynı dosya ya da aynı satır etkin bir işlemde varsa reddeder.',
  ...recording,
});

/**
 * For the two ways in which a run ends. Both return the run, so the caller sees its new status.
 */
const ending = {
  output: importIslemSchema,
  permission: 'import',
  audit: true,
  periodExempt: recording.periodExempt,
} as const;

/**
 * Needs only the id, with no version and no reason, since no applied data is given up. A run that
 * was already applied has to go through veriAkisi.islemIptal.
 */
export const veriAkisiIslemBirak = defineProcedure({
  name: 'veriAkisi.islemBirak',
  description:
    'Satırları yazılamayan işlemi bırakır; dosya yeniden aktarılabilir. Uygulanmış işlemi bırakmaz.',
  input: z.object({ id: idSchema }),
  ...ending,
});

/**
 * Frees the file and its rows for another import but leaves the written records in place, so
 * importing again without removing them can double the data.
 */
export const veriAkisiIslemIptal = defineProcedure({
  name: 'veriAkisi.islemIptal',
  description:
    'İçe aktarma işlemini gerekçesiyle iptal eder; dosyası ve satırları yeniden aktarılabilir. Yazılmış kayıtları silmez.',
  input: z.object({ id: idSchema, version: versionSchema, reason: reasonSchema }),
  ...ending,
});

export const veriAkisiIslemler = defineProcedure({
  name: 'veriAkisi.islemler',
  description: 'Şirketin içe aktarma işlemlerini yeniden eskiye listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({
    companyId: idSchema,
    kind: kindSchema.optional(),
    statuses: z.array(z.enum(IMPORT_RUN_STATUSES)).optional(),
  }),
  output: z.array(importIslemSchema),
  permission: 'read',
});

/**
 * Identities are bare texts here, without the row numbers that recording wants. The list may be
 * empty, so a file can be checked by its hash alone. knownIdentities answers with texts too, so
 * the caller has to find the rows they belong to.
 */
export const veriAkisiGecmisDenetle = defineProcedure({
  name: 'veriAkisi.gecmisDenetle',
  description:
    'Dosyanın ve satırlarının daha önce aktarılıp aktarılmadığını söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({
    companyId: idSchema,
    kind: kindSchema,
    fileSha256: sha256Schema,
    identities: z.array(identitySchema).max(MOST_ROWS),
    /** What stands above its headings. */
    titles: z.array(z.string()).default([]),
  }),
  output: z.object({
    /** Why the file can't be applied again; null when it can. */
    fileMessage: z.string().nullable(),
    /** Whose list it seems to be, if another company's. */
    otherCompany: z.string().nullable(),
    knownIdentities: z.array(z.string()),
  }),
  permission: 'read',
});

export const veriAkisiIslemContracts = [
  veriAkisiGecmisDenetle,
  veriAkisiIslemAyir,
  veriAkisiIslemKaydet,
  veriAkisiIslemBirak,
  veriAkisiIslemler,
  veriAkisiIslemIptal,
] as const;
