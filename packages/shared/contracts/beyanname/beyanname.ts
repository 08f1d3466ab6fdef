/*
 * Declares how tax returns are listed, saved, archived, derived from a stored tax calculation and
 * read from a file. The procedures that write, and the list, answer with the same full declaration
 * record, so a caller can replace its copy with the reply. Reading a file stores nothing: what it
 * finds goes back to the caller, and only a call of `beyanname.kaydet` makes a record of it.
 * Changing or archiving a record takes the `version` that earlier replies hand out.
 */
import { z } from 'zod';
import { DECLARATION_KINDS } from '../../beyanname/kinds.ts';
import { DECLARATION_STATUSES } from '../../beyanname/records/statuses.ts';
import { FIGURE_STATUSES } from '../../money/figure.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';

/**
 * The reason given for the period exemption: a return is filed after its month has closed, so a
 * closed month can't by itself rule out the write. The text also says that a month closed with a
 * filed return is checked inside the operation.
 */
const NO_MONTH =
  'Beyanname, ayı kapandıktan sonra verilir; kapalı ayda verilmiş olan işlemin içinde denetlenir.';
/**
 * Holds no permission, since the procedures that spread it differ: saving and deriving need
 * `create`, archiving needs `edit`.
 */
const writing = { module: 'uyum', audit: true, periodExempt: NO_MONTH } as const;
const MOST_LINES = 500;
export const BEYANNAME_NOT_UZUNLUGU = 1000;

const kindSchema = z.enum(DECLARATION_KINDS, 'Beyanname türünü seçin.');
/**
 * The two states a caller may give a live record. Archiving isn't among them, so
 * `beyanname.kaydet` can't archive; that goes through `beyanname.sil`.
 */
const slotSchema = z.enum(['taslak', 'verildi'], 'Beyannamenin durumunu seçin.');
/**
 * Keys are free text to this schema, and a key without an amount is left out, not set to null.
 */
const totalsSchema = z.record(z.string(), signedMinor);
const lineSchema = z.object({
  code: z.string().trim().min(1).max(60),
  description: z.string().trim().min(1).max(300),
  amountMinor: signedMinor,
});

/** What an estimate was computed from, and how sure each of its amounts is. */
const turetmeSchema = z.object({
  trialBalanceId: nullableText,
  ledgerBatchId: nullableText,
  version: z.number().nullable(),
  kapsam: nullableText,
  notlar: z.array(z.string()),
  alanNotlari: z.record(z.string(), z.string()),
  alanDurumlari: z.record(z.string(), z.enum(FIGURE_STATUSES)),
});

/**
 * `kind`, `source` and `status` travel with a text for display; logic should compare the codes,
 * not the texts. `turetme` is null for a record that has no derivation to tell of.
 */
const declarationSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  companyName: z.string(),
  periodId: nullableText,
  kind: kindSchema,
  kindLabel: z.string(),
  periodLabel: z.string(),
  /** The period as it is shown: with its months where several fiscal years bear the label. */
  periodText: z.string(),
  source: z.string(),
  sourceText: z.string(),
  sourceLabel: nullableText,
  fileId: nullableText,
  sha256: nullableText,
  taxCalculationId: nullableText,
  replacesId: nullableText,
  filedAt: nullableText,
  status: z.enum(DECLARATION_STATUSES),
  statusText: z.string(),
  totals: totalsSchema,
  lines: z.array(z.object({ code: z.string(), description: z.string(), amountMinor: signedMinor })),
  /** The uploaded declaration also gave statements. */
  hasTables: z.boolean(),
  turetme: turetmeSchema.nullable(),
  /** Why the calculation behind a draft no longer stands. */
  outdated: nullableText,
  note: nullableText,
});
export type Declaration = z.output<typeof declarationSchema>;

export const beyannameListe = defineProcedure({
  name: 'beyanname.liste',
  description: 'Şirketin beyanname kayıtlarını ve tahminlerini en yeni dönemden başlayarak getirir.',
  input: z.object({
    companyId: idSchema,
    kinds: z.array(kindSchema).optional(),
    year: yilSchema.optional(),
    includeArchived: z.boolean().default(false),
  }),
  output: z.array(declarationSchema),
  permission: 'read',
  module: 'uyum',
});

