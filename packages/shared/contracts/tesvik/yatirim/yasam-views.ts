// How far incentive certificates have come, and what a planned investment could get.
import { z } from 'zod';
import { TECHNOLOGY_CLASSES } from '../../../tesvik/veri/technology-classes.ts';
import { INCENTIVE_LEVELS } from '../../../tesvik/yatirim/belge/evaluate.ts';
import { ELIGIBILITY_OUTCOMES } from '../../../tesvik/yatirim/uygunluk/evaluate.ts';
import { LIFECYCLE_EVENT_KINDS } from '../../../tesvik/yatirim/yasam/event-kinds.ts';
import { STAGE_STATUSES } from '../../../tesvik/yatirim/yasam/events.ts';
import { LIFECYCLE_STAGES, type StageCode } from '../../../tesvik/yatirim/yasam/stages.ts';
import { SUPPORT_TYPES } from '../../../tesvik/yatirim/yasam/support-types.ts';
import { CERTIFICATE_STATUSES } from '../../../vergi/tesvik/certificates.ts';
import { TESVIK_PROGRAMLARI } from '../../../vergi/tesvik-input.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText } from '../../fields.ts';
import { companyInput, idOrNull, nullableInt } from '../records.ts';
import {
  assessmentPreviewInput,
  tesvikYasamKayitContracts,
  yasamEmploymentSchema,
  yasamEventSchema,
  yasamLinkSchema,
  yasamMachineSchema,
  yasamSupportSchema,
} from './yasam-records.ts';

/**
 * Spread first into the contracts below, so a key written out in a contract would win over it. `as
 * const` keeps 'read' and 'tesvik' as literal types; without it both would widen to string.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;
/**
 * Zod schemas aren't changed by use, so one array schema can stand under many field names. An
 * empty list is valid; null isn't.
 */
const texts = z.array(z.string());
const level = z.enum(INCENTIVE_LEVELS);
/**
 * Built from the stage list itself, so a stage added there is accepted here at once. The cast
 * names a tuple of one only to give z.enum the element type: StageCode is the whole union, so the
 * inferred type covers it, while at run time the enum holds each code that map returned.
 */
const stageCode = z.enum(LIFECYCLE_STAGES.map(({ code }) => code) as [StageCode]);
/**
 * The E-TUYS items use this constant in shorthand, so its name is also the name of a field in the
 * answer; renaming it would rename that field. The same holds for `level` above.
 */
const stageStatus = z.enum(STAGE_STATUSES);

/**
 * A plain object of fields rather than a z.object, so that it can be spread into a larger shape.
 * The overview's cards and the detail's top level both take it, which keeps the two screens on the
 * same four fields. z.int() takes 3 and refuses 2.5; the two counts aren't compared with each
 * other here.
 */
const progress = {
  headline: z.string(),
  level,
  doneCount: z.int(),
  applicableCount: z.int(),
};

/**
 * One flat card per certificate, with the company's name on it because the answer may span several
 * companies. `currentStage` is display text, unlike `current` in the detail, which is a stage
 * code; don't compare the two. A card carries only the number of risks and the first message, and
 * the full list comes from the detail. Certificates can't show assessments that have none, so
 * those are counted beside the cards.
 */
export const yasamOverview = defineProcedure({
  ...READ,
  name: 'tesvikYasam.overview',
  description:
    'Arşivde olmayan teşvik belgelerinin hangi aşamada olduğunu ve uyarılarını verir; şirket verilmezse kullanıcının bütün şirketlerininkini.',
  input: z.object({ companyId: idOrNull }),
  output: z.object({
    asOf: z.string(),
    headline: z.string(),
    cards: z.array(
      z.object({
        certificateId: z.string(),
        companyId: z.string(),
        companyName: z.string(),
        certificateNo: z.string(),
        subject: nullableText,
        status: z.enum(CERTIFICATE_STATUSES),
        ...progress,
        /** The stage's name. */
        currentStage: z.string(),
        riskCount: z.int(),
        /** The gravest one. */
        firstRisk: nullableText,
        /** What is to be done next. */
        nextStep: nullableText,
        supportCount: z.int(),
      }),
    ),
    assessmentsWithoutCertificate: z.int(),
  }),
});
/**
 * Taken from the schema, so a field changed there reaches the code that uses this type at the next
 * type check.
 */
