// Every finding of a run with the road by which it was reached.

import type { BandCode } from '../../analiz/bands.ts';
import { defined } from '../../money/defined.ts';
import type { Figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { CashWarning } from '../../oran/advanced/cash-quality.ts';
import { bandSummaryText } from '../../oran/commentary/bands.ts';
import type { RatioDefinition } from '../../oran/definitions/definition.ts';
import { thresholdSourceName } from '../../oran/definitions/threshold-source.ts';
import type { RatioResult, RatioTerm } from '../../oran/evaluation/result.ts';
import { isUntold } from '../../oran/evaluation/untold.ts';
import { EMPTY_VALUE, formatTRY } from '../../text/display.ts';
import { formatRatioValue, ratioAndThreshold, termUnitOf } from '../../text/ratio-value.ts';
import {
  type ChainLevel,
  type ChainOrigin,
  RISK_CHAIN_LEVELS,
  RISK_RULE_COMPARATOR_SYMBOLS,
} from './labels.ts';
import type { ReconTest } from './reconciliation.ts';
import type { RuleEvaluation } from './user-rules.ts';

/**
 * Ends the reason of standard, reconciliation and cash findings; a user rule's message stays as
 * the user wrote it.
 */
const RISK_HEDGE_SUFFIX = 'Bu bir göstergedir; kesin yargı için ayrıca kontrol edilmelidir.';
const SOURCES_NAMED = 6;

type Rating = Pick<ChainFinding, 'level' | 'weight'>;

/**
 * A band without an entry here makes no finding, so a ratio is reported in KRITIK or ZAYIF and
 * otherwise left out. Within the level yuksek a document difference (8) sorts before a critical
 * ratio (7). None of these ratings is kritik; that level can come from a user rule alone.
 */
const STANDARD_FINDING_RULES = defined<{
  bands: Partial<Record<BandCode, Rating>>;
  recon: Rating;
  cash: Rating;
}>(
  {
    bands: { KRITIK: { level: 'yuksek', weight: 7 }, ZAYIF: { level: 'orta', weight: 4 } },
    recon: { level: 'yuksek', weight: 8 },
    cash: { level: 'orta', weight: 5 },
  },
  'Program yöntemi: belgeler arasındaki fark, o belgelerden hesaplanan orandan önce gelir.',
  '2026-01-01',
);
const RATINGS = STANDARD_FINDING_RULES.value;

/**
 * The common shape into which the four kinds of findings are brought, so that buildRiskChain can
 * sort and count them together.
 */
export interface ChainFinding {
  id: string;
  origin: ChainOrigin;
  title: string;
  level: ChainLevel;
  weight: number;
  item: string;
  sourceDoc: string;
  calculation: string;
  reason: string;
  check: string;
  /**
   * A list and not a record, as the order of the steps is the road to the finding.
   */
  chain: { label: string; text: string }[];
  /**
   * Null for cash warnings, which bring a text and no amount.
   */
  figure: Figure | null;
  /**
   * Set for findings of user rules, null for the other origins.
   */
  ruleId: string | null;
}

const DOCUMENTS: Readonly<Record<string, string>> = {
  mizan: 'Mizan',
  tablo: 'Bilanço',
  taksit: 'Kredi taksit planı',
  girdi: 'Beyanname / kullanıcı girdisi',
};

function sourceDocOf(sources: readonly SourceRef[]): string {
  // Both statements share the kind "tablo", so the prefix of the id tells them apart: GT.NET_SATIS
  // is from the income statement. A kind without a name in DOCUMENTS is dropped.
  const names = sources.flatMap(({ kind, id }) =>
    kind === 'tablo' && id.startsWith('GT.') ? 'Gelir tablosu' : (DOCUMENTS[kind] ?? []),
  );
  // The set names each document once, in the order of first appearance. If no name is left, the
  // run itself stands as the source.
  return [...new Set(names)].join(' · ') || 'Analiz çalıştırması';
}

function sourcesText(sources: readonly SourceRef[]): string {
  const named = sources
    .slice(0, SOURCES_NAMED)
    .map(({ label, amount }) => (amount ? `${label} (${formatTRY(amount)})` : label));
  // Nine sources give six names and "ve 3 kaynak daha"; with six or fewer the ending is left out.
  const rest = sources.length - named.length;
  return `${named.join('; ') || 'Analiz çalıştırması'}${rest ? ` ve ${rest} kaynak daha` : ''}.`;
}

/**
 * Object.entries keeps text keys in the order they were written, so the literals below set the
 * order of the steps. A key that looks like a whole number would jump to the front.
 */
const chainOf = (steps: Readonly<Record<string, string>>) =>
  Object.entries(steps).map(([label, text]) => ({ label, text }));

function thresholdsText(definition: RatioDefinition): string {
  const { bands, thresholdSource, verificationStatus } = definition;
  // A ratio without bands has no thresholds to list; the sentence gives the one rule that applies
  // to it.
  const thresholds = bands.length ? bandSummaryText(definition) : 'Negatif değer kritik sayılır.';
  return `${thresholds} (${thresholdSourceName(thresholdSource)}; ${verificationStatus === 'DOGRULANDI' ? 'doğrulandı' : 'doğrulanmalı'}).`;
}

/**
 * Built from the ratio's code alone, so the same ratio keeps its id from run to run.
 */
export const standardFindingId = (ratioCode: string): string => `standart.${ratioCode}`;

/**
 * Returns an empty list where there is nothing to report, which flatMap in buildRiskChain then
 * removes.
 */
function standardFinding(ratio: RatioResult, action: string | undefined): ChainFinding | [] {
  const { code, def, band, value, numerator, denominator } = ratio;
  const rating = band && RATINGS.bands[band.band];
  // Catches a missing band, a band without a rating and a missing value. A value of zero is a
  // Decimal object and passes.
  if (!rating || !value) return [];
  const { name, unit } = def;
  const shown = formatRatioValue(unit, value);
  const term = (part: RatioTerm) =>
    `${part.label} ${part.value ? formatRatioValue(termUnitOf(code), part.value) : EMPTY_VALUE}`;
  // Terms that are themselves in days are subtracted from each other; other terms are divided. A
  // result in days from terms in another unit also needs the days of the period, so it reads "A /
  // B × dönem günü".
  const ofDays = termUnitOf(code) === 'gün';
  const terms = `${term(numerator)} ${ofDays ? '−' : '/'} ${term(denominator)}${unit === 'gün' && !ofDays ? ' × dönem günü' : ''}`;
  // An amount in lira is no quotient, so its terms are left out and the result stands alone.
  const calculation = unit === 'TL' ? `${name} = ${shown}` : `${name} = ${terms} = ${shown}`;
  const sources = [...numerator.sources, ...denominator.sources];
  return {
    id: standardFindingId(code),
    origin: 'standart',
    ...rating,
    item: name,
    calculation,
    figure: ratio.figure,
    ruleId: null,
    title: `${name} ${band.label.toLocaleLowerCase('tr')} bantta`,
    sourceDoc: sourceDocOf(sources),
    reason: `${name} ${shown} ile "${band.label}" bandında (${band.meaning}); ${def.meaning} gösteren bu oran açısından zayıflık görülüyor. ${RISK_HEDGE_SUFFIX}`,
    check:
      action ??
      'Pay ve payda kalemlerinin mizan kaynaklarını, dönem sonu kayıtlarını ve sınıflandırmasını kontrol edin.',
    chain: chainOf({
      Gösterge: `${name}: ${def.formulaText}.`,
      Hesap: `${calculation}.`,
      Eşik: thresholdsText(def),
      Kaynak: sourcesText(sources),
      Dayanak: def.basis,
    }),
  };
}

/**
 * Expects a test with status "fark", which buildRiskChain selects beforehand: both sides and the
 * difference then have a value.
 */
function reconciliationFinding(test: ReconTest): ChainFinding {
  const { title, left, right, difference, possibleCause, checkSource, note } = test;
  // Left minus right, the same order in which compare works out the difference, so the printed sum
  // holds with its sign.
  const calculation = `${left.label} ${formatTRY(left.value)} − ${right.label} ${formatTRY(right.value)} = ${formatTRY(difference.value)}`;
  return {
    id: reconciliationId(test),
    origin: 'mutabakat',
    ...RATINGS.recon,
    title,
    item: title,
    calculation,
    figure: difference,
    ruleId: null,
    sourceDoc: sourceDocOf(difference.sources),
    reason: `${possibleCause ?? 'İki belge arasında fark var.'} ${RISK_HEDGE_SUFFIX}`,
    check: checkSource ?? 'İki belgenin ilgili satırlarını karşılaştırın.',
    chain: chainOf({
      Test: title,
      Hesap: `${calculation}.`,
      Tolerans: note ?? 'Fark toleransı aşıyor.',
      Kaynak: sourcesText(difference.sources),
    }),
  };
}

/**
 * This id and the two after it serve both the findings and the untold list of buildRiskChain.
 * Building them in one place keeps the two lists comparable.
 */
const reconciliationId = ({ code }: ReconTest) => `mutabakat.${code}`;
const cashId = (no: number) => `nakit.${no}`;
const userRuleId = ({ rule }: RuleEvaluation) => `kullanici.${rule.id}`;

/**
 * The warning's text fills the calculation, the reason and the step "Tespit", because the warning
 * has no separate figures to show.
 */
const cashFinding = ({ no, text }: CashWarning): ChainFinding => ({
  id: cashId(no),
  origin: 'nakit',
  ...RATINGS.cash,
  calculation: text,
  figure: null,
  ruleId: null,
  title: 'Nakit akışı kalitesi uyarısı',
  item: 'Faaliyet nakit akışı ve dönem kârı',
  sourceDoc: 'Dolaylı nakit akış tablosu · Bilanço',
  reason: `${text} ${RISK_HEDGE_SUFFIX}`,
  check: 'Alacak, stok ve yatırım hareketlerini; nakit akış tablosunu banka ekstreleriyle karşılaştırın.',
  chain: chainOf({
    Gösterge: 'Faaliyet nakit akışı, serbest nakit akışı ve dönem kârı karşılaştırması.',
    Tespit: text,
    Kaynak:
      'İki dönemin bilanço grup değişimlerinden dolaylı yöntemle türetilen nakit akış tablosu (tahmini).',
  }),
});

function userFinding(evaluation: RuleEvaluation): ChainFinding | [] {
  const { rule, metric, triggered } = evaluation;
  // Triggered may be null when a rule could not be judged; like false it makes no finding here.
  // buildRiskChain looks at the null cases again for its untold list.
  if (!triggered || !metric?.value) return [];
  const { name, unit, formulaText } = metric.def;
  const { id, level, weight } = rule;
  const [measured, threshold] = ratioAndThreshold(unit, metric.value, rule.threshold);
  const calculation = `${name} ${measured} ${RISK_RULE_COMPARATOR_SYMBOLS[rule.comparator]} ${threshold}`;
  return {
    id: userRuleId(evaluation),
    origin: 'kullanici',
    title: rule.name,
    level,
    weight,
    item: name,
    calculation,
    reason: rule.message,
    figure: metric.figure,
    ruleId: id,
    sourceDoc: 'Kullanıcı kuralı',
    check: 'Kuralı tanımlarken yazdığınız uyarıya göre ilgili göstergenin kaynaklarını kontrol edin.',
    chain: chainOf({
      Kural: `${rule.name} (kullanıcı kuralı, ağırlık ${weight}).`,
      Gösterge: `${name}: ${formulaText}.`,
      Hesap: `${calculation}.`,
      Kaynak: sourcesText(metric.figure.sources),
    }),
  };
}

/** One document tells the amount, the other no longer does. Without that document there is nothing to compare. */
const lacksSide = ({ status, left, right }: ReconTest): boolean =>
  status === 'karsilastirilamadi' && Boolean(left.value || right.value);

/** Without a debt there is no ratio to it; that is known. */
const lacksTerm = (metric: RatioResult | null): boolean =>
  !metric ||
  isUntold({
    value: metric.value,
    numeratorValue: metric.numerator.value,
    denominatorValue: metric.denominator.value,
  });

interface ChainInput {
  periodLabel: string;
  ratios: readonly RatioResult[];
  /** What the run advises for a ratio, by its code. */
  actions: ReadonlyMap<string, string>;
  /**
   * Tests of every status are expected, not just the differences: those that could not be compared
   * feed the untold list.
   */
  reconciliation: readonly ReconTest[];
  cashWarnings: readonly CashWarning[];
  /** The numbers of those that the books don't tell. */
  untoldCash: readonly number[];
  userRules: readonly RuleEvaluation[];
}

/**
 * Turns each input into findings, sorts them, then counts them by level and origin. What could not
 * be judged is returned apart, as ids, and enters none of the counts.
 */
export function buildRiskChain({
  periodLabel,
  ratios,
  actions,
  reconciliation,
  cashWarnings,
  untoldCash,
  userRules,
}: ChainInput) {
  // The position in RISK_CHAIN_LEVELS is the rank, from dusuk 0 to kritik 3.
  const rank = ({ level }: ChainFinding) => RISK_CHAIN_LEVELS.indexOf(level);
  // Level decides first, then weight, then the title in Turkish order. A user rule of level orta
  // and weight 10 thus stands below a ratio of level yuksek and weight 7.
  const findings = [
    ...ratios.flatMap((ratio) => standardFinding(ratio, actions.get(ratio.code))),
    ...reconciliation.filter(({ status }) => status === 'fark').map(reconciliationFinding),
    ...cashWarnings.map(cashFinding),
    ...userRules.flatMap(userFinding),
  ].sort((a, b) => rank(b) - rank(a) || b.weight - a.weight || a.title.localeCompare(b.title, 'tr'));
  // Levels without a finding stay at zero, so chainCounts has a number for each of them.
  const byLevel = { dusuk: 0, orta: 0, yuksek: 0, kritik: 0 };
  for (const { level } of findings) byLevel[level]++;
  const from = (wanted: ChainOrigin) => findings.filter(({ origin }) => origin === wanted).length;
  // The period is put on the findings here, as it is the same for the whole run. A test or user
  // rule listed as untold has no finding: the one needs status "fark" and the other a true
  // trigger, and neither holds for those in the list.
  return {
    findings: findings.map((finding) => ({ ...finding, period: periodLabel })),
    /** Ids of the findings that the books allow nobody to judge. */
    untold: [
      ...reconciliation.filter(lacksSide).map(reconciliationId),
      ...untoldCash.map(cashId),
      ...userRules.filter(({ triggered, metric }) => triggered === null && lacksTerm(metric)).map(userRuleId),
    ],
    summary: {
      byLevel,
      userRules: from('kullanici'),
      standard: from('standart'),
      reconciliation: from('mutabakat'),
      cash: from('nakit'),
    },
  };
}
