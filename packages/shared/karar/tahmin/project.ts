// Both statements of the coming years, from a base year and the assumptions.
import { lacksCostOfSales } from '../../analiz/snapshot/ratio-snapshot.ts';
import { D, Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDays, formatMoney, formatMoneyMinor, formatPercent } from '../../text/display.ts';
import { serialize } from '../yatirim/analysis/serialize.ts';
import { total } from '../yatirim/figures.ts';
import { quotient } from '../yatirim/readers.ts';
import {
  ASSUMPTION_DEFS,
  type AssumptionKey,
  type Assumptions,
  BASE_FIELDS,
  type BaseField,
  type BaseValues,
  recordOf,
} from './input.ts';
import type { ForecastResult, ForecastYear } from './result.ts';

/** Of the rules below; a saved scenario tells by which it was made. */
export const FORECAST_PACK_VERSION = '1';

const YEAR_DAYS = 365;

type Base = Record<BaseField, Decimal>;
/**
 * All that one year hands to the next. Whatever is not listed here stays at its base-year amount
 * or is worked out anew.
 */
type Opening = Pick<Base, 'netSales' | 'fixedAssetsNet' | 'equity'> & { fundingGap: Decimal };

const NO_COST_OF_SALES =
  'Baz yılda satış ve stok var, ama satışların maliyeti yok: satılan mal hâlâ stokta, kârı da özkaynakta görünüyor. Tahmindeki nakit ve özkaynak bu yüzden olduğundan yüksektir; dönem sonu maliyet kaydı yapılmış değerlerle hesaplayın.';
/**
 * Also decides whether the base year's gross margin can be shown, so the warning and the empty
 * cell appear together.
 */
const lacksCost = ({ netSales, cogs, inventory }: Base) =>
  lacksCostOfSales({ netSales, smm: cogs, stoklar: inventory });

const toEngineBase = (values: BaseValues): Base => recordOf(BASE_FIELDS, (field) => fromMinor(values[field]));

/** Nothing of a loss. */
const shareOf = (amount: Decimal, rate: Decimal | string) => toMoney(Decimal.max(amount, 0).times(rate));

/**
 * Each amount is rounded to money as it is derived and the later lines build on the rounded ones,
 * so the printed lines add up. Depreciation is not taken from profit, because the margins already
 * contain it; it only comes back in the EBITDA and lowers the fixed assets.
 */
function incomeOf(base: Base, opening: Opening, assumed: Assumptions, taxRate: Decimal | null) {
  // Growth compounds on the year before, not on the base year: sales of 1000 at 0.1 become 1100,
  // then 1210.
  const netSales = toMoney(opening.netSales.times(D(assumed.salesGrowth).plus(1)));
  const grossProfit = toMoney(netSales.times(assumed.grossMargin));
  const opex = toMoney(netSales.times(assumed.opexPct));
  const operatingProfit = grossProfit.minus(opex);
  // Interest runs on the base loans and the gap left by the previous year. This year's gap cannot
  // be used, since it depends on the profit being worked out here.
  const finGider = shareOf(total([base.shortDebt, base.longDebt, opening.fundingGap]), assumed.interestRate);
  const profitBeforeTax = operatingProfit.plus(base.otherOperatingNet).minus(finGider);
  // Without a rate the tax is null, not zero, and the net profit below then equals the profit
  // before tax. A rate of zero is still a Decimal object and therefore truthy, so it gives a tax
  // of 0.
  const tax = taxRate && shareOf(profitBeforeTax, taxRate);
  const netProfit = profitBeforeTax.minus(tax ?? 0);
  // Taken from the opening net value, so it shrinks over time: 1000 at 0.2 loses 200, then 160 if
  // nothing is invested.
  const depreciation = shareOf(opening.fixedAssetsNet, assumed.amortRate);
  return {
    netSales,
    cogs: netSales.minus(grossProfit),
    grossProfit,
    opex,
    operatingProfit,
    otherOperatingNet: base.otherOperatingNet,
    finGider,
    profitBeforeTax,
    tax,
    netProfit,
    dividend: shareOf(netProfit, assumed.payoutRatio),
    depreciation,
    ebitda: operatingProfit.plus(depreciation),
  };
}

/** Cash is what remains; where less than nothing would, the company has to borrow. */
function balanceOf(base: Base, opening: Opening, income: ReturnType<typeof incomeOf>, assumed: Assumptions) {
  const { otherCurrentAssets, otherAssets, shortDebt, otherShortLiab, longDebt, otherLongLiab } = base;
  // Turns a term into a balance: yearly sales of 36,500 collected in 30 days leave receivables of
  // 3,000.
  const daysOf = (yearly: Decimal, days: number) => toMoney(yearly.times(days).dividedBy(YEAR_DAYS));
  const receivables = daysOf(income.netSales, assumed.dso);
  const inventory = daysOf(income.cogs, assumed.dio);
  const payables = daysOf(income.cogs, assumed.dpo);
  // This year's investment is added in full; its depreciation starts next year, because the charge
  // was based on the opening value.
  const fixedAssetsNet = opening.fixedAssetsNet
    .plus(fromMinor(assumed.capexMinor))
    .minus(income.depreciation);
  const equity = opening.equity.plus(income.netProfit).minus(income.dividend);
  const shortTerm = total([payables, shortDebt, otherShortLiab]);
  const longTerm = total([longDebt, otherLongLiab, equity]);
  const tied = total([receivables, inventory, otherCurrentAssets]);
  const fixed = fixedAssetsNet.plus(otherAssets);
  // Sources without any new borrowing, less all assets except cash. The base year's own cash is
  // not read; it is replaced by this remainder.
  const remainder = shortTerm.plus(longTerm).minus(tied).minus(fixed);
  // A remainder of -50 becomes cash of 0 and a gap of 50, which keeps the two totals equal. The
  // gap is the whole need at the year's end, not an increase: last year's gap is not among the
  // sources above, so it is found afresh each year.
  const [cash, fundingGap] = remainder.lt(0) ? [ZERO, remainder.negated()] : [remainder, ZERO];
  return {
    cash,
    receivables,
    inventory,
    otherCurrentAssets,
    currentAssets: cash.plus(tied),
    fixedAssetsNet,
    otherAssets,
    totalAssets: total([cash, tied, fixed]),
    payables,
    shortDebt,
    fundingGap,
    otherShortLiab,
    shortLiabilities: shortTerm.plus(fundingGap),
    longDebt,
    otherLongLiab,
    equity,
    totalSources: total([shortTerm, fundingGap, longTerm]),
  };
}

