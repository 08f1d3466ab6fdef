/*
 * Defines the records kept under a TÜBİTAK file, namely budget lines, report periods, claims with
 * their expense lines, and payments, together with the calls that save them. Each record has an
 * output schema, a type inferred from it and a save call that answers with that schema. Budget
 * lines, periods, claims and payments are saved with a fileId, while an expense line is saved with
 * a claimId and so needs its claim first. Archiving goes through one shared call at the end
 * instead of the save calls.
 */
import { z } from 'zod';
import {
  TKD_ADVISOR_REPORT_STATUSES,
  TKD_CLAIM_STATUSES,
  TKD_PAYMENT_DIRECTIONS,
  TKD_PAYMENT_STATES,
  TKD_REPORT_STATUSES,
  TKD_REVIEW_OUTCOMES,
  TKD_TARGETS,
} from '../../../tesvik/tubitak/codes.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  currencySchema,
  idSchema,
  monthSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  versionSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { ofFileSchema } from '../dosya/shared-parts.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  optionalDecimal,
  SUPPORT_WRITE,
  statusInput,
  supportRecordSchema,
  updateFields,
} from '../records.ts';
import { reportStatusRule } from './report-status-rule.ts';

/**
 * Trims before it measures, so an entry of spaces becomes empty and is refused. Budget lines and
 * claim lines share this rule, which keeps the limits on their class names alike.
 */
const expenseClass = z.string().trim().min(1, 'Gider sınıfını seçin.').max(200);

/**
 * Both amounts may be null, which is distinct from a budget of 0.
 */
export const tkdButceSchema = ofFileSchema.extend({
  revisionNo: z.int(),
  revisionDate: nullableText,
  revisionRef: nullableText,
  expenseClass: z.string(),
  budgetedMinor: nullableInt,
  boardAcceptedMinor: nullableInt,
});
/**
 * Inferred from the schema, so a field changed there changes here as well and the two can't drift
 * apart.
 */
export type TkdButceSatiri = z.output<typeof tkdButceSchema>;

/**
 * Given to both the integer check and the minimum, so 1.5 and -1 get the same message.
 */
const REVISION_NO = 'Revizyon numarası 0 ya da pozitif tam sayı olmalıdır.';

/**
 * Revision 0 is valid and stands for the budget in the application, so code that handles
 * revisionNo must not treat 0 as missing. The schema looks at one line by itself; it can't tell
 * whether the same class was already entered for that revision.
 */
export const tkdButceKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.butceKaydet',
  description:
    'Dosyanın bir revizyonundaki bir gider sınıfının bütçesini kaydeder. Revizyon 0 başvurudaki bütçedir.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    revisionNo: z.int(REVISION_NO).min(0, REVISION_NO),
    revisionDate: optionalDate,
    revisionRef: optionalText(120),
    expenseClass,
    budgetedMinor: nullableMinor,
    boardAcceptedMinor: nullableMinor,
  }),
  output: tkdButceSchema,
  auditFields: ['companyId', 'id', 'fileId', 'revisionNo', 'expenseClass'],
});

/**
 * The report and the advisor's report have separate statuses, template versions and references,
 * and either status may be null. draftGeneratedOn is returned here but is not a named field of
 * tkdDonemKaydet; tkdTaslakHazirla is the call that records a draft.
 */
export const tkdDonemSchema = ofFileSchema.extend({
  periodNo: z.int(),
  startOn: nullableText,
  endOn: nullableText,
  reportDueOn: nullableText,
  reportStatus: z.enum(TKD_REPORT_STATUSES).nullable(),
  reportTemplateVersion: nullableText,
  draftGeneratedOn: nullableText,
  signedOn: nullableText,
  submittedOn: nullableText,
  submissionRef: nullableText,
  advisorReportStatus: z.enum(TKD_ADVISOR_REPORT_STATUSES).nullable(),
  advisorReportTemplateVersion: nullableText,
  advisorReportDate: nullableText,
  advisorReportRef: nullableText,
});
export type TkdDonem = z.output<typeof tkdDonemSchema>;

/**
 * Periods count from 1, unlike budget revisions, which start at 0.
 */
const PERIOD_NO = 'Dönem numarası 1 ya da daha büyük tam sayı olmalıdır.';

/**
 * Period numbers from 1 to 200 are accepted. The rules that involve two or more fields are in the
 * refinement on the whole object, since a single field's schema can't see its neighbours.
 */
