// The records of an incentive certificate's way from application to completion.
import { z } from 'zod';
import { ENTERPRISE_SCALES, NACE_CLASSIFICATIONS } from '../../../tesvik/veri/assessment-choices.ts';
import { MACHINE_ORIGINS, PAID_IN } from '../../../tesvik/yatirim/records.ts';
import { eligibilityInputSchema, regionSchema } from '../../../tesvik/yatirim/uygunluk/input.ts';
import { LIFECYCLE_EVENT_KINDS } from '../../../tesvik/yatirim/yasam/event-kinds.ts';
import { SUPPORT_LINK_KINDS, type SupportLinkKind } from '../../../tesvik/yatirim/yasam/link-kinds.ts';
import { SUPPORT_TYPES } from '../../../tesvik/yatirim/yasam/support-types.ts';
import { TESVIK_PROGRAMLARI } from '../../../vergi/tesvik-input.ts';
import { minorSchema, nullableMinor, positiveMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  requiredDate,
  versionSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { companyInput, idOrNull, nullableInt, PERIOD_EXEMPT } from '../records.ts';

/**
 * Defines the records kept along a certificate's life, from events, machines, headcounts and
 * supports to the links of a support, and the assessments that may come before any certificate.
 * Most kinds follow one pattern: a contract that adds or saves, and one that changes the status
 * with a reason, both returning the same record shape. There is no contract for deleting; a record
 * is taken out of use through its status. The shared field objects at the top are spread into the
 * inputs, so a change there reaches many procedures at once.
 */
const WRITE = { module: 'tesvik', audit: true, periodExempt: PERIOD_EXEMPT } as const;
/**
 * Also used by the save procedures when they add a record, so adding a machine, headcount, support
 * or assessment asks for the edit permission, not for create.
 */
const SAVE = { ...WRITE, permission: 'edit' } as const;
/**
 * For events and links, which have no save procedure: once added, their content stays as it is and
 * only the status can change.
 */
const ADD = { ...WRITE, permission: 'create' } as const;

/**
 * Object.keys is typed as a list of plain strings, which would lose the union of kinds. The cast
 * to a one-element tuple only satisfies the type checker; at run time the enum holds every key, so
 * a kind added to SUPPORT_LINK_KINDS is accepted here without a change.
 */
const linkKind = z.enum(Object.keys(SUPPORT_LINK_KINDS) as [SupportLinkKind]);
const supportType = z.enum(SUPPORT_TYPES, 'Destek türünü seçin.');

const ofCertificate = { ...companyInput, certificateId: idSchema };
/** Without an id a record is added. */
const saved = { ...ofCertificate, id: idOrNull, version: orNone(versionSchema) };
/**
 * Carries no certificate id, since the record's own id is enough to find it. The version must be
 * sent as well, so the caller needs to have read the record before changing its status.
 */
const statusInput = z.object({
  ...companyInput,
  id: idSchema,
  version: versionSchema,
  status: z.enum(['aktif', 'iptal']),
  reason: reasonSchema,
});

/**
 * Base of the records that can be cancelled. Assessments do not build on it, because they are
 * archived instead.
 */
const record = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  status: z.enum(['aktif', 'iptal']),
  note: nullableText,
});
/**
 * Links stay on the plain record: they belong to a support and reach the certificate through it.
 */
const underCertificate = record.extend({ certificateId: z.string() });

/**
 * officialConfirmed appears only in the output, so a client cannot set it. It follows from the
 * official number and date together; an event with a number but no date does not count as
 * confirmed.
 */
export const yasamEventSchema = underCertificate.extend({
  kind: z.enum(LIFECYCLE_EVENT_KINDS),
  eventDate: z.string(),
  officialRef: nullableText,
  officialDate: nullableText,
  officialConfirmed: z.boolean(),
  itemCode: nullableText,
  counterparty: nullableText,
  amountMinor: nullableInt,
  detail: nullableText,
});
export type YasamOlayi = z.output<typeof yasamEventSchema>;

/**
 * amountMinor is in the machine's own currency and amountTryMinor is its lira equivalent. For a
 * machine priced in TRY the save clears the second, so readers must take null there as "same as
 * the amount" and not as unknown.
 */
