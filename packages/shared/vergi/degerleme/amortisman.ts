/*
 * Computes the depreciation of a list of assets for one fiscal year and their net values at its
 * end. Each asset is first worked out alone: it is either expensed at once or gets a useful life,
 * a method and a plan, from which the year's row is taken. The totals, the sums by kind and the
 * two tables are then built from these results. All steps share one calculation context, which
 * collects warnings, sources and parameter readings and is closed last. An asset that can't be
 * computed stays in the list with null amounts, so the totals can be marked as partial.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { lawDayOfYear } from '../../parametre/tax-year.ts';
import type { FiscalYears, NumberedYears } from '../../sirket/periods/fiscal-year.ts';
import { monthsOfDays } from '../../sirket/periods/year-days.ts';
import { topla } from '../hesap/arithmetic.ts';
import { type KalemSecenekleri, type Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { oranHucre, ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { DOGRUDAN_GIDER_KODU } from '../parameter-codes.ts';
import { type AmortismanSatiri, amortismanPlani, YILIN_AYLARI } from './depreciation-plan.ts';
import { AMORTISMAN_YONTEMI_ADLARI, type AmortismanInput } from './inputs.ts';
import { faydaliOmurSatiri, type KiymetTuru } from './useful-lives.ts';

type Varlik = InLira<AmortismanInput>['varliklar'][number];

interface Kiymet {
  ad: string;
  tur: KiymetTuru;
  sources: Kaynaklar;
  /** None when it couldn't be computed. */
  yilAmortismani: Decimal | null;
  /**
   * Null when unknown, and zero when nothing is left or the year lies outside the plan.
   */
  netDeger: Decimal | null;
  /** Expensed in the year in place of depreciation. */
  gider: Decimal;
  /**
   * Empty for assets that were expensed or couldn't be computed.
   */
  plan: readonly AmortismanSatiri[];
}

/**
 * In years; a listed life above it is reported as malformed.
 */
const LONGEST_LIFE = 100;

export function hesaplaAmortisman(
  { yil, varliklar }: InLira<AmortismanInput>,
  set: VergiParametreSeti,
  yillar: FiscalYears,
): VergiSonuc {
  const donemler = yillar.numberedFrom(yil);
  // The context gets the day of law for the fiscal year, while an asset's expensing limit and
  // useful life are read by its date of purchase.
  const h = new VergiHesap('amortisman', set, lawDayOfYear(donemler.yearOf(yil)));
  const kiymetler = varliklar.map((varlik, index) => kiymetOf(h, varlik, { yil, donemler }, index));
  // Only null counts as lacking: a Decimal is an object, so a zero depreciation passes as known.
  const lacking = kiymetler.filter(({ yilAmortismani }) => !yilAmortismani).map(({ ad }) => ad);
  // Adds up what is known and gives null only if no asset has a value: 20,000, null and 10,000
  // make 30,000, which the options below mark as partial.
  const totalOf = (key: 'yilAmortismani' | 'netDeger', assets = kiymetler) =>
    assets.some((asset) => asset[key]) ? topla(assets.flatMap((asset) => asset[key] ?? [])) : null;
  for (const [tur, assets] of Map.groupBy(kiymetler, (asset) => asset.tur))
    h.bilgiler[`yilAmortismani_${tur}`] = paraHucre(totalOf('yilAmortismani', assets));
  // Whoever reads the sums by kind needs this flag, as they leave out the lacking assets without a
  // word.
  h.bilgiler.turToplamlariEksik = lacking.length > 0;

  const note = `Amortismanı hesaplanamayan kıymetler: ${lacking.join(', ')}.`;
  const options: KalemSecenekleri = {
    vurgu: true,
    ...(lacking.length > 0 && { status: 'kismi', note, eksikNotu: note }),
  };
  const sources = kiymetler.flatMap((asset) => asset.sources);
  const { value } = h.para(
    'yilAmortismani',
    `${yil} yılı amortismanı`,
    totalOf('yilAmortismani'),
    sources,
    options,
  );
  h.para('donemSonuNet', 'Yıl sonu net defter değeri', totalOf('netDeger'), sources, options);
  const expensed = topla(kiymetler.map(({ gider }) => gider));
  // Expensed cost is shown apart, because such an asset adds zero to the year's depreciation.
  if (expensed.greaterThan(0))
    h.para('dogrudanGider', 'Doğrudan gider yazılan', expensed, sources, { vurgu: true });
  showTables(h, kiymetler, yil);
  return h.bitir(
    ozetCumlesi(
      value,
      'amortisman',
      `${yil} yılı amortismanı ${tlMetni(value)}.${lacking.length ? ` ${note}` : ''}`,
    ),
  );
}

