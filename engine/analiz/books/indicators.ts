/*
 * Turns the totals of a book into a fixed list of indicators, each with its value, formula and
 * legal or data basis. buildIndicators takes figures computed beforehand and mostly divides them
 * by revenue; cash and deferral liquidity come from the balances that were entered instead.
 * Whatever can't be computed is passed on as a Figure that says so, so the list keeps its length
 * and order.
 */
import { combineRatio, combineSum } from '#shared/money/combine.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import type {
  BookBalances,
  BookIndicator,
  MonthlyPoint,
  ProvisionalTaxEstimate,
  VatSummary,
  WithholdingSummary,
} from './records.ts';
import { monthlyChange, seasonality } from './series.ts';
import { balanceFigure } from './totals.ts';

/**
 * Adds up cash in hand and at the bank. Each part has its own reason for being missing, so the
 * user learns which of the two to enter; null balances are accepted.
 */
export const cash = (balances: BookBalances | null): Figure =>
  combineSum(
    [
      balanceFigure(balances, balances?.cash, 'kasa', 'Kasa bakiyesi dönem özetinde girilmedi.'),
      balanceFigure(balances, balances?.bank, 'banka', 'Banka bakiyesi dönem özetinde girilmedi.'),
    ],
    'para',
    'Nakit (kasa + banka)',
  );

/**
 * Names of the four amounts the ratio needs, listed as missing parts whenever one of them is
 * absent.
 */
const LIQUIDITY_PARTS = ['kasa', 'banka', 'kısa vadeli alacaklar', 'kısa vadeli borçlar'];

/** By which the tax office decides on deferring a debt (6183 sayılı Kanun md. 48). */
export function deferralLiquidity(balances: BookBalances | null): Figure {
  const { bank, receivables, payables } = balances ?? {};
  // Decimals are objects and truthy even at zero, so an entered zero passes and only an amount
  // that wasn't entered stops here. All four are asked for at once, not one after another.
  if (!balances?.cash || !bank || !receivables || !payables)
    return missing(
      'Tecil likidite oranı için kasa, banka, kısa vadeli alacak ve kısa vadeli borç dönem özetinde girilmelidir.',
      [],
      LIQUIDITY_PARTS,
      'kat',
    );
  const liquid = combineSum([
    cash(balances),
    balanceFigure(balances, receivables, 'kısa vadeli alacaklar', ''),
  ]);
  // With 10 in cash, 20 at the bank, 30 of receivables and 40 of payables the ratio is 60 ÷ 40 =
  // 1.5.
  const debts = balanceFigure(balances, payables, 'kısa vadeli borçlar', '');
  return combineRatio(liquid, debts, 'kat', 'Tecil likidite oranı');
}

/**
 * Balances are null without an entered summary, and provisionalTax where no estimate was made;
 * both still lead to an indicator.
 */
export interface IndicatorInputs {
  profit: Figure;
  expenses: Figure;
  revenue: Figure;
  vat: VatSummary;
  withholding: WithholdingSummary;
  monthly: readonly MonthlyPoint[];
  balances: BookBalances | null;
  provisionalTax: ProvisionalTaxEstimate | null;
}

/**
 * Without an estimate the figure is marked as not calculable, which sets it apart from one that
 * merely lacks input.
 */
const provisionalEstimate = (tax: ProvisionalTaxEstimate | null): Figure =>
  tax?.estimate ?? {
    ...missing('Bu dönemde geçici vergi hesaplanmaz.', [], [], 'para'),
    notCalculable: true,
  };

/** Who bears no VAT is missing nothing. */
const vatBurden = ({ net, salesBase }: VatSummary): Figure =>
  net.value || net.missing?.length
    ? combineRatio(net, salesBase, 'yuzde', 'KDV yükü')
    : { ...net, unit: 'yuzde' };

export const buildIndicators = (inputs: IndicatorInputs): BookIndicator[] => {
  const { profit, expenses, revenue, vat, withholding, monthly, balances, provisionalTax } = inputs;
  // The entries stand in a fixed order and none is left out. The VAT burden is a special case: a
  // net figure with no value and nothing missing is handed on as it is, with only its unit changed
  // to a percentage.
  return [
    {
      code: 'KAR_MARJI',
      name: 'Kâr marjı',
      value: combineRatio(profit, revenue, 'yuzde', 'Kâr marjı'),
      formula: 'Kâr ÷ hasılat',
      basis: 'Defter kayıtları veya dönem özeti',
    },
    {
      code: 'GIDER_HASILAT',
      name: 'Gider / hasılat',
      value: combineRatio(expenses, revenue, 'yuzde', 'Gider / hasılat'),
      formula: 'Giderler ÷ hasılat',
      basis: 'GVK md. 40 ve 68 giderleri',
    },
    {
      code: 'KDV_YUKU',
      name: 'KDV yükü',
      value: vatBurden(vat),
      formula: '(Hesaplanan − tevkifat − indirilecek KDV) ÷ satışlar',
      basis: 'KDV Kanunu md. 29',
    },
    {
      code: 'STOPAJ_HASILAT',
      name: 'Stopaj / hasılat',
      value: combineRatio(withholding.onIncome, revenue, 'yuzde', 'Stopaj / hasılat'),
      formula: 'Hasılattan kesilen stopaj ÷ hasılat',
      basis: 'GVK md. 94',
    },
    {
      code: 'AYLIK_DEGISIM',
      name: 'Aylık hasılat değişimi',
      value: monthlyChange(monthly),
      formula: 'Son ayın hasılatı ÷ önceki ayın hasılatı − 1',
      basis: 'Kaydı olan son iki ay',
    },
    {
      code: 'MEVSIMSELLIK',
      name: 'Mevsimsellik',
      value: seasonality(monthly),
      formula: 'En yüksek aylık hasılat ÷ aylık ortalama',
      basis: 'Kaydı olan aylar',
    },
    {
      code: 'NAKIT',
      name: 'Nakit',
      value: cash(balances),
      formula: 'Kasa + banka',
      basis: 'Dönem özeti',
    },
    {
      code: 'TECIL_LIKIDITE',
      name: 'Tecil likidite oranı',
      value: deferralLiquidity(balances),
      formula: '(Kasa + banka + kısa vadeli alacaklar) ÷ kısa vadeli borçlar',
      basis: '6183 sayılı Kanun md. 48',
    },
    {
      code: 'GECICI_VERGI_TAHMINI',
      name: 'Geçici vergi tahmini',
      value: provisionalEstimate(provisionalTax),
      formula: 'Kazanç × ilk dilim oranı − kesilen stopaj',
      basis: 'GVK mük. md. 120',
    },
  ];
};
