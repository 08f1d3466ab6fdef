// Inputs that the program already knows: the amounts of an analysis run and the tax rates of the ledger.

import { type BaseKey, isUnknownBalance } from '#shared/analiz/snapshot/amounts.ts';
import { lacksCostOfSales, tradeNeedKeys } from '#shared/analiz/snapshot/ratio-snapshot.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { Suggestion, yatirimOneri } from '#shared/contracts/karar/yatirim.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { NOT_ANNUALIZED } from '#shared/karar/yatirim/analysis/inputs.ts';
import { combineRatio } from '#shared/money/combine.ts';
import { toRatio, ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import {
  approvalWord,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '#shared/parametre/versions.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatPercent } from '#shared/text/display.ts';
import { KV_KODLARI, ownRateCode } from '#shared/vergi/parameter-codes.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { RunOfPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { calistirmaCoz } from '../../rapor/definitions/run-choice.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { closedAnalyses } from '../access.ts';

/**
 * A null figure means that there is nothing to offer; offered drops the entry, so callers can list
 * each field without a condition.
 */
type Offer = [field: Suggestion['field'], label: string, figure: Figure | null];

const offered = (sourceLabel: string, offers: readonly Offer[]): Suggestion[] =>
  offers.flatMap(([field, label, value]) =>
    value ? { field, label, sourceLabel, figure: toCappedFigureDto(value) } : [],
  );

/**
 * Null as soon as either side is unknown. The note given here replaces the one that combining
 * would leave. Debt of 100 over capital of 400 gives 0.25.
 */
function ratioOf(numerator: Figure | null, denominator: Figure | null, note: string): Figure | null {
  const ratio = numerator && denominator && combineRatio(numerator, denominator, 'yuzde');
  return ratio?.value ? { ...ratio, value: toRatio(ratio.value), note } : null;
}

/** Until their cost is booked, what was sold still counts as stock and its price as profit, which equity holds. */
const soldWithoutCost = ({ run }: Pick<RunOfPeriod, 'run'>) => lacksCostOfSales(resultOf(run).snapshot ?? {});
/**
 * The debt weight is here because equity is part of its denominator. Net debt and net sales do not
 * depend on the cost of sales and remain.
 */
const RESTING_ON_COSTS: readonly Suggestion['field'][] = [
  'ebitda',
  'ebitdaMargin',
  'netProfit',
  'equity',
  'workingCapital',
  'debtWeight',
];
const WITHOUT_COSTS =
  'Satışların maliyeti kaydedilmediği için kâr, özkaynak ve işletme sermayesi önerilmedi; dönem sonu maliyet kaydı yapılmış mizanı analiz edin.';

/**
 * Turns one analysis run into suggestions. Amounts are summed from the snapshot, ratios are formed
 * from those amounts, and a figure that cannot be had becomes null and drops out. A run without a
 * snapshot offers nothing.
 */
function fromStatements({ run, period }: RunOfPeriod): Suggestion[] {
  const { snapshot, depreciation, estimated, netProfitReliable } = resultOf(run);
  if (!snapshot) return [];
  // Placed first among the sources of each amount. A case that keeps the first source can thus be
  // led back to the run, and from there to its period.
  const origin = src('kayit', run.id, `${run.periodLabel} analizi, sürüm ${run.runNo}`, {
    table: 'analysis_runs',
  });
  // Adds some balances and subtracts others. With loans of 100 and cash of 130, net debt is 100 −
  // 130 = −30.
  const amount = (
    added: readonly BaseKey[],
    taken: readonly BaseKey[] = [],
    note?: string,
  ): Figure | null => {
    const parts = [...added.map((key) => snapshot[key]), ...taken.map((key) => snapshot[key]?.negated())];
    // One absent or unknown balance withholds the whole sum, as a partial total would pass for a
    // real amount. A balance of zero is a decimal object and so counts as present.
    if (!parts.every(Boolean) || [...added, ...taken].some((key) => isUnknownBalance(snapshot, key)))
      return null;
    const sources = [origin, ...[...added, ...taken].flatMap((key) => snapshot.sources[key] ?? [])];
    const value = parts.reduce((sum: typeof ZERO, part) => sum.plus(part ?? 0), ZERO);
    return figure(value, sources, { unit: 'para', status: estimated ? 'tahmini' : 'kesin', note });
  };
  const need = tradeNeedKeys(snapshot);
  const sales = amount(['netSales']);
  // Only an explicit false withholds it; a run that says nothing about reliability still offers
  // the figure.
  const operating =
    netProfitReliable === false ? null : amount(['operatingProfit'], [], 'Faaliyet kârı + amortisman.');
  // Built on the operating profit's figure, so it keeps those sources and that note, but it is
  // marked as an estimate even if the profit is final.
  const ebitda: Figure | null =
    operating?.value && depreciation
      ? { ...operating, value: operating.value.plus(depreciation.value), status: 'tahmini' }
      : null;
  const debt = amount(['finansalBorc']);
  // With negative equity the weight would leave the range from 0 to 1: debt of 100 and equity of
  // −50 would give 2. No weight is offered then, nor at zero equity.
  const capital = snapshot.ozkaynak.gt(0) ? amount(['finansalBorc', 'ozkaynak']) : null;
  // For six months the label ends in "(6 aylık, yıllıklandırılmadı)". It travels with the accepted
  // suggestion and is also the key under which the amount is found again.
  const interim = period.interimMonths < 12 ? ` (${period.interimMonths} aylık, ${NOT_ANNUALIZED})` : '';
  const suggestions = offered('Mali tablolardan', [
    ['netSales', `Net satışlar${interim}`, sales],
    ['ebitda', `FAVÖK${interim}`, ebitda],
    ['ebitdaMargin', 'FAVÖK marjı', ratioOf(ebitda, sales, 'FAVÖK ÷ net satışlar.')],
    ['netProfit', `Net kâr${interim}`, netProfitReliable === false ? null : amount(['netProfit'])],
    ['equity', 'Özkaynaklar', amount(['ozkaynak'])],
    ['financialDebt', 'Mali borçlar', debt],
    [
      'netDebt',
      'Net borç',
      amount(
        ['finansalBorc'],
        ['hazirDegerler', 'menkulKiymetler'],
        'Mali borçlar − hazır değerler − menkul kıymetler.',
      ),
    ],
    [
      'workingCapital',
      'İşletme sermayesi',
      amount(
        need.added,
        need.taken,
        'Alıcılar ve alacak senetleri + stoklar (verilen avanslar hariç) − satıcılar ve borç senetleri.',
      ),
    ],
    [
      'debtWeight',
      'Borç ağırlığı',
      ratioOf(debt, capital, 'Mali borçlar ÷ (mali borçlar + özkaynaklar), defter değerleriyle.'),
    ],
  ]);
  // Filtered at the end, so the amounts above need not know about the costs.
  return soldWithoutCost({ run })
    ? suggestions.filter(({ field }) => !RESTING_ON_COSTS.includes(field))
    : suggestions;
}

/** The first year of a plan is the one that begins today, and most of it may lie in the next calendar year. */
const MONTHS_TO_ITS_MIDDLE = 6;

export function fromLedger(db: Db, today: string, naceCode: string | null): Suggestion[] {
  const { set } = legalParameterSet(db);
  // On 20 December 2026 the rates are those of 20 June 2027. A change of rate is therefore taken
  // up to six months before it begins.
  const day = addMonthsClamped(today, MONTHS_TO_ITS_MIDDLE);
  // A parameter without a version or value for that day gives null, and its suggestion is left
  // out. Only an approved version counts as final.
  const rateOf = (code: string): Figure | null => {
    const version = resolveParameter(set, code, day);
    const value = parameterDecimal(version);
    if (!version || !value) return null;
    const source = parameterSource(version, `${version.name ?? code} (${approvalWord(version)})`);
    return figure(value, [source], {
      unit: 'yuzde',
      status: version.status === 'ONAYLI' ? 'kesin' : 'tahmini',
    });
  };
  const general = rateOf(KV_KODLARI.genelOran);
  const cut = rateOf(KV_KODLARI.uretimIndirimi);
  // The law has given manufacturing income first a cut of the general rate, then a rate of its own.
  const later = set.find(({ code, validFrom }) => code === KV_KODLARI.uretimOrani && validFrom > day);
  // A production rate in force wins. Otherwise the cut is subtracted from the general rate, as in
  // 0.25 − 0.01 = 0.24, and marked as an estimate; if a separate rate is already entered for a
  // later day, the note names its date and percentage. Lacking either part, nothing is offered.
  const reduced =
    rateOf(KV_KODLARI.uretimOrani) ??
    (general?.value && cut?.value
      ? figure(general.value.minus(cut.value), [...cut.sources, ...general.sources], {
          unit: 'yuzde',
          status: 'tahmini',
          note:
            later &&
            `${formatDateTR(later.validFrom)} gününden itibaren üretim kazancının oranı ${formatPercent(parameterDecimal(later), 2)}.`,
        })
      : null);
  // The activity code may point to a rate of its own; without one the general rate applies.
  const own = rateOf(ownRateCode(naceCode) ?? KV_KODLARI.genelOran);
  return offered('Parametre defterinden', [
    ['taxRate', 'Kurumlar vergisi oranı', own],
    ['reducedTaxRate', 'İndirimli oran (üretim kazancı)', reduced],
  ]);
}

type PeriodOffers = { periodLabel: string; suggestions: Suggestion[] } | null;
const knownOffers = knownUntilWritten<PeriodOffers>();

/** What the latest analysis of a period offers. A list of saved cases asks it for each amount that they took. */
export function offersOfPeriod(db: Db, companyId: string, periodId: string): PeriodOffers {
  // The remembered answers belong to this database, so each one has its own map.
  const known = knownOffers(db);
  const key = `${companyId} ${periodId}`;
  const before = known.get(key);
  // Null is a remembered answer too, for a period without a usable analysis. Testing for undefined
  // keeps such a period from being looked up again on each question.
  if (before !== undefined) return before;
  const found = calistirmaCoz(db, companyId, { periodId });
  const offers = found.ok ? { periodLabel: found.run.periodLabel, suggestions: fromStatements(found) } : null;
  known.set(key, offers);
  return offers;
}

export function buildSuggestions(
  { companyId, ...choice }: InputOf<typeof yatirimOneri>,
  ctx: HandlerContext,
) {
  const { db, nowDate } = ctx;
  const company = requireCompany(db, companyId);
  const { naceCode } = company;
  const untaxed = corporateTaxExemption(taxedTypeOn(company, localDateIso(nowDate)));
  // A reason why this user may not see analyses, or nothing. It does not fail the call: the tax
  // rates are still offered, and the reason appears among the notes.
  const closed = closedAnalyses(ctx);
  const found = calistirmaCoz(db, companyId, choice);
  const read = !closed && found.ok ? found : null;
  // Why no amounts are given: closed access goes before the reason that no run was found.
  const unread = closed ?? (found.ok ? '' : found.yok.neden);
  // The notes follow the same conditions as the suggestions, so what was left out is explained: no
  // analysis, no booked cost of sales, or an exemption from corporate tax.
  return {
    // The books are kept in lira, whatever the company's usual currency is.
    currency: 'TRY',
    suggestions: [
      ...(read ? fromStatements(read) : []),
      ...(untaxed ? [] : fromLedger(db, localDateIso(nowDate), naceCode)),
    ],
    notes: [
      read ? `Tutarlar ${read.run.periodLabel} analizinden alındı.` : unread,
      ...(read && soldWithoutCost(read) ? [WITHOUT_COSTS] : []),
      ...(untaxed ? [untaxed] : []),
    ],
  };
}
