/*
 * Turns a KDV result and the wizard's state into the model that the wizard shell draws. The
 * calculation steps come in a fixed order: the checked conditions, then the figures, then the
 * steps the result itself lists. The basis and the next actions go beside them. While the result
 * is null all three lists are empty, so the shell gets a model before anything was calculated.
 */
import type { WizardDefinition } from '#kit/wizard/engine/definition.ts';
import {
  buildResultModel,
  type CalcStep,
  type NextAction,
  type WizardResultModel,
} from '#kit/wizard/engine/result.ts';
import type { WizardState } from '#kit/wizard/engine/state.ts';
import type { KdvResultDto } from '#shared/tesvik/istisna/kdv/result.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';

/**
 * The key order is the order of the figures on screen, because figureSteps walks Object.keys.
 * `satisfies` stops the build when a key is no longer a field of KdvResultDto.
 */
const FIGURES = {
  exemptBase: 'İstisna işlem bedeli',
  taxableBase: 'Vergili işlem bedeli',
  pendingBase: 'Doğrulanmalı işlem bedeli (istisna uygulanmadı)',
  calculatedVat: 'Hesaplanacak KDV',
  loadedVat: 'Yüklenilen KDV',
  deductibleVat: 'İndirilecek KDV',
  carryForwardVat: 'Devreden (indirilemeyen) KDV',
  refundEvaluationVat: 'İadesi değerlendirilecek KDV',
} as const satisfies Partial<Record<keyof KdvResultDto, string>>;

/**
 * `notCalculable` is tested first and wins over any value. After it only null counts as missing,
 * so a zero amount is still formatted as money.
 */
function figureStep(label: string, { value, note, notCalculable }: KdvResultDto['exemptBase']): CalcStep {
  if (notCalculable) return { label, valueText: 'Bu işlemde hesaplanmaz', formula: note };
  return value === null
    ? { label, valueText: null, missingReason: note ?? 'Hesaplanamadı.' }
    : { label, valueText: formatMoney(value), formula: note };
}

const figureSteps = (result: KdvResultDto): CalcStep[] =>
  (Object.keys(FIGURES) as (keyof typeof FIGURES)[]).map((key) => figureStep(FIGURES[key], result[key]));

/**
 * A period that cannot be calculated is settled before the end date is looked at; its note then
 * becomes the first sentence of the text.
 */
function watchDetail({ endDate, years }: NonNullable<KdvResultDto['watch']>): string {
  if (years.notCalculable) return `${years.note} Satış, devir ya da amaç dışı kullanım olursa kaydedin.`;
  return endDate
    ? `Makine ve teçhizatı ${formatDate(endDate)} tarihine kadar izleyin; satış, devir ya da amaç dışı kullanım olursa kaydedin.`
    : 'İzleme süresi hesaplanamadı; Parametreler defterini kontrol edin.';
}

/**
 * The order is by urgency of the text shown, with the filing line closing every list. A 'kismen'
 * verdict with a watch and no refund module gives three entries: points to verify, watching,
 * filing line.
 */
function nextActions({ verdict, watch, refundModule, filing }: KdvResultDto): NextAction[] {
  const open = verdict === 'dogrulanmali' || verdict === 'kismen';
  return [
    ...(open
      ? [
          {
            label: 'Doğrulanması gereken noktalar',
            detail:
              'Doğrulanmalı olarak işaretlenen koşulları belge ve resmî kaynaklarla kontrol edip sihirbazı yeniden çalıştırın.',
          },
        ]
      : []),
    ...(watch ? [{ label: 'İzleme', detail: watchDetail(watch) }] : []),
    ...(refundModule ? [{ label: 'KDV iadesi', detail: refundModule.note }] : []),
    { label: 'Beyan satırı', detail: filing.note },
  ];
}

export const resultModelOf = (
  definition: WizardDefinition,
  state: WizardState,
  result: KdvResultDto | null,
): WizardResultModel =>
  buildResultModel({
    definition,
    state,
    calcSteps: result
      ? [
          ...result.checks.map(({ label, message }) => ({ label: `Koşul: ${label}`, valueText: message })),
          ...figureSteps(result),
          ...result.steps.map((step) => ({ label: 'Hesap adımı', valueText: step })),
        ]
      : [],
    basis: result?.basis ?? [],
    nextActions: result ? nextActions(result) : [],
  });