export const yasamMachineSchema = underCertificate.extend({
  origin: z.enum(MACHINE_ORIGINS),
  description: z.string(),
  gtip: nullableText,
  quantity: nullableInt,
  amountMinor: z.int(),
  currency: z.string(),
  amountTryMinor: nullableInt,
  invoiceNo: nullableText,
  invoiceDate: nullableText,
  paymentDate: nullableText,
  paidMinor: nullableInt,
  paidIn: z.enum(PAID_IN).nullable(),
  spendingId: nullableText,
});
export type YasamMakinesi = z.output<typeof yasamMachineSchema>;

/**
 * A null actualCount means that nobody has counted yet, while 0 means that nobody works there.
 */
export const yasamEmploymentSchema = underCertificate.extend({
  asOfDate: z.string(),
  committedCount: z.int(),
  actualCount: nullableInt,
  sourceNote: nullableText,
});
export type YasamIstihdami = z.output<typeof yasamEmploymentSchema>;

/**
 * The amounts follow a support from estimate through approval, earning and use to collection. Each
 * is nullable by itself, so a stage not yet reached stays null and must not be read as zero.
 */
export const yasamSupportSchema = underCertificate.extend({
  supportType: z.enum(SUPPORT_TYPES),
  basisNote: nullableText,
  periodStart: nullableText,
  periodEnd: nullableText,
  limitMinor: nullableInt,
  limitNote: nullableText,
  eligibleBaseMinor: nullableInt,
  combineNote: nullableText,
  estimatedMinor: nullableInt,
  approvedMinor: nullableInt,
  approvalRef: nullableText,
  approvalDate: nullableText,
  earnedMinor: nullableInt,
  usedMinor: nullableInt,
  collectedMinor: nullableInt,
});
export type YasamDestegi = z.output<typeof yasamSupportSchema>;

/**
 * refTable is not part of the add input; the caller gives only the kind and the id. Since refId
 * may be null but refLabel may not, a link can point to a source that is known by name alone.
 */
export const yasamLinkSchema = record.extend({
  supportId: z.string(),
  kind: linkKind,
  refTable: nullableText,
  refId: nullableText,
  refLabel: z.string(),
  amountMinor: nullableInt,
});
export type YasamBaglantisi = z.output<typeof yasamLinkSchema>;

/**
 * The official number and date are optional, so an event can be entered before its approval
 * arrives. The limit on cancelled certificates depends on the certificate's stored status, which
 * this input does not carry, so passing the schema does not mean the event will be accepted.
 */
export const yasamEventAdd = defineProcedure({
  ...ADD,
  name: 'tesvikYasam.eventAdd',
  description:
    'Belgeye yaşam döngüsü olayı ekler. Resmî olay yalnız onay numarası ve tarihiyle onaylı sayılır; iptal edilmiş belgeye yalnız iptal kararı ve geri alma eklenebilir.',
  input: z.object({
    ...ofCertificate,
    kind: z.enum(LIFECYCLE_EVENT_KINDS, 'Olay türünü seçin.'),
    eventDate: requiredDate('Olay tarihini seçin.'),
    officialRef: optionalText(100),
    officialDate: optionalDate,
    itemCode: optionalText(60),
    counterparty: optionalText(200),
    amountMinor: nullableMinor,
    detail: optionalText(1000),
    note: optionalText(1000),
  }),
  output: yasamEventSchema,
});

export const yasamEventStatus = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.eventStatus',
  description: 'Yaşam döngüsü olayını gerekçesiyle iptal eder ya da yeniden etkinleştirir.',
  input: statusInput,
  output: yasamEventSchema,
});

/**
 * Runs in three stages: defaults, then the cross-field check, then the transform. A missing
 * currency has already become TRY when the check sees it, and the transform then clears
 * amountTryMinor and paidIn for TRY, whatever was typed. A quantity of 0 is allowed, a negative or
 * fractional one is not.
 */