function assumptionRowsOf(base: Base, assumed: Assumptions): ForecastResult['assumptionRows'] {
  const { netSales, cogs } = base;
  // Keys left out, such as salesGrowth, have no base-year counterpart and show none. The margin
  // divides by sales directly, which is why they must be above zero; it is withheld when costs are
  // lacking, as a cost of 0 would read as a margin of 100 %. Receivables of 3,000 on sales of
  // 36,500 give a dso of 30.
  const inBaseYear: Partial<Record<AssumptionKey, Decimal | null>> = {
    grossMargin: lacksCost(base) ? null : ONE.minus(cogs.dividedBy(netSales)),
    opexPct: quotient(base.opex, netSales),
    dso: quotient(base.receivables.times(YEAR_DAYS), netSales),
    dio: quotient(base.inventory.times(YEAR_DAYS), cogs),
    dpo: quotient(base.payables.times(YEAR_DAYS), cogs),
    interestRate: quotient(base.finGider, base.shortDebt.plus(base.longDebt)),
  };
  return ASSUMPTION_DEFS.map(({ key, label, kind }) => {
    // Leaves early because capex is not a field of Assumptions; past this line the key can index
    // them.
    if (kind === 'para') return { key, label, value: formatMoneyMinor(assumed.capexMinor), base: null };
    const shown = (value: Decimal) => (kind === 'gun' ? formatDays(value) : formatPercent(value, 2));
    const before = inBaseYear[key];
    // Only null or a missing entry hides the base figure. A Decimal of zero is an object, so it is
    // still shown.
    return { key, label, value: shown(D(assumed[key])), base: before ? shown(before) : null };
  });
}

/**
 * Works on the serialized years, hence the texts are read back as decimals.
 */
const warningsOf = ({ year, balance: { fundingGap, equity } }: ForecastYear): string[] => [
  ...(D(fundingGap).gt(0)
    ? [`${year} sonunda nakit yetmiyor; toplam ${formatMoney(fundingGap)} ek kısa vadeli borç gerekiyor.`]
    : []),
  ...(D(equity).lt(0) ? [`${year} sonunda özkaynaklar negatif.`] : []),
];

const METHOD_NOTES = [
  `Alacaklar satışa, stok ve ticari borçlar satışların maliyetine göre ${YEAR_DAYS} gün üzerinden bulundu.`,
  'Amortisman yıl başındaki sabit kıymetlerden ayrılır; marjların içinde sayıldığı için kârdan ayrıca düşülmez.',
  'Faiz yıl başındaki mali borçlara işler. Vergi ve kâr payı yalnız kârlı yılda hesaplanır ve aynı yıl ödenir; geçmiş yıl zararı düşülmez.',
  'Diğer gelir ve giderler, diğer varlık ve borçlar ile mevcut krediler baz yıldaki tutarda kalır. Nakit kalan tutardır.',
  'Baz yılın maliyeti, faaliyet ve finansman giderleri yalnız varsayımlarla karşılaştırmak için kullanılır.',
];

interface Request {
  assumptions: Assumptions;
  startYear: number;
  yearCount: number;
}

/** The base year's sales must be above zero. */
export function projectForecast(
  values: BaseValues,
  { assumptions, startYear, yearCount }: Request,
  taxRate: Decimal | null,
) {
  const base = toEngineBase(values);
  // Changed from inside the callback below, so the years must be made in ascending order, one
  // after the other, as Array.from does.
  let opening: Opening = { ...base, fundingGap: ZERO };
  const years = Array.from({ length: yearCount }, (_, index): ForecastYear => {
    const income = incomeOf(base, opening, assumptions, taxRate);
    const balance = balanceOf(base, opening, income, assumptions);
    // Fixed assets, equity and the gap come from the closing balance, but sales belong to the
    // income statement and are added by hand. This takes the decimals before the year is
    // serialized to texts.
    opening = { ...balance, netSales: income.netSales };
    // With a startYear of 2025 the first projected year is 2026; the base year itself is not in
    // the list.
    return serialize({ year: startYear + index + 1, income, balance });
  });
  return {
    years,
    assumptionRows: assumptionRowsOf(base, assumptions),
    warnings: [...(lacksCost(base) ? [NO_COST_OF_SALES] : []), ...years.flatMap(warningsOf)],
    notes: METHOD_NOTES,
  };
}