export const tkdDonemKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.donemKaydet',
  description:
    'Dosyanın bir rapor dönemini kaydeder. Uygulama rapor göndermez; gönderim, resmî sistemin kayıt numarasıyla yazılır.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      fileId: idSchema,
      periodNo: z.int(PERIOD_NO).min(1, PERIOD_NO).max(200, PERIOD_NO),
      startOn: optionalDate,
      endOn: optionalDate,
      reportDueOn: optionalDate,
      reportStatus: orNone(z.enum(TKD_REPORT_STATUSES)),
      reportTemplateVersion: optionalText(200),
      signedOn: optionalDate,
      submittedOn: optionalDate,
      submissionRef: optionalText(120),
      advisorReportStatus: orNone(z.enum(TKD_ADVISOR_REPORT_STATUSES)),
      advisorReportTemplateVersion: optionalText(200),
      advisorReportDate: optionalDate,
      advisorReportRef: optionalText(120),
    })
    .superRefine((period, issues) => {
      // These are the parsed values, after the trimming and conversion that the field schemas do.
      const { startOn, endOn } = period;
      // A period with one date or none passes, and so does one that starts and ends on the same
      // day. The dates are compared as text, which gives calendar order as long as the year comes
      // first and months and days have two digits: "2025-02-28" sorts before "2025-03-01".
      if (startOn && endOn && endOn < startOn)
        issueAt(issues, ['endOn'], 'Dönem bitişi başlangıçtan önce olamaz.');
      // Runs even when the dates above were refused, so the user sees those messages together. It
      // returns at once for an empty status or one outside the submitted ones; otherwise a missing
      // submission date and a missing reference each raise an issue on their own field.
      reportStatusRule(period, issues);
    }),
  output: tkdDonemSchema,
  auditFields: ['companyId', 'id', 'fileId', 'periodNo', 'reportStatus'],
});

/**
 * Takes no template version: the one in force is to be found behind the call, not chosen by the
 * caller. The id is that of the period, and the answer is the whole period again.
 */
export const tkdTaslakHazirla = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.taslakHazirla',
  description: 'Bir rapor dönemi için taslak hazırlandığını, geçerli şablon sürümüyle birlikte yazar.',
  input: z.object({ ...companyInput, id: idSchema, version: versionSchema }),
  output: tkdDonemSchema,
  auditFields: ['companyId', 'id'],
});

/**
 * periodId may be null, so a claim can exist without being tied to a report period. Code that
 * groups claims by period needs a place for those.
 */
export const tkdTalepSchema = ofFileSchema.extend({
  periodId: nullableText,
  claimNo: z.string(),
  claimStatus: z.enum(TKD_CLAIM_STATUSES),
  requestedOn: nullableText,
  reviewedOn: nullableText,
  decisionOn: nullableText,
  decisionRef: nullableText,
  entitledMinor: nullableInt,
});
export type TkdTalep = z.output<typeof tkdTalepSchema>;

/**
 * The entitled amount is entered from the decision letter, and null is allowed until there is one.
 * Don't fill it from the sum of the claim's lines. An omitted claimStatus becomes 'hazirlaniyor'
 * on updates too, so send the current status when editing a claim that is further along.
 */
export const tkdTalepKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.talepKaydet',
  description:
    'Bir destek talebini kaydeder. Hak edilen tutar yalnız karar yazısından girilir; uygulama hesaplamaz.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    periodId: idOrNull,
    claimNo: z.string().trim().min(1, 'Talep numarasını yazın.').max(60),
    claimStatus: z.enum(TKD_CLAIM_STATUSES).default('hazirlaniyor'),
    requestedOn: optionalDate,
    reviewedOn: optionalDate,
    decisionOn: optionalDate,
    decisionRef: optionalText(120),
    entitledMinor: nullableMinor,
  }),
  output: tkdTalepSchema,
  auditFields: ['companyId', 'id', 'fileId', 'claimNo', 'claimStatus'],
});

/**
 * Extends supportRecordSchema and adds companyId and claimId itself, where the other records here
 * extend ofFileSchema: a line is reached through its claim. The amount claimed, the amount paid
 * and the amounts that passed or failed the review are separate nullable fields, so one can be
 * known while another is still open.
 */