function kiymetOf(
  h: VergiHesap,
  varlik: Varlik,
  { yil, donemler }: { yil: number; donemler: NumberedYears },
  index: number,
): Kiymet {
  const { ad, maliyet, iktisapTarihi } = varlik;
  const listed = faydaliOmurSatiri(varlik.listeSira);
  // The number of the fiscal year that holds the purchase date, which the year asked for is
  // compared with.
  const iktisapYili = donemler.numberOf(iktisapTarihi);
  const cost = h.girdi(`varlik${index + 1}`, ad, maliyet);
  // The result if the limit or the life is missing, and also the base that the other results
  // spread and override.
  const unknown: Kiymet = {
    ad,
    tur: listed?.tur ?? 'maddi',
    sources: [cost],
    yilAmortismani: null,
    netDeger: null,
    gider: ZERO,
    plan: [],
  };

  if (varlik.dogrudanGider) {
    const limit = h.p.sayi(
      DOGRUDAN_GIDER_KODU,
      'Doğrudan gider yazılabilecek kıymet sınırı',
      iktisapTarihi,
    )?.value;
    if (!limit) return unknown;
    // A cost equal to the limit may still be expensed.
    if (maliyet.lessThanOrEqualTo(limit)) {
      h.adim(
        `${ad}: ${tlMetni(maliyet)}, ${tlMetni(limit)} sınırını aşmadığı için ${iktisapYili} yılında doğrudan gider yazıldı (VUK md. 313).`,
      );
      // The zeros are known values, so the asset doesn't count as lacking. The cost is an expense
      // of the purchase year only; asked for a later year, it gives zero.
      return {
        ...unknown,
        yilAmortismani: ZERO,
        netDeger: ZERO,
        gider: iktisapYili === yil ? maliyet : ZERO,
      };
    }
    // From here the asset goes on to ordinary depreciation, as if expensing hadn't been chosen.
    h.uyari(
      `${ad}: maliyet ${tlMetni(limit)} sınırını aştığı için doğrudan gider yazılamaz; amortisman ayrıldı.`,
    );
  }
  const life = omurOf(h, varlik);
  if (!life) return unknown;
  // Leasehold costs allow no declining method; the choice is replaced by the normal one with a
  // warning, not refused.
  const straightOnly = unknown.tur === 'ozelMaliyet' && varlik.yontem === 'azalan';
  if (straightOnly)
    h.uyari(
      `${ad}: özel maliyet kira süresine göre eşit paylarla itfa edilir (VUK md. 327); normal yöntem uygulandı.`,
    );
  if (varlik.binekKist && !listed?.binek)
    h.uyari(`${ad}: kıst amortisman yalnız binek otomobillere uygulanır; tam yıl alındı.`);
  if (listed?.binek)
    h.uyari(
      'Binek otomobilde gider yazılabilecek amortisman bir hadle sınırlıdır; KKEG için Binek Otomobil hesabını kullanın.',
    );

  const yontem = straightOnly ? 'normal' : varlik.yontem;
  // Only listed passenger cars get a shortened first year, counted from the purchase to the end of
  // its fiscal year. They get it unless it is switched off: a choice left open counts as yes.
  const ilkYilAy =
    listed?.binek && varlik.binekKist !== false
      ? monthsOfDays({ startDate: iktisapTarihi, endDate: donemler.yearOf(iktisapYili).endDate })
      : YILIN_AYLARI;
  const duzeltme = duzeltmeOf(h, varlik, yil);
  const plan = amortismanPlani({ maliyet, omur: life.omur, yontem, ilkYilAy, iktisapYili, duzeltme });
  const row = plan.find((year) => year.yil === yil);
  const head = `${ad}: ${AMORTISMAN_YONTEMI_ADLARI[yontem].toLocaleLowerCase('tr')} yöntem, ${life.omur} yıl`;
  // A year without a row isn't an error: depreciation and net value both become zero below.
  if (!row)
    h.adim(
      `${head}; ${yil} yılı itfa süresinin (${iktisapYili}–${plan.at(-1)?.yil}) dışında olduğu için amortisman ayrılmaz.`,
    );
  else if (row.sira === life.omur)
    h.adim(`${head}; son yılda kalan değerin tamamı ayrılır: ${tlMetni(row.amortisman)}.`);
  else {
    // The explained step has to use the base of the method: the cost for the normal one, the
    // opening net value for the declining one. A cost of 100,000 at 20% for 6 months reads 100,000
    // × 20% × 6 ÷ 12 = 10,000.
    const base = yontem === 'normal' ? row.esasMaliyet : row.donemBasiNet;
    const months = row.ay < YILIN_AYLARI ? ` × ${row.ay} ÷ 12` : '';
    h.adim(`${head}; ${tlMetni(base)} × ${yuzdeMetni(row.oran)}${months} = ${tlMetni(row.amortisman)}.`);
  }
  return {
    ...unknown,
    sources: [cost, life.source],
    yilAmortismani: row?.amortisman ?? ZERO,
    netDeger: row?.donemSonuNet ?? ZERO,
    plan,
  };
}

