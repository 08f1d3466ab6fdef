/*
 * Describes the messages for three groups of export records: ministry support files with their
 * usages, international R&D participations, and special company profiles. Each group starts from a
 * field map that goes through recordInput for saving and recordOutput for the saved record, and
 * the two read contracts nest those record schemas beside derived states, figures and issues. A
 * usage points to its support file by supportId, so the file has to be saved first.
 */
import { z } from 'zod';
import { IHRAC_PRECONDITIONS } from '../../../tesvik/ihracat/profile.ts';
import { IHRAC_SUPPORT_STATES } from '../../../tesvik/ihracat/supports.ts';
import {
  IHRAC_ANSWERS,
  IHRAC_BASIS_KINDS,
  IHRAC_CARRY_DECISIONS,
  IHRAC_CERTIFICATES,
  IHRAC_INTL_STATUSES,
  IHRAC_NATIONAL_STATUSES,
  IHRAC_PROFILE_KINDS,
  IHRAC_PROGRAMS,
  IHRAC_REGIMES,
  IHRAC_ROLES,
  IHRAC_SCHEMES,
} from '../../../tesvik/ihracat/values.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { minorSchema, nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  currencySchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  girisViewSchema,
  issuesSchema,
  nameField,
  projectChoicesSchema,
  recordInput,
  recordOutput,
  TESVIK_READ,
} from '../girisim/view.ts';
import { idOrNull, optionalDecimal, optionalPercent, SUPPORT_WRITE, scopeInput } from '../records.ts';

/**
 * previousSupportId links a file to the one before it, and carryDecision says whether the earlier
 * usage counts against this one. When omitted the decision is 'dogrulanmali', so an unanswered
 * question is not taken as a fresh start. limitMinor may be null, which is different from a limit
 * of 0.
 */
const supportFields = {
  label: nameField('Dosya adı en az 2 karakter olmalıdır.'),
  scheme: z.enum(IHRAC_SCHEMES),
  regime: z.enum(IHRAC_REGIMES),
  decisionRef: optionalText(120),
  startOn: optionalDate,
  endOn: optionalDate,
  limitMinor: nullableMinor,
  limitBasis: optionalText(300),
  previousSupportId: idOrNull,
  carryDecision: z.enum(IHRAC_CARRY_DECISIONS).default('dogrulanmali'),
  carryBasis: optionalText(300),
};
export const ihracSupportSchema = recordOutput(supportFields);

/**
 * The extra rule sits on the input alone, so ihracSupportSchema can still describe a record that
 * does not meet it.
 */
export const ihracDestekKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ihrac.destekKaydet',
  description:
    'Ticaret Bakanlığı destek dosyasını kaydeder. Önceki dosyanın kullanımı, dayanağı yazılmadan sıfırlanmaz.',
  input: recordInput(supportFields).superRefine(({ carryDecision, carryBasis }, issues) => {
    // Disregarding earlier usage needs a written basis, and null or empty text does not count as
    // one. With carryDecision 'devretmiyor' and no carryBasis the save fails at the carryBasis
    // field; the other decisions pass without a basis.
    if (carryDecision === 'devretmiyor' && !carryBasis)
      issueAt(
        issues,
        ['carryBasis'],
        'Geçmiş kullanımın mahsup edilmeyeceğine dayanak yazın; dayanaksız sıfırlama yapılmaz.',
      );
  }),
  output: ihracSupportSchema,
  auditFields: ['companyId', 'id', 'scheme', 'limitMinor'],
});

/**
 * supportId is required and must be a ULID. Its message asks the user to add and choose a file,
 * because that is the usual reason for the field being empty. The amount is required too, unlike
 * the nullable amounts of the support file.
 */
const usageFields = {
  supportId: z.ulid('Önce bir destek dosyası ekleyin ve seçin.'),
  usedOn: requiredDate('Kullanım tarihini seçin.'),
  amountMinor: minorSchema,
  description: optionalText(300),
  documentRef: optionalText(120),
};
export const ihracUsageSchema = recordOutput(usageFields);

/**
 * The input does not compare the amount with the file's limit; used and remaining figures appear
 * in the output of ihracDestekler.
 */
export const ihracKullanimKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ihrac.kullanimKaydet',
  description: 'Bir destek dosyasından kullanılan tutarı kaydeder.',
  input: recordInput(usageFields),
  output: ihracUsageSchema,
  auditFields: ['companyId', 'id', 'supportId', 'amountMinor'],
});

/**
 * internationalStatus and nationalStatus are separate required fields, because being selected
 * abroad does not decide national funding. Neither is derived from the other, and no check ties
 * them together. The currency falls back to EUR here, and rate with rateOn holds the exchange rate
 * and its day.
 */
