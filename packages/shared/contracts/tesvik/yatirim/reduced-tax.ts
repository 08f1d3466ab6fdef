// What the reduced corporate tax needs beyond the certificates themselves.
import { z } from 'zod';
import { INCOME_TRACKINGS } from '../../../tesvik/yatirim/katki/terms.ts';
import { CONTRIBUTION_SOURCES } from '../../../tesvik/yatirim/records.ts';
import { eligibilityInputSchema } from '../../../tesvik/yatirim/uygunluk/input.ts';
import { CERTIFICATE_STATUSES } from '../../../vergi/tesvik/certificates.ts';
import { optionalRate, signedMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  recordMetaSchema,
  versionSchema,
  yilSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { companyInput, nullableInt, PERIOD_EXEMPT } from '../records.ts';
import { ledgerPeriodSchema } from './katki.ts';

/**
 * Covers the two kinds of data that the reduced tax calculation needs besides the certificate: a
 * company's earnings per period and source, and the extra dates and choices of each certificate.
 * One procedure reads both together, and two others save one kind each and return the same shape
 * that the read gives. Periods use the ledger's own schema, so earnings and contribution uses are
 * keyed in the same form.
 */
const source = z.enum(CONTRIBUTION_SOURCES);
/**
 * Names a choice made by hand. Without one, the regime is the one derived from the certificate's
 * dates.
 */
const regimeOverride = z.enum(['yeni', 'eski']);
const asgariOverride = z.enum(['dusulmez', 'dusulur']);
/** The version of the record in force; none for the first one. */
const currentVersion = orNone(versionSchema);

/**
 * The amount is a plain integer without a lower bound, because a period can close with a loss.
 */
export const donemKazanciSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  period: z.string(),
  source,
  amountMinor: z.int(),
  basis: nullableText,
  status: z.string(),
  note: nullableText,
});

/**
 * Has no id of its own: the certificate id identifies it, so a certificate has one such set of
 * terms. incomeTracking is a plain string here, although the save accepts only the listed values,
 * so readers get no narrowed type.
 */
export const belgeEkiSchema = z.object({
  certificateId: z.string(),
  version: z.int(),
  investmentStartDate: nullableText,
  partialOperationDate: nullableText,
  fullOperationDate: nullableText,
  firstPeriodYear: nullableInt,
  transferDate: nullableText,
  otherIncomeShare: nullableText,
  investmentKind: nullableText,
  incomeTracking: z.string(),
  regimeOverride: regimeOverride.nullable(),
  asgariOverride: asgariOverride.nullable(),
  overrideReason: nullableText,
});
export type BelgeEki = z.output<typeof belgeEkiSchema>;

/**
 * Null has a meaning in the output: ek is null for a certificate whose terms were not saved yet,
 * and an earnings slot is null when nothing is recorded for that source, which differs from
 * recorded earnings of zero.
 */
export const indirimliKvBaglam = defineProcedure({
  permission: 'read',
  module: 'tesvik',
  name: 'indirimliKv.baglam',
  description:
    'Şirketin indirimli kurumlar vergisinde kullanılabilecek belgelerini ek bilgileriyle ve dönemin kayıtlı kazançlarını verir.',
  input: z.object({ ...companyInput, yil: yilSchema, donem: ledgerPeriodSchema }),
  output: z.object({
    belgeler: z.array(
      z.object({
        id: z.string(),
        certificateNo: z.string(),
        status: z.enum(CERTIFICATE_STATUSES),
        basvuruTarihi: nullableText,
        belgeTarihi: nullableText,
        revizyonTarihi: nullableText,
        tamamlamaVizesiTarihi: nullableText,
        ek: belgeEkiSchema.nullable(),
      }),
    ),
    kazancYatirim: donemKazanciSchema.nullable(),
    kazancDiger: donemKazanciSchema.nullable(),
  }),
});

/**
 * Saves one source per call, so a period with both kinds of earnings takes two calls, each with
 * its own version. As amounts run from the start of the year, the entry for 2025-Q2 includes the
 * first quarter.
 */
export const indirimliKvKazancKaydet = defineProcedure({
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  name: 'indirimliKv.kazancKaydet',
  description:
    'Dönemin yatırımdan ya da diğer faaliyetlerden elde edilen kazancını kaydeder; belgelere yazılan matrahlar bunu aşamaz.',
  input: z.object({
    ...companyInput,
    period: ledgerPeriodSchema,
    source,
    /** From the start of the year; negative for a loss. */
    amountMinor: signedMinor,
    basis: optionalText(200),
    version: currentVersion,
  }),
  output: donemKazanciSchema,
  periodExempt: 'Dönemin son ayı işlem sırasında denetlenir.',
});

/**
 * A save that leaves out incomeTracking is read as "ayri", not as the value stored before, so
 * callers should send the current one. The unwrap takes the outer wrapper off the eligibility
 * field, which leaves it to orNone to decide what a missing kind becomes.
 */
export const indirimliKvBelgeEkiKaydet = defineProcedure({
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
  name: 'indirimliKv.belgeEkiKaydet',
  description:
    'Teşvik belgesinin indirimli orana ilişkin tarihlerini ve rejim tercihini kaydeder. Tarihlerden türetilen rejimi değiştirmek gerekçe ister.',
  input: z
    .object({
      ...companyInput,
      certificateId: idSchema,
      version: currentVersion,
      investmentStartDate: optionalDate,
      partialOperationDate: optionalDate,
      fullOperationDate: optionalDate,
      firstPeriodYear: orNone(yilSchema),
      transferDate: optionalDate,
      /** Of the contribution; certificates of the old decree name it. */
      otherIncomeShare: optionalRate,
      investmentKind: orNone(eligibilityInputSchema.shape.investmentKind.unwrap()),
      incomeTracking: z.enum(INCOME_TRACKINGS).default('ayri'),
      regimeOverride: orNone(regimeOverride),
      asgariOverride: orNone(asgariOverride),
      overrideReason: optionalText(300),
    })
    .superRefine((terms, issues) => {
      // Either override alone is enough to require a reason, and an empty text counts as none.
      // Choosing "eski" without a reason puts the issue on the reason field; with both overrides
      // unset the reason may stay empty.
      if ((terms.regimeOverride || terms.asgariOverride) && !terms.overrideReason)
        issueAt(issues, ['overrideReason'], 'Rejimi elle seçmenin gerekçesini yazın.');
    }),
  output: belgeEkiSchema,
});

/**
 * Kept as a tuple for the same cause as the ledger's list: each contract's exact type survives.
 */
export const indirimliKvContracts = [
  indirimliKvBaglam,
  indirimliKvKazancKaydet,
  indirimliKvBelgeEkiKaydet,
] as const;
