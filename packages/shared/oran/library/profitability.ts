/*
 * Declares five profitability ratios as data for the core library: three margins on net sales and
 * two returns on balance sheet totals. One spread gives them the same group, unit, direction and
 * empty bands, so the entries differ in their texts and amounts. Without bands of their own,
 * results are judged by comparison with the previous period.
 */
import { generalThresholds } from '../definitions/definition.ts';
import { amount, type RatioFormula, sum } from '../evaluation/formula.ts';

/**
 * A ratio that gets its own thresholds must place `bands` after this spread, or the empty list
 * replaces them.
 */
const PROFITABILITY = {
  group: 'KARLILIK',
  unit: '%',
  direction: 'yuksek_iyi',
  bands: [],
  negativeIsCritical: true,
  ...generalThresholds(
    'Kârlılığın genel geçer eşiği yoktur; sektör verisi bağlanana kadar önceki dönemle karşılaştırılır.',
  ),
} as const;

/**
 * The margins divide amounts of one and the same period, so a half year needs no conversion: 365 /
 * 3.650 = 0,1. ROA and ROE set the period's profit against a balance, hence `annualize`: with
 * equity of 1.000, a profit of 365 in six months counts as 730 and gives 0,73 instead of 0,365.
 */
export const PROFITABILITY_RATIOS: readonly RatioFormula[] = [
  {
    def: {
      ...PROFITABILITY,
      code: 'BRUT_MARJ',
      name: 'Brüt Kâr Marjı',
      shortDescription: 'Her 100 liralık satıştan, satılanın maliyeti düşülünce kalan tutardır.',
      formulaText: '(Net Satışlar − Satışların Maliyeti) / Net Satışlar',
      meaning: 'satışların maliyeti karşıladıktan sonra bıraktığı payı',
    },
    num: sum('Brüt satış kârı', { netSales: 1, smm: -1 }),
    den: amount('netSales'),
  },
  {
    def: {
      ...PROFITABILITY,
      code: 'FAALIYET_MARJ',
      name: 'Faaliyet Kâr Marjı',
      shortDescription: 'Her 100 liralık satıştan ana faaliyetin bıraktığı kârdır.',
      formulaText: 'Faaliyet Kârı / Net Satışlar',
      meaning: 'ana faaliyetin satışlardan bıraktığı payı',
    },
    num: amount('operatingProfit'),
    den: amount('netSales'),
  },
  {
    def: {
      ...PROFITABILITY,
      code: 'NET_MARJ',
      name: 'Net Kâr Marjı',
      shortDescription: 'Her 100 liralık satıştan bütün giderler ve vergi sonrasında kalan kârdır.',
      formulaText: 'Dönem Net Kârı / Net Satışlar',
      meaning: 'satışların bütün giderlerden sonra bıraktığı payı',
    },
    num: amount('netProfit'),
    den: amount('netSales'),
  },
  {
    def: {
      ...PROFITABILITY,
      code: 'ROA',
      name: 'Aktif Kârlılığı (ROA)',
      shortDescription: 'Her 100 liralık varlığın yılda getirdiği net kârdır.',
      formulaText: 'Dönem Net Kârı / Aktif Toplamı',
      meaning: 'varlıkların kâr getirme gücünü',
    },
    num: amount('netProfit'),
    den: amount('aktif'),
    annualize: 'num',
  },
  {
    def: {
      ...PROFITABILITY,
      code: 'ROE',
      name: 'Özkaynak Kârlılığı (ROE)',
      shortDescription: 'Ortakların koyduğu her 100 liranın yılda getirdiği net kârdır.',
      formulaText: 'Dönem Net Kârı / Özkaynaklar',
      meaning: 'ortakların kaynağının kâr getirme gücünü',
    },
    num: amount('netProfit'),
    den: amount('ozkaynak'),
    annualize: 'num',
  },
];
