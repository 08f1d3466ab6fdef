// A sworn adviser's file: what was declared, held against what the incentive modules have calculated.
import { z } from 'zod';
import { TEBLIG49_VERGI_TURLERI } from '../../uyum/teblig49/items.ts';
import { YMM_MODULES } from '../../uyum/ymm/bindings.ts';
import { YMM_MODULE_STATES, YMM_VERDICTS } from '../../uyum/ymm/evaluate.ts';
import { YMM_DOC_STATES, YMM_FILE_PHASES, YMM_TARGETS } from '../../uyum/ymm/files.ts';
import { nullableMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, orNone, reasonSchema, versionSchema } from '../fields.ts';
import { anlikGoruntuSchema } from '../tesvik/destek/reports.ts';
import { nameField, TESVIK_READ, textsSchema } from '../tesvik/girisim/view.ts';
import {
  companyInput,
  idOrNull,
  SUPPORT_WRITE,
  scopeInput,
  statusInput,
  supportRecordSchema,
} from '../tesvik/records.ts';

/**
 * Named like the field it fills, so the shorthand in the file schema and the save input works;
 * renaming it would change both.
 */
const taxKind = z.enum(TEBLIG49_VERGI_TURLERI);
/**
 * Passed to all three checks on the year, so 1999, 2101 and 2024.5 give the same message. Both
 * ends are included: 2000 and 2100 pass.
 */
const YEAR = 'Yıl 2000 ile 2100 arasında bir sayı olmalıdır.';

/**
 * The stored file. periodId can be null because a file is tied to a year and a tax kind, with the
 * period as an extra link.
 */
export const ymmDosyaSchema = supportRecordSchema.extend({
  companyId: z.string(),
  title: z.string(),
  taxKind,
  year: z.int(),
  periodId: nullableText,
  phase: z.enum(YMM_FILE_PHASES),
});
export type YmmDosya = z.output<typeof ymmDosyaSchema>;

/**
 * One line of a file, tied to it by fileId and to the item list by kalemId. A declaredMinor of
 * null means no amount has been entered, which must stay distinct from a declared 0.
 */
export const ymmKalemKaydiSchema = supportRecordSchema.extend({
  companyId: z.string(),
  fileId: z.string(),
  kalemId: z.string(),
  declaredMinor: z.int().nullable(),
  docState: z.enum(YMM_DOC_STATES),
  docRef: nullableText,
});

/**
 * What a module holds for one item, separate from what was declared. module may be null for an
 * item with no module behind it, and amountMinor null is not the same as 0. atMost and outdated
 * may be missing altogether, so test them for a value rather than for false or null.
 */
const moduleResultSchema = z.object({
  module: z.enum(YMM_MODULES).nullable(),
  status: z.enum(YMM_MODULE_STATES),
  amountMinor: z.int().nullable(),
  recordCount: z.int(),
  basis: z.string(),
  note: nullableText,
  atMost: z.boolean().optional(),
  outdated: nullableText.optional(),
});

/**
 * The outcome of holding declared against calculated. differenceMinor is null when there is no
 * difference to state; treating that as 0 would present an unknown as a match.
 */
const evaluationSchema = z.object({
  verdict: z.enum(YMM_VERDICTS),
  label: z.string(),
  message: z.string(),
  differenceMinor: z.int().nullable(),
  ready: z.boolean(),
});

/** Whether the return needs a certification report, as far as it is known. */
const tasdikSchema = z.object({
  headline: z.string(),
  declarationDueDate: z.string(),
  reportDueDate: z.string(),
  /** The newest saved check of the whole return. */
  lastCheck: z
    .object({ id: z.string(), createdAt: z.string(), required: z.boolean(), items: z.int() })
    .nullable(),
  warnings: textsSchema,
});

/**
 * Joins the file with a row for each item returned, whether or not it has been recorded: record is
 * null for an item without a saved line, while result is present either way. A row can thus show a
 * calculated amount before anything is declared. tasdik can be null, so its due dates must not be
 * read without a check.
 */
export const ymmDosyaDetaySchema = z.object({
  file: ymmDosyaSchema,
  companyName: z.string(),
  from: z.string(),
  to: z.string(),
  items: z.array(
    z.object({
      kalemId: z.string(),
      kalemAd: z.string(),
      mevzuat: z.string(),
      bagNote: nullableText,
      documents: textsSchema,
      record: ymmKalemKaydiSchema.nullable(),
      /** What the newest saved check of the return has for the line. */
      checkedMinor: z.int().nullable(),
      result: moduleResultSchema,
      /** None for an item that isn't in the file. */
      evaluation: evaluationSchema.nullable(),
    }),
  ),
  total: z.int(),
  ready: z.int(),
  open: z.int(),
  headline: z.string(),
  attention: textsSchema,
  next: textsSchema,
  tasdik: tasdikSchema.nullable(),
  parameters: z.array(
    z.object({
      code: z.string(),
      value: z.string(),
      validFrom: z.string(),
      status: z.enum(['ONAYLI', 'DOGRULANMALI', 'PASIF']),
    }),
  ),
  snapshots: z.array(anlikGoruntuSchema),
});
export type YmmDosyaDetay = z.output<typeof ymmDosyaDetaySchema>;

