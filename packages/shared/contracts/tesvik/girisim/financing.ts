/*
 * Defines how financing deals, startup badges and employee share grants are saved. Each kind has
 * one object of fields that feeds both recordInput and recordOutput, so a field added there is
 * accepted and returned at once. The output schemas are exported because the combined view of
 * startups nests them beside its calculated results. SUPPORT_WRITE is spread first in each
 * procedure, so keys written below it win.
 */
import { z } from 'zod';
import {
  GIRIS_BADGE_PHASES,
  GIRIS_DEAL_KINDS,
  GIRIS_DEAL_PHASES,
  GIRIS_DEDUCTION_ROUTES,
  GIRIS_INSTRUMENTS,
  GIRIS_INVESTOR_TAXPAYERS,
  GIRIS_SHARE_PHASES,
} from '../../../tesvik/girisim/deal-values.ts';
import { nullableMinor, signedMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { optionalDate, optionalText, orNone } from '../../fields.ts';
import { idOrNull, optionalDecimal, optionalPercent, SUPPORT_WRITE } from '../records.ts';
import { nameField, recordInput, recordOutput } from './view.ts';

/**
 * dealKind and phase must be chosen, while an unanswered instrument or taxpayer type is stored as
 * "belirsiz" rather than guessed. Promised and paid amounts are separate, so a commitment is never
 * read as money received. The investor's profit and equity use signedMinor, since either can be
 * negative.
 */
const dealFields = {
  projectId: idOrNull,
  dealKind: z.enum(GIRIS_DEAL_KINDS),
  label: nameField('Kayıt adı en az 2 karakter olmalıdır.'),
  counterparty: optionalText(160),
  phase: z.enum(GIRIS_DEAL_PHASES),
  callRef: optionalText(120),
  instrument: z.enum(GIRIS_INSTRUMENTS).default('belirsiz'),
  sharePercent: optionalPercent,
  convertibleTerms: optionalText(500),
  closingDocs: optionalText(500),
  agreementOn: optionalDate,
  committedMinor: nullableMinor,
  paidMinor: nullableMinor,
  deductionRoute: z.enum(GIRIS_DEDUCTION_ROUTES).default('yok'),
  investorTaxpayer: z.enum(GIRIS_INVESTOR_TAXPAYERS).default('belirsiz'),
  investorProfitMinor: orNone(signedMinor),
  investorEquityMinor: orNone(signedMinor),
  capitalPaidMinor: nullableMinor,
  capitalPaidOn: optionalDate,
  projectUsedMinor: nullableMinor,
  exitedOn: optionalDate,
};
export const girisDealSchema = recordOutput(dealFields);

/**
 * auditFields holds only the ids, the kind and the phase; amounts and the counterparty's name are
 * left out.
 */
export const girisFinansmanKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.finansmanKaydet',
  description:
    'Girişimin finansman ya da yatırımcı kaydını ekler veya günceller. Yatırımcı indirimi, sermayenin sağlandığı tarihteki yasal değerlerle hesaplanır.',
  input: recordInput(dealFields),
  output: girisDealSchema,
  auditFields: ['companyId', 'id', 'dealKind', 'phase'],
});

/**
 * Each date may be empty, and their order is not checked here, so a badge can be saved at any
 * phase with what is known so far. When validTo is empty, the view can still show an end date and
 * flags it as derived.
 */
const badgeFields = {
  name: nameField('Girişim adı en az 2 karakter olmalıdır.'),
  phase: z.enum(GIRIS_BADGE_PHASES),
  badgeRef: optionalText(120),
  applicationOn: optionalDate,
  issuedOn: optionalDate,
  validTo: optionalDate,
  renewalDueOn: optionalDate,
  decisionOn: optionalDate,
  cancelledOn: optionalDate,
  criteriaChangedOn: optionalDate,
  ownershipChangedOn: optionalDate,
  ownershipChangePercent: optionalPercent,
  changeNotifiedOn: optionalDate,
};
export const girisBadgeSchema = recordOutput(badgeFields);

export const girisRozetKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.rozetKaydet',
  description: 'Teknogirişim rozetinin başvurusunu, süresini ve bildirilecek değişikliklerini kaydeder.',
  input: recordInput(badgeFields),
  output: girisBadgeSchema,
  auditFields: ['companyId', 'id', 'phase'],
});

/**
 * The person is held by a short code. The text is trimmed first, so spaces around a number do not
 * hide it, and then exactly eleven digits are refused: 12345678901 fails, while P-017 passes.
 */
const shareFields = {
  personRef: z
    .string('Personel kodunu yazın.')
    .trim()
    .min(1, 'Personel kodunu yazın.')
    .max(40, 'Yalnız kısa personel kodunu yazın.')
    .refine((code) => !/^\d{11}$/.test(code), 'Kimlik numarası yazmayın; kısa personel kodunu yazın.'),
  phase: z.enum(GIRIS_SHARE_PHASES),
  grantedOn: optionalDate,
  acquiredOn: optionalDate,
  soldOn: optionalDate,
  shares: optionalDecimal,
  acquisitionValueMinor: nullableMinor,
  valuationBasis: optionalText(300),
  saleProceedsMinor: nullableMinor,
  annualWageMinor: nullableMinor,
};
export const girisShareSchema = recordOutput(shareFields);

/**
 * personRef is not among the auditFields, so even the short code stays out of that list.
 */
export const girisPayKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.payKaydet',
  description:
    'Çalışana verilen pay senedini kaydeder. Kişi yalnız kısa personel koduyla tutulur; istisna, iktisap tarihindeki kurala göre hesaplanır.',
  input: recordInput(shareFields),
  output: girisShareSchema,
  auditFields: ['companyId', 'id', 'phase'],
});