export const tkdTalepSatiriSchema = supportRecordSchema.extend({
  companyId: z.string(),
  claimId: z.string(),
  expenseId: nullableText,
  expenseClass: z.string(),
  expensePeriod: nullableText,
  description: nullableText,
  amountMinor: nullableInt,
  currency: nullableText,
  fxAmountMinor: nullableInt,
  fxRateText: nullableText,
  paidMinor: nullableInt,
  invoiceNo: nullableText,
  bankEvidenceRef: nullableText,
  payrollRef: nullableText,
  timesheetRef: nullableText,
  purchaseRef: nullableText,
  taxSgkEffectMinor: nullableInt,
  reviewOutcome: z.enum(TKD_REVIEW_OUTCOMES).nullable(),
  reviewedOkMinor: nullableInt,
  rejectedMinor: nullableInt,
  rejectReason: nullableText,
  auditOkMinor: nullableInt,
});
export type TkdTalepSatiri = z.output<typeof tkdTalepSatiriSchema>;

/**
 * Most fields may stay empty, so a line can be saved before its evidence or review is complete;
 * claimId and expenseClass are required. Nothing here compares the amounts with one another: a
 * line of 1000 with 700 accepted and 200 rejected passes this schema.
 */
export const tkdTalepSatiriKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.talepSatiriKaydet',
  description: 'Bir destek talebinin gider satırını kanıtları ve inceleme sonucuyla kaydeder.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    claimId: idSchema,
    expenseId: idOrNull,
    expenseClass,
    expensePeriod: orNone(monthSchema),
    description: optionalText(300),
    amountMinor: nullableMinor,
    currency: orNone(currencySchema),
    fxAmountMinor: nullableMinor,
    fxRateText: optionalDecimal,
    paidMinor: nullableMinor,
    invoiceNo: optionalText(120),
    bankEvidenceRef: optionalText(120),
    payrollRef: optionalText(120),
    timesheetRef: optionalText(120),
    purchaseRef: optionalText(120),
    taxSgkEffectMinor: nullableMinor,
    reviewOutcome: orNone(z.enum(TKD_REVIEW_OUTCOMES)),
    reviewedOkMinor: nullableMinor,
    rejectedMinor: nullableMinor,
    rejectReason: optionalText(500),
    auditOkMinor: nullableMinor,
  }),
  output: tkdTalepSatiriSchema,
  auditFields: ['companyId', 'id', 'claimId', 'expenseClass'],
});

/**
 * Direction is required here although the save call lets it be empty, so it has to be settled
 * before the record is returned. cashflowItemId is null for a payment without an item in the cash
 * plan.
 */
export const tkdOdemeSchema = ofFileSchema.extend({
  claimId: nullableText,
  kind: z.string(),
  direction: z.enum(TKD_PAYMENT_DIRECTIONS),
  state: z.enum(TKD_PAYMENT_STATES),
  label: z.string(),
  amountMinor: nullableInt,
  dueOn: nullableText,
  paidOn: nullableText,
  reference: nullableText,
  cashflowItemId: nullableText,
});
export type TkdOdeme = z.output<typeof tkdOdemeSchema>;

/**
 * The kind is text of up to 40 characters here, not an enum, so this schema doesn't check that it
 * is a known kind. An omitted state becomes 'beklenen', also on an update: editing a paid payment
 * without sending its state would pass on 'beklenen'.
 */
export const tkdOdemeKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.odemeKaydet',
  description:
    'Dosyanın avans, dönem ödemesi, mahsup, teminat ya da iade kaydını yazar. Nakit planındaki kalemi onunla birlikte değişir.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    fileId: idSchema,
    claimId: idOrNull,
    kind: z.string().trim().min(1, 'Ödeme türünü seçin.').max(40),
    /** By default the kind's own. */
    direction: orNone(z.enum(TKD_PAYMENT_DIRECTIONS)),
    state: z.enum(TKD_PAYMENT_STATES).default('beklenen'),
    label: z.string().trim().min(1, 'Açıklama yazın.').max(200),
    amountMinor: nullableMinor,
    dueOn: optionalDate,
    paidOn: optionalDate,
    reference: optionalText(120),
  }),
  output: tkdOdemeSchema,
  auditFields: ['companyId', 'id', 'fileId', 'kind', 'state'],
});

/**
 * One call serves the file and its records; the target tells which kind of record the id belongs
 * to, and so it is audited along with the id. The answer holds no record, so a caller that shows
 * one has to load it again.
 */
export const tkdDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'tkd.durumDegistir',
  description: 'TÜBİTAK dosyasını ya da bir kaydını arşive alır veya yeniden etkinleştirir.',
  input: statusInput(TKD_TARGETS),
  output: z.object({ ok: z.literal(true) }),
  auditFields: ['companyId', 'target', 'id', 'status'],
});
