// What employers and workers pay of a wage for its premiums: legal shares, which prove what an amount is.
import type { Kurus } from './payroll-list.ts';

/** Premiums for old age, illness, accidents and unemployment are less than this part of a wage. */
export const MOST_SHARES = 0.3;
export const ROUNDED = 2;
/** What an employer pays for old age, illness and accidents (5510 md. 81), what the state may pay of it, and unemployment. */
export const LATEST_PREMIUM = 0.2175;
const PREMIUM_BEFORE = 0.2075;
export const WHOLE_PREMIUMS = [0.205, PREMIUM_BEFORE, LATEST_PREMIUM];
/** By how much the law has raised it at once, with what rounding adds. */
export const LARGEST_STEP = LATEST_PREMIUM - PREMIUM_BEFORE + 0.0001;
export const LOWERED_PREMIUMS = WHOLE_PREMIUMS.flatMap((rate) =>
  [0.02, 0.04, 0.05].map((relief) => rate - relief),
);
export const UNEMPLOYMENT = 0.02;
export const MOST_UNEMPLOYMENT = 0.03;
/** Whatever an employer pays of it is more than his worker does, and less than both together. */
export const EMPLOYERS_PART = [0.153, 0.27] as const;
/** Of his wage a worker pays these himself (5510 md. 81/a, 4447 md. 49). */
export const OWN_PREMIUMS = [0.14, 0.01];
/** What he and his employer pay together, with the largest relief and without any; less is a pensioner's. */
export const PREMIUMS_OF_BOTH = [0.324, 0.39] as const;
/** Of a gross wage this is left, whatever its taxes. */
export const LEFT_OF_GROSS = [0.85, 0.55] as const;
/** What both pay, as parts of what is left. */
export const [LEAST_OF_NET, MOST_OF_NET] = [
  PREMIUMS_OF_BOTH[0] / LEFT_OF_GROSS[0],
  PREMIUMS_OF_BOTH[1] / LEFT_OF_GROSS[1],
] as const;
/** Whether an amount is one of these parts of a wage. */
export const isPartOf = (value: number, wage: number, rates: readonly number[]): boolean =>
  rates.some((rate) => Math.abs(value - wage * rate) <= ROUNDED);

const LOWERED_OR_WHOLE = [...WHOLE_PREMIUMS, ...LOWERED_PREMIUMS];
/** With the premium for unemployment, or where that stands apart. */
const EMPLOYERS_RATES = LOWERED_OR_WHOLE.flatMap((rate) => [rate + UNEMPLOYMENT, rate]);
/** Of a pensioner's wage he pays half as much, and neither side for unemployment (5510 geç. md. 14). */
export const PENSIONERS_OWN = 0.075;
export const PENSIONERS_RATES = [0.245, 0.2475];
/** More than an employer pays of any gross wage. */
export const ABOVE_EMPLOYERS = 0.27;

/** Whether amounts are what an employer pays for wages. */
export const areEmployersShares = (shares: Kurus, wages: Kurus): boolean =>
  shares.some(Boolean) &&
  shares.every((share, row) => isPartOf(share, wages[row] ?? 0, [...EMPLOYERS_RATES, ...PENSIONERS_RATES]));

/** The state may pay the employer's whole premium of one worker. */
function areLoweredOfBoth(premiums: Kurus, wages: Kurus): boolean {
  const least = UNEMPLOYMENT + OWN_PREMIUMS.reduce((sum, rate) => sum + rate, 0);
  const rows = [...premiums.keys()].filter((row) => !isPartOf(premiums[row] ?? 0, wages[row] ?? 0, [least]));
  const ofRows = (values: Kurus) => rows.map((row) => values[row] ?? 0);
  return arePremiumsOfBoth(ofRows(premiums), ofRows(wages));
}

/** Whether amounts are what workers, their employer or both pay for wages. */
export const areSharesOf = (shares: Kurus, wages: Kurus): boolean =>
  areEmployersShares(shares, wages) ||
  areLoweredOfBoth(shares, wages) ||
  [OWN_PREMIUMS.slice(0, 1), [OWN_PREMIUMS.reduce((sum, rate) => sum + rate, 0)]].some(
    (rates) =>
      shares.some(Boolean) &&
      shares.every((share, row) => isPartOf(share, wages[row] ?? 0, [...rates, PENSIONERS_OWN])),
  );

/** Whether amounts are what workers and their employer pay together. */
export const arePremiumsOfBoth = (premiums: Kurus, wages: Kurus): boolean => {
  const own = OWN_PREMIUMS.reduce((sum, rate) => sum + rate, 0);
  const rates = [
    ...LOWERED_OR_WHOLE.map((rate) => own + rate + UNEMPLOYMENT),
    ...PENSIONERS_RATES.map((rate) => PENSIONERS_OWN + rate),
  ];
  return (
    premiums.some(Boolean) && premiums.every((premium, row) => isPartOf(premium, wages[row] ?? 0, rates))
  );
};

const WHOLE_LIRA = 100;

export interface ProvenWage {
  gross: number;
  /** Whether the premiums are those of both sides; else the employer's alone. */
  areOfBoth: boolean;
}

/** The gross wage of which so much is left before its taxes, where the premiums for it are legal shares of that. */
export function grossOf(left: number, premiums: number): ProvenWage | null {
  // Who writes down whole lira rounds them.
  const tolerated = left % WHOLE_LIRA || premiums % WHOLE_LIRA ? ROUNDED * 2 : WHOLE_LIRA;
  const own = OWN_PREMIUMS.reduce((sum, rate) => sum + rate, 0);
  const ways = [
    { own, rates: LOWERED_OR_WHOLE.map((rate) => rate + UNEMPLOYMENT), alone: EMPLOYERS_RATES },
    { own: PENSIONERS_OWN, rates: PENSIONERS_RATES, alone: PENSIONERS_RATES },
  ];
  for (const way of ways) {
    const gross = left / (1 - way.own);
    const isShare = (rate: number) => Math.abs(premiums - gross * rate) <= tolerated;
    const areOfBoth = way.rates.some((rate) => isShare(way.own + rate));
    if (areOfBoth || way.alone.some(isShare)) return { gross: Math.round(gross), areOfBoth };
  }
  return null;
}
