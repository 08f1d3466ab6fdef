/*
 * Declares the ratios that tell how fast a business turns its receivables, stock, payables and
 * assets over. Each entry joins a definition for display and judgement with the amounts to divide
 * and, where needed, a mode or a side to annualize. Day counts set a balance against sales or cost
 * of sales, turnover rates set sales against a balance, and the cash cycle combines three day
 * counts. The health score picks some of these by code, so codes and bands reach beyond this
 * table.
 */
import { bandScale } from '../../analiz/bands.ts';
import { ZERO } from '../../money/decimal.ts';
import { generalThresholds } from '../definitions/definition.ts';
import { amount, daysOf, type RatioFormula, sum } from '../evaluation/formula.ts';

/**
 * The group doubles as the key under which an excessive band is judged critical, and it equals the
 * code of the health component. Changing it in one place only would let a ratio be scored one way
 * and told another.
 */
const ACTIVITY = {
  group: 'FAALIYET',
  ...generalThresholds(
    'Finansal analizde yaygın kullanılan genel devir eşiği; dönem sonu bakiyesiyle hesaplanır ve sektöre göre değişir.',
  ),
} as const;

/**
 * Each scale runs from low to high, with a limit between two neighbouring bands: a DSO of 50 days
 * lies between 45 and 75 and is KABUL, one of 200 days is KRITIK. Where more is better the order
 * of the bands turns round, as in AKTIF_DEVIR. DPO is good in the middle, so its lowest band is
 * only information and its highest is ASIRI. The ratios with an empty list are shown without fixed
 * limits. Turnover rates annualize the sales alone, because a balance doesn't grow with the length
 * of the period.
 */