/** A life that the user types goes before the list's, of which the day of purchase counts: a later one holds for later purchases. */
function omurOf(h: VergiHesap, { ad, listeSira, elleOmur, iktisapTarihi }: Varlik) {
  const listed = faydaliOmurSatiri(listeSira);
  // A typed life has no source in the ledger, and the step is written only if it replaces a listed
  // one.
  if (elleOmur) {
    if (listed?.omurKodu) h.adim(`${ad}: listedeki ömür yerine girilen ${elleOmur} yıl alındı.`);
    return { omur: elleOmur, source: null };
  }
  if (!listed?.omurKodu) {
    h.uyari(`${ad}: listeden bir satır seçin ya da faydalı ömrü yazın; amortisman hesaplanmadı.`);
    return null;
  }
  const label = `Faydalı ömür (${listed.ad})`;
  const day = h.p.bilinenGun(listed.omurKodu, iktisapTarihi);
  const life = h.p.sayi(listed.omurKodu, label, day);
  // A life that wasn't found becomes 0 and fails the check below, just as 2.5 or 101 would; the
  // asset then stays uncomputed.
  const omur = life?.value.toNumber() ?? 0;
  if (Number.isInteger(omur) && omur >= 1 && omur <= LONGEST_LIFE) return { omur, source: life?.source };
  h.p.bicimHatasi(listed.omurKodu, label, day);
  return null;
}

function duzeltmeOf(
  h: VergiHesap,
  { ad, duzeltilmisMaliyet: maliyet, duzeltilmisBirikmis: birikmis }: Varlik,
  yil: number,
) {
  // Both corrected amounts are needed, and the accumulated one may equal the cost but not exceed
  // it: 150,000 with 60,000 is taken, 60,000 alone isn't. The correction holds from the year asked
  // for.
  if (maliyet && birikmis?.lessThanOrEqualTo(maliyet)) {
    h.adim(
      `${ad}: ${yil} yılından itibaren düzeltilmiş maliyet ${tlMetni(maliyet)} ve birikmiş amortisman ${tlMetni(birikmis)} esas alındı.`,
    );
    return { yil, maliyet, birikmis };
  }
  // With only one amount, or too high an accumulated one, the plan goes on without the correction;
  // with neither there is nothing to warn about.
  if (maliyet || birikmis)
    h.uyari(
      `${ad}: düzeltilmiş maliyet ile onu aşmayan düzeltilmiş birikmiş amortisman birlikte girilmelidir; düzeltme uygulanmadı.`,
    );
  return null;
}

function showTables(h: VergiHesap, kiymetler: readonly Kiymet[], yil: number): void {
  // This table has a row for each asset, also for those without a result. It has to stay the
  // first, as the test reads it by position.
  h.tablo({
    key: 'kiymetler',
    title: `${yil} yılı`,
    columns: sutunlar({
      kalem: ['Kıymet', 'metin'],
      amortisman: ['Yılın amortismanı', 'para'],
      net: ['Yıl sonu net değer', 'para'],
    }),
    rows: kiymetler.map(({ ad, yilAmortismani, netDeger }) => ({
      kalem: ad,
      amortisman: paraHucre(yilAmortismani),
      net: paraHucre(netDeger),
    })),
  });
  // Assets with an empty plan add no rows here. Shortened and corrected years are marked beside
  // the year.
  h.tablo({
    key: 'plan',
    title: 'Amortisman planı',
    columns: sutunlar({
      kalem: ['Kıymet', 'metin'],
      donem: ['Yıl', 'metin'],
      donemBasiNet: ['Dönem başı net', 'para'],
      oran: ['Oran', 'oran'],
      amortisman: ['Amortisman', 'para'],
      birikmis: ['Birikmiş', 'para'],
      donemSonuNet: ['Dönem sonu net', 'para'],
    }),
    rows: kiymetler.flatMap(({ ad, plan }) =>
      plan.map((row) => ({
        kalem: ad,
        donem: `${row.yil}${row.ay < YILIN_AYLARI ? ` (${row.ay} ay)` : ''}${row.duzeltilmis ? ' (düzeltilmiş)' : ''}`,
        donemBasiNet: paraHucre(row.donemBasiNet),
        oran: oranHucre(row.oran),
        amortisman: paraHucre(row.amortisman),
        birikmis: paraHucre(row.birikmis),
        donemSonuNet: paraHucre(row.donemSonuNet),
      })),
    ),
  });
}
