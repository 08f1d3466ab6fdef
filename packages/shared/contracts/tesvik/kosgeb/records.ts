/*
 * Defines what a KOSGEB application file, its credits and its support lines look like when read,
 * and what a caller may send to save or archive them. Each save pairs a strict input, with
 * trimming, limits and defaults, with a looser output schema that accepts what is stored. Credits
 * and support lines point to their file through fileId, so the file has to be saved first; a
 * support line may also name a credit or another line. The output schemas and procedures are
 * exported so that the read views can build on them.
 */
import { z } from 'zod';
import { SUPPORT_KINDS } from '../../../tesvik/destek/catalogue.ts';
import { BANK_STATUSES } from '../../../tesvik/destek/program/credit.ts';
import {
  KOS_STAGES,
  KOS_SUBPROGRAMS,
  KOS_SUPPORT_STATES,
  KOS_TARGETS,
} from '../../../tesvik/kosgeb/codes.ts';
import { KOS_TRAINING_LEVELS } from '../../../tesvik/kosgeb/training-levels.ts';
import { ENTERPRISE_SCALES } from '../../../tesvik/veri/assessment-choices.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText, orNone } from '../../fields.ts';
import { ofFileSchema } from '../dosya/shared-parts.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  SUPPORT_WRITE,
  statusInput,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/**
 * Three states: true, false, and null for a declaration that was not given. Testing it with a
 * plain `!value` would merge null with false and turn an unknown into a no.
 */
const declared = z.boolean().nullable();
/**
 * The same eight keys stand in the input of kosDosyaKaydet. A key added here alone could never be
 * saved through it, because z.object drops keys it does not know.
 */
const declaredFacts = {
  entrepreneurWomanOrYoung: declared,
  technoBadge: declared,
  fastGrowth: declared,
  equityPositive: declared,
  profitAnyPositive: declared,
  kosgebRecordActive: declared,
  industryRegistry: declared,
  assessmentReportDone: declared,
};

/**
 * Choices such as stage and subprogram are held to their code lists on reading too, so removing a
 * code from a list makes the stored files that use it fail this schema.
 */
export const kosDosyaSchema = supportRecordSchema.extend({
  companyId: z.string(),
  title: z.string(),
  programId: nullableText,
  versionId: nullableText,
  callId: nullableText,
  subprogram: z.enum(KOS_SUBPROGRAMS),
  stage: z.enum(KOS_STAGES),
  appliedOn: nullableText,
  decisionOn: nullableText,
  decisionRef: nullableText,
  endsOn: nullableText,
  foundedOn: nullableText,
  kobiClass: z.enum(ENTERPRISE_SCALES).nullable(),
  naceCode: nullableText,
  naceVerified: z.boolean(),
  partnershipPercent: nullableText,
  trainingLevel: z.enum(KOS_TRAINING_LEVELS).nullable(),
  ...declaredFacts,
  jurorScore: nullableInt,
  extraFacts: z.record(z.string(), z.boolean()),
});
export type KosDosya = z.output<typeof kosDosyaSchema>;

const PARTNERSHIP = 'Ortaklık payı 0-100 arasında olmalıdır.';
const SCORE = 'Jüri puanı 0-100 arasında tam sayı olmalıdır.';
/**
 * Input side of `declaredFacts`: an answer may be left out, which keeps unknown apart from no.
 */
const fact = orNone(z.boolean());

/**
 * The NACE pattern takes two digits and up to two further groups, dots optional: 62, 62.01 and
 * 620101 pass, 6 fails. The share is a string with a point and at most six decimals: 99.5 and
 * 100.0 pass, while 100.01 and 99,5 fail. The jury score is a whole number, so 85.5 fails. A key
 * of extraFacts starts with a letter and has at most 60 characters. Defaults also apply in an
 * update: leaving out naceVerified parses as false, not as unchanged.
 */
export const kosDosyaKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'kos.dosyaKaydet',
  description:
    'Bir KOSGEB başvurusunun dosyasını açar ya da günceller. Girilmeyen beyan bilinmiyor sayılır, hayır sayılmaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    title: z.string().trim().min(1, 'Dosya adını yazın.').max(200),
    programId: idOrNull,
    versionId: idOrNull,
    callId: idOrNull,
    subprogram: z.enum(KOS_SUBPROGRAMS, 'Alt programı seçin.'),
    stage: z.enum(KOS_STAGES).default('basvuru'),
    appliedOn: optionalDate,
    decisionOn: optionalDate,
    decisionRef: optionalText(120),
    endsOn: optionalDate,
    foundedOn: optionalDate,
    kobiClass: orNone(z.enum(ENTERPRISE_SCALES)),
    naceCode: orNone(
      z
        .string()
        .trim()
        .regex(/^\d{2}(\.?\d{1,2}){0,2}$/, 'NACE kodunu 62.01 ya da 62.01.01 biçiminde yazın.'),
    ),
    naceVerified: z.boolean().default(false),
    partnershipPercent: orNone(z.string().regex(/^(\d{1,2}(\.\d{1,6})?|100(\.0{1,6})?)$/, PARTNERSHIP)),
    trainingLevel: orNone(z.enum(KOS_TRAINING_LEVELS)),
    entrepreneurWomanOrYoung: fact,
    technoBadge: fact,
    fastGrowth: fact,
    equityPositive: fact,
    profitAnyPositive: fact,
    kosgebRecordActive: fact,
    industryRegistry: fact,
    assessmentReportDone: fact,
    jurorScore: orNone(z.int(SCORE).min(0, SCORE).max(100, SCORE)),
    extraFacts: z.record(z.string().regex(/^[A-Za-z]\w{0,59}$/), z.boolean()).default({}),
  }),
  output: kosDosyaSchema,
  auditFields: ['companyId', 'id', 'title', 'stage'],
});

