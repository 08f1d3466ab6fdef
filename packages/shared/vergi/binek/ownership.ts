// A car that the business owns: its purchase taxes, its depreciation, and how the other treatment would have come out.

import { monthEnd, monthKey } from '../../dates/months.ts';
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { lawDayOf } from '../../parametre/tax-year.ts';
import { monthsOfDays } from '../../sirket/periods/year-days.ts';
import { YILIN_AYLARI } from '../degerleme/depreciation-plan.ts';
import { enAz, fark, toplam } from '../hesap/arithmetic.ts';
import { sutunlar, type VergiKalemi, type VergiTablosu } from '../hesap/result.ts';
import { paraHucre, tlMetni } from '../hesap/texts.ts';
import { BINEK_KODLARI } from '../parameter-codes.ts';
import { alacak, ayinSonGunu, borc } from '../yevmiye/build.ts';
import { type AracBaglami, type BinekGideri, binekMaddesi, giderVeKkeg, tutar } from './expense.ts';
import {
  amortismanBasligi,
  type BinekPlanGirdisi,
  type BinekPlani,
  binekAmortismanPlani,
  donemMetni,
} from './plan.ts';
import { oranVeItfa, satisPlanGirdisi, takvimAdimlari } from './plan-inputs.ts';
import { satisSonucu } from './sale.ts';

/**
 * The plan's input without cost and base, which depend on whether the taxes are added to the cost;
 * `iktisap` fills them in for each treatment.
 */
type Terms = Omit<BinekPlanGirdisi, 'maliyet' | 'esasBedel'>;

/**
 * With ÖTV 100,000, VAT 40,000 and an entered total of 150,000 it warns and returns 140,000; a
 * total left at zero raises no warning.
 */
function otvKdvOf({ h, arac, prefix }: AracBaglami): Decimal {
  const apart = arac.otv.plus(arac.iktisapKdv);
  if (apart.isZero()) return arac.otvKdvToplami;
  if (!arac.otvKdvToplami.isZero() && !arac.otvKdvToplami.equals(apart))
    h.uyari(
      `${prefix} ÖTV ile KDV’nin toplamı girilen toplamdan farklı; ayrı girilen tutarlar (${tlMetni(apart)}) alındı.`,
    );
  return apart;
}

/** The purchase with its taxes added to the cost, or expensed; the limits are those of its year. */
function iktisap(
  { h, arac }: AracBaglami,
  otvKdv: Decimal,
  added: boolean,
  date: string,
  terms: Terms | null,
) {
  // Undefined stands for the exemption, where no limit applies. `within` tells it from a limit
  // that couldn't be read and lets the amount through whole only for the exemption.
  const limit = (code: string, label: string) =>
    arac.kiralamaIstisnasi ? undefined : h.p.sayi(code, label, date);
  const within = (amount: Decimal, had: ReturnType<typeof limit>) =>
    had === undefined ? amount : enAz(amount, had?.value);
  const maliyet = arac.iktisapBedeliVergisiz.plus(added ? otvKdv : ZERO);
  // A used car gets this limit even if its taxes are expensed, so the choice can't rest on `added`
  // alone.
  const yuksekHad = added || arac.edinme === 'ikinciEl';
  const had = yuksekHad
    ? limit(BINEK_KODLARI.vergiliHad, 'Binek otomobil amortisman haddi (ÖTV/KDV dahil veya ikinci el)')
    : limit(BINEK_KODLARI.vergisizHad, 'Binek otomobil amortisman haddi (ÖTV/KDV hariç)');
  const esasBedel = within(maliyet, had);
  const expensed = added ? ZERO : otvKdv;
  const vergiHaddi = expensed.isZero()
    ? undefined
    : limit(BINEK_KODLARI.otvKdvHaddi, 'Binek otomobilde gider yazılabilecek ÖTV ve KDV haddi');
  const vergiGideri = within(expensed, vergiHaddi);
  // No plan without a rate or a base. A Decimal is an object, so a base of zero still passes this
  // test; only null stops it.
  const plan = terms && esasBedel && binekAmortismanPlani({ ...terms, maliyet, esasBedel });
  return {
    maliyet,
    yuksekHad,
    had,
    esasBedel,
    expensed,
    vergiHaddi,
    vergiGideri,
    vergiKkeg: fark(expensed, vergiGideri),
    plan,
  };
}

