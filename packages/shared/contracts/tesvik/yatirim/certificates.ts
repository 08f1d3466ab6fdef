// Investment incentive certificates with their spendings, and DIIB permits.
import { z } from 'zod';
import { INCENTIVE_LEVELS } from '../../../tesvik/yatirim/belge/evaluate.ts';
import {
  CERTIFICATE_REGIMES,
  type CertificateRegime,
  DIIB_STATUSES,
  SPENDING_KINDS,
  SPENDING_TAGS,
} from '../../../tesvik/yatirim/records.ts';
import { regionSchema } from '../../../tesvik/yatirim/uygunluk/input.ts';
import { CERTIFICATE_STATUSES, mixedUpRates, POOL_BASES } from '../../../vergi/tesvik/certificates.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { minorSchema, nullableMinor, positiveMinor, rateSchema, zeroMinor } from '../../amounts.ts';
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
  yilSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { companyInput, PERIOD_EXEMPT } from '../records.ts';

const READ = { permission: 'read', module: 'tesvik' } as const;
/**
 * Leaves out the permission on purpose of use: each write below adds its own, 'create' for
 * additions and 'edit' for changes and status changes.
 */
const WRITE = { module: 'tesvik', audit: true, periodExempt: PERIOD_EXEMPT } as const;

/**
 * Spread into the evaluations of both certificates and DIIB permits, so one display of level and
 * comments can serve the two.
 */
const judgement = { level: z.enum(INCENTIVE_LEVELS), comments: z.array(z.string()) };

/** The records of one company, or of all that the user may see. */
const listInput = z.object({ companyId: orNone(idSchema), includeArchived: z.boolean().default(false) });

/**
 * Points to a stored record for updates and status changes. Additions don't use it, as they have
 * no id or version yet.
 */
const recordRef = { ...companyInput, id: idSchema, version: versionSchema };

/**
 * Trimmed first, so spaces around a number neither count toward the 60 characters nor make two
 * entries differ. Certificates and DIIB permits share it.
 */
const certificateNo = z
  .string()
  .trim()
  .min(1, 'Belge numarasını yazın.')
  .max(60, 'En fazla 60 karakter yazılabilir.');

/**
 * The three types here name just the fields that a check reads. Because of this a DIIB permit,
 * which has dates but no rates, can go through the same date check as a certificate.
 */
type Term = { startDate: string | null; endDate: string | null };
type Rates = { regime: CertificateRegime; contributionRate: string; discountRate: string };
type Left = { leftContributionMinor: number | null; leftContributionYear: number | null };

/**
 * Runs the checks that need more than one field, for both adding and updating. It doesn't stop at
 * the first problem, so the user can get the messages on dates, rates and leftover contribution
 * together.
 */
function checkCertificate(certificate: Term & Left & Rates, issues: z.RefinementCtx): void {
  endsAfterStart(certificate, issues);
  const { regime, contributionRate, discountRate } = certificate;
  // mixedUpRates gives the message to show, or something falsy when the rates are in order.
  // Certificates under the regime 'diger' are exempt from this comparison.
  const mixedUp = regime === 'diger' ? null : mixedUpRates(contributionRate, discountRate);
  if (mixedUp) issueAt(issues, ['contributionRate'], mixedUp);
  const { leftContributionMinor: left, leftContributionYear: year } = certificate;
  // Compares with null because 0 is a real answer here: nothing was left. A leftover of 0 with a
  // year passes, 0 without a year is refused, and two nulls pass. A plain truth test would take 0
  // for a missing amount.
  if (left !== null && year === null)
    issueAt(issues, ['leftContributionYear'], 'Kalan katkının hangi yıldan kaldığını yazın.');
  // The reverse case: a year by itself doesn't say whether nothing was left or the amount was
  // forgotten, so the user has to enter 0 explicitly.
  if (left === null && year !== null)
    issueAt(issues, ['leftContributionMinor'], 'O yıldan kalan katkıyı yazın; kalmadıysa 0 yazın.');
}

/**
 * Takes a value and the refinement context, so it can be handed straight to superRefine for DIIB
 * permits as well as called from checkCertificate.
 */
function endsAfterStart({ startDate, endDate }: Term, issues: z.RefinementCtx): void {
  // An open start or end passes, and so do equal dates. With year-first text dates, an end of
  // "2025-12-31" against a start of "2026-01-05" is decided at the fourth character, 5 before 6,
  // and is refused.
  if (startDate && endDate && endDate < startDate)
    issueAt(issues, ['endDate'], 'Bitiş tarihi başlangıç tarihinden önce olamaz.');
}