/**
 * Without an `id` a record is added, with one it is changed. `totals` takes null or undefined for
 * a blank field, but the record returned allows only amounts, so blanks must be dropped on the
 * way: a field sent as 0 can come back as 0, one sent as null can't come back as null. `lines` may
 * be absent, which is distinct from an empty list. `acceptDoubts` starts as false, so a
 * contradictory VAT return needs a second call with true.
 */
export const beyannameKaydet = defineProcedure({
  name: 'beyanname.kaydet',
  description:
    'Beyanname kaydı ekler ya da değiştirir. Aynı döneme verilen ikinci beyanname düzeltme sayılır; ikinci bir taslak açılmaz. Tutarları birbirini tutmayan KDV beyannamesi için onay ister.',
  input: z.object({
    companyId: idSchema,
    id: orNone(idSchema),
    version: orNone(versionSchema),
    kind: kindSchema,
    periodLabel: z.string().max(40),
    /** Which fiscal year a corporate tax return declares, when several bear its name. */
    periodId: orNone(idSchema),
    source: z.enum(['elle', 'pdf', 'xml']).default('elle'),
    sourceLabel: optionalText(255),
    sha256: orNone(z.hash('sha256')),
    status: slotSchema,
    filedAt: optionalDate,
    totals: z.record(z.string().max(40), signedMinor.nullish()),
    note: optionalText(BEYANNAME_NOT_UZUNLUGU),
    lines: z.array(lineSchema).max(MOST_LINES).optional(),
    /** The return's own amounts contradict each other, and it says so all the same. */
    acceptDoubts: z.boolean().default(false),
  }),
  output: declarationSchema,
  permission: 'create',
  ...writing,
});

/**
 * Nothing is deleted. The allowed values work out to `arsiv`, `taslak` and `verildi`: the first
 * archives, and either of the others restores the record into that state, provided its place is
 * free. Each move needs a reason.
 */
export const beyannameSil = defineProcedure({
  name: 'beyanname.sil',
  description: 'Beyanname kaydını arşive alır ya da yeri boşsa geri getirir. Hiçbir kayıt silinmez.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(['arsiv', ...slotSchema.options]),
    reason: reasonSchema,
  }),
  output: declarationSchema,
  permission: 'edit',
  ...writing,
});

/**
 * Kind, period and amounts aren't asked for, as they come from the calculation; the caller adds
 * only the state and the filing date.
 */
export const beyannameHesaptanTuret = defineProcedure({
  name: 'beyanname.hesaptanTuret',
  description: 'Kayıtlı bir dönem KDV ya da geçici vergi hesabından beyanname kaydı oluşturur.',
  input: z.object({ taxCalculationId: idSchema, status: slotSchema, filedAt: optionalDate }),
  output: declarationSchema,
  permission: 'create',
  ...writing,
});

/**
 * `kind` and `donem` may be null when the file doesn't settle them. Saving requires both, so the
 * caller must fill them in before passing the reading on.
 */
const readingSchema = z.object({
  kind: kindSchema.nullable(),
  donem: nullableText,
  /** As the paper's approval tells it. */
  filedAt: nullableText,
  unvan: z.string(),
  vkn: z.string(),
  totals: totalsSchema,
  /** The labels of the totals that were found, and of those that were not. */
  bulunan: z.array(z.string()),
  eksik: z.array(z.string()),
  guven: z.enum(['yuksek', 'orta', 'dusuk']),
  uyarilar: z.array(z.string()),
});
export type DeclarationReading = z.output<typeof readingSchema>;

/**
 * Callers reach it as `beyanname.ayristir`, which differs from the constant's name. No path is
 * passed in: the file is picked during the call, hence the `iptal` branch, and `status` must be
 * checked before the other fields are read. `format` and `sha256` fit `source` and `sha256` of
 * `beyanname.kaydet` as they are.
 */
export const beyannameDosyaOku = defineProcedure({
  name: 'beyanname.ayristir',
  description: 'Seçilen beyanname dosyasının türünü, dönemini ve tutarlarını okur. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema }),
  output: z.discriminatedUnion('status', [
    z.object({
      status: z.literal('ok'),
      fileName: z.string(),
      sha256: z.string(),
      format: z.enum(['pdf', 'xml']),
      okuma: readingSchema,
      kimlikUyarisi: nullableText,
    }),
    z.object({ status: z.literal('iptal') }),
  ]),
  permission: 'import',
  module: 'uyum',
});

export const beyannameContracts = [
  beyannameListe,
  beyannameKaydet,
  beyannameSil,
  beyannameHesaptanTuret,
  beyannameDosyaOku,
] as const;