/**
 * Turns one owned car into the expenses of the calculated year, the journal entries of its whole
 * plan and the tables beside them. First the dates and the rate are settled as `terms`, then
 * `iktisap` splits the taxes and builds the plan, and what follows reads from that result. Without
 * a rate there is no plan, and the depreciation amounts come out as null.
 */
export function sahiplik(car: AracBaglami) {
  const { h, girdi, donemler, arac, index, prefix } = car;
  const { yil, yuvarlama, yevmiye } = girdi;
  const [iktisapYili, iktisapAyi] = [arac.iktisapYili ?? yil, arac.iktisapAyi];
  if (!arac.iktisapYili) h.uyari(`${prefix} iktisap yılı girilmedi; ${yil} alındı.`);
  if (!iktisapAyi && !arac.kiralamaIstisnasi)
    h.uyari(`${prefix} iktisap ayı girilmedi; ilk yıl için tam amortisman ayrıldı.`);
  if (arac.kiralamaIstisnasi)
    h.adim(`${prefix} araç kiralayan veya işleten işletmede had ve kıst amortisman uygulanmaz.`);
  if (arac.kiralamaIstisnasi && arac.iktisapKdv.greaterThan(0))
    h.uyari(
      `${prefix} bu işletmeler alış KDV’sini indirebilir (KDVK md. 30/b); indirdiyseniz KDV’yi burada girmeyin.`,
    );
  // The limits are those of the calendar year.
  const date = lawDayOf(iktisapYili);
  const alisAyi = iktisapAyi && monthKey(iktisapYili, iktisapAyi);
  // The plan runs in fiscal years, the limits in calendar years, so the two can differ. With a
  // fiscal year from July to June, a car bought in March belongs to the year that began the July
  // before.
  const ilkYil = alisAyi ? donemler.numberOf(monthEnd(alisAyi)) : iktisapYili;
  // Counted from the first day of the purchase month to the end of that fiscal year, so a car
  // bought on any day in July has 6 months in a calendar year.
  const ilkYilAy =
    arac.kiralamaIstisnasi || !alisAyi
      ? YILIN_AYLARI
      : monthsOfDays({ startDate: `${alisAyi}-01`, endDate: donemler.yearOf(ilkYil).endDate });
  const rate = oranVeItfa(h, arac, index, date, prefix);
  const satis = satisPlanGirdisi(car, iktisapYili);
  // `iktisapYili` takes the fiscal year's number here, because the rows are later matched with
  // `yil` and with the year of the sale.
  const terms = rate && {
    oran: rate.oran,
    itfaSuresi: rate.itfaSuresi,
    ilkYilAy,
    iktisapYili: ilkYil,
    satis,
    yuvarlama,
  };
  const otvKdv = otvKdvOf(car);
  const bought = iktisap(car, otvKdv, arac.otvKdvMaliyeteEklendi, date, terms);
  const { maliyet, had, esasBedel, expensed, vergiHaddi, vergiGideri, vergiKkeg, plan } = bought;

  if (expensed.greaterThan(0))
    h.adim(
      `${prefix} ${tlMetni(expensed)} ÖTV ve KDV’nin ${tlMetni(vergiGideri)} tutarı ${ilkYil} yılında gider yazılır; kalan ${tlMetni(vergiKkeg)} KKEG’dir.`,
    );
  if (plan && terms && rate && esasBedel)
    takvimAdimlari(
      h,
      prefix,
      {
        ...terms,
        maliyet,
        esasBedel,
        plan,
        had: had ?? null,
        yuksekHad: bought.yuksekHad,
        oranKaynagi: rate.kaynak,
      },
      iktisapYili,
    );

  const cost = h.girdi(`arac${index + 1}.maliyet`, `${prefix} maliyet`, maliyet);
  const sources = [cost, had?.source, ...(rate?.sources ?? [])];
  // Missing if the car was bought after the calculated year, sold before it or already past its
  // useful life.
  const row = plan?.satirlar.find((year) => year.yil === yil);
  if (plan && !row)
    h.adim(`${prefix} ${yil} yılı amortisman takviminin dışında; bu yıl amortisman ayrılmaz.`);
  // With a plan but no row the amounts are zero; without a plan they stay null, which says unknown
  // instead of nothing.
  const giderler: BinekGideri[] = [
    {
      tur: 'amortisman',
      indirilebilir: plan && (row?.gider ?? ZERO),
      kkeg: plan && (row?.kkeg ?? ZERO),
      sources,
    },
  ];
  // The taxes are deducted once, in the fiscal year of the purchase; in later years only
  // depreciation is left.
  if (expensed.greaterThan(0) && ilkYil === yil)
    giderler.unshift({
      tur: 'otvKdv',
      indirilebilir: vergiGideri,
      kkeg: vergiKkeg,
      sources: [h.girdi(`arac${index + 1}.otvKdv`, `${prefix} ÖTV ve KDV`, otvKdv), vergiHaddi?.source],
    });

  const item = (key: string, label: string, value: Decimal | null | undefined): VergiKalemi =>
    h.kalem(key, label, value ? toMoney(value) : null, sources, 'para');
  const sale = satis && plan && satisSonucu(car, maliyet, plan, item);
  // Both treatments credit the same sum. A price of 1,000,000 with 300,000 of taxes gives
  // 1,300,000: all of it debited to 254 if they are added, or 1,000,000 there and 300,000 split by
  // `giderVeKkeg`.
  const purchase = binekMaddesi(
    'iktisap',
    'Aracın alınması',
    'Binek otomobil aktife alındı.',
    ayinSonGunu(`${iktisapYili}-${String(iktisapAyi).padStart(2, '0')}`),
    [
      borc('254', tutar(maliyet, 'Maliyet')),
      ...giderVeKkeg(yevmiye, vergiGideri, vergiKkeg, 'Haddi aşan ÖTV ve KDV'),
      alacak('320', tutar(maliyet.plus(expensed), 'Vergiler dahil bedel')),
    ],
  );
  // One entry for each year of the plan, not just the calculated one. The sale year's is dated on
  // the day of the sale. The expense and its KKEG add up to `ayrilan`, the credit on 257.
  const yearly = (plan?.satirlar ?? []).map((year) =>
    binekMaddesi(
      `amortisman-${year.yil}`,
      amortismanBasligi(year, ilkYilAy),
      `${year.yil} yılının amortismanı ayrıldı.`,
      (year.satisYili && arac.satis?.tarih) || donemler.yearOf(year.yil).endDate,
      [
        ...giderVeKkeg(yevmiye, year.gider, year.kkeg, 'Haddi aşan amortisman'),
        alacak('257', tutar(year.ayrilan, 'Amortisman')),
      ],
    ),
  );
  // Keeps `terms` itself as its value, so the spread below has them; the sale is taken out there,
  // because the comparison covers the whole useful life.
  const comparable = arac.edinme === 'sifir' && otvKdv.greaterThan(0) && !arac.kiralamaIstisnasi && terms;
  return {
    giderler,
    maddeler: [purchase, ...yearly, ...(sale ? [sale.madde] : [])],
    ek: {
      iktisapYili,
      iktisapAyi,
      itfaSuresi: rate?.itfaSuresi ?? null,
      sonYil: plan?.sonYil ?? null,
      kistUygulandi: ilkYilAy < YILIN_AYLARI,
      ozet: [
        item('maliyet', 'Aktife alınan maliyet', maliyet),
        item('esasBedel', 'Amortismana esas bedel', esasBedel),
        item('otvKdvGider', 'Gider yazılan ÖTV ve KDV', vergiGideri),
        item('otvKdvKkeg', 'KKEG olan ÖTV ve KDV', vergiKkeg),
        item('yillikAmortisman', 'Yıllık amortisman', plan?.yillikAmortisman),
        item('toplamGider', 'Gider yazılan amortisman (bütün yıllar)', plan?.toplamGider),
        item('toplamKkeg', 'KKEG olan amortisman (bütün yıllar)', plan?.toplamKkeg),
      ],
      takvim: plan && takvimOf(car, plan, ilkYilAy),
      karsilastirma: comparable ? karsilastirma(car, otvKdv, date, { ...comparable, satis: null }) : null,
      satis: sale && { kalemler: sale.kalemler, notlar: sale.notlar },
    },
  };
}