/**
 * The currency is part of the answer but is not among spendingFields, so it isn't entered with the
 * spending. When editing, fill the form from storedTags: saving the shorter tags list back would
 * lose what the user had entered.
 */
export const tesvikSpendingSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  certificateId: z.string(),
  spentOn: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  kind: z.enum(SPENDING_KINDS),
  description: nullableText,
  /** The supports that count it for this certificate. */
  tags: z.array(z.enum(SPENDING_TAGS)),
  /** Those that were entered; `tags` leaves out what was spent before the application or after the end. */
  storedTags: z.array(z.enum(SPENDING_TAGS)),
  exclusionReason: z.enum(['basvuru_oncesi', 'belge_sonrasi', 'kapsam_disi']).nullable(),
  status: z.enum(['aktif', 'arsiv']),
  note: nullableText,
});
export type TesvikHarcamasi = z.output<typeof tesvikSpendingSchema>;

/**
 * The spendings may be just part of what spendingCount counts, so take totals from the evaluation
 * and don't add up this list. The leftover contribution and its year are either both null or both
 * set when they come from the inputs below, which checkCertificate enforces.
 */
export const tesvikCertificateSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  companyName: z.string(),
  certificateNo: z.string(),
  decisionRef: nullableText,
  subject: nullableText,
  region: z.int().nullable(),
  investmentMinor: z.int(),
  currency: z.string(),
  contributionRate: z.string(),
  discountRate: z.string(),
  startDate: nullableText,
  endDate: nullableText,
  regime: z.enum(CERTIFICATE_REGIMES),
  applicationDate: nullableText,
  issueDate: nullableText,
  revisionDate: nullableText,
  completionVisaDate: nullableText,
  usedContributionMinor: z.int(),
  leftContributionMinor: z.int().nullable(),
  leftContributionYear: z.int().nullable(),
  status: z.enum(CERTIFICATE_STATUSES),
  note: nullableText,
  /** The newest ones; `tesvik.spendings` gives those that follow. */
  spendings: z.array(tesvikSpendingSchema),
  spendingCount: z.int(),
  evaluation: z.object({
    spendingTotal: figureDtoSchema,
    eligibleSpending: figureDtoSchema,
    taxBasisSpending: figureDtoSchema,
    excludedSpending: figureDtoSchema,
    realization: figureDtoSchema,
    contributionPool: figureDtoSchema,
    poolBasis: z.enum(POOL_BASES),
    used: figureDtoSchema,
    remaining: figureDtoSchema,
    daysLeft: figureDtoSchema,
    ...judgement,
  }),
});
export type TesvikBelgesi = z.output<typeof tesvikCertificateSchema>;

export const tesvikCertificates = defineProcedure({
  ...READ,
  name: 'tesvik.certificates',
  description:
    'Yatırım teşvik belgelerini harcamaları, hak edilen ve kalan katkısı ve süresiyle listeler; şirket verilmezse kullanıcının bütün şirketlerininkini.',
  input: listInput,
  output: z.array(tesvikCertificateSchema),
});

/**
 * The caller gives an offset but no page size, so it should move on by the number of rows it
 * received: after 50 rows of a total of 120, the next offset is 50. As the newest come first, a
 * spending added between two calls can shift the rows.
 */
export const tesvikSpendings = defineProcedure({
  ...READ,
  name: 'tesvik.spendings',
  description: 'Bir belgenin harcamalarını en yeniden başlayarak sayfa sayfa verir.',
  input: z.object({
    ...companyInput,
    certificateId: idSchema,
    includeArchived: z.boolean().default(false),
    offset: z.int().min(0).default(0),
  }),
  output: z.object({ spendings: z.array(tesvikSpendingSchema), total: z.int() }),
});

/**
 * The transform walks through SPENDING_TAGS, not the input, so the result has that list's order
 * and no repeats: with a list of A, B, C, the input C, A, C becomes A, C. Left-out tags become an
 * empty list, also on an update, so an edit has to send the tags it wants to keep.
 */
const spendingFields = {
  spentOn: requiredDate('Harcama tarihini seçin.'),
  amountMinor: positiveMinor('Harcama tutarı sıfırdan büyük olmalıdır.'),
  kind: z.enum(SPENDING_KINDS),
  description: optionalText(300),
  tags: z
    .array(z.enum(SPENDING_TAGS))
    .default([])
    .transform((tags) => SPENDING_TAGS.filter((tag) => tags.includes(tag))),
  note: optionalText(1000),
};

/**
 * Rates are fractions of one: "0.4" and "1" pass this limit, while "40" is refused, which catches
 * a percentage typed as it is. The lower bound and the text format are left to rateSchema.
 */
