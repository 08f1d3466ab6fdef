/*
 * Describes one version of a support programme in the catalogue and the procedure that saves it.
 * The input carries the sources, dates, covered types and calculation limits; the output adds what
 * is derived from them, namely whether the version can be used for calculating and which sources
 * are lacking. Most fields are optional, so a version can be recorded before its sources are
 * complete. The document's digest is brought to a single form during parsing, so that equal
 * digests compare as equal text.
 */
import { z } from 'zod';
import { VERIFICATION_STATES } from '../../../tesvik/destek/support-records.ts';
import { nullableMinor, optionalRate } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText, orNone } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  CATALOG_EXEMPT,
  nullableInt,
  supportRecordSchema,
  updateFields,
  verificationInput,
} from '../records.ts';

/** A version of a support programme, with what its sources leave open. */
export const destekSurumSchema = supportRecordSchema.extend({
  programId: z.string(),
  versionLabel: z.string(),
  institution: nullableText,
  lawRef: nullableText,
  articleRef: nullableText,
  decisionRef: nullableText,
  communiqueRef: nullableText,
  callNo: nullableText,
  officialUrl: nullableText,
  documentVersion: nullableText,
  documentHash: nullableText,
  publishedOn: nullableText,
  effectiveFrom: nullableText,
  effectiveTo: nullableText,
  periodText: nullableText,
  beneficiaryTypes: nullableText,
  sectorTypes: nullableText,
  regionTypes: nullableText,
  projectTypes: nullableText,
  expenseTypes: nullableText,
  staffTypes: nullableText,
  rateText: nullableText,
  thresholdMinor: nullableInt,
  capMinor: nullableInt,
  durationMonths: nullableInt,
  roundingRule: nullableText,
  transitionRule: nullableText,
  checkedOn: nullableText,
  checkedBy: nullableText,
  verification: z.enum(VERIFICATION_STATES),
  /** In use, and no source field is missing. */
  calculable: z.boolean(),
  missingSources: z.array(z.string()),
});
export type DestekSurum = z.output<typeof destekSurumSchema>;

/**
 * Accepts space around the digest and letters of either case, because `documentHash` trims and
 * lowers the text only after this test. 64 capital hex digits with a line break at the end pass
 * and are kept as 64 lower-case characters; 63 digits, or a space in the middle, fail. Text made
 * only of spaces fails too, while an empty string becomes null.
 */
const SHA256 = /^\s*[0-9a-f]{64}\s*$/i;

/** The digest of the document's local copy, in lower case. */
const documentHash = z
  .string()
  .refine((text) => text === '' || SHA256.test(text), 'Belge özeti 64 karakterlik SHA-256 olmalıdır.')
  .nullish()
  .transform((text) => text?.trim().toLowerCase() || null);

/** Free labels with commas between them. */
const labels = optionalText(500);
/**
 * 1200 / 12 = 100 years. The bound is inclusive, and 0 months is also accepted.
 */
const LONGEST_DURATION_IN_MONTHS = 1200;

/**
 * Asks for 'approveParameter' and not 'edit' as the support records do, since a version belongs to
 * a programme and not to one company. `calculable` and `missingSources` are not among the inputs:
 * they are results, which a caller can't set. The joint check looks only at the dates, so the
 * description's rule on marking a version as verified isn't tested by this parse.
 */
export const destekSurumKaydet = defineProcedure({
  name: 'destek.surumKaydet',
  description:
    'Destek programının sürümünü ekler ya da günceller: kurum, dayanak, belge sürümü ve özeti, tarihler, türler; oran, eşik, üst sınır ve süre kuralları. Kaynak bilgisi eksik sürüm "Doğrulandı" işaretlenmez.',
  input: z
    .object({
      ...updateFields,
      programId: idSchema,
      versionLabel: z.string().trim().min(1, 'Sürüm etiketi boş olamaz.').max(80),
      institution: optionalText(200),
      lawRef: optionalText(200),
      articleRef: optionalText(200),
      decisionRef: optionalText(200),
      communiqueRef: optionalText(200),
      callNo: optionalText(80),
      officialUrl: optionalText(500),
      documentVersion: optionalText(120),
      documentHash,
      publishedOn: optionalDate,
      effectiveFrom: optionalDate,
      effectiveTo: optionalDate,
      periodText: optionalText(200),
      beneficiaryTypes: labels,
      sectorTypes: labels,
      regionTypes: labels,
      projectTypes: labels,
      expenseTypes: labels,
      staffTypes: labels,
      rateText: optionalRate,
      thresholdMinor: nullableMinor,
      capMinor: nullableMinor,
      durationMonths: orNone(z.int().min(0).max(LONGEST_DURATION_IN_MONTHS)),
      roundingRule: optionalText(300),
      transitionRule: optionalText(1000),
      checkedOn: optionalDate,
      checkedBy: optionalText(120),
      verification: verificationInput,
    })
    .superRefine(({ effectiveFrom, effectiveTo }, issues) => {
      // `publishedOn` and `checkedOn` stay out of the comparison. A version that takes effect and
      // ends on the same day passes, as does one with no end.
      if (effectiveFrom && effectiveTo && effectiveTo < effectiveFrom)
        issueAt(issues, ['effectiveTo'], 'Bitiş tarihi yürürlük tarihinden önce olamaz.');
    }),
  output: destekSurumSchema,
  permission: 'approveParameter',
  module: 'tesvik',
  audit: true,
  periodExempt: CATALOG_EXEMPT,
  auditFields: ['id', 'programId', 'versionLabel', 'verification'],
});
