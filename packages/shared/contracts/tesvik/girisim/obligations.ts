/*
 * Holds the contracts for venture capital obligations and the investments made to meet them. An
 * obligation is saved first, and each investment names it through obligationId. The read contract
 * then returns every obligation with its investments and the calculated figures: what is required,
 * what counts and what is still short. Those results appear only in the view and cannot be sent
 * with a save.
 */
import { z } from 'zod';
import {
  GIRIS_ELIGIBILITIES,
  GIRIS_VC_INSTRUMENTS,
  GIRIS_VC_REGIMES,
  GIRIS_VC_STATUSES,
} from '../../../tesvik/girisim/obligation-values.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, nullableText, optionalDate, optionalText, orNone } from '../../fields.ts';
import { SUPPORT_WRITE, scopeInput } from '../records.ts';
import {
  fourDigitYear,
  girisViewSchema,
  issuesSchema,
  nameField,
  paramUsesSchema,
  recordInput,
  recordOutput,
  TESVIK_READ,
  textsSchema,
} from './view.ts';

/**
 * The income and fund years are required whole numbers from 1900 to 2199, so 25 is refused and
 * 2025 passes; only the declaration year may be empty. A manually entered required amount has its
 * own basis text, so its origin can be recorded beside it.
 */
const obligationFields = {
  regime: z.enum(GIRIS_VC_REGIMES),
  label: nameField('Kayıt adı en az 2 karakter olmalıdır.'),
  incomeYear: fourDigitYear,
  declarationYear: orNone(fourDigitYear),
  fundYear: fourDigitYear,
  sourceAmountMinor: nullableMinor,
  investDeadline: optionalDate,
  requiredManualMinor: nullableMinor,
  requiredManualBasis: optionalText(300),
};
export const girisObligationSchema = recordOutput(obligationFields);

/**
 * The rule of one active record per regime, income year and fund year spans several records, so
 * this schema cannot check it; a well-formed input can still be refused on saving.
 */
export const girisYukumlulukKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.yukumlulukKaydet',
  description:
    'Girişim sermayesi yükümlülüğünü kaydeder. Aynı hüküm, kazanç yılı ve fon ayırma yılı için tek etkin kayıt olur.',
  input: recordInput(obligationFields),
  output: girisObligationSchema,
  auditFields: ['companyId', 'id', 'regime', 'incomeYear', 'fundYear'],
});

/**
 * Eligibility starts as "dogrulanmali", so an investment nobody has judged is not recorded as
 * suitable. Commitment, payment, market value and fulfilled amount are separate fields, and each
 * may be empty until it is known.
 */
const investmentFields = {
  obligationId: idSchema,
  label: nameField('Yatırım adı en az 2 karakter olmalıdır.'),
  instrument: z.enum(GIRIS_VC_INSTRUMENTS),
  eligibility: z.enum(GIRIS_ELIGIBILITIES).default('dogrulanmali'),
  counterparty: optionalText(160),
  commitmentMinor: nullableMinor,
  paidMinor: nullableMinor,
  paidOn: optionalDate,
  marketValueMinor: nullableMinor,
  fulfilledMinor: nullableMinor,
  fulfilledBasis: optionalText(300),
  evidenceRef: optionalText(200),
};
export const girisInvestmentSchema = recordOutput(investmentFields);

export const girisYatirimKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.yatirimKaydet',
  description:
    'Bir yükümlülük için yapılan yatırımı kaydeder. Yalnız uygun ve süresinde ödenen yatırım sayılır.',
  input: recordInput(investmentFields),
  output: girisInvestmentSchema,
  auditFields: ['companyId', 'id', 'obligationId', 'eligibility'],
});

/**
 * Investments that do not count are listed too, each with counted and a reason, so adding up the
 * listed amounts need not give the counted figure. committedOnly keeps promised money apart from
 * it. deadlineDerived tells a worked-out deadline from an entered one, and deadline can be null,
 * so it needs a check before use.
 */
export const girisYukumluluk = defineProcedure({
  ...TESVIK_READ,
  name: 'giris.yukumluluk',
  description:
    'Girişim sermayesi yükümlülüklerini bugünkü durumları, yatırımları ve kullanılan yasal değerleriyle verir.',
  input: scopeInput,
  output: girisViewSchema.extend({
    rows: z.array(
      z.object({
        obligation: girisObligationSchema,
        regimeLabel: z.string(),
        baseLabel: z.string(),
        status: z.enum(GIRIS_VC_STATUSES),
        statusLabel: z.string(),
        headline: z.string(),
        asOf: z.string(),
        deadline: nullableText,
        deadlineDerived: z.boolean(),
        required: figureDtoSchema,
        requiredOrigin: nullableText,
        threshold: nullableText,
        counted: figureDtoSchema,
        committedOnly: figureDtoSchema,
        shortfall: figureDtoSchema,
        correctionBase: figureDtoSchema,
        correctionNote: z.string(),
        steps: textsSchema,
        investments: z.array(
          z.object({ investment: girisInvestmentSchema, counted: z.boolean(), reason: z.string() }),
        ),
        issues: issuesSchema,
        params: paramUsesSchema,
      }),
    ),
  }),
});
export type YukumlulukView = z.output<typeof girisYukumluluk.output>;