const share = (message: string) => rateSchema.refine((rate) => Number(rate) <= 1, message);

/**
 * Shared by adding and updating, so both accept the same fields under the same limits. The regime
 * falls back to '9903' whenever it is left out, also on an update; a certificate under another
 * regime has to send it again. Status is missing here because it changes through its own call.
 */
const certificateFields = {
  certificateNo,
  decisionRef: optionalText(200),
  subject: optionalText(300),
  region: regionSchema,
  investmentMinor: minorSchema,
  contributionRate: share('Katkı oranı en çok %100 olabilir.'),
  discountRate: share('Vergi indirim oranı en çok %100 olabilir.'),
  regime: z.enum(CERTIFICATE_REGIMES).default('9903'),
  startDate: optionalDate,
  endDate: optionalDate,
  applicationDate: optionalDate,
  issueDate: optionalDate,
  revisionDate: optionalDate,
  completionVisaDate: optionalDate,
  /** Used before the program kept the ledger. */
  usedContributionMinor: zeroMinor,
  /** What that left in its last year: after the completion it rises every year. */
  leftContributionMinor: nullableMinor,
  leftContributionYear: orNone(yilSchema),
  note: optionalText(2000),
};

/**
 * That a number is free within the company depends on stored records, so passing this schema
 * doesn't settle it.
 */
export const tesvikCertificateAdd = defineProcedure({
  ...WRITE,
  permission: 'create',
  name: 'tesvik.certificateAdd',
  description:
    'Yatırım teşvik belgesi ekler. Arşivde olmayan bir belgenin numarası aynı şirkette yeniden kullanılamaz.',
  input: z.object({ ...companyInput, ...certificateFields }).superRefine(checkCertificate),
  output: tesvikCertificateSchema,
});

/**
 * Takes the full set of fields and not just the changed ones. checkCertificate depends on that:
 * with a partial update it couldn't compare a new end date with the stored start date.
 */
export const tesvikCertificateUpdate = defineProcedure({
  ...WRITE,
  permission: 'edit',
  name: 'tesvik.certificateUpdate',
  description: 'Yatırım teşvik belgesini düzeltir. Arşivdeki belge düzenlenemez.',
  input: z.object({ ...recordRef, ...certificateFields }).superRefine(checkCertificate),
  output: tesvikCertificateSchema,
});

/**
 * The contract declares 'edit' for every status. The stricter permission for cancelling and
 * archiving depends on the value sent, which a fixed permission field can't express.
 */
export const tesvikCertificateStatus = defineProcedure({
  ...WRITE,
  permission: 'edit',
  name: 'tesvik.certificateStatus',
  description:
    'Belgenin durumunu gerekçesiyle değiştirir. İptal ve arşiv için arşivleme yetkisi gerekir; arşivden çıkan belgenin numarası boş olmalıdır.',
  input: z.object({ ...recordRef, status: z.enum(CERTIFICATE_STATUSES), reason: reasonSchema }),
  output: tesvikCertificateSchema,
});

/**
 * Names the certificate by certificateId. Whether the spending falls before the application date
 * can't be seen from this input, which has no such date; the result shows it in tags and
 * exclusionReason.
 */
export const tesvikSpendingAdd = defineProcedure({
  ...WRITE,
  permission: 'create',
  name: 'tesvik.spendingAdd',
  description:
    'Belgeye yatırım harcaması ekler. Müracaat tarihinden önceki harcama hiçbir desteğe esas alınmaz; iptal edilmiş ve arşivdeki belgeye harcama eklenemez.',
  input: z.object({ ...companyInput, certificateId: idSchema, ...spendingFields }),
  output: tesvikSpendingSchema,
});

/**
 * The id is that of the spending, and certificateId is not among the fields named here, so this
 * call isn't meant for moving a spending to another certificate.
 */
export const tesvikSpendingUpdate = defineProcedure({
  ...WRITE,
  permission: 'edit',
  name: 'tesvik.spendingUpdate',
  description:
    'Bir yatırım harcamasını düzeltir. Arşivdeki harcama ile iptal edilmiş veya arşivdeki belgenin harcaması düzeltilemez.',
  input: z.object({ ...recordRef, ...spendingFields }),
  output: tesvikSpendingSchema,
});

/**
 * A reason is required in both directions, for restoring as well as for archiving. Since the
 * certificate's totals change with it but the answer holds just the spending, a screen showing the
 * certificate has to load it again.
 */