/**
 * The basis KOSGEB accepts, the sum requested and the sum the bank allocates stay three separate
 * amounts. Each may be null, so a missing decision is not shown as zero.
 */
export const kosKrediSchema = ofFileSchema.extend({
  bankName: z.string(),
  kosgebBasisMinor: nullableInt,
  requestedMinor: nullableInt,
  bankAllocatedMinor: nullableInt,
  bankStatus: z.enum(BANK_STATUSES),
  termMonths: nullableInt,
  firstUseOn: nullableText,
  guaranteeNote: nullableText,
});
export type KosKredi = z.output<typeof kosKrediSchema>;

const TERM = 'Vade 1 ya da daha büyük tam sayı olmalıdır.';

/**
 * The amounts are checked one by one and not against each other, so an allocation below the
 * request is accepted. A term of 0 or 1.5 months fails with the same message; a term not yet known
 * can be left out. The audit fields name the bank and its status but none of the amounts.
 */
export const kosKrediKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'kos.krediKaydet',
  description:
    "Dosyanın bir kredisini KOSGEB'in kabul ettiği ve bankanın tahsis ettiği tutarla ayrı ayrı kaydeder.",
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    bankName: z.string().trim().min(1, 'Bankanın adını yazın.').max(120),
    kosgebBasisMinor: nullableMinor,
    requestedMinor: nullableMinor,
    bankAllocatedMinor: nullableMinor,
    bankStatus: z.enum(BANK_STATUSES).default('bekliyor'),
    termMonths: orNone(z.int(TERM).min(1, TERM)),
    firstUseOn: optionalDate,
    guaranteeNote: optionalText(500),
  }),
  output: kosKrediSchema,
  auditFields: ['companyId', 'id', 'fileId', 'bankName', 'bankStatus'],
});

/**
 * cashflowItemId and supportId appear only on the reading side. The save input has no such keys,
 * so a caller cannot set these links through it.
 */
export const kosSatirSchema = ofFileSchema.extend({
  creditId: nullableText,
  supportKind: z.enum(SUPPORT_KINDS),
  element: z.string(),
  state: z.enum(KOS_SUPPORT_STATES),
  baseMinor: nullableInt,
  officialAmountMinor: nullableInt,
  scoreText: nullableText,
  paidMinor: nullableInt,
  paidOn: nullableText,
  dueOn: nullableText,
  reference: nullableText,
  returnsLineId: nullableText,
  cashflowItemId: nullableText,
  supportId: nullableText,
});
export type KosSatir = z.output<typeof kosSatirSchema>;

/**
 * A line saved without a kind or state becomes `geri_odemesiz` and `beklenen`, in an update as
 * well, so send both when changing an existing line. The schema looks at each field alone: whether
 * creditId or returnsLineId belongs to the same file depends on stored data that it cannot see.
 */
export const kosDestekSatiriKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'kos.destekSatiriKaydet',
  description:
    'Dosyanın bir destek unsurunu kaydeder. Destek tutarı yalnız kurul kararından ya da Destek Ödeme Olurundan girilir; nakit planındaki kalemi onunla birlikte değişir.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    creditId: idOrNull,
    supportKind: z.enum(SUPPORT_KINDS).default('geri_odemesiz'),
    element: z.string().trim().min(1, 'Destek unsurunu yazın.').max(200),
    state: z.enum(KOS_SUPPORT_STATES).default('beklenen'),
    baseMinor: nullableMinor,
    officialAmountMinor: nullableMinor,
    scoreText: optionalText(60),
    paidMinor: nullableMinor,
    paidOn: optionalDate,
    dueOn: optionalDate,
    reference: optionalText(120),
    /** The paid line whose money goes back to KOSGEB. */
    returnsLineId: idOrNull,
  }),
  output: kosSatirSchema,
  auditFields: ['companyId', 'id', 'fileId', 'supportKind', 'state'],
});

/**
 * KOS_TARGETS decides which of the file's records `target` may name. The answer is just ok,
 * without a new version, so a caller that goes on editing should read the record again.
 */
export const kosDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'kos.durumDegistir',
  description: 'KOSGEB dosyasını, kredisini ya da destek satırını arşive alır veya yeniden etkinleştirir.',
  input: statusInput(KOS_TARGETS),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['companyId', 'target', 'id', 'status'],
});
