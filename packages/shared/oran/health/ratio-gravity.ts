import { D, type Decimal } from '../../money/decimal.ts';
import type { AttentionItem, AttentionPriority } from '../../rapor/degerlendirme/summary.ts';
import { trailsInflation } from '../evaluation/profitability-tier.ts';
import { INCOME_BASED_CODES } from '../library/library.ts';
import { HEALTH_BAND_POINTS } from './components.ts';
import { type Banded, bandSeverity, judgedBand } from './judged-band.ts';

/** What decides how grave a ratio of the company's run is, beside its band. */
export interface RunStanding {
  /** The health score, out of 100. */
  health: number | null;
  /** Its result isn't known before the work is done. */
  longTermWork: boolean;
}

interface JudgedRatio extends Banded {
  code: string;
  value: Decimal | string | null;
}

/** How grave a result is that waits for the end of work over several years. */
export const meanwhile = <Severity extends AttentionPriority>(
  code: string,
  severity: Severity,
  { longTermWork }: RunStanding,
): Severity | 'orta' => (longTermWork && INCOME_BASED_CODES.has(code) ? 'orta' : severity);

/** The priority of a ratio's point, and what it weighs for the level of a report on the company; none without a finding. */
export function ratioGravity(
  ratio: JudgedRatio,
  standing: RunStanding,
): Required<Pick<AttentionItem, 'oncelik' | 'agirlik'>> | null {
  const severity = bandSeverity(ratio);
  if (!severity) return null;
  const oncelik = meanwhile(ratio.code, severity, standing);
  return { oncelik, agirlik: isLight(ratio, standing) ? 'orta' : oncelik };
}

/** High inflation makes no company critical that earns money, nor does one weak ratio a sound one. */
function isLight(ratio: JudgedRatio, { health }: RunStanding): boolean {
  const band = judgedBand(ratio);
  if (band === 'ZAYIF') return health !== null && health >= HEALTH_BAND_POINTS.value.KABUL;
  const value = D(ratio.value ?? 0);
  return band === 'KRITIK' && !ratio.bands.length && value.greaterThan(0) && trailsInflation(band, value);
}