export const tesvikSpendingStatus = defineProcedure({
  ...WRITE,
  permission: 'edit',
  name: 'tesvik.spendingStatus',
  description:
    'Harcamayı arşive alır ya da yeniden etkinleştirir. Arşivdeki harcama gerçekleşmeden ve hak edilen katkıdan çıkar.',
  input: z.object({ ...recordRef, status: z.enum(['aktif', 'arsiv']), reason: reasonSchema }),
  output: tesvikSpendingSchema,
});

/**
 * The commitments and actual amounts are plain integers in the permit's own currency, and none of
 * them may be null. What is derived from them, such as the realization and the export still needed
 * per day, comes as figures in the evaluation.
 */
export const tesvikDiibSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  companyName: z.string(),
  certificateNo: z.string(),
  currency: z.string(),
  startDate: nullableText,
  endDate: nullableText,
  importCommitmentMinor: z.int(),
  exportCommitmentMinor: z.int(),
  importActualMinor: z.int(),
  exportActualMinor: z.int(),
  status: z.enum(DIIB_STATUSES),
  note: nullableText,
  evaluation: z.object({
    exportRealization: figureDtoSchema,
    importUsage: figureDtoSchema,
    remainingExport: figureDtoSchema,
    daysLeft: figureDtoSchema,
    requiredDailyExport: figureDtoSchema,
    ...judgement,
  }),
});
export type Diib = z.output<typeof tesvikDiibSchema>;

/**
 * Shares its input with the certificate list, so the company filter and the archive switch work
 * alike in both.
 */
export const tesvikDiibs = defineProcedure({
  ...READ,
  name: 'tesvik.diibs',
  description: 'Dahilde işleme izin belgelerini taahhütleri, gerçekleşmeleri ve süreleriyle listeler.',
  input: listInput,
  output: z.array(tesvikDiibSchema),
});

/**
 * Unlike a certificate, a permit takes its currency from the user. If it is left out it becomes
 * 'USD', also on an update, so editing a permit in euros without sending the currency would pass
 * on 'USD'.
 */
const diibFields = {
  certificateNo,
  currency: currencySchema.default('USD'),
  startDate: optionalDate,
  endDate: optionalDate,
  importCommitmentMinor: zeroMinor,
  exportCommitmentMinor: zeroMinor,
  importActualMinor: zeroMinor,
  exportActualMinor: zeroMinor,
  note: optionalText(2000),
};

/**
 * Goes through the date check alone, as a permit has neither rates nor a leftover contribution.
 * Actual amounts above the commitments aren't refused here.
 */
export const tesvikDiibAdd = defineProcedure({
  ...WRITE,
  permission: 'create',
  name: 'tesvik.diibAdd',
  description: 'Dahilde işleme izin belgesi ekler. Tutarlar belgenin para birimindedir.',
  input: z.object({ ...companyInput, ...diibFields }).superRefine(endsAfterStart),
  output: tesvikDiibSchema,
});

/**
 * Replaces the actual amounts with those sent, as totals and not as additions to the stored ones.
 */
export const tesvikDiibUpdate = defineProcedure({
  ...WRITE,
  permission: 'edit',
  name: 'tesvik.diibUpdate',
  description: 'Dahilde işleme izin belgesini ve gerçekleşmelerini günceller. Arşivdeki belge düzenlenemez.',
  input: z.object({ ...recordRef, ...diibFields }).superRefine(endsAfterStart),
  output: tesvikDiibSchema,
});

/**
 * Kept apart from the update so that every change of status comes with a reason; diibFields has no
 * status.
 */
export const tesvikDiibStatus = defineProcedure({
  ...WRITE,
  permission: 'edit',
  name: 'tesvik.diibStatus',
  description:
    'Dahilde işleme izin belgesinin durumunu gerekçesiyle değiştirir. İptal ve arşiv için arşivleme yetkisi gerekir.',
  input: z.object({ ...recordRef, status: z.enum(DIIB_STATUSES), reason: reasonSchema }),
  output: tesvikDiibSchema,
});

/**
 * Lists every procedure defined above, grouped by certificates, spendings and DIIB permits. The
 * tuple keeps each contract's own types, and a new procedure has to be added here by hand.
 */
export const tesvikBelgeContracts = [
  tesvikCertificates,
  tesvikCertificateAdd,
  tesvikCertificateUpdate,
  tesvikCertificateStatus,
  tesvikSpendings,
  tesvikSpendingAdd,
  tesvikSpendingUpdate,
  tesvikSpendingStatus,
  tesvikDiibs,
  tesvikDiibAdd,
  tesvikDiibUpdate,
  tesvikDiibStatus,
] as const;