/**
 * The common settings are spread first, so a key written below them wins over one of the same
 * name. Each file comes with its counts and its last snapshot, null if none has been taken, which
 * lets a list be drawn without loading the details.
 */
export const ymmDosyalar = defineProcedure({
  ...TESVIK_READ,
  name: 'ymm.dosyalar',
  description: 'YMM dosyalarını hazır ve açık kalemleriyle, son anlık görüntüleriyle verir.',
  input: scopeInput,
  output: z.object({
    headline: z.string(),
    attention: textsSchema,
    next: textsSchema,
    files: z.array(
      z.object({
        file: ymmDosyaSchema,
        companyName: z.string(),
        itemCount: z.int(),
        ready: z.int(),
        open: z.int(),
        headline: z.string(),
        lastSnapshot: anlikGoruntuSchema.nullable(),
      }),
    ),
    disclaimer: z.string(),
  }),
});
/**
 * Reads the type from the procedure's own output, as this one is declared inline and has no schema
 * constant to refer to.
 */
export type YmmDosyalarView = z.output<typeof ymmDosyalar.output>;

/**
 * Needs the company fields as well as the file id, not the id alone.
 */
export const ymmDosyaDetay = defineProcedure({
  ...TESVIK_READ,
  name: 'ymm.dosyaDetay',
  description:
    'Bir YMM dosyasının kalemlerini beyan edilen tutarı, modülün kayıtlı sonucu ve belge durumuyla verir.',
  input: z.object({ ...companyInput, id: idSchema }),
  output: ymmDosyaDetaySchema,
});

/**
 * Spread into both save inputs so that one procedure can open and edit: id and version are none
 * for a new record and filled for an existing one. The schema does not tie the two together, so an
 * id without a version gets through it.
 */
const edited = { id: idOrNull, version: orNone(versionSchema) };

/**
 * Returns the stored file without its items. auditFields names keys of the input; title and note
 * are not among them, and a key renamed in the input must be renamed there as well.
 */
export const ymmDosyaKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ymm.dosyaKaydet',
  description: 'Bir şirketin yıllık beyannamesi için YMM dosyası açar ya da dosyanın bilgilerini düzeltir.',
  input: z.object({
    ...companyInput,
    ...edited,
    title: nameField('Dosya adı en az 3 karakter olmalıdır.', 3),
    taxKind,
    year: z.int(YEAR).min(2000, YEAR).max(2100, YEAR),
    periodId: idOrNull,
    phase: z.enum(YMM_FILE_PHASES),
    note: optionalText(1000),
  }),
  output: ymmDosyaSchema,
  auditFields: ['companyId', 'id', 'taxKind', 'year'],
});

/**
 * id is the saved line, fileId the file it belongs to and kalemId the item it is about. Tax kind
 * and year are not sent, since the file already holds them. Any kalemId of 1 to 20 characters
 * passes the schema, which does not compare it with a list of items.
 */
export const ymmKalemKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ymm.kalemKaydet',
  description: 'YMM dosyasındaki bir kalemin beyan edilen tutarını ve dayanak belgesini kaydeder.',
  input: z.object({
    ...companyInput,
    fileId: idSchema,
    ...edited,
    kalemId: z.string().min(1).max(20),
    declaredMinor: nullableMinor,
    docState: z.enum(YMM_DOC_STATES),
    docRef: optionalText(200),
    note: optionalText(1000),
  }),
  output: ymmKalemKaydiSchema,
  auditFields: ['companyId', 'fileId', 'kalemId'],
});

/**
 * One procedure for files and lines, told apart by the target from YMM_TARGETS. It answers with ok
 * alone, so a caller must load the record again to get its new state.
 */
export const ymmDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ymm.durumDegistir',
  description: 'YMM dosyasını ya da bir kalemini gerekçesiyle arşive alır veya yeniden etkinleştirir.',
  input: statusInput(YMM_TARGETS),
  output: z.object({ ok: z.literal(true) }),
});

/**
 * The snapshot has the same shape as those listed in the file's detail, so a caller can add the
 * answer to that list directly. The reason is a required part of the input.
 */
export const ymmDondur = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ymm.dondur',
  description: 'YMM dosyasının bugünkü hâlini sonradan değişmeyen bir anlık görüntü olarak saklar.',
  input: z.object({ ...companyInput, fileId: idSchema, reason: reasonSchema }),
  output: anlikGoruntuSchema,
  auditFields: ['companyId', 'fileId'],
});

/**
 * Spread last into uyumOperations; a new procedure for these files has to be added here to be part
 * of that list.
 */
export const ymmContracts = [
  ymmDosyalar,
  ymmDosyaDetay,
  ymmDosyaKaydet,
  ymmKalemKaydet,
  ymmDurumDegistir,
  ymmDondur,
] as const;
