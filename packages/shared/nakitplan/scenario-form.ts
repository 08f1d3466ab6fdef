/*
 * Reads the scenario fields as a user types them and gives either a complete request or a message
 * for each wrong field. Percentages become fractions on the way. The bounds come from the
 * scenario's own limits, so the form refuses what the engine would otherwise clamp.
 */
import type { ScenarioRequest } from '../contracts/nakitplan/plan.ts';
import { D, HUNDRED } from '../money/decimal.ts';
import { formatInteger } from '../text/display.ts';
import { percentOrNone } from '../text/percent.ts';
import { FX_MAX_PERCENT, FX_MIN_PERCENT, MAX_COLLECTION_DELAY_DAYS } from './scenario.ts';

/** A scenario as it is typed. */
export interface ScenarioForm {
  delay: string;
  rate: string;
  fx: string;
  loanTrialId: string;
}

export const NEUTRAL_SCENARIO_FORM: ScenarioForm = { delay: '0', rate: '100', fx: '0', loanTrialId: '' };

/** The fraction of a typed percentage within the bounds. */
function fractionWithin(text: string, least: number, most: number): string | null {
  const fraction = percentOrNone(text, { signed: true });
  const percent = fraction ? D(fraction).times(HUNDRED) : null;
  // The bounds are percentages and both are allowed, but the fraction is returned: "%80,5" is
  // checked as 80.5 and gives "0.805000". A zero gives "0.000000", a non-empty string, and so
  // passes the truth tests in parseScenario.
  return percent?.greaterThanOrEqualTo(least) && percent.lessThanOrEqualTo(most) ? fraction : null;
}

function delayError(text: string): string | undefined {
  // Digits alone are let through, which refuses an empty field, a sign and a decimal comma.
  if (!/^\d+$/.test(text)) return 'Gecikme gün sayısını tam sayı olarak yazın (örneğin 14).';
  return Number(text) > MAX_COLLECTION_DELAY_DAYS.value
    ? `Gecikme en fazla ${MAX_COLLECTION_DELAY_DAYS.value} gün denenebilir.`
    : undefined;
}

/** There is no scenario while any field is wrong. */
export function parseScenario(form: ScenarioForm): {
  value: ScenarioRequest | null;
  /**
   * A correct field is present with undefined. The chosen loan is never checked here, so it gets
   * no message.
   */
  errors: Partial<Record<keyof ScenarioForm, string>>;
} {
  const delay = delayError(form.delay.trim());
  const collectionRate = fractionWithin(form.rate, 0, 100);
  const fxShock = fractionWithin(form.fx, FX_MIN_PERCENT, FX_MAX_PERCENT);
  return {
    value:
      !delay && collectionRate && fxShock
        ? {
            collectionDelayDays: Number(form.delay),
            collectionRate,
            fxShock,
            loanTrialId: form.loanTrialId || null,
          }
        : null,
    errors: {
      delay,
      rate: collectionRate
        ? undefined
        : 'Gerçekleşme oranı 0 ile 100 arasında bir yüzde olmalıdır (örneğin 80).',
      fx: fxShock
        ? undefined
        : `Kur şoku ${formatInteger(FX_MIN_PERCENT)} ile ${FX_MAX_PERCENT} arasında bir yüzde olmalıdır (örneğin 10).`,
    },
  };
}