const intlFields = {
  projectId: idOrNull,
  label: nameField('Proje adı en az 2 karakter olmalıdır.'),
  program: z.enum(IHRAC_PROGRAMS),
  role: z.enum(IHRAC_ROLES),
  callRef: optionalText(120),
  nationalDeadline: optionalDate,
  internationalDeadline: optionalDate,
  internationalStatus: z.enum(IHRAC_INTL_STATUSES),
  nationalStatus: z.enum(IHRAC_NATIONAL_STATUSES),
  nationalDecisionRef: optionalText(120),
  currency: currencySchema.default('EUR'),
  eligibleCostMinor: nullableMinor,
  coFinancingMinor: nullableMinor,
  rate: optionalDecimal,
  rateOn: optionalDate,
  consortiumNote: optionalText(500),
  reportingNote: optionalText(500),
};
export const ihracIntlSchema = recordOutput(intlFields);

export const ihracUluslararasiKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ihrac.uluslararasiKaydet',
  description: 'Uluslararası Ar-Ge katılımını kaydeder. Uluslararası seçim ile ulusal fon ayrı kararlardır.',
  input: recordInput(intlFields),
  output: ihracIntlSchema,
  auditFields: ['companyId', 'id', 'program', 'nationalStatus'],
});

/**
 * Shared by the type check and both bounds of countryCount, so text, 2.5, -1 and 10000 all give
 * the same message.
 */
const COUNTRIES = 'Ülke sayısını rakamla yazın.';
/**
 * Used for eligibility and capitalCompany: a question left out of the input counts as still to be
 * verified, not as a no.
 */
const answer = z.enum(IHRAC_ANSWERS).default('dogrulanmali');
/**
 * One map serves all profile kinds, so a field that matters to one kind is still accepted for
 * another. countryCount takes whole numbers from 0 to 9999, and 0 is an answer of its own,
 * distinct from none.
 */
const profileFields = {
  kind: z.enum(IHRAC_PROFILE_KINDS),
  label: nameField('Profil adı en az 2 karakter olmalıdır.'),
  eligibility: answer,
  certificate: z.enum(IHRAC_CERTIFICATES).default('yok'),
  basisKind: z.enum(IHRAC_BASIS_KINDS).default('belirsiz'),
  basisRef: optionalText(200),
  documentRef: optionalText(120),
  countryCount: orNone(z.int(COUNTRIES).min(0, COUNTRIES).max(9999, COUNTRIES)),
  foreignRelatedRevenuePercent: optionalPercent,
  capitalCompany: answer,
  relatedNote: optionalText(500),
};
export const ihracProfileSchema = recordOutput(profileFields);

export const ihracProfilKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ihrac.profilKaydet',
  description: 'Şirketin HIT-30, 6550 araştırma altyapısı ya da nitelikli hizmet merkezi profilini kaydeder.',
  input: recordInput(profileFields),
  output: ihracProfileSchema,
  auditFields: ['companyId', 'id', 'kind', 'eligibility'],
});

/**
 * Archived usages travel in their own list, apart from usages. Used amounts are split into the
 * file's own and those carried from earlier files, with a total beside them. intlTotals has one
 * currency per entry, so amounts in different currencies need not be added together, and its
 * unknown count is kept apart from the sum.
 */
export const ihracDestekler = defineProcedure({
  ...TESVIK_READ,
  name: 'ihrac.destekler',
  description:
    'Ticaret Bakanlığı destek dosyalarını kullanım ve kalan tutarlarıyla, uluslararası Ar-Ge katılımlarını tarih ve fon durumlarıyla verir.',
  input: scopeInput,
  output: girisViewSchema.extend({
    trade: z.array(
      z.object({
        support: ihracSupportSchema,
        usages: z.array(ihracUsageSchema),
        archivedUsages: z.array(ihracUsageSchema),
        state: z.enum(IHRAC_SUPPORT_STATES),
        ownUsed: figureDtoSchema,
        carriedUsed: figureDtoSchema,
        usedTotal: figureDtoSchema,
        remaining: figureDtoSchema,
        remainingUpper: figureDtoSchema,
        carryNote: nullableText,
        issues: issuesSchema,
      }),
    ),
    intl: z.array(
      z.object({
        project: ihracIntlSchema,
        programLabel: z.string(),
        nationallyFunded: z.boolean(),
        coFinancingShare: figureDtoSchema,
        eligibleTl: figureDtoSchema,
        issues: issuesSchema,
      }),
    ),
    intlTotals: z.array(z.object({ currency: z.string(), totalMinor: z.int(), unknown: z.int() })),
    catalogNote: z.string(),
    projects: projectChoicesSchema,
  }),
});
/**
 * Taken from the schema, so the view type changes with the output above and needs no edit of its
 * own.
 */
export type DesteklerView = z.output<typeof ihracDestekler.output>;

/**
 * precondition and issues stand beside the profile and not inside it, so they are not part of the
 * record that ihracProfilKaydet accepts or returns.
 */
export const ihracProfiller = defineProcedure({
  ...TESVIK_READ,
  name: 'ihrac.profiller',
  description: 'Şirketlerin özel profillerini, eksik koşullarını ve kullanılan yasal değerleri verir.',
  input: scopeInput,
  output: girisViewSchema.extend({
    profiles: z.array(
      z.object({
        profile: ihracProfileSchema,
        precondition: z.enum(IHRAC_PRECONDITIONS),
        issues: issuesSchema,
      }),
    ),
  }),
});
export type ProfillerView = z.output<typeof ihracProfiller.output>;
