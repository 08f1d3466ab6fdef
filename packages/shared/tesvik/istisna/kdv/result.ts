import { z } from 'zod';
import { type Computed, texts } from '../../../bordro/calculation.ts';
import { parameterUseSummarySchema } from '../../../parametre/uses.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { KDV_WIZARDS } from './vocabulary.ts';

export const TREATMENTS = ['istisna', 'vergili', 'dogrulanmali'] as const;
export type Treatment = (typeof TREATMENTS)[number];

export const TREATMENT_LABELS: Readonly<Record<Treatment, string>> = {
  istisna: 'İstisna',
  vergili: 'Vergili',
  dogrulanmali: 'Doğrulanmalı',
};

export const VERDICTS = ['kapsam_ici', 'kismen', 'kapsam_disi', 'dogrulanmali'] as const;
export type Verdict = (typeof VERDICTS)[number];

export const VERDICT_LABELS: Readonly<Record<Verdict, string>> = {
  kapsam_ici: 'İstisna kapsamında',
  kismen: 'Kısmen istisna',
  kapsam_disi: 'Kapsam dışı',
  dogrulanmali: 'Doğrulanmalı',
};

export const RESULT_STATUSES = ['kesin', 'kismi', 'eksik'] as const;
export type ResultStatus = (typeof RESULT_STATUSES)[number];

/** What an answer does to the exemption: grants it, bars it, leaves it open, or has no part in it. */
export const CHECK_EFFECTS = ['saglandi', 'engel', 'dogrulanmali', 'etkisiz'] as const;
export type CheckEffect = (typeof CHECK_EFFECTS)[number];

export const WATCH_STATES = ['izleniyor', 'tamamlandi', 'ihlal', 'hesaplanamadi'] as const;
export type WatchState = (typeof WATCH_STATES)[number];

/** Also of machines and runs that need no watch. */
export const WATCH_STATE_LABELS: Readonly<Record<WatchState | 'izleme_disi' | 'izleme_yok', string>> = {
  izleniyor: 'İzleniyor',
  tamamlandi: 'Süre doldu',
  ihlal: 'İhlal',
  hesaplanamadi: 'Hesaplanamadı',
  izleme_disi: 'İzleme gerekmez',
  izleme_yok: 'İzleme yok',
};

const checkSchema = z.object({
  key: z.string(),
  label: z.string(),
  answer: z.string(),
  effect: z.enum(CHECK_EFFECTS),
  basis: z.string(),
  message: z.string(),
});
export type Check = z.output<typeof checkSchema>;

const componentSchema = z.object({
  key: z.string(),
  label: z.string(),
  kind: z.string(),
  treatment: z.enum(TREATMENTS),
  amount: figureDtoSchema,
  vat: figureDtoSchema,
  rateCode: z.string().nullable(),
  reason: z.string(),
});

const watchSchema = z.object({
  startDate: z.string(),
  endDate: z.string().nullable(),
  years: figureDtoSchema,
  state: z.enum(WATCH_STATES),
  events: z.array(
    z.object({
      date: z.string(),
      kind: z.string(),
      insideWindow: z.boolean(),
      note: z.string().nullable(),
    }),
  ),
  exposureVat: figureDtoSchema,
  penaltyNote: z.string(),
});

/** A result as it crosses to the window and is stored with its run. */
export const kdvResultSchema = parameterUseSummarySchema.extend({
  wizard: z.enum(KDV_WIZARDS),
  /** Whose side of the transaction the figures show. */
  perspective: z.string(),
  date: z.string(),
  verdict: z.enum(VERDICTS),
  headline: z.string(),
  checks: z.array(checkSchema),
  components: z.array(componentSchema),
  exemptBase: figureDtoSchema,
  taxableBase: figureDtoSchema,
  /** Of the components whose exemption is still open: no exemption was applied to them. */
  pendingBase: figureDtoSchema,
  calculatedVat: figureDtoSchema,
  /** What the open components would be taxed with; no part of the calculated VAT. */
  possibleVat: figureDtoSchema,
  loadedVat: figureDtoSchema,
  deductibleVat: figureDtoSchema,
  carryForwardVat: figureDtoSchema,
  refundEvaluationVat: figureDtoSchema,
  refundNote: z.string(),
  filing: z.object({
    version: z.string(),
    asOf: z.string(),
    code: z.null(),
    label: z.string(),
    status: z.literal('dogrulanmali'),
    note: z.string(),
  }),
  watch: watchSchema.nullable(),
  documents: texts,
  basis: texts,
  steps: texts,
  warnings: texts,
  unverifiedItems: texts,
  /** Where the refund itself is worked out. */
  refundModule: z.object({ note: z.string() }).nullable(),
  status: z.enum(RESULT_STATUSES),
});
export type KdvResultDto = z.output<typeof kdvResultSchema>;
export type KdvWizardResult = Computed<KdvResultDto>;
export type ComponentResult = KdvWizardResult['components'][number];
export type MachineWatch = NonNullable<KdvWizardResult['watch']>;