export type YasamOzeti = z.output<typeof yasamOverview.output>;

/**
 * The same five figures serve one support and the totals over the supports. Sharing the shape
 * means a figure added here must be supplied in both places.
 */
const supportFigures = {
  estimated: figureDtoSchema,
  approved: figureDtoSchema,
  earned: figureDtoSchema,
  used: figureDtoSchema,
  collected: figureDtoSchema,
};

/**
 * The whole certificate in one answer. `current` is a code meant to be looked up in `stages`.
 * Supports come in two forms: `supports` wraps each record with its name, figures, warnings and
 * links, while `cancelledSupports` holds bare records. The lists in `machineSummary` are texts,
 * not machine ids, so they can be shown but not joined back to `machines`. In `employmentSummary`
 * a null `met` is a third answer beside true and false, so test it for null before treating it as
 * a failure.
 */
export const yasamDetail = defineProcedure({
  ...READ,
  name: 'tesvikYasam.detail',
  description:
    'Bir teşvik belgesinin aşamalarını, uyarılarını, sonraki adımlarını, E-TUYS hazırlık listesini ve bütün yaşam döngüsü kayıtlarını verir.',
  input: z.object({ ...companyInput, certificateId: idSchema }),
  output: z.object({
    asOf: z.string(),
    certificate: z.object({
      id: z.string(),
      companyId: z.string(),
      companyName: z.string(),
      certificateNo: z.string(),
      subject: nullableText,
      status: z.enum(CERTIFICATE_STATUSES),
      applicationDate: nullableText,
      currency: z.string(),
    }),
    /** From the first record that knows it. */
    application: z.object({ date: nullableText, ref: nullableText }),
    ...progress,
    current: stageCode,
    stages: z.array(
      z.object({
        code: stageCode,
        name: z.string(),
        status: stageStatus,
        detail: z.string(),
        evidence: texts,
      }),
    ),
    risks: z.array(z.object({ code: z.string(), level: z.enum(['dikkat', 'risk']), message: z.string() })),
    note: z.string(),
    nextActions: z.array(z.object({ label: z.string(), detail: z.string() })),
    etuys: z.object({
      note: z.string(),
      readyCount: z.int(),
      total: z.int(),
      items: z.array(
        z.object({
          code: z.string(),
          title: z.string(),
          stage: stageCode,
          prepare: z.string(),
          userStep: z.string(),
          ready: z.boolean(),
          readyDate: nullableText,
          stageStatus,
        }),
      ),
    }),
    /** The active supports with their links, cancelled ones too. */
    supports: z.array(
      z.object({
        record: yasamSupportSchema,
        name: z.string(),
        ...supportFigures,
        warnings: texts,
        links: z.array(yasamLinkSchema),
      }),
    ),
    supportTotals: z.object(supportFigures),
    combinations: z.array(
      z.object({
        a: z.enum(SUPPORT_TYPES),
        b: z.enum(SUPPORT_TYPES),
        verdict: z.enum(['evet', 'hayir', 'dogrulanmali', 'kullanici_notu']),
        message: z.string(),
      }),
    ),
    cancelledSupports: z.array(yasamSupportSchema),
    /** The records of every status. */
    events: z.array(yasamEventSchema),
    machines: z.array(yasamMachineSchema),
    machineSummary: z.object({
      count: z.int(),
      yerliCount: z.int(),
      ithalCount: z.int(),
      total: figureDtoSchema,
      yerliTotal: figureDtoSchema,
      ithalTotal: figureDtoSchema,
      invoicedCount: z.int(),
      paidCount: z.int(),
      withoutInvoice: texts,
      withoutPayment: texts,
      overduePayment: texts,
      beforeApplication: texts,
      changedOutlays: texts,
    }),
    employment: z.array(yasamEmploymentSchema),
    employmentSummary: z.object({
      latest: z
        .object({ id: z.string(), asOfDate: z.string(), committed: z.int(), actual: nullableInt })
        .nullable(),
      met: z.boolean().nullable(),
      gap: nullableInt,
    }),
  }),
});
export type YasamDongusu = z.output<typeof yasamDetail.output>;

