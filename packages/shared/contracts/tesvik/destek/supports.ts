/*
 * Defines the shape of a company's support record and the procedure that adds or updates one. The
 * input passes through the field schemas first, which trim text and fill in defaults, and then
 * through a joint check that ties the amount's state to the two amounts and puts the period in
 * order. The answer is the record in the same shape as a read gives it, with a count of affected
 * calculations added. Amounts are nullable throughout, because an unknown amount has to stay
 * distinct from zero.
 */
import { z } from 'zod';
import {
  AMOUNT_STATES,
  BENEFIT_KIND_CODES,
  CONTRACT_PHASES,
  SUPPORT_DECISIONS,
} from '../../../tesvik/destek/support-records.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import { nullableText, optionalDate, optionalText, reasonSchema } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  idOrNull,
  nullableInt,
  PERIOD_EXEMPT,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/** A support that a company gets or has applied for. */
export const destekDestekSchema = supportRecordSchema.extend({
  companyId: z.string(),
  projectId: nullableText,
  partyId: nullableText,
  programId: nullableText,
  versionId: nullableText,
  callId: nullableText,
  title: z.string(),
  benefitKind: z.enum(BENEFIT_KIND_CODES),
  decision: z.enum(SUPPORT_DECISIONS),
  amountState: z.enum(AMOUNT_STATES),
  amountMinor: nullableInt,
  taxEffectMinor: nullableInt,
  contractPhase: z.enum(CONTRACT_PHASES),
  decisionDate: nullableText,
  decisionRef: nullableText,
  periodFrom: nullableText,
  periodTo: nullableText,
});

/**
 * The defaults take part in the joint check. An input with `amountMinor` 500000 and no
 * `amountState` parses to 'bilinmiyor' and is then refused, so a caller that sends an amount must
 * send its state too. `benefitKind` has no default and has to be chosen.
 */
export const destekDestekKaydet = defineProcedure({
  name: 'destek.destekKaydet',
  description:
    'Şirketin destek ya da teşvik kaydını ekler veya günceller. Her kaydın tek fayda türü vardır; bilinmeyen tutar "Bilinmiyor", tahmin "Ön hesap" girilir. Karar ya da tutar değişince kaydı kullanan hesaplamalar etkilendi olarak işaretlenir.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      projectId: idOrNull,
      partyId: idOrNull,
      programId: idOrNull,
      versionId: idOrNull,
      callId: idOrNull,
      title: z.string().trim().min(2, 'Destek adı en az 2 karakter olmalıdır.').max(200),
      benefitKind: z.enum(BENEFIT_KIND_CODES),
      decision: z.enum(SUPPORT_DECISIONS).default('basvuru'),
      amountState: z.enum(AMOUNT_STATES).default('bilinmiyor'),
      amountMinor: nullableMinor,
      taxEffectMinor: nullableMinor,
      contractPhase: z.enum(CONTRACT_PHASES).default('yok'),
      decisionDate: optionalDate,
      decisionRef: optionalText(120),
      periodFrom: optionalDate,
      periodTo: optionalDate,
      reason: reasonSchema.optional(),
    })
    .superRefine(({ amountState, amountMinor, taxEffectMinor, periodFrom, periodTo }, issues) => {
      // Either amount is enough, and the test is against null and not for truth: an amount of 0 is
      // known and counts, where a plain truth test would treat it as missing.
      const hasAmount = amountMinor !== null || taxEffectMinor !== null;
      // This rule and the next exclude each other, so one input gets at most one of the two
      // messages. Here the issue is on the state, since the amount was given and the state
      // contradicts it.
      if (amountState === 'bilinmiyor' && hasAmount)
        issueAt(
          issues,
          ['amountState'],
          'Tutar girildiyse durumu "Ön hesap" ya da "Kesinleşti" seçin; "Bilinmiyor" iken tutar boş olmalıdır.',
        );
      // The reverse case: a state that claims an amount while both are null. The issue is on
      // `amountMinor`, though a value in `taxEffectMinor` alone would also satisfy the rule.
      if (amountState !== 'bilinmiyor' && !hasAmount)
        issueAt(
          issues,
          ['amountMinor'],
          'Tutarı ön hesap ya da kesin olarak işaretlediniz; tutarı girin ya da durumu "Bilinmiyor" yapın.',
        );
      // A missing date on either side skips the comparison, so a period can be open at either end.
      // The same day for both passes.
      if (periodFrom && periodTo && periodTo < periodFrom)
        issueAt(issues, ['periodTo'], 'Dönem bitişi başlangıçtan önce olamaz.');
    }),
  /** `impactCount`: the saved calculations that the save has marked. */
  output: destekDestekSchema.extend({ impactCount: z.int() }),
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
  auditFields: ['companyId', 'id', 'benefitKind', 'decision', 'amountState'],
});
