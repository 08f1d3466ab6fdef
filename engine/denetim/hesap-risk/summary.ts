/*
 * Condenses the scored accounts and the rule records into the figures of the company: a score with
 * its band, counts, the share of each band and a table by account class. One pass over the
 * accounts fills the tallies, from which the result is then built. The score is the mean of the
 * account scores weighted by absolute balance, so a large account without hits pulls it down.
 */
import { HESAP_SINIF_ADLARI } from '#shared/analiz/tablolar/chart/character.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { forEachInSteps } from '#shared/data/steps.ts';
import { bandOf, HESAPRISK_BANDS, type RiskBand } from '#shared/denetim/hesap-risk/scoring.ts';
import { roundTo, toMoney, toRatio, ZERO } from '#shared/money/decimal.ts';
import type { RuleStatusRecord, ScoredAccount } from './scan.ts';

/**
 * An upper limit: accounts without a score are left out afterwards. Cutting before filtering loses
 * nothing, because the accounts arrive with the highest scores first.
 */
const TOP_COUNT = 10;
const UNKNOWN_CLASS = '?';

const perBand = <Value>(start: Value): Record<RiskBand, Value> => ({
  TEMIZ: start,
  DUSUK: start,
  ORTA: start,
  YUKSEK: start,
  KRITIK: start,
});
const heatRow = (klass: string, name: string) => ({ klass, label: name, counts: perBand(0), total: 0 });

/** The accounts come in the order of their risk. */
export function* summarize(accounts: readonly ScoredAccount[], rules: readonly RuleStatusRecord[]) {
  const heat = new Map(
    Object.entries(HESAP_SINIF_ADLARI).map(([klass, name]) => [klass, heatRow(klass, name)]),
  );
  const counts = perBand(0);
  const weights = perBand(ZERO);
  let weighted = ZERO;
  yield* forEachInSteps(accounts, ({ klass, band, score, net }) => {
    const row = heat.get(klass) ?? heat.get(UNKNOWN_CLASS) ?? heatRow(UNKNOWN_CLASS, 'Tanınmayan hesap kodu');
    // Keeps the fallback row once it was made. Without this, accounts of unknown classes would be
    // counted in rows that are then lost.
    heat.set(row.klass, row);
    row.counts[band]++;
    row.total++;
    counts[band]++;
    // The free and the memorandum accounts are no part of the statements.
    if (!/[1-7]/.test(klass)) return;
    weights[band] = weights[band].plus(net.abs());
    weighted = weighted.plus(net.abs().times(score));
  });
  const base = sumOf(HESAPRISK_BANDS, (band) => weights[band]);
  // The check also keeps a trial balance without any weight from being divided by zero.
  const score = base.gt(0) ? roundTo(weighted.div(base), 1).toNumber() : null;
  return {
    score,
    band: score === null ? null : bandOf(score),
    accountCount: accounts.length,
    hitAccountCount: accounts.filter(({ hits }) => hits.length).length,
    hitCount: accounts.reduce((sum, { hits }) => sum + hits.length, 0),
    ruleCount: rules.length,
    missingRuleCount: rules.filter(({ status, missingCount }) => status === 'hesaplanamadi' || missingCount)
      .length,
    outOfScopeRuleCount: rules.filter(({ status }) => status === 'kapsam_disi').length,
    notApplicableCount: accounts.reduce((sum, { notApplicable }) => sum + notApplicable.length, 0),
    bands: HESAPRISK_BANDS.map((band) => ({
      band,
      count: counts[band],
      balanceShare: base.gt(0) ? toRatio(weights[band].div(base)) : null,
    })),
    classHeat: [...heat.values()],
    top: accounts.slice(0, TOP_COUNT).filter((account) => account.score > 0),
    weightBase: toMoney(base),
  };
}