export const yasamMachineSave = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.machineSave',
  description: 'Belgenin makine listesine kalem ekler ya da kalemi düzeltir.',
  input: z
    .object({
      ...saved,
      origin: z.enum(MACHINE_ORIGINS).default('yerli'),
      description: z
        .string()
        .trim()
        .min(1, 'Makine adını yazın.')
        .max(300, 'En fazla 300 karakter yazılabilir.'),
      gtip: optionalText(20),
      quantity: orNone(z.int('Adet tam sayı olmalıdır.').min(0, 'Adet tam sayı olmalıdır.')),
      amountMinor: positiveMinor('Makine tutarını yazın.'),
      currency: currencySchema.default('TRY'),
      amountTryMinor: nullableMinor,
      invoiceNo: optionalText(60),
      invoiceDate: optionalDate,
      paymentDate: optionalDate,
      paidMinor: nullableMinor,
      paidIn: orNone(z.enum(PAID_IN)),
      spendingId: idOrNull,
      note: optionalText(1000),
    })
    .superRefine(({ currency, paidIn, amountTryMinor }, issues) => {
      // A payment in lira cannot be compared with a price in another currency unless the lira
      // equivalent is known. A EUR machine with paidIn "tl" and no equivalent is refused; the same
      // machine with no paidIn passes. An equivalent of 0 counts as given, since the test is for
      // null.
      if (currency !== 'TRY' && paidIn === 'tl' && amountTryMinor === null)
        issueAt(issues, ['amountTryMinor'], 'TL ödemenin tamamlandığını görmek için TL karşılığını yazın.');
    })
    .transform((machine) =>
      machine.currency === 'TRY' ? { ...machine, amountTryMinor: null, paidIn: null } : machine,
    ),
  output: yasamMachineSchema,
});

export const yasamMachineStatus = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.machineStatus',
  description: 'Makine kalemini gerekçesiyle iptal eder ya da yeniden etkinleştirir.',
  input: statusInput,
  output: yasamMachineSchema,
});

/**
 * Gives the same message for a missing value, a fraction and a negative number, so 3.5 and -1 read
 * alike to the user. Zero is accepted.
 */
const headcount = (message: string) => z.int(message).min(0, message);

/**
 * The commitment is required but the actual count is not, so the promise can be saved before
 * anyone counts. A count that is given still goes through the same check.
 */
export const yasamEmploymentSave = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.employmentSave',
  description: 'Belgedeki istihdam taahhüdüyle fiilen çalışan sayısını bir tarih için kaydeder.',
  input: z.object({
    ...saved,
    asOfDate: requiredDate('Sayım tarihini seçin.'),
    committedCount: headcount('Taahhüt edilen çalışan sayısını yazın.'),
    actualCount: orNone(headcount('Çalışan sayısı tam sayı olmalıdır.')),
    sourceNote: optionalText(300),
    note: optionalText(1000),
  }),
  output: yasamEmploymentSchema,
});

export const yasamEmploymentStatus = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.employmentStatus',
  description: 'İstihdam kaydını gerekçesiyle iptal eder ya da yeniden etkinleştirir.',
  input: statusInput,
  output: yasamEmploymentSchema,
});

/**
 * supportType has to be sent on every save, even though it may not change later. That rule, and
 * the one about a single active record per type, need the stored records, so they cannot be
 * settled by this schema; only the approval and the dates are checked here.
 */
export const yasamSupportSave = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.supportSave',
  description:
    'Belgedeki bir desteği tahminden tahsile kadar izleyen kaydı ekler ya da düzeltir. Bir destek türünün belgede tek etkin kaydı olur; türü sonradan değişmez.',
  input: z
    .object({
      ...saved,
      supportType,
      basisNote: optionalText(500),
      periodStart: optionalDate,
      periodEnd: optionalDate,
      limitMinor: nullableMinor,
      limitNote: optionalText(500),
      eligibleBaseMinor: nullableMinor,
      combineNote: optionalText(500),
      estimatedMinor: nullableMinor,
      approvedMinor: nullableMinor,
      approvalRef: optionalText(100),
      approvalDate: optionalDate,
      earnedMinor: nullableMinor,
      usedMinor: nullableMinor,
      collectedMinor: nullableMinor,
      note: optionalText(1000),
    })
    .superRefine(({ approvedMinor, approvalRef, approvalDate, periodStart, periodEnd }, issues) => {
      // Compares with null and not by truth, so an approved amount of 0 needs its evidence too.
      // Both number and date must be there, but the issue is placed on approvalRef even when only
      // the date is missing.
      if (approvedMinor !== null && !(approvalRef && approvalDate))
        issueAt(issues, ['approvalRef'], 'Onaylanan tutar için resmî onay numarası ve onay tarihi gerekir.');
      // Compares the dates as they are, which is right as long as their text order is calendar
      // order, as in YYYY-MM-DD. A support that starts and ends on the same day passes, and so
      // does one with an open start or end.
      if (periodStart && periodEnd && periodEnd < periodStart)
        issueAt(issues, ['periodEnd'], 'Bitiş tarihi başlangıç tarihinden önce olamaz.');
    }),
  output: yasamSupportSchema,
});

