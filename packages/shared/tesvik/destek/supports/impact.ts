import type { AmountState, BenefitKind, ImpactAction, SupportDecision } from '../support-records.ts';

export interface SavedCalculation {
  /** Of the snapshot. */
  id: string;
  kind: string;
  asOf: string;
  /** The month of `asOf` is closed for the company. */
  closed: boolean;
}

export interface ImpactMark {
  calculationId: string;
  kind: string;
  asOf: string;
  action: ImpactAction;
  message: string;
}

interface Period {
  from: string | null;
  to: string | null;
}

interface Support {
  periodFrom: string | null;
  periodTo: string | null;
  benefitKind: BenefitKind;
  decision: SupportDecision;
  amountState: AmountState;
  amountMinor: number | null;
  taxEffectMinor: number | null;
  status: 'aktif' | 'arsiv';
}

const COMPARED: readonly (readonly [keyof Support, string])[] = [
  ['benefitKind', 'fayda türü'],
  ['decision', 'karar'],
  ['amountState', 'tutar durumu'],
  ['amountMinor', 'tutar'],
  ['taxEffectMinor', 'vergi etkisi'],
  ['status', 'kayıt durumu'],
  ['periodFrom', 'dönem'],
  ['periodTo', 'dönem'],
];

/** What changed of that on which calculations may rest, by its names. */
export const changedSupportFields = (before: Support, after: Support): string[] => [
  ...new Set(COMPARED.flatMap(([field, name]) => (before[field] === after[field] ? [] : name))),
];

const within = ({ from, to }: Period, date: string) =>
  (from === null || date >= from) && (to === null || date <= to);

/**
 * The calculations that a changed support concerns, by its period and the one that it had before: all of them as long as
 * a period is not known.
 */
export function markAffectedCalculations(
  periods: readonly Period[],
  changed: readonly string[],
  calculations: readonly SavedCalculation[],
): ImpactMark[] {
  if (!changed.length) return [];
  const what = `Destek kaydında ${changed.join(', ')} değişti;`;
  const unknown = periods.some(({ from, to }) => from === null && to === null);
  const advice = unknown
    ? 'destek dönemi bilinmediği için bu hesabın yeniden gözden geçirilmesi gerekir.'
    : 'bu hesap yeniden hesaplanmalıdır.';
  return calculations
    .filter(({ asOf }) => periods.some((period) => within(period, asOf)))
    .map(({ id: calculationId, kind, asOf, closed }) =>
      closed
        ? {
            calculationId,
            kind,
            asOf,
            action: 'kapali_donem',
            message: `${what} hesabın dönemi kapalı olduğu için hesap DEĞİŞTİRİLMEDİ. Düzeltme gerekiyorsa dönemi gerekçeyle açıp yeniden hesaplamak sizin kararınızdır.`,
          }
        : { calculationId, kind, asOf, action: 'yeniden_hesapla', message: `${what} ${advice}` },
    );
}