const takvimOf = ({ prefix }: AracBaglami, { satirlar }: BinekPlani, ilkYilAy: number): VergiTablosu => ({
  key: 'takvim',
  title: `${prefix} amortisman takvimi`,
  columns: sutunlar({
    yil: ['Yıl', 'metin'],
    donem: ['Dönem', 'metin'],
    ayrilan: ['Ayrılan', 'para'],
    gider: ['Gider yazılan', 'para'],
    kkeg: ['KKEG', 'para'],
    net: ['Net defter değeri', 'para'],
  }),
  rows: satirlar.map((row) => ({
    yil: String(row.yil),
    donem: donemMetni(row, ilkYilAy),
    ayrilan: paraHucre(row.ayrilan),
    gider: paraHucre(row.gider),
    kkeg: paraHucre(row.kkeg),
    net: paraHucre(row.netDefterDegeri),
  })),
});

/**
 * Runs `iktisap` once for each treatment and compares the totals. Say the price is 700,000, the
 * taxes 300,000, and the limits 500,000 without taxes, 900,000 with them and 250,000 for the
 * taxes. Expensed, 250,000 + 500,000 = 750,000 is deducted; added, 900,000. The gain is −150,000,
 * so the sentence favours adding them.
 */
function karsilastirma(car: AracBaglami, otvKdv: Decimal, date: string, terms: Terms) {
  const outcome = (added: boolean) => {
    const { plan, vergiGideri, vergiKkeg } = iktisap(car, otvKdv, added, date, terms);
    return {
      ilkYil: toplam(vergiGideri, plan?.satirlar[0]?.gider),
      gider: toplam(vergiGideri, plan?.toplamGider),
      kkeg: toplam(vergiKkeg, plan?.toplamKkeg),
    };
  };
  const [expensed, added] = [outcome(false), outcome(true)];
  const gain = fark(expensed.gider, added.gider);
  // Stops only where the difference can't be worked out; a gain of zero is an object, passes and
  // gets its own sentence.
  if (!gain) return null;
  const labels = [
    ['ilkYil', 'İlk yıl indirilen'],
    ['gider', 'Faydalı ömür boyunca indirilen'],
    ['kkeg', 'Faydalı ömür boyunca KKEG'],
  ] as const;
  return {
    cumle: gain.isZero()
      ? 'İki seçenekte de faydalı ömür boyunca aynı tutar indirilir; ÖTV ve KDV gider yazılırsa indirim öne çekilir.'
      : `ÖTV ve KDV ${gain.isPositive() ? 'gider yazılırsa' : 'maliyete eklenirse'} faydalı ömür boyunca ${tlMetni(gain.abs())} daha çok indirilir.`,
    tablo: {
      key: 'karsilastirma',
      title: `${car.prefix} ÖTV ve KDV seçenekleri`,
      columns: sutunlar({
        kalem: ['Kalem', 'metin'],
        gider: ['Gider yazılırsa', 'para'],
        maliyet: ['Maliyete eklenirse', 'para'],
      }),
      rows: labels.map(([key, kalem]) => ({
        kalem,
        gider: paraHucre(expensed[key]),
        maliyet: paraHucre(added[key]),
      })),
    },
  };
}