export const ACTIVITY_RATIOS: readonly RatioFormula[] = [
  {
    def: {
      ...ACTIVITY,
      code: 'DSO',
      name: 'Alacak Tahsil Süresi',
      shortDescription: 'Vadeli satışların ortalama kaç günde tahsil edildiğini gösterir.',
      formulaText: 'Alıcılar ve Alacak Senetleri / Net Satışlar × Dönem Günü',
      meaning: 'satışların kaç günde tahsil edildiğini',
      unit: 'gün',
      direction: 'dusuk_iyi',
      bands: bandScale(
        ['IYI', 'Alacaklar hızlı tahsil ediliyor'],
        '45',
        ['KABUL', 'Tahsil süresi olağan vadelere uyuyor'],
        '75',
        ['ZAYIF', 'Tahsilat gecikiyor'],
        '120',
        ['KRITIK', 'Alacaklar dört aydan uzun sürede tahsil ediliyor'],
      ),
    },
    num: amount('dsoAlacak'),
    den: amount('netSales'),
    mode: 'DAYS',
  },
  {
    def: {
      ...ACTIVITY,
      code: 'DIO',
      name: 'Stokta Kalma Süresi',
      shortDescription: 'Stokların ortalama kaç günde satıldığını gösterir.',
      formulaText: 'Stoklar / Satışların Maliyeti × Dönem Günü',
      meaning: 'stokların kaç günde satıldığını',
      unit: 'gün',
      direction: 'dusuk_iyi',
      bands: bandScale(
        ['IYI', 'Stoklar hızlı dönüyor'],
        '60',
        ['KABUL', 'Stokta kalma süresi olağan'],
        '90',
        ['ZAYIF', 'Stoklar yavaş dönüyor'],
        '150',
        ['KRITIK', 'Stoklar beş aydan uzun süre bekliyor'],
      ),
    },
    num: amount('dioStok'),
    den: amount('smm'),
    mode: 'DAYS',
  },
  {
    def: {
      ...ACTIVITY,
      code: 'DPO',
      name: 'Borç Ödeme Süresi',
      shortDescription: 'Satıcılara borçların ortalama kaç günde ödendiğini gösterir.',
      formulaText: '(320 Satıcılar + 321 Borç Senetleri) / Satışların Maliyeti × Dönem Günü',
      meaning: 'satıcı borçlarının kaç günde ödendiğini',
      unit: 'gün',
      direction: 'orta_iyi',
      bands: bandScale(
        ['KABUL', 'Satıcılar hızlı ödeniyor', { label: 'Hızlı ödeme', info: true }],
        '30',
        ['IYI', 'Ödeme süresi olağan vadelere uyuyor'],
        '75',
        ['ZAYIF', 'Satıcılara ödeme gecikiyor'],
        '120',
        ['ASIRI', 'Satıcılar dört aydan uzun sürede ödeniyor', { label: 'Aşırı uzun' }],
      ),
    },
    num: amount('dpoBorc'),
    den: amount('smm'),
    mode: 'DAYS',
  },
  {
    def: {
      ...ACTIVITY,
      code: 'NAKIT_DONUSUM',
      name: 'Nakit Dönüşüm Süresi',
      shortDescription: 'Stoğa bağlanan paranın satıcı vadesi düşülünce kaç günde nakde döndüğünü gösterir.',
      formulaText: 'Alacak Tahsil Süresi + Stokta Kalma Süresi − Borç Ödeme Süresi',
      meaning: 'faaliyete bağlanan paranın kaç günde geri döndüğünü',
      unit: 'gün',
      direction: 'dusuk_iyi',
      bands: bandScale(
        ['IYI', 'Para iki aydan kısa sürede geri dönüyor'],
        '60',
        ['KABUL', 'Nakit dönüşümü olağan'],
        '100',
        ['ZAYIF', 'Faaliyet uzun süre finansman istiyor'],
        '150',
        ['KRITIK', 'Para beş aydan uzun süre faaliyete bağlı kalıyor'],
      ),
    },
    num: {
      label: 'Alacak tahsil süresi + stokta kalma süresi',
      keys: ['dsoAlacak', 'netSales', 'dioStok', 'smm'],
      // Over 360 days, receivables of 100 on sales of 400 give 90 days, and stock of 60 on a cost
      // of 300 gives 72, together 162. Payables of 50 on the same cost take off 60, which leaves a
      // cycle of 102 days, in the ZAYIF band.
      valueIn(period) {
        const collection = daysOf('dsoAlacak', 'netSales', period);
        // A business without stock ties no money up in it, whatever its cost of sales.
        const stock = period.values.dioStok?.isZero() ? ZERO : daysOf('dioStok', 'smm', period);
        // Both parts are needed, so one that can't be worked out leaves the sum without a value
        // instead of counting as 0 days. A stock of zero still passes, as a Decimal of zero is
        // truthy, while an absent stock figure is not taken for zero and goes through the day
        // count.
        return collection && stock && collection.plus(stock);
      },
    },
    den: {
      label: 'Borç ödeme süresi',
      keys: ['dpoBorc'],
      // Uses the same cost of sales as the stock days, so the two parts of the cycle can be set
      // against each other.
      valueIn: (period) => daysOf('dpoBorc', 'smm', period),
    },
    mode: 'DIFF_RATIO',
  },
  {
    def: {
      ...ACTIVITY,
      code: 'AKTIF_DEVIR',
      name: 'Aktif Devir Hızı',
      shortDescription: 'Varlıkların yılda kaç katı satış getirdiğini gösterir.',
      formulaText: 'Net Satışlar / Aktif Toplamı',
      meaning: 'varlıkların satış yaratma gücünü',
      unit: 'kat',
      direction: 'yuksek_iyi',
      bands: bandScale(
        ['ZAYIF', 'Varlıklar yarısı kadar satış getirmiyor'],
        '0.5',
        ['KABUL', 'Varlıkların satış getirisi olağan'],
        '1',
        ['IYI', 'Varlıklar kendi tutarını aşan satış getiriyor'],
      ),
    },
    num: amount('netSales'),
    den: amount('aktif'),
    annualize: 'num',
  },
  {
    def: {
      ...ACTIVITY,
      code: 'OZKAYNAK_DEVIR',
      name: 'Özkaynak Devir Hızı',
      shortDescription: 'Özkaynağın yılda kaç katı satış yapıldığını gösterir.',
      formulaText: 'Net Satışlar / Özkaynaklar',
      meaning: 'özkaynağın satışlara göre yeterliliğini',
      unit: 'kat',
      direction: 'orta_iyi',
      bands: [],
    },
    num: amount('netSales'),
    den: amount('ozkaynak'),
    annualize: 'num',
  },
  {
    def: {
      ...ACTIVITY,
      code: 'DURAN_DEVIR',
      name: 'Duran Varlık Devir Hızı',
      shortDescription: 'Duran varlıkların yılda kaç katı satış getirdiğini gösterir.',
      formulaText: 'Net Satışlar / Duran Varlıklar',
      meaning: 'duran varlıkların kullanım etkinliğini',
      unit: 'kat',
      direction: 'yuksek_iyi',
      bands: [],
    },
    num: amount('netSales'),
    den: sum('Duran varlıklar', { aktif: 1, donen: -1 }),
    annualize: 'num',
  },
];