/**
 * The code is a plain string and not an enum, so the compiler can't check that a caller handles
 * each value of the lists that use this.
 */
const choice = z.object({ code: z.string(), label: z.string() });

/**
 * The codes are checked against the same constants that the records use, so the lists offered to a
 * user can't hold a code the enums would refuse. The two `choice` lists are the exception, their
 * codes being free strings. The input is an empty object: the answer depends on no company or
 * certificate.
 */
export const yasamReference = defineProcedure({
  ...READ,
  name: 'tesvikYasam.reference',
  description: 'Yaşam döngüsünün aşama, destek türü, olay türü ve seçenek listelerini verir.',
  input: z.object({}),
  output: z.object({
    stages: z.array(
      z.object({ code: stageCode, name: z.string(), meaning: z.string(), needsOfficial: z.boolean() }),
    ),
    supportTypes: z.array(
      z.object({
        code: z.enum(SUPPORT_TYPES),
        name: z.string(),
        basis: z.string(),
        meaning: z.string(),
        periodLimitNote: z.string(),
        /** Rests on spendings. */
        expenseBased: z.boolean(),
      }),
    ),
    eventKinds: z.array(
      z.object({ code: z.enum(LIFECYCLE_EVENT_KINDS), label: z.string(), official: z.boolean() }),
    ),
    etuysNote: z.string(),
    naceClassifications: z.array(choice),
    scales: z.array(choice),
  }),
});

/**
 * Carries no audit mark, in keeping with a comparison that stores nothing. Each program has two
 * outcomes from the same set, `outcome` and `engineOutcome`, and they may differ, so a reader must
 * choose the right one. `met` and `technologyClass` can be null, which is not the same as false or
 * a refusal. The schema doesn't fix the number of programs.
 */
export const yasamAssessmentPreview = defineProcedure({
  ...READ,
  name: 'tesvikYasam.assessmentPreview',
  description:
    'Planlanan yatırımı bölgesine, NACE koduna ve asgari tutara göre beş programla karşılaştırır; hiçbir kayıt oluşturmaz.',
  input: assessmentPreviewInput,
  output: z.object({
    headline: z.string(),
    level,
    region: figureDtoSchema,
    gate: z.object({
      allowed: z.boolean(),
      technologyClass: z.enum(TECHNOLOGY_CLASSES).nullable(),
      missing: texts,
    }),
    minimumInvestment: z.object({
      met: z.boolean().nullable(),
      required: figureDtoSchema,
      entered: figureDtoSchema,
    }),
    programs: z.array(
      z.object({
        program: z.enum(TESVIK_PROGRAMLARI),
        name: z.string(),
        outcome: z.enum(ELIGIBILITY_OUTCOMES),
        engineOutcome: z.enum(ELIGIBILITY_OUTCOMES),
        contributionRate: figureDtoSchema,
        contribution: figureDtoSchema,
        reasons: texts,
      }),
    ),
    warnings: texts,
    disclaimer: z.string(),
  }),
});
export type YasamOnizlemesi = z.output<typeof yasamAssessmentPreview.output>;

/**
 * `as const` makes this a tuple in which each contract keeps its own input and output types; a
 * plain array would blend them into one union. A contract declared above but left out here isn't
 * part of the list.
 */
export const tesvikYasamContracts = [
  ...tesvikYasamKayitContracts,
  yasamAssessmentPreview,
  yasamDetail,
  yasamOverview,
  yasamReference,
] as const;
