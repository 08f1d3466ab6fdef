/*
 * Writes sentences about amounts and durations that stand beside an area's ratio sentences.
 * `supplementSentences` looks up the area in a table of builders, and an area without one gets an
 * empty list. Each builder checks its values first and leaves a sentence out where they are
 * missing, so no text has a hole in it. Every sentence carries the sources of its figures.
 */
import type { Decimal } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { formatDate } from '../../../text/dates.ts';
import { formatTRY, quotedText } from '../../../text/display.ts';
import { unitText } from '../../../text/unit-text.ts';
import { type CompanySummaryInput, dataOf, ratioOf } from '../input.ts';
import type { AreaCode } from '../rules.ts';
import { closingText, distinctSources, firstWeek, type Sentence } from '../sentences.ts';

const quotedMoney = (amount: Figure): string => quotedText(amount, formatTRY(amount.value));

/** What an area says beside its ratios. */
export function supplementSentences(area: AreaCode, input: CompanySummaryInput): Sentence[] {
  // `SUPPLEMENTS` is declared further down, which works because it is read when the function is
  // called, after the module has loaded.
  return SUPPLEMENTS[area]?.(input) ?? [];
}

const SUPPLEMENTS: Partial<Record<AreaCode, (input: CompanySummaryInput) => Sentence[]>> = {
  likidite({
    statements: {
      workingCapital: { current, previous },
    },
  }) {
    // The leading space belongs to the bracket, so the sentence stays well formed when there is no
    // previous value.
    const before = previous?.value ? ` (önceki dönem ${quotedMoney(previous)})` : '';
    return current.value
      ? [{ text: `Net işletme sermayesi ${quotedMoney(current)}${before}.`, sources: current.sources }]
      : [];
  },

  karlilik({ incomeAvailable, statements: { netProfit, netSales } }) {
    // Profit and sales are told together or not at all. The previous period follows the same rule:
    // with just one of its two values the bracket is left out.
    if (!incomeAvailable || !netProfit.current.value || !netSales.current.value) return [];
    const before =
      netProfit.previous?.value && netSales.previous?.value
        ? ` (önceki dönem ${quotedMoney(netProfit.previous)} net kâr, ${quotedMoney(netSales.previous)} net satış)`
        : '';
    return [
      {
        text: `Dönem net kârı ${quotedMoney(netProfit.current)}, net satışlar ${quotedMoney(netSales.current)}${before}.`,
        sources: distinctSources(netProfit.current.sources, netSales.current.sources),
      },
    ];
  },

  faaliyet(input) {
    const [dso, dio, dpo] = ['DSO', 'DIO', 'DPO'].map((code) => ratioOf(input, code)?.figure);
    // One missing duration drops the whole sentence. A duration of zero days passes, because it is
    // still a `Decimal` object.
    if (!dso?.value || !dio?.value || !dpo?.value) return [];
    const days = (figure: Figure, value: Decimal) => quotedText(figure, unitText('gun', value));
    return [
      {
        text: `Tahsil süresi ${days(dso, dso.value)}, stokta kalma süresi ${days(dio, dio.value)}, ödeme süresi ${days(dpo, dpo.value)}.`,
        sources: distinctSources(dso.sources, dio.sources, dpo.sources),
      },
    ];
  },

  // The order matters because `conclude` cuts from the end: cash flow goes before the forecast,
  // and the forecast before the weekly shortfall. The cash flow comes from the statements, so it
  // can appear even when the cash section has no data.
  nakit({ statements: { operatingCashflow }, cash: section }) {
    const sentences: Sentence[] = [];
    const cash = dataOf(section);
    if (operatingCashflow.value)
      sentences.push({
        text: `Faaliyetlerden nakit akışı ${quotedMoney(operatingCashflow)} (dolaylı yöntem).`,
        sources: operatingCashflow.sources,
      });
    if (cash?.forecast30.value)
      sentences.push({
        text: `${formatDate(cash.horizonEnd)} tarihi için 30 gün sonu nakit tahmini ${formatTRY(cash.forecast30.value)} (TL karşılığı).`,
        sources: cash.forecast30.sources,
      });
    const first = cash && firstWeek(cash.negativeWeeks);
    // A week can occur once per currency, so the set counts distinct weeks: week 3 in two
    // currencies and week 5 in one make 2, not 3.
    if (first)
      sentences.push({
        text: `13 haftalık nakit planında ${new Set(cash.negativeWeeks.map(({ week }) => week)).size} hafta eksi kapanıyor; ilk açık ${first.week}. haftada (${first.currency} ${closingText(first)}).`,
        sources: first.closing.sources,
      });
    return sentences;
  },
};
