// What a car's plan takes from the user and the ledger, and the steps that explain it.
import { monthOf, monthRange } from '../../dates/months.ts';
import { D, type Decimal, ONE } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { parameterDecimal } from '../../parametre/versions.ts';
import type { FiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { YILIN_AYLARI } from '../degerleme/depreciation-plan.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { ParametreOkumasi } from '../hesap/reader.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { BINEK_KODLARI } from '../parameter-codes.ts';
import type { AracBaglami } from './expense.ts';
import type { BinekArac } from './input.ts';
import type { BinekPlanGirdisi, BinekPlani } from './plan.ts';

/**
 * The rate with the number of years it is spread over; `kaynak` lets the explaining step name
 * where it came from.
 */
export interface OranSecimi {
  oran: Decimal;
  kaynak: 'girdi' | 'defter';
  itfaSuresi: number;
  sources: SourceRef[];
}

/** A plan has a row and an entry for each year; a slip of the keyboard must not ask for a million of them. */
const LONGEST_PERIOD = 100;
const RATE_LABEL = 'Binek otomobil normal amortisman oranı';

/**
 * Has to be checked before `periodOf`, which divides by the rate.
 */
const isRate = (rate: Decimal) => rate.greaterThan(0) && rate.lessThanOrEqualTo(ONE);
/**
 * Rounds up to whole years: 0.2 gives 5, 0.3 gives 3.33… and so 4.
 */
const periodOf = (rate: Decimal) => ONE.dividedBy(rate).ceil().toNumber();

/**
 * An entered rate wins over the ledger. Null means that no plan can be made, and `sahiplik` then
 * leaves the depreciation unknown.
 */
export function oranVeItfa(
  h: VergiHesap,
  { amortismanOrani }: BinekArac,
  index: number,
  date: string,
  prefix: string,
): OranSecimi | null {
  return amortismanOrani
    ? girilenOran(h, D(amortismanOrani), index, date, prefix)
    : defterOrani(h, date, prefix);
}

function girilenOran(
  h: VergiHesap,
  oran: Decimal,
  index: number,
  date: string,
  prefix: string,
): OranSecimi | null {
  if (!isRate(oran)) {
    h.uyari(`${prefix} amortisman oranı %0'dan büyük ve en fazla %100 olmalıdır; amortisman hesaplanmadı.`);
    return null;
  }
  const itfaSuresi = periodOf(oran);
  // 0.01 gives 100 years and passes; 0.009 gives 112 and is refused.
  if (itfaSuresi > LONGEST_PERIOD) {
    h.uyari(`${prefix} girilen oranla itfa süresi ${LONGEST_PERIOD} yılı aşıyor; amortisman hesaplanmadı.`);
    return null;
  }
  // The ledger's rate serves for comparison only, so if it is missing the entered one is still
  // used, without this warning.
  const usual = parameterDecimal(h.p.bul(BINEK_KODLARI.amortismanOrani, date)?.parameter);
  if (usual && !usual.equals(oran))
    h.uyari(
      `${prefix} girilen amortisman oranı (${yuzdeMetni(oran)}) Parametreler defterindeki binek otomobil oranından (${yuzdeMetni(usual)}) farklı; itfa süresi 1 / oran olarak ${itfaSuresi} yıl alındı. Farklı oranın dayanağını (faydalı ömür listesi veya izin) kontrol edin.`,
    );
  const source = h.girdiOran(
    `arac${index + 1}.amortismanOrani`,
    `${prefix.slice(0, -1)} amortisman oranı`,
    oran,
  );
  return { oran, kaynak: 'girdi', itfaSuresi, sources: [source] };
}

/**
 * Both values are needed: the rate sets the yearly amount, the useful life the number of years.
 * Where either is missing there is no result.
 */
function defterOrani(h: VergiHesap, date: string, prefix: string): OranSecimi | null {
  const rate = h.p.sayi(BINEK_KODLARI.amortismanOrani, RATE_LABEL, date);
  const life = h.p.sayi(BINEK_KODLARI.faydaliOmur, 'Binek otomobil faydalı ömrü (yıl)', date);
  if (!rate || !life) return null;
  const itfaSuresi = life.value.toNumber();
  if (!isRate(rate.value) || !Number.isInteger(itfaSuresi) || itfaSuresi < 1 || itfaSuresi > LONGEST_PERIOD) {
    h.p.bicimHatasi(BINEK_KODLARI.amortismanOrani, RATE_LABEL, date);
    return null;
  }
  // A mismatch is only warned about. With a rate of 0.25 and a life of 5 the period stays 5 years,
  // though the rate alone would give 4.
  if (periodOf(rate.value) !== itfaSuresi)
    h.uyari(
      `${prefix} defterdeki amortisman oranı (${yuzdeMetni(rate.value)}) ile faydalı ömür (${itfaSuresi} yıl) birbirini tutmuyor; itfa süresi faydalı ömürden alındı. Parametreler'de iki değeri karşılaştırın.`,
    );
  return { oran: rate.value, kaynak: 'defter', itfaSuresi, sources: [rate.source, life.source] };
}

/** The last month of the last provisional period that ended while the car was owned. */
function satisYiliSonAy({ fiscalYearAt, taxQuartersOf }: FiscalYears, tarih: string): number {
  const year = fiscalYearAt(tarih);
  // ISO dates compare as text. A period that ends on the day of the sale counts as ended.
  const ended = taxQuartersOf(year).findLast(({ endDate }) => endDate <= tarih);
  if (!ended) return 0;
  // Counted back from the end of the year, as the plan counts the months a sale takes away. Sold
  // on 20 August in a calendar year: June is the last month, June to December makes 7, and 12 − (7
  // − 1) = 6.
  return YILIN_AYLARI - (monthRange(monthOf(ended.endDate), monthOf(year.endDate)).length - 1);
}

export function satisPlanGirdisi(
  { h, girdi, donemler, arac: { satis, iktisapAyi }, prefix }: AracBaglami,
  iktisapYili: number,
): BinekPlanGirdisi['satis'] {
  if (!satis) return null;
  // Compares with the first day of the purchase month, as the day isn't known; a sale within that
  // month passes. Without a month January is taken.
  if (satis.tarih < `${iktisapYili}-${String(iktisapAyi ?? 1).padStart(2, '0')}-01`) {
    h.uyari(`${prefix} satış tarihi iktisap tarihinden önce olamaz; satış hesaplanmadı.`);
    return null;
  }
  const sonAy = satis.satisYiliAmortismani === 'yok' ? 0 : satisYiliSonAy(girdi.yillar, satis.tarih);
  return { yil: donemler.numberOf(satis.tarih), sonAy };
}

/**
 * Leaves out `iktisapYili`, which in the plan is a fiscal year; `takvimAdimlari` gets the calendar
 * year, whose limit applied, as its own argument.
 */
interface TakvimBilgisi extends Omit<BinekPlanGirdisi, 'satis' | 'iktisapYili'> {
  had: ParametreOkumasi | null;
  /** The limit with ÖTV and VAT, which is also that of a used car. */
  yuksekHad: boolean;
  oranKaynagi: OranSecimi['kaynak'];
  plan: BinekPlani;
}

export function takvimAdimlari(
  h: VergiHesap,
  prefix: string,
  facts: TakvimBilgisi,
  iktisapYili: number,
): void {
  const { had, maliyet, yuksekHad, esasBedel, oran, oranKaynagi, itfaSuresi, plan, ilkYilAy } = facts;
  const limit = had
    ? `en küçük (${tlMetni(maliyet)}; ${tlMetni(had.value)} — ${iktisapYili} ${yuksekHad ? 'ÖTV/KDV dahil veya ikinci el haddi' : 'ÖTV/KDV hariç haddi'})`
    : `${tlMetni(maliyet)} (istisna: had uygulanmaz)`;
  h.adim(`${prefix} amortismana esas bedel ${limit} = ${tlMetni(esasBedel)}.`);
  h.adim(
    `${prefix} oran ${yuzdeMetni(oran)} (${oranKaynagi === 'girdi' ? 'girilen oran' : 'Parametreler defteri'}), normal yöntem, itfa süresi ${itfaSuresi} yıl (${iktisapYili}–${plan.sonYil}); yıllık amortisman ${tlMetni(plan.yillikAmortisman)}, bunun gider yazılabilen kısmı ${tlMetni(plan.yillikGider)}.`,
  );
  // With 200,000 a year and a purchase in July, 6 months are allocated and 100,000 is left for the
  // last year.
  if (ilkYilAy < YILIN_AYLARI)
    h.adim(
      `${prefix} kıst amortisman: ilk yıl ${ilkYilAy} ay (ay kesri tam ay); ayrılmayan ${tlMetni(plan.kistArtigi)} itfa süresinin son yılı ${plan.sonYil}'da o yılın amortismanına eklenir (VUK md. 320/2; 311 Seri No.lu GVGT md. 15).`,
    );
  if (facts.yuvarlama === 'tl')
    h.adim(
      `${prefix} tutarlar tam TL'ye yuvarlandı: ayrılan amortisman yarım yukarı, gider yazılan kısım aşağı.`,
    );
}
