/*
 * Describes the messages for exported services: saving one invoice row, and reading a year's rows
 * with their decisions and the resulting earnings deduction. One field map feeds the save input,
 * the saved record and the rows of the yearly view, so a changed field changes all three. The
 * figures, reasons and issues are declared here as output shapes and not calculated.
 */
import { z } from 'zod';
import {
  IHRAC_ANSWERS,
  IHRAC_BENEFIT_PLACES,
  IHRAC_DECISIONS,
  IHRAC_KDV_STATES,
  IHRAC_SERVICE_KINDS,
} from '../../../tesvik/ihracat/values.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableMinor, signedMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { currencySchema, optionalDate, optionalText, orNone } from '../../fields.ts';
import {
  fourDigitYear,
  girisViewSchema,
  issuesSchema,
  linkChoiceSchema,
  nameField,
  recordInput,
  recordOutput,
  TESVIK_READ,
  textsSchema,
} from '../girisim/view.ts';
import { companyInput, idOrNull, SUPPORT_WRITE } from '../records.ts';

/**
 * An omitted answer becomes 'dogrulanmali' instead of failing. An explicit null is still refused,
 * because a zod default replaces undefined alone.
 */
const answer = z.enum(IHRAC_ANSWERS).default('dogrulanmali');

/**
 * serviceKind has no default and must be chosen, while benefitPlace falls back to 'belirsiz' and
 * kdvState to 'degerlendirilmedi'. amountMinor and amountTlMinor are separate inputs; nothing in
 * the schema derives one from the other or compares them.
 */
const serviceFields = {
  projectId: idOrNull,
  label: nameField('Satır adı en az 2 karakter olmalıdır.'),
  taxYear: fourDigitYear,
  invoiceOn: optionalDate,
  invoiceNo: optionalText(60),
  serviceKind: z.enum(IHRAC_SERVICE_KINDS),
  scopeDecision: answer,
  scopeBasis: optionalText(300),
  customerName: optionalText(160),
  customerCountry: optionalText(80),
  foreignCustomer: answer,
  benefitPlace: z.enum(IHRAC_BENEFIT_PLACES).default('belirsiz'),
  invoiceToForeign: answer,
  currency: currencySchema.default('TRY'),
  amountMinor: nullableMinor,
  amountTlMinor: nullableMinor,
  /** A service may lose money; the year's earnings are less by that. */
  earningMinor: orNone(signedMinor),
  earningBasis: optionalText(300),
  transferredMinor: nullableMinor,
  transferredOn: optionalDate,
  transferDeadline: optionalDate,
  ddTransactionId: idOrNull,
  bankId: idOrNull,
  kdvState: z.enum(IHRAC_KDV_STATES).default('degerlendirilmedi'),
};
export const ihracServiceSchema = recordOutput(serviceFields);

/**
 * auditFields holds field names as text, so renaming a field in serviceFields means renaming it
 * here too.
 */
export const ihracHizmetKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ihrac.hizmetKaydet',
  description: 'Yurt dışına verilen bir hizmetin faturasını, kazancını ve Türkiye’ye transferini kaydeder.',
  input: recordInput(serviceFields),
  output: ihracServiceSchema,
  auditFields: ['companyId', 'id', 'taxYear', 'serviceKind'],
});

/**
 * The caller may send the company's earnings, negative ones included, along with the year.
 * taxEffect may be null, whereas earnings and deduction must be present. In choices.sales the omit
 * call drops the archived key from the shape; it does not filter out archived sales.
 */
export const ihracHizmet = defineProcedure({
  ...TESVIK_READ,
  name: 'ihrac.hizmet',
  description:
    'Bir yılın hizmet ihracatı satırlarını kararlarıyla, kazanç indirimini adımları ve yasal oranıyla verir.',
  input: z.object({ ...companyInput, year: fourDigitYear, corporateEarningsMinor: orNone(signedMinor) }),
  output: girisViewSchema.extend({
    year: z.int(),
    rows: z.array(
      z.object({
        row: ihracServiceSchema,
        decision: z.enum(IHRAC_DECISIONS),
        reasons: textsSchema,
        issues: issuesSchema,
      }),
    ),
    /** They are listed only to be brought back. */
    archived: z.array(ihracServiceSchema),
    earnings: figureDtoSchema,
    deduction: figureDtoSchema,
    taxEffect: figureDtoSchema.nullable(),
    steps: textsSchema,
    choices: z.object({
      projects: z.array(linkChoiceSchema),
      banks: z.array(linkChoiceSchema),
      sales: z.array(linkChoiceSchema.omit({ archived: true })),
    }),
  }),
});
export type HizmetView = z.output<typeof ihracHizmet.output>;
