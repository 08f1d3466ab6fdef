import type { TriedLoan } from '../banka/kredi/taken-up.ts';
import { RATE_FIELDS } from '../kur/fx-rate.ts';
import type { RateTableRow } from '../kur/rate-lookup.ts';
import { D, type Decimal, ONE } from '../money/decimal.ts';
import { defined } from '../money/defined.ts';
import { formatPercent, readDecimal } from '../text/display.ts';

const VALID_FROM = '2026-01-01';
const FX_BASIS = 'Senaryo, kurun yarıya inmesi ile iki katına çıkması arasını dener.';

export const MAX_COLLECTION_DELAY_DAYS = defined(
  90,
  'Daha uzun bir gecikme bütün tahsilatları 13 haftanın dışına çıkarır.',
  VALID_FROM,
);
export const MIN_FX_SHOCK = defined('-0.5', FX_BASIS, VALID_FROM);
export const MAX_FX_SHOCK = defined('1', FX_BASIS, VALID_FROM);

export const FX_MIN_PERCENT = D(MIN_FX_SHOCK.value).times(100).toNumber();
export const FX_MAX_PERCENT = D(MAX_FX_SHOCK.value).times(100).toNumber();

/** A loan that was tried in the calculator, as the plan adds it. */
export interface PlanLoan extends TriedLoan {
  id: string;
  label: string;
  /** The loan less its upfront fee. */
  netProceedsMinor: bigint;
  installments: readonly { dueDate: string; amountMinor: bigint }[];
}

export interface CashPlanScenario {
  collectionDelayDays: number;
  /** The share of each collection that arrives, as a fraction. */
  collectionRate: string;
  /** The change of every foreign rate, as a fraction. */
  fxShock: string;
  newLoan: PlanLoan | null;
}

export const NO_SCENARIO = {
  collectionDelayDays: 0,
  collectionRate: '1.000000',
  fxShock: '0.000000',
  loanTrialId: null,
} as const;

const FRACTION_PLACES = 6;

const boundedFraction = (text: string | undefined, neutral: string, least: string, most: string) =>
  (readDecimal(text) ?? D(neutral)).clampedTo(least, most).toFixed(FRACTION_PLACES);

/** Whatever is out of range is brought within it; forms and reports refuse such values before. */
export function normalizeScenario(scenario?: Partial<CashPlanScenario> | null): CashPlanScenario {
  const { collectionDelayDays = 0, collectionRate, fxShock, newLoan = null } = scenario ?? {};
  const delay = Number.isFinite(collectionDelayDays) ? Math.trunc(collectionDelayDays) : 0;
  return {
    collectionDelayDays: Math.min(Math.max(delay, 0), MAX_COLLECTION_DELAY_DAYS.value),
    collectionRate: boundedFraction(collectionRate, '1', '0', '1'),
    fxShock: boundedFraction(fxShock, '0', MIN_FX_SHOCK.value, MAX_FX_SHOCK.value),
    newLoan,
  };
}

/** What the scenario changes, in words; nothing for the neutral one. */
export const scenarioParts = ({
  collectionDelayDays,
  collectionRate,
  fxShock,
  newLoan,
}: Omit<CashPlanScenario, 'newLoan'> & { newLoan: { label: string } | null }): string[] => [
  ...(collectionDelayDays > 0 ? [`tahsilat gecikmesi ${collectionDelayDays} gün`] : []),
  ...(D(collectionRate).lessThan(1) ? [`gerçekleşme oranı ${formatPercent(collectionRate, 0)}`] : []),
  ...(D(fxShock).isZero() ? [] : [`kur şoku ${formatPercent(fxShock, 0)}`]),
  ...(newLoan ? [`yeni kredi: ${newLoan.label}`] : []),
];

export function shockRates(rows: readonly RateTableRow[], shock: Decimal): RateTableRow[] {
  const factor = ONE.plus(shock);
  return rows.map((row) => {
    const shocked = { ...row };
    if (row.currency !== 'TRY' && !shock.isZero())
      for (const field of RATE_FIELDS)
        shocked[field] = readDecimal(row[field])?.times(factor).toFixed(FRACTION_PLACES) ?? row[field];
    return shocked;
  });
}
