/*
 * Calculates the contribution an investment earns towards corporate tax, the reduced rate that
 * pays it out, and a projection of its use period by period. The amount, the regime and the rates
 * are settled first, since the pool and the rate gap come from them and the projection needs both.
 * One VergiHesap is handed to the helpers, which add their steps, warnings and figures to it, so
 * the order of the calls is also the order of the report. A figure that can't be worked out
 * travels on as null and is still reported, with a note where there is one.
 */
import { D, Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { parameterDecimal } from '../../parametre/versions.ts';
import { carpim, fark, sifirAlti, topla } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { ParametreOkumasi, VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { genelOranOf } from '../kurumlar/rates.ts';
import { KV_KODLARI, TESVIK_KODLARI } from '../parameter-codes.ts';
import type { TesvikInput } from '../tesvik-input.ts';
import { type EndOfUse, endedIn } from './certificate-life.ts';
import { type Lapse, lostIn } from './lapse.ts';
import {
  digerKazancaAcik,
  digerKazancSiniri,
  ESKI_BELGEDE_DIGER_KAZANC,
  FINANS_DISINDA,
  GENEL_ORANLA,
  type KullanimKurallari,
  kullanim,
  kullanimKurallari,
  okuyucu,
  tevsiKazanci,
  YID_NOTU,
} from './limits.ts';
import { INCENTIVE_PARAMETER_CODES, INCENTIVE_PROGRAM_NAMES } from './parameter-codes.ts';
import { eksikRejimTarihi, type RejimGirdisi, rejimiTuret, rejimMetni } from './regime.ts';
import { artirilmayanNotu, DEGERLEMESIZ, type Degerleme, degerlenmis } from './revaluation.ts';

export interface TesvikGirdisi extends InLira<TesvikInput> {
  /** The day of its fiscal year's legal values. */
  degerGunu: string;
  /** Of a certificate, whether it is on record or its rates were typed. */
  elleOranlar: { yatirimaKatkiOrani: string; vergiIndirimOrani: string; source?: SourceRef } | null;
  revizyonTarihi: string | null;
  /** What the programme's own least investment says of the amount. */
  asgariNotu?: string | null;
  rejimGecersizKilma: RejimGirdisi['gecersizKilma'];
  /** What a certificate on record has earned, and used before the projection begins. */
  defter: {
    /**
     * Read for the first period only, to warn when more is used than recorded spending has earned;
     * it doesn't limit the use.
     */
    hakEdilen: Figure | null;
    /** All that was spent for the tax reduction, once the investment is complete and earns no more. */
    tamamlananHarcama?: Decimal | null;
    yatirim: Decimal;
    /**
     * Lowers the opening balance together with yatirim, and also goes into the separate limit for
     * other income.
     */
    diger: Decimal;
    /** What earlier years left unused. */
    yanan?: Lapse;
    /**
     * Without it DEGERLEMESIZ stands in: nothing was added before and the investment isn't
     * complete.
     */
    degerleme?: Degerleme;
    sonKullanim?: EndOfUse | null;
    /** The share of the contribution that other income may use, as an old certificate has it. */
    digerPay?: string | null;
    /**
     * Years from this one to the first projected year count as periods already passed; null counts
     * none.
     */
    ilkYil: number | null;
    /** Paid for a part of the investment. */
    kayitliDestek?: Decimal;
    source: SourceRef;
  } | null;
}

type Oran = Pick<ParametreOkumasi, 'value' | 'source'> | null;

const BUYUK_OLCEKLI =
  'Büyük ölçekli yatırımların oranları programda yok; oran kaynağını değiştirip belgedeki oranları yazın.';
/** Regions 1 and 2 share the higher minimum investment. */
const LAST_UPPER_REGION = 2;

/**
 * Runs the whole calculation and returns the finished result. Helpers write to h as they go, so
 * moving a call also moves its steps and warnings in the report.
 */
export function hesaplaYatirimTesviki(girdi: TesvikGirdisi, set: VergiParametreSeti): VergiSonuc {
  const { faizDestegi, makineDestegi } = girdi;
  const h = new VergiHesap('tesvik', set, girdi.degerGunu);
  const sabitYatirim = gerceklesen(h, girdi);
  const { yeniRejim, decree9903 } = rejimOf(h, girdi);
  if (girdi.kurumTuru === 'yidKoi') h.uyari(YID_NOTU);
  const isExcluded = girdi.kurumTuru === 'finans';
  if (isExcluded) h.uyari(`${FINANS_DISINDA}.`);
  const { katki, indirim, eksikNotu } = oranlar(h, girdi);
  const genel = genelOranOf(h, girdi);
  const base = sifirAlti(sabitYatirim.minus(faizDestegi).minus(makineDestegi));
  // An excluded company gets a known zero, not null, so its figures and projection are still
  // worked out. Decimals are objects, so a zero also passes the && tests below; only a missing
  // value stops them.
  const havuz = isExcluded ? ZERO : carpim(base, katki?.value);
  // With a general rate of 25% and a reduction of 60%, the gap is 15 points and the reduced rate
  // 10%. Each lira of income then uses 0.15 of contribution.
  const oranFarki = genel && indirim && genel.value.times(indirim.value);
  const indirimli = fark(genel?.value, oranFarki);
  h.adim(
    `Yatırıma katkı = (${tlMetni(sabitYatirim)} − faiz desteği ${tlMetni(faizDestegi)} − makine desteği ${tlMetni(makineDestegi)}) × ${yuzdeMetni(katki?.value)} = ${tlMetni(havuz)}.`,
  );
  h.adim(
    `İndirimli oran = ${yuzdeMetni(genel?.value)} × (1 − ${yuzdeMetni(indirim?.value)}) = ${yuzdeMetni(indirimli)}.`,
  );

  const pool = [h.girdi('sabitYatirim', 'Sabit yatırım tutarı', sabitYatirim), katki?.source];
  const rates = [genel?.source, indirim?.source];
  h.para('yatirimaKatkiTutari', 'Yatırıma katkı tutarı', havuz, pool, { vurgu: true, eksikNotu });
  h.oran('yatirimaKatkiOrani', 'Yatırıma katkı oranı', katki?.value ?? null, [katki?.source], { eksikNotu });
  h.oran('indirimliOran', 'İndirimli kurumlar vergisi oranı', indirimli, rates, { vurgu: true, eksikNotu });
  // A gap of zero would mean dividing by zero, so the figure is left out; a gap that isn't known
  // still gets its line, without a value.
  if (!oranFarki?.isZero())
    h.para(
      'gerekliKazanc',
      'Katkının tamamı için gereken kazanç',
      havuz && oranFarki && havuz.dividedBy(oranFarki),
      [...pool, ...rates],
      { eksikNotu },
    );

  if (girdi.defter) {
    showLedger(h, girdi.defter);
    tellSupports(h, faizDestegi.plus(makineDestegi), girdi.defter.kayitliDestek ?? ZERO);
  }
  const tevsi = tevsiKazanci(h, girdi.tevsi);
  if (tevsi) h.para('tevsiKazanci', 'Tevsi yatırımına düşen kazanç (1. dönem)', tevsi);
  // The income found for the expansion replaces what was typed for the first period only. The copy
  // leaves girdi as it was, which is why donemler is spread over it in the calls below.
  const donemler = girdi.donemler.map((donem, index) =>
    index === 0 && tevsi ? { ...donem, yatirimKazanci: tevsi } : donem,
  );
  if (donemler.length) {
    // A share typed for this calculation goes before the one the certificate carries.
    const kurallar = kullanimKurallari(
      okuyucu(h),
      yeniRejim,
      decree9903,
      girdi.elleDigerFaaliyetOrani ?? girdi.defter?.digerPay,
    );
    const rows =
      havuz &&
      genel &&
      oranFarki &&
      kurallar &&
      projeksiyon(h, { ...girdi, donemler }, havuz, genel.value, oranFarki, kurallar);
    const { transfer, from } = girdi.defter?.sonKullanim ?? {};
    // Finds the last period before the year in from: with a first year of 2025 and from 2027, that
    // is the second row, 2026. Its balance must be cleared before the table and kalanKatki read
    // the rows.
    const handedOver = rows?.find((_, index) => girdi.hesapDonemiYili + index + 1 === from);
    // The rest is the new owner's.
    if (handedOver) handedOver.kalan = ZERO;
    showProjection(h, { ...girdi, donemler }, rows);
    const used = rows && topla(rows.map(({ kullanilan }) => kullanilan));
    // The transfer's doubt matters only if something was used in the period before it, and the
    // note on the rate only if anything was used at all.
    const doubts = [
      ...(handedOver?.kullanilan.greaterThan(0) && transfer ? [transfer.doubt] : []),
      ...(used?.greaterThan(0) ? kazancOraniNotu(h, girdi) : []),
    ];
    for (const text of doubts) h.uyari(text);
    const doubt = doubts.join(' ');
    // Without doubts this is an empty string, and spreading that adds nothing; otherwise both
    // totals are marked as estimates with the same note.
    const unsure = doubt && ({ status: 'tahmini', note: doubt } as const);
    h.para('toplamKullanilan', 'Dönemlerde kullanılan katkı', used, [...pool, ...rates], {
      vurgu: true,
      eksikNotu,
      ...unsure,
    });
    h.para('kalanKatki', 'Son dönemden sonra kalan katkı', rows?.at(-1)?.kalan ?? null, [...pool, ...rates], {
      eksikNotu,
      ...unsure,
    });
  }
  const sentence = `Yatırıma katkı tutarı ${tlMetni(havuz)}; bu tutara ulaşılana kadar kurumlar vergisi ${yuzdeMetni(indirimli)} oranıyla ödenir.`;
  return h.bitir(ozetCumlesi(indirimli && havuz, 'yatırım teşviki', sentence));
}

/** An investment that was completed below its plan earns nothing on the rest. */
function gerceklesen(h: VergiHesap, { sabitYatirim, defter }: TesvikGirdisi): Decimal {
  const harcama = defter?.tamamlananHarcama;
  // The negation also covers spending that isn't given. Spending of 8 million on a plan of 10
  // counts as 8; spending of 12 leaves the plan's 10.
  if (!harcama?.lessThan(sabitYatirim)) return sabitYatirim;
  h.uyari(
    `Yatırım tamamlandı; vergi indirimine esas harcama ${tlMetni(harcama)} olduğu için katkı ${tlMetni(sabitYatirim)} yerine bu tutardan hesaplandı. Eksik harcama varsa belgeye ekleyin.`,
  );
  return harcama;
}

/** The dates decide; without them the two boxes do. */
function rejimOf(h: VergiHesap, girdi: TesvikGirdisi) {
  // The override has another name in this input, so it is passed on explicitly; spread alone,
  // rejimiTuret wouldn't see it.
  const derived = rejimiTuret({ ...girdi, gecersizKilma: girdi.rejimGecersizKilma });
  const oldDecree = girdi.oranKaynagi === 'bolge3305';
  // Rates by region belong to the old decree whatever the dates say. Otherwise the dates go first,
  // and the programme as rate source settles the decree only when no date is known.
  const karar = oldDecree ? '3305' : (derived.karar ?? (girdi.oranKaynagi === 'program' ? '9903' : null));
  // The old decree means the old regime, unless an override with a reason was applied: then its
  // choice holds. The box is read only where neither gives an answer.
  const yeniRejim =
    oldDecree && derived.durum === 'turetildi' ? false : (derived.yeniRejim ?? girdi.yeniRejim);
  const asgariKvdenDusulmez = derived.asgariKvdenDusulmez ?? girdi.belge2024SonrasiAlindi;
  // The missing date's sentence loses its full stop because it is set in brackets inside a longer
  // one.
  const basis =
    derived.yeniRejim === null
      ? `İşaretlediğiniz rejim alındı (${eksikRejimTarihi(girdi).replace(/\.$/, '')})`
      : 'Rejim (değiştirmek için gerekçe yazın)';
  h.adim(`${basis}: ${rejimMetni({ ...derived, karar, yeniRejim, asgariKvdenDusulmez })}.`);
  for (const note of derived.notlar) h.uyari(note);
  if (asgariKvdenDusulmez)
    h.uyari(
      'Bu belgeyle alınmayan vergi asgari kurumlar vergisinden düşülmez; ödenecek vergi projeksiyondakinden yüksek çıkabilir. Dönemin vergisini İndirimli Kurumlar Vergisi hesabıyla bulun.',
    );
  // Both flags go into the result's information as well; the caller gets only what the rules of
  // use need.
  Object.assign(h.bilgiler, { yeniRejim, asgariKvdenDusulmez });
  return { yeniRejim, decree9903: karar === '9903' };
}

/**
 * Warns that the general rate was assumed for all income. A rate typed by the user makes the note
 * needless, hence the empty list.
 */
function kazancOraniNotu(
  h: VergiHesap,
  { elleGenelOran, hesapDonemiYili, donemler, degerGunu }: TesvikGirdisi,
): string[] {
  if (elleGenelOran) return [];
  const ofProduction = donemler.flatMap((_, index) => {
    const year = hesapDonemiYili + index;
    // Keeps the month and day of degerGunu and changes the year, so 2025-12-31 is looked up as
    // 2026-12-31 for the second period.
    const found = h.p.bul(KV_KODLARI.uretimOrani, `${year}${degerGunu.slice('YYYY'.length)}`);
    const rate = parameterDecimal(found?.parameter);
    return rate ? `Üretim kazancının oranı ${year} yılında ${yuzdeMetni(rate)}.` : [];
  });
  // Only the first year for which a production rate was found is quoted, to keep the note short
  // over many periods.
  return [
    [
      GENEL_ORANLA,
      ...ofProduction.slice(0, 1),
      'Kazanç bunlardansa oranını "Genel vergi oranı" alanına yazın.',
    ].join(' '),
  ];
}

/**
 * Takes the rates from the first source that applies: typed ones, then the programme's, then those
 * of the region. A rate that can't be found is null, which leaves the figures built on it without
 * a value.
 */
function oranlar(h: VergiHesap, girdi: TesvikGirdisi): { katki: Oran; indirim: Oran; eksikNotu?: string } {
  const { elleOranlar, oranKaynagi, program, bolge, buyukOlcekli } = girdi;
  if (buyukOlcekli && oranKaynagi !== 'bolge3305')
    h.uyari('Büyük ölçekli yatırım ayrımı yalnız 2012/3305 sayılı Karar’da vardır; dikkate alınmadı.');
  if (elleOranlar) {
    const typed = (key: 'yatirimaKatkiOrani' | 'vergiIndirimOrani', label: string) => {
      const value = D(elleOranlar[key]);
      // Rates are fractions, so 1 is 100% and still accepted; 1.2 gives a warning and null. The
      // source on record is kept if there is one, else the typed input is named as the source.
      if (value.lessThanOrEqualTo(ONE))
        return { value, source: elleOranlar.source ?? h.girdiOran(key, label, value) };
      h.uyari(`${label} en çok %100 olabilir.`);
      return null;
    };
    return {
      katki: typed('yatirimaKatkiOrani', 'Yatırıma katkı oranı'),
      indirim: typed('vergiIndirimOrani', 'Vergi indirim oranı'),
    };
  }
  if (oranKaynagi === 'program' && program) {
    checkMinimumInvestment(h, girdi);
    if (girdi.asgariNotu) h.uyari(girdi.asgariNotu);
    return {
      katki: h.p.sayi(
        INCENTIVE_PARAMETER_CODES.contributionRate[program],
        `Yatırıma katkı oranı (${INCENTIVE_PROGRAM_NAMES[program]})`,
      ),
      indirim: h.p.sayi(INCENTIVE_PARAMETER_CODES.reductionRate, 'Vergi indirim oranı'),
    };
  }
  // Stops before the lookup by region, whose rates would otherwise be taken for a large-scale
  // investment. The same text serves as the warning and as the note on each missing figure.
  if (buyukOlcekli) {
    h.uyari(BUYUK_OLCEKLI);
    return { katki: null, indirim: null, eksikNotu: BUYUK_OLCEKLI };
  }
  const ofRegion = (codes: readonly string[], label: string) => {
    // Regions count from 1 and the codes from 0, so region 3 reads index 2. Without a region the
    // index is -1, which finds no code and gives null.
    const code = codes[(bolge ?? 0) - 1];
    return code ? h.p.sayi(code, `2012/3305 ${label} (${bolge}. bölge)`) : null;
  };
  return {
    katki: ofRegion(TESVIK_KODLARI.eskiKatkiOranlari, 'yatırıma katkı oranı'),
    indirim: ofRegion(TESVIK_KODLARI.eskiIndirimOranlari, 'vergi indirim oranı'),
  };
}

/** The ledger counts the contribution on the whole investment: whoever compares the two should know why they differ. */
function tellSupports(h: VergiHesap, takenOff: Decimal, recorded: Decimal): void {
  // At most one of the two warnings appears: supports typed here were taken off, while those only
  // recorded on the certificate were not.
  if (takenOff.greaterThan(0))
    h.uyari(
      `Alınan ${tlMetni(takenOff)} destek yatırım tutarından düşüldü. Katkı Kullanım Defteri bu desteği düşmez ve katkıyı daha yüksek gösterir; beyandan önce doğru tutarı mali müşavirinizle belirleyin.`,
    );
  else if (recorded.greaterThan(0))
    h.uyari(
      `Belgede ${tlMetni(recorded)} makine ya da faiz desteği kayıtlı; bu hesap onu yalnız ilgili alana yazılırsa yatırım tutarından düşer.`,
    );
}

function showLedger(h: VergiHesap, defter: NonNullable<TesvikGirdisi['defter']>): void {
  const { hakEdilen, yatirim, diger, source } = defter;
  const used = yatirim.plus(diger);
  // Tests for a missing figure, not for zero: an earned contribution of zero is still shown.
  if (hakEdilen?.value)
    h.para(
      'hakEdilenKatki',
      'Harcamalarla ilk dönemin sonuna kadar hak edilen katkı',
      hakEdilen.value,
      hakEdilen.sources,
    );
  if (used.isZero()) return;
  h.para('oncekiKullanim', 'Önceki yıllarda kullanılan katkı', used, [source]);
  h.adim(`Önceki yıllarda kullanılan ${tlMetni(used)} katkı, dönemlerin başındaki haktan düşüldü.`);
}

function checkMinimumInvestment(
  h: VergiHesap,
  { bolge, sabitYatirim, basvuruTarihi, belgeTarihi }: TesvikGirdisi,
): void {
  if (!bolge) return;
  const { minInvestmentUpperRegions, minInvestmentOtherRegions } = INCENTIVE_PARAMETER_CODES;
  // Region 2 still takes the higher minimum, region 3 the other one.
  const code = bolge <= LAST_UPPER_REGION ? minInvestmentUpperRegions : minInvestmentOtherRegions;
  // The minimum is that of the day of application, or of the certificate's date where the
  // application's isn't known. It leads to a warning only; the rates stay as they are.
  const least = h.p.sayi(code, 'Asgari yatırım tutarı', basvuruTarihi ?? belgeTarihi ?? undefined)?.value;
  h.adim(`${bolge}. bölgede asgari yatırım tutarı ${tlMetni(least)}; oranlar bölgeye göre değişmez.`);
  if (least?.greaterThan(sabitYatirim))
    h.uyari(`Sabit yatırım ${bolge}. bölgenin asgari tutarının (${tlMetni(least)}) altında.`);
}

/**
 * Carries two balances, kalan and digerKalan, from one period to the next, so the periods must be
 * taken in order. Within a period what has ended or run out is cleared first, then the rest is
 * revalued, then used; revaluing earlier would raise contribution that is already lost.
 */
function projeksiyon(
  h: VergiHesap,
  { donemler, defter, hesapDonemiYili }: TesvikGirdisi,
  havuz: Decimal,
  genel: Decimal,
  oranFarki: Decimal,
  kurallar: KullanimKurallari,
) {
  const { azamiDonem, digerOrani } = kurallar;
  const before = { yatirim: defter?.yatirim ?? ZERO, diger: defter?.diger ?? ZERO };
  // Only the new regime has a number of periods, and only there unused contribution is lost.
  const lost = azamiDonem === null ? ZERO : lostIn(defter?.yanan);
  const degerleme = defter?.degerleme ?? DEGERLEMESIZ;
  const isCompleted = degerleme.tarihsiz || degerleme.tamamlandi;
  // A pool of 300, with 20 added by earlier revaluation, 100 and 30 used and 10 lost, opens at
  // 180.
  let kalan = sifirAlti(havuz.plus(degerleme.onceki).minus(before.yatirim).minus(before.diger).minus(lost));
  // Follows the whole pool, not what is left of it, so it is kept as a balance of its own.
  let digerKalan = digerKazancSiniri(havuz, kurallar, before.diger);
  /** Periods that passed before the first one here. */
  const passed = Math.max(0, hesapDonemiYili - (defter?.ilkYil ?? hesapDonemiYili));
  // Years left without a rate are collected here, so that one note after the loop names them all.
  const unraised: number[] = [];
  const rows = donemler.map(({ yatirimKazanci, digerKazanc, yenidenDegerlemeOrani }, index) => {
    const prefix = `${index + 1}. dönem: `;
    const end = endedIn(defter?.sonKullanim, hesapDonemiYili + index);
    // Nothing is said when no balance is left to lose, which also keeps the message from coming
    // back in later periods.
    if (end && kalan.greaterThan(0)) {
      h.uyari(end.message);
      kalan = ZERO;
    }
    // With a limit of 5, a first year of 2023 and a projection from 2025, 2 periods have passed.
    // The row of 2027 is the fifth and may still use the balance; at 2028, 2 + 3 reaches 5 and the
    // rest is lost.
    if (azamiDonem !== null && passed + index >= azamiDonem && kalan.greaterThan(0)) {
      h.uyari(`${prefix}${azamiDonem} dönemlik süre doldu; kullanılamayan ${tlMetni(kalan)} katkı yandı.`);
      kalan = ZERO;
    }
    // Looks at earlier periods only: an investment completed in the second period counts as
    // complete from the third, the first that can be revalued.
    const endedHere = donemler.slice(0, index).some((one) => one.yatirimTamamlandi);
    const wasCompleted = isCompleted || endedHere;
    // What is left is revalued only in the years after the investment's completion.
    if (index === 0 && isCompleted) {
      // Only the first period can take the ledger's rate, and a typed one goes before it. Later
      // periods depend on the rate typed for them.
      const { artis, adim, notlar } = degerlenmis(
        kalan,
        degerleme,
        hesapDonemiYili,
        yenidenDegerlemeOrani ? D(yenidenDegerlemeOrani) : null,
      );
      if (adim) h.adim(prefix + adim);
      for (const note of notlar) h.uyari(note);
      // degerlenmis returns just the increase, so it is added here; the branch below works out the
      // raised balance itself.
      kalan = kalan.plus(artis);
    } else if (yenidenDegerlemeOrani && wasCompleted) {
      const raised = toMoney(kalan.times(ONE.plus(yenidenDegerlemeOrani)));
      h.adim(
        `${prefix}devreden katkı ${tlMetni(kalan)} × (1 + ${yuzdeMetni(yenidenDegerlemeOrani)}) = ${tlMetni(raised)}.`,
      );
      kalan = raised;
    } else if (wasCompleted && kalan.greaterThan(0)) unraised.push(hesapDonemiYili + index);
    else if (yenidenDegerlemeOrani)
      h.adim(`${prefix}yatırım önceki dönemde tamamlanmadığı için katkı yeniden değerlenmedi.`);

    // The investment's own income draws on the balance first. Other income gets what remains after
    // it, within its own limit.
    const own = kullanim([{ tutar: yatirimKazanci, fark: oranFarki }], kalan).kullanilan;
    const otherAllowed = digerKazancaAcik(
      kurallar,
      // The period of the completion is the investment's last one.
      !endedHere && !degerleme.tamamlandi,
      passed + index + 1,
    );
    // Where other income isn't allowed, a limit of zero brings its use to zero without a branch of
    // its own.
    const other = kullanim(
      [{ tutar: digerKazanc, fark: oranFarki }],
      kalan.minus(own),
      otherAllowed ? digerKalan : ZERO,
    ).kullanilan;
    if (digerKazanc.greaterThan(0) && digerOrani.isZero()) h.uyari(ESKI_BELGEDE_DIGER_KAZANC);
    const kullanilan = own.plus(other);
    // Other income counts only as far as it got the reduced rate; the tax on its rest is no matter of the certificate.
    const kazanc = yatirimKazanci.plus(
      other.isZero() ? ZERO : Decimal.min(digerKazanc, toMoney(other.dividedBy(oranFarki))),
    );
    // At a gap of 15 points, other use of 15 stands for 100 of other income. With own income of
    // 500 the tax at 25% is 150; use of 75 + 15 leaves 60 to pay, which is 10% of 600.
    const normal = toMoney(kazanc.times(genel));
    h.adim(
      `${prefix}yatırım kazancı ${tlMetni(yatirimKazanci)} ve diğer kazanç ${tlMetni(digerKazanc)} × oran farkı ${yuzdeMetni(oranFarki)}; kalan katkı ${tlMetni(kalan)} ve diğer kazanç sınırı ${tlMetni(otherAllowed ? digerKalan : ZERO)} içinde ${tlMetni(own)} + ${tlMetni(other)} kullanıldı.`,
    );
    const hakEdilen = index === 0 ? defter?.hakEdilen?.value : null;
    // Takes from the balance the part of the pool that spending hasn't earned yet: a pool of 300
    // with 200 earned and 250 left gives 150. It needs the balance before this period's use, so it
    // must stay above the update.
    const kullanilabilir = hakEdilen && sifirAlti(kalan.minus(sifirAlti(havuz.minus(hakEdilen))));
    if (kullanilabilir?.lessThan(kullanilan))
      h.uyari(
        `${prefix}kullanılan ${tlMetni(kullanilan)} katkının ${tlMetni(kullanilabilir)} kadarı kayıtlı harcamalarla hak edildi; dönem sonuna kadar yeni harcama yapılmazsa fazlası o dönemde kullanılamaz (KVK md. 32/A-3-c).`,
      );
    // Any use lowers the balance, but only that of other income lowers its limit. The row below
    // then reports the closing balance.
    [kalan, digerKalan] = [kalan.minus(kullanilan), digerKalan.minus(other)];
    return { kazanc, normal, kullanilan, odenen: sifirAlti(normal.minus(kullanilan)), kalan };
  });
  if (unraised.length) h.uyari(artirilmayanNotu(unraised, 'yazılmadığı'));
  return rows;
}

/**
 * Without rows the table still lists each period and its year, with no amounts to show.
 */
function showProjection(
  h: VergiHesap,
  { donemler, hesapDonemiYili }: TesvikGirdisi,
  rows: ReturnType<typeof projeksiyon> | null,
): void {
  h.tablo({
    key: 'projeksiyon',
    title: 'Dönemlere göre kullanım',
    columns: sutunlar({
      donem: ['Dönem', 'metin'],
      kazanc: ['Teşvike giren kazanç', 'para'],
      normal: ['Teşviksiz vergi', 'para'],
      kullanilan: ['Kullanılan katkı', 'para'],
      odenen: ['Ödenen vergi', 'para'],
      kalan: ['Kalan katkı', 'para'],
    }),
    rows: donemler.map((_, index) => ({
      donem: `${index + 1}. dönem (${hesapDonemiYili + index})`,
      kazanc: paraHucre(rows?.[index]?.kazanc),
      normal: paraHucre(rows?.[index]?.normal),
      kullanilan: paraHucre(rows?.[index]?.kullanilan),
      odenen: paraHucre(rows?.[index]?.odenen),
      kalan: paraHucre(rows?.[index]?.kalan),
    })),
  });
}