/**
 * A record that was cancelled earlier may be barred from coming back, because another of the same
 * type can have been added in the meantime. That one must be cancelled first.
 */
export const yasamSupportStatus = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.supportStatus',
  description:
    'Destek kaydını gerekçesiyle iptal eder ya da yeniden etkinleştirir; aynı türde etkin bir kayıt varken etkinleşmez.',
  input: statusInput,
  output: yasamSupportSchema,
});

/**
 * The label is trimmed before its length is measured, so a label made only of spaces is refused.
 * The amount may stay empty when the link only shows where the counterpart is.
 */
export const yasamLinkAdd = defineProcedure({
  ...ADD,
  name: 'tesvikYasam.linkAdd',
  description: 'Destek kaydını muhasebe, bordro veya nakit planındaki karşılığına bağlar.',
  input: z.object({
    ...companyInput,
    supportId: idSchema,
    kind: linkKind,
    refId: idOrNull,
    refLabel: z
      .string()
      .trim()
      .min(1, 'Kaynağın adını yazın.')
      .max(200, 'En fazla 200 karakter yazılabilir.'),
    amountMinor: nullableMinor,
    note: optionalText(1000),
  }),
  output: yasamLinkSchema,
});

export const yasamLinkStatus = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.linkStatus',
  description: 'Destek bağlantısını gerekçesiyle iptal eder ya da yeniden etkinleştirir.',
  input: statusInput,
  output: yasamLinkSchema,
});

/**
 * Borrows the field schemas of the eligibility input, so what an assessment accepts and what the
 * eligibility rules expect cannot drift apart. The fields put together below serve both the save
 * and the preview.
 */
const asked = eligibilityInputSchema.shape;
/** What an assessment says of the planned investment. */
const plannedInvestment = {
  province: asked.province,
  district: asked.district,
  industrialZone: asked.industrialZone,
  ek5District: asked.ek5District,
  earthquakeZone: asked.earthquakeZone,
  /** Counts only without a province. */
  manualRegion: regionSchema,
  investmentKind: asked.investmentKind,
  investmentMinor: orNone(minorSchema),
  naceCode: asked.naceCode,
  naceClassification: z.enum(NACE_CLASSIFICATIONS).default('nace_rev2_1'),
  naceVerified: z.boolean().default(false),
  priorityClause: asked.priorityClause,
  declaredTechnology: asked.declaredTechnology,
  /** None compares all programmes. */
  targetProgram: orNone(z.enum(TESVIK_PROGRAMLARI)),
  priorityTopicDeclared: asked.priorityTopicDeclared,
  localTopicDeclared: asked.localTopicDeclared,
  usedAssets: asked.usedAssets,
  electricity: asked.electricity,
  financeInsurance: asked.financeInsurance,
  buildOperateModel: asked.buildOperateModel,
  preApplicationSpending: asked.preApplicationSpending,
  /** Its law holds for the investment. */
  applicationDate: optionalDate,
};

/**
 * The certificate fields are nullable because an assessment can exist before its certificate. The
 * two unwrap calls take the outer wrapper off the input fields, so a stored record is checked
 * against the inner schema itself.
 */
export const yasamAssessmentSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  companyName: z.string(),
  certificateId: nullableText,
  certificateNo: nullableText,
  title: z.string(),
  province: nullableText,
  district: nullableText,
  industrialZone: z.boolean(),
  ek5District: z.boolean(),
  earthquakeZone: z.boolean(),
  manualRegion: nullableInt,
  subject: nullableText,
  investmentKind: asked.investmentKind.unwrap(),
  investmentMinor: nullableInt,
  naceCode: nullableText,
  naceClassification: z.enum(NACE_CLASSIFICATIONS),
  naceVerified: z.boolean(),
  naceVerificationNote: nullableText,
  priorityClause: nullableText,
  declaredTechnology: asked.declaredTechnology.unwrap(),
  scale: z.enum(ENTERPRISE_SCALES).nullable(),
  targetProgram: z.enum(TESVIK_PROGRAMLARI).nullable(),
  priorityTopicDeclared: z.boolean(),
  localTopicDeclared: z.boolean(),
  usedAssets: z.boolean(),
  electricity: z.boolean(),
  financeInsurance: z.boolean(),
  buildOperateModel: z.boolean(),
  preApplicationSpending: z.boolean(),
  specialConditions: nullableText,
  applicationDate: nullableText,
  applicationRef: nullableText,
  status: z.enum(['aktif', 'arsiv']),
  note: nullableText,
});
export type YasamDegerlendirmesi = z.output<typeof yasamAssessmentSchema>;

/**
 * Leaving out includeArchived is the same as sending false, so a caller who wants archived
 * assessments must ask for them.
 */
export const yasamAssessments = defineProcedure({
  permission: 'read',
  module: 'tesvik',
  name: 'tesvikYasam.assessments',
  description: 'Kayıtlı yatırım değerlendirmelerini en yeniden başlayarak listeler.',
  input: z.object({ companyId: idOrNull, includeArchived: z.boolean().default(false) }),
  output: z.array(yasamAssessmentSchema),
});

/**
 * Saving without an id adds an assessment. certificateId can stay empty at first and be filled in
 * by a later save, which then sends the id and version of the existing record.
 */
export const yasamAssessmentSave = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.assessmentSave',
  description:
    'Planlanan yatırımın değerlendirme girdilerini kaydeder. Belge çıkınca değerlendirme belgeye bağlanır.',
  input: z.object({
    ...companyInput,
    id: idOrNull,
    version: orNone(versionSchema),
    certificateId: idOrNull,
    title: z
      .string()
      .trim()
      .min(1, 'Değerlendirmeye bir ad verin.')
      .max(200, 'En fazla 200 karakter yazılabilir.'),
    subject: optionalText(300),
    ...plannedInvestment,
    naceVerificationNote: optionalText(500),
    scale: orNone(z.enum(ENTERPRISE_SCALES)),
    specialConditions: optionalText(1000),
    applicationRef: optionalText(60),
    note: optionalText(1000),
  }),
  output: yasamAssessmentSchema,
});

/**
 * extend replaces the status key of the shared input, so "arsiv" is accepted here and "iptal" is
 * not.
 */
export const yasamAssessmentStatus = defineProcedure({
  ...SAVE,
  name: 'tesvikYasam.assessmentStatus',
  description: 'Değerlendirmeyi gerekçesiyle arşive alır ya da yeniden etkinleştirir.',
  input: statusInput.extend({ status: z.enum(['aktif', 'arsiv']) }),
  output: yasamAssessmentSchema,
});

/**
 * Holds only the planned investment. A plain z.object drops unknown keys, so when a whole
 * assessment form is sent, its title, scale and notes are removed and cannot affect the preview.
 */
export const assessmentPreviewInput = z.object(plannedInvestment);

/**
 * Holds procedures only; the preview input above is a bare schema and is exported by itself. A new
 * contract has to be added here too, or readers of this list will not see it.
 */
export const tesvikYasamKayitContracts = [
  yasamEventAdd,
  yasamEventStatus,
  yasamMachineSave,
  yasamMachineStatus,
  yasamEmploymentSave,
  yasamEmploymentStatus,
  yasamSupportSave,
  yasamSupportStatus,
  yasamLinkAdd,
  yasamLinkStatus,
  yasamAssessments,
  yasamAssessmentSave,
  yasamAssessmentStatus,
] as const;
