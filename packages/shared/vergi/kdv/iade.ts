import { addDays } from '../../dates/iso-date.ts';
import { type Decimal, ONE, ZERO } from '../../money/decimal.ts';
import { formatDateTR, formatMonthOrYear } from '../../text/dates.ts';
import { carpim, enAz, enCok, fark, sifirAlti, toplam } from '../hesap/arithmetic.ts';
import { type KalemSecenekleri, type Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { KDV_KODLARI, KDV_ORAN_KODLARI } from '../parameter-codes.ts';
import { ayinSonGunu } from '../yevmiye/build.ts';
import { KDV_IADE_YOLU_ADLARI, type KdvIadeInput, type KdvOranTuru } from './inputs.ts';
import { kdvOrani } from './rates.ts';
import { KDV_IADE_TURU_TANIMLARI, type KdvIadeTuruTanimi, yuklenileneBagli } from './refund-kinds.ts';
import { iadeSuresiMetni } from './refund-term.ts';
import { type DevredenAy, yillikTalep } from './yearly.ts';

type Girdi = InLira<KdvIadeInput> & {
  /** What other refunds ask of the same return: together they can't take more than it would carry over. */
  digerIadeler?: Decimal;
  /** Of a yearly refund what the year's returns carried over. */
  devredenAylar?: readonly DevredenAy[];
  /** What later returns have deducted or refunded of the VAT that this month's own return carried over, and what that asked back. */
  sonradanGiden?: { tutar: Decimal; ay: string; istenmis: Decimal } | null;
  /** Refunds that other returns of the next year have asked for, and whether one is known to be this yearly one. */
  istenenler?: readonly { ay: string; tutar: Decimal; buIade: boolean }[];
};

/** The last day of a refund period, which is a month or a year. */
const kdvIadeHesapTarihi = (donem: string): string => ayinSonGunu(donem) ?? `${donem}-12-31`;

/** What the refund needs and nobody entered: it keeps its result, but no longer as a certain one. */
const kismi = (fields: readonly string[]): KalemSecenekleri =>
  fields.length
    ? { status: 'kismi', note: `Girilmeyen alan: ${fields.join(', ')}. Sonuç kısmidir; tutar yoksa 0 yazın.` }
    : {};

export function hesaplaKdvIade(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const { tur, donem, hesaplananKdv, indirilecekKdv, yol, sertifika } = girdi;
  const h = new VergiHesap('kdvIade', set, kdvIadeHesapTarihi(donem));
  const { ad, sinir, belgeler, dayanak } = KDV_IADE_TURU_TANIMLARI.value[tur];
  const bounds = iadeSiniri(h, girdi, sinir);
  const borne = yuklenileneBagli({ sinir }) ? yuklenilenKdv(h, girdi, bounds.room) : null;
  const limit = { ...bounds, talep: talepOf(h, sinir, bounds, borne?.value ?? null) };
  h.para('azamiIade', 'İade türüne göre üst sınır', limit.azami, limit.sources, {
    ...kismi(limit.girilmeyen),
    eksikNotu: limit.eksikNotu,
  });

  // The VAT of deliveries for export is declared but not collected: what can't be deferred is refunded.
  const uncollected = sinir === 'islemOrani' ? limit.islemKdvsi : ZERO;
  const excess = sifirAlti(toplam(indirilecekKdv.minus(hesaplananKdv), uncollected));
  const declared = [
    h.girdi('hesaplananKdv', 'Hesaplanan KDV', hesaplananKdv),
    h.girdi('indirilecekKdv', 'Toplam indirilecek KDV', indirilecekKdv),
  ];
  const added = sinir === 'islemOrani' ? ` + tahsil edilmeyen ${tlMetni(uncollected)}` : '';
  h.adim(
    `İndirimle giderilemeyen KDV = ${tlMetni(indirilecekKdv)} − ${tlMetni(hesaplananKdv)}${added} = ${tlMetni(excess)} (eksi çıkarsa sıfır).`,
  );
  h.para('devredenKdv', 'İndirimle giderilemeyen KDV', excess, declared, { eksikNotu: limit.eksikNotu });
  const isYearly = sinir === 'oranFarki';
  const others = girdi.digerIadeler ?? ZERO;
  // A yearly refund meets the others in the return that asks for it, not in those of its own year. That of deliveries for export
  // brings back what nobody paid: the others take only what it leaves.
  const sharesCarry = !isYearly && sinir !== 'islemOrani';
  const gone = sharesCarry ? girdi.sonradanGiden : null;
  const carried = sharesCarry ? sifirAlti(fark(excess, others)) : excess;
  // What the month's own return asked back was none of it, also where that is corrected to carry over less.
  const still = gone && enCok(sifirAlti(fark(carried, gone.tutar)), fark(gone.istenmis, others));
  const devreden = gone ? enAz(carried, still) : carried;
  if (!others.isZero())
    h.adim(
      `Aynı beyannamede istenen öteki iadeler ${tlMetni(others)} devreden KDV’den düşülür; bir tutar iki kez iade edilmez.`,
    );

  // What was offset left the carry-over with the returns of its months (KDV Genel Uygulama Tebliği III/B-3.5.3).
  const { talep, mahsup, ...reckoned } = isYearly
    ? yillikTalep(h, girdi, girdi.devredenAylar ?? [], {
        yilFarki: limit.talep,
        azami: limit.azami,
        aralikDevreden: excess,
      })
    : { talep: limit.talep, mahsup: ZERO, girilmeyen: [], kusur: undefined, eksikNotu: undefined };
  const claim = sifirAlti(enAz(fark(talep, mahsup), fark(limit.azami, mahsup), devreden));
  const less = mahsup.isZero() ? '' : ` − yıl içinde mahsup edilen ${tlMetni(mahsup)}`;
  h.adim(
    `İadeye konu KDV = en küçük (${tlMetni(talep)}${less}; üst sınır ${tlMetni(limit.azami)}${less}; ${tlMetni(devreden)}) = ${tlMetni(claim)}.`,
  );
  const whole = gone && sifirAlti(enAz(talep, limit.azami, carried));
  if (gone && whole?.greaterThan(claim ?? whole))
    h.uyari(
      `${formatMonthOrYear(donem)} beyannamesinin devrettiği KDV’den ${tlMetni(gone.tutar)}, ${formatMonthOrYear(gone.ay)} beyannamesine kadar indirildi ya da iade edildi; bu yüzden ${tlMetni(whole)} yerine ${tlMetni(claim)} istenebilir. İndirilen kısmı iade istemek için önce aradaki beyannameleri düzeltin (KDV Genel Uygulama Tebliği IV/D).`,
    );
  const floor = isYearly
    ? h.p.sayi(KDV_KODLARI.indirimliOranIadeSiniri, 'İndirimli oranda iade edilmeyecek tutar')
    : undefined;
  const aboveFloor = floor === undefined ? claim : sifirAlti(fark(claim, floor?.value));
  if (floor !== undefined)
    h.adim(
      `Yıllık sınırı aşan kısım iade edilir: ${tlMetni(claim)} − ${tlMetni(floor?.value)} = ${tlMetni(aboveFloor)}.`,
    );
  // Deducted since, it is no longer there to be refunded (KDV Genel Uygulama Tebliği III/B-3.1.2).
  const lowest = isYearly && girdi.enDusukDevreden ? sifirAlti(girdi.enDusukDevreden.minus(others)) : null;
  const available = lowest ? enAz(aboveFloor, lowest) : aboveFloor;
  const asked = girdi.istenenler?.find(({ buIade, tutar }) => buIade || aboveFloor?.equals(tutar));
  const iade = asked ? sifirAlti(enAz(available, fark(aboveFloor, asked.tutar))) : available;
  if (asked)
    h.uyari(
      `${formatMonthOrYear(donem)} iadesinin ${tlMetni(asked.tutar)} tutarı ${formatMonthOrYear(asked.ay)} beyannamesinde istendi; bir daha istenemez.`,
    );
  if (lowest && !others.isZero() && aboveFloor?.greaterThan(lowest))
    h.uyari(
      'Devreden KDV aynı beyannamede istenen bütün iadelere yetmiyor; indirimli oran iadesinin payı, iadelerde yüklenilen KDV’lerin oranıyla bulunur (KDV Genel Uygulama Tebliği III/B-3.4.1).',
    );
  if (lowest)
    h.adim(
      `İzleyen yılın ocak ayından iadenin istendiği aya kadar en düşük devreden KDV ${tlMetni(lowest)}; istenebilecek tutar ${tlMetni(iade)}.`,
    );
  const sources = [...(borne?.sources ?? []), ...limit.sources, ...declared, floor?.source];
  const eksikNotu = limit.eksikNotu ?? (limit.talep ? reckoned.eksikNotu : borne?.eksikNotu);
  const result = {
    ...(reckoned.kusur && { status: 'tahmini' as const, note: reckoned.kusur }),
    ...kismi([
      ...(borne?.girilmeyen ?? []),
      ...limit.girilmeyen,
      ...reckoned.girilmeyen,
      ...(isYearly && !girdi.talepAyi ? ['iadenin istendiği ay'] : []),
      ...(isYearly && !lowest ? ['o aya kadarki en düşük devreden KDV'] : []),
    ]),
    vurgu: true,
    eksikNotu,
  };
  if (result.note) h.uyari(result.note);
  h.para('iadeEdilebilirKdv', 'İade edilebilir KDV', iade, sources, result);
  // What a yearly one leaves to carry over tells the return of its month.
  if (!isYearly) {
    // Nothing of the uncollected VAT is carried over, not even what its refund leaves out.
    const taken = sharesCarry ? toplam(others, iade) : others;
    const left = sifirAlti(fark(indirilecekKdv.minus(hesaplananKdv), taken));
    h.para('iadeSonrasiDevreden', 'İadeden sonra devreden KDV', left, sources, result);
  }
  if (borne) raporlaIstenecek(h, girdi, limit, isYearly ? enAz(devreden, talep) : devreden);
  if (tur === 'ihracat') imalatciYolu(h, girdi, devreden, iade);
  if (iade?.greaterThan(0)) kucukIade(h, iade.plus(others));

  h.adim(
    `İade yolu: ${KDV_IADE_YOLU_ADLARI[yol]}${sertifika ? '; iade sertifikası var' : ''}. Yol ve sertifika tutarı değiştirmez; aranacak rapor ve teminatı belirler. Dayanak: ${dayanak}.`,
  );
  const term = iadeSuresiMetni(girdi);
  if (term) h.adim(term);
  if (yol !== 'mahsuben')
    h.uyari(
      `Nakden iadede ${sertifika ? 'sertifikanın sağladığı teminat indirimini' : 'raporsuz ve teminatsız iade sınırını'} KDV Genel Uygulama Tebliği’nden kontrol edin; program bu sınırları taşımaz.`,
    );
  h.tablo({
    key: 'belgeler',
    title: 'Aranan belgeler',
    columns: sutunlar({ kalem: ['Belge', 'metin'] }),
    rows: belgeler.map((kalem) => ({ kalem })),
  });
  return h.bitir(
    ozetCumlesi(
      iade,
      'iade tutarı',
      `${formatMonthOrYear(donem)} dönemi, ${ad}: iade edilebilir KDV ${tlMetni(iade)}.`,
    ),
  );
}

/** Direct inputs above the limit aren't lost (KDV Genel Uygulama Tebliği IV/A3-1.1; at reduced rates III/B-3.1.1). */
function raporlaIstenecek(
  h: VergiHesap,
  { tur, dogrudanYuklenilen }: Girdi,
  { azami, islemKdvsi }: Sinir,
  devreden: Decimal | null,
): void {
  const collected = tur === 'indirimliOran' ? islemKdvsi : ZERO;
  const above = sifirAlti(fark(enAz(fark(dogrudanYuklenilen ?? ZERO, collected), devreden), azami));
  if (above?.greaterThan(0))
    h.uyari(
      `Doğrudan yüklenilen KDV’nin üst sınırı aşan ${tlMetni(above)} tutarı da istenebilir; bu kısım yalnız vergi inceleme raporu sonucuna göre iade edilir.`,
    );
}

/** A return's refunds wait until they exceed the least amount together with later ones (KDV Genel Uygulama Tebliği IV/A-1.7). */
function kucukIade(h: VergiHesap, ofReturn: Decimal): void {
  if (!h.p.bul(KDV_KODLARI.asgariIade)) return;
  const least = h.p.sayi(KDV_KODLARI.asgariIade, 'Tek başına değerlendirilmeyen iade')?.value;
  if (least && !ofReturn.greaterThan(least))
    h.uyari(
      `Aynı beyannamede istenen iadeler ${tlMetni(least)} tutarını aşmadıkça vergi dairesi onları bu dönemde değerlendirmez; sonraki dönemlerin iadeleriyle birlikte bu tutar aşılınca değerlendirir. İadeyi yine de beyan edin ve isteyin (KDV Genel Uygulama Tebliği IV/A-1.7).`,
    );
}

/** Whoever exports what he made may claim by the price instead (KDV Genel Uygulama Tebliği II/A-1.1.4.2). */
function imalatciYolu(
  h: VergiHesap,
  { islemBedeli, kdvsizAlis }: Girdi,
  devreden: Decimal | null,
  iade: Decimal | null,
): void {
  const rate = h.p.bul(KDV_KODLARI.imalatciIhracatIadesi);
  if (!rate || !iade) return;
  const share = h.p.sayi(KDV_KODLARI.imalatciIhracatIadesi, 'İmalatçının ihracat bedeline göre iade oranı');
  const byPrice = enAz(carpim(sifirAlti(islemBedeli.minus(kdvsizAlis ?? ZERO)), share?.value), devreden);
  if (byPrice?.greaterThan(iade))
    h.uyari(
      `İhraç ettiği malı kendisi üreten imalatçı, yüklenilen KDV yerine ihracat bedelinin ${yuzdeMetni(share?.value ?? null)} oranına kadar, devreden KDV ile sınırlı olarak ${tlMetni(byPrice)} iade isteyebilir.`,
    );
}

/** A fixed asset counts by the turnover since it came into use, less what it gave before (KDV Genel Uygulama Tebliği IV/A3-1.3). */
function atikPayi(h: VergiHesap, girdi: Girdi, shareOfPeriod: Decimal | null) {
  const { atikKdv, atikIadeCirosu, atikToplamCiro, atikOncekiPay } = girdi;
  if (!atikKdv) return { pay: ZERO, girilmeyen: ['sabit kıymetlerin (ATİK) KDV’si'] };
  if (atikKdv.isZero()) return { pay: ZERO, girilmeyen: [] };
  const given = atikOncekiPay ?? ZERO;
  const before = atikOncekiPay ? [] : ['ATİK’ten önceki dönemlerde verilen pay'];
  if (!atikIadeCirosu || !atikToplamCiro?.greaterThan(0))
    return {
      pay: sifirAlti(fark(carpim(atikKdv, shareOfPeriod), given)),
      girilmeyen: ['ATİK’in kullanılmaya başlanmasından bu yana olan cirolar', ...before],
    };
  const share = enAz(ONE, atikIadeCirosu.dividedBy(atikToplamCiro));
  if (atikIadeCirosu.greaterThan(atikToplamCiro))
    h.uyari(
      'ATİK’in iade hakkı doğuran cirosu toplam cirosundan büyük; pay %100 alındı. Ciroları kontrol edin.',
    );
  const pay = sifirAlti(fark(carpim(atikKdv, share), given));
  h.adim(
    `Sabit kıymet payı = ${tlMetni(atikKdv)} × (${tlMetni(atikIadeCirosu)} ÷ ${tlMetni(atikToplamCiro)}) − önceki dönemlerde verilen ${tlMetni(given)} = ${tlMetni(pay)} (eksi çıkarsa sıfır).`,
  );
  return { pay, girilmeyen: before };
}

/**
 * General expenses serve all sales: the refundable ones bear their share of the turnover. A fixed asset gives no more than
 * the others leave of `room`; the rest stays for later months (KDV Genel Uygulama Tebliği IV/A3-1.2).
 */
function yuklenilenKdv(h: VergiHesap, girdi: Girdi, room: Decimal | null) {
  const { islemBedeli, toplamCiro } = girdi;
  const [dogrudanYuklenilen, genelGiderKdv, atikKdv] = [
    girdi.dogrudanYuklenilen ?? ZERO,
    girdi.genelGiderKdv ?? ZERO,
    girdi.atikKdv ?? ZERO,
  ];
  const share = toplamCiro?.greaterThan(0) ? enAz(ONE, islemBedeli.dividedBy(toplamCiro)) : null;
  if (share && toplamCiro?.lessThan(islemBedeli))
    h.uyari('İşlem bedeli toplam cirodan büyük; pay %100 alındı. Toplam ciroyu kontrol edin.');
  const shareOf = (amount: Decimal) => (amount.isZero() ? ZERO : carpim(amount, share));
  const general = shareOf(genelGiderKdv);
  const { pay, girilmeyen: ofAssets } = atikPayi(h, girdi, share);
  const left = room && sifirAlti(fark(room, dogrudanYuklenilen, general));
  const assets = left ? enAz(pay, left) : pay;
  if (assets && pay?.greaterThan(assets))
    h.adim(
      `Üst sınıra kalan ${tlMetni(assets)} olduğu için sabit kıymetlerden ${tlMetni(pay)} yerine bu kadar pay verilir; sonraki dönemlere “önceki dönemlerde iadeye verilen pay” olarak bunu yazın.`,
    );
  const ofDirect = girdi.dogrudanYuklenilen ? [] : ['doğrudan yüklenilen KDV'];
  const ofGeneral = girdi.genelGiderKdv ? [] : ['genel giderlerin KDV’si'];
  const girilmeyen = [...ofDirect, ...ofGeneral, ...ofAssets];
  const value = toplam(dogrudanYuklenilen, general, assets);
  const eksikNotu = value
    ? undefined
    : 'Genel gider ve sabit kıymet KDV’sini paylaştırmak için dönemin toplam cirosunu girin.';
  if (eksikNotu) h.uyari(eksikNotu);
  if (share) h.adim(`Ciro payı = ${tlMetni(islemBedeli)} ÷ ${tlMetni(toplamCiro)} = ${yuzdeMetni(share)}.`);
  h.adim(
    `Yüklenilen KDV = doğrudan ${tlMetni(dogrudanYuklenilen)} + genel gider payı ${tlMetni(general)} + sabit kıymet payı ${tlMetni(assets)} = ${tlMetni(value)}.`,
  );
  const direct = h.girdi('dogrudanYuklenilen', 'Doğrudan yüklenilen KDV', dogrudanYuklenilen);
  const generalSource = h.girdi('genelGiderKdv', 'Genel giderlerin KDV’si', genelGiderKdv);
  const assetSource = h.girdi('atikKdv', 'Sabit kıymetlerin KDV’si', atikKdv);
  const sources = [direct, generalSource, assetSource];
  h.para('dogrudanYuklenilen', 'Doğrudan yüklenilen KDV', dogrudanYuklenilen, [direct], kismi(ofDirect));
  h.para('genelGiderPayi', 'Genel giderlerden gelen pay', general, [generalSource], {
    ...kismi(ofGeneral),
    eksikNotu,
  });
  h.para('atikPayi', 'Sabit kıymetlerden (ATİK) gelen pay', assets, [assetSource], {
    ...kismi(ofAssets),
    eksikNotu,
  });
  h.para('yuklenilenKdv', 'Toplam yüklenilen KDV', value, sources, {
    ...kismi(girilmeyen),
    vurgu: true,
    eksikNotu,
  });
  return { value, sources, eksikNotu, girilmeyen };
}

/** The transactions by the days whose rates hold for them, or what has to be entered first. */
function oranDonemleri(
  h: VergiHesap,
  { donem, islemBedeli, oncekiOranBedeli }: Pick<Girdi, 'donem' | 'islemBedeli' | 'oncekiOranBedeli'>,
  kinds: readonly KdvOranTuru[],
): { bedel: Decimal; day: string }[] | string {
  const [first, last] = [`${donem}-01-01`.slice(0, 'yyyy-mm-dd'.length), kdvIadeHesapTarihi(donem)];
  const codes = kinds.flatMap((kind) => (kind === 'istisna' ? [] : KDV_ORAN_KODLARI[kind]));
  const valueOn = (code: string, day: string) => h.p.bul(code, day)?.parameter.value;
  const [changed] = codes
    .flatMap((code) => h.p.degisimGunleri(code, first, addDays(last, 1)).map((day) => ({ code, day })))
    .filter(({ code, day }) => valueOn(code, day) !== valueOn(code, first));
  if (!changed) return [{ bedel: islemBedeli, day: last }];
  const day = formatDateTR(changed.day);
  if (!oncekiOranBedeli)
    return `KDV oranı ${day} tarihinde değişti; işlem bedelinin o günden önceki kısmını girin (yoksa 0).`;
  if (oncekiOranBedeli.greaterThan(islemBedeli))
    return `${day} tarihinden önceki işlemlerin bedeli, toplam işlem bedelinden büyük olamaz.`;
  return [
    { bedel: oncekiOranBedeli, day: first },
    { bedel: islemBedeli.minus(oncekiOranBedeli), day: last },
  ];
}

const OTEKI_ORAN: Partial<Record<KdvOranTuru, KdvOranTuru>> = {
  indirimli10: 'indirimli1',
  indirimli1: 'indirimli10',
};

/**
 * A year's refund covers the sales at both reduced rates (KDV Genel Uygulama Tebliği III/B-3.1.1), that of deliveries for
 * export all of the month's: together they share what is deferred.
 */
function oranBedelleri(h: VergiHesap, girdi: Girdi, oranTuru: KdvOranTuru, isYearly: boolean) {
  const other = isYearly ? OTEKI_ORAN[oranTuru] : girdi.digerOranTuru;
  const diger = girdi.digerOranBedeli ?? ZERO;
  if (!other && diger.greaterThan(0)) return 'Öteki KDV oranına giren kısmın oranını seçin.';
  if (diger.greaterThan(girdi.islemBedeli))
    return 'Öteki KDV oranına giren kısım, toplam işlem bedelinden büyük olamaz.';
  const partsOf = (kind: KdvOranTuru, islemBedeli: Decimal) => {
    const parts = oranDonemleri(h, { ...girdi, islemBedeli }, isYearly ? [kind, 'genel'] : [kind]);
    return typeof parts === 'string' ? parts : parts.map((part) => ({ ...part, oranTuru: kind }));
  };
  const own = partsOf(oranTuru, girdi.islemBedeli.minus(diger));
  const others = other && diger.greaterThan(0) ? partsOf(other, diger) : [];
  if (typeof own === 'string') return own;
  return typeof others === 'string' || (others.length && own.length > 1)
    ? 'KDV oranı dönem içinde değişti; iki ayrı orana giren satışların iadesi o dönem için birlikte hesaplanamaz.'
    : [...own, ...others];
}

interface Sinir {
  /** What the inputs don't decide: the VAT withheld, or that of the transactions. */
  talep: Decimal | null;
  azami: Decimal | null;
  /** How much VAT borne counts at most. */
  room: Decimal | null;
  /** The VAT of the transactions at their own rate. */
  islemKdvsi: Decimal | null;
  sources: Kaynaklar;
  girilmeyen: readonly string[];
  eksikNotu?: string;
}

/** What could be asked for if nothing bounded it. */
function talepOf(
  h: VergiHesap,
  sinir: KdvIadeTuruTanimi['sinir'],
  { talep, azami, islemKdvsi }: Sinir,
  borne: Decimal | null,
): Decimal | null {
  if (!azami || sinir === 'tevkifEdilen' || sinir === 'islemOrani') return talep;
  if (sinir === 'genelOran') return borne;
  const excess = sifirAlti(fark(borne, islemKdvsi));
  h.adim(
    `Yüklenilen ${tlMetni(borne)} − bu işlemlerde hesaplanan ${tlMetni(islemKdvsi)} = ${tlMetni(excess)}.`,
  );
  return excess;
}

function iadeSiniri(h: VergiHesap, girdi: Girdi, sinir: KdvIadeTuruTanimi['sinir']): Sinir {
  const { islemBedeli, islemOranTuru, tevkifEdilenKdv, kdvsizAlis } = girdi;
  const lacking = (eksikNotu: string): Sinir => {
    h.uyari(eksikNotu);
    return { talep: null, azami: null, room: null, islemKdvsi: null, sources: [], girilmeyen: [], eksikNotu };
  };
  if (sinir === 'tevkifEdilen') {
    if (!tevkifEdilenKdv) return lacking('Alıcıların tevkif ettiği KDV’yi girin.');
    h.adim(
      `Tevkifatta iade yüklenilen KDV’ye değil, tevkif edilen ${tlMetni(tevkifEdilenKdv)} tutarına bağlıdır.`,
    );
    return {
      talep: tevkifEdilenKdv,
      azami: tevkifEdilenKdv,
      room: null,
      islemKdvsi: null,
      girilmeyen: [],
      sources: [h.girdi('tevkifEdilenKdv', 'Tevkif edilen KDV', tevkifEdilenKdv)],
    };
  }
  const rateKind = sinir === 'genelOran' ? 'genel' : islemOranTuru;
  if (!rateKind) return lacking('İşleme uygulanan KDV oranını seçin.');
  const ofOneRate = sinir === 'genelOran' ? { ...girdi, digerOranBedeli: null } : girdi;
  const parts = oranBedelleri(h, ofOneRate, rateKind, sinir === 'oranFarki');
  if (typeof parts === 'string') return lacking(parts);
  // What was bought without VAT gives none back: it comes off the price of the last days first.
  let withoutVat = (sinir !== 'oranFarki' && kdvsizAlis) || ZERO;
  if (withoutVat.greaterThan(islemBedeli))
    h.uyari(
      'KDV ödemeden alınanların bedeli, işlem bedelinden büyük; üst sınır sıfırdır. Tutarları kontrol edin.',
    );
  const rated = parts.toReversed().map(({ oranTuru, bedel: price, day }) => {
    const bedel = sifirAlti(price.minus(withoutVat));
    withoutVat = sifirAlti(withoutVat.minus(price));
    const own = kdvOrani(h, oranTuru, day);
    const general = sinir === 'oranFarki' ? kdvOrani(h, 'genel', day) : null;
    const rate = general ? sifirAlti(fark(general.value, own.value)) : own.value;
    const azami = carpim(bedel, rate);
    h.adim(
      `Üst sınır = ${bedel.equals(price) ? tlMetni(bedel) : `(${tlMetni(price)} − KDV’siz alınan ${tlMetni(price.minus(bedel))})`} × ${general ? 'oran farkı ' : ''}${yuzdeMetni(rate)} = ${tlMetni(azami)}.`,
    );
    return { azami, collected: carpim(price, own.value), sources: [own.source, general?.source] };
  });
  const azami = toplam(...rated.map((part) => part.azami));
  const sources = [
    h.girdi('islemBedeli', 'İşlem bedeli', islemBedeli),
    ...rated.flatMap((part) => part.sources),
  ];
  const collected = toplam(...rated.map((part) => part.collected));
  const girilmeyen = sinir === 'oranFarki' || kdvsizAlis ? [] : ['KDV ödemeden alınanların bedeli'];
  const common = { azami, talep: null, islemKdvsi: collected, sources, girilmeyen };
  if (sinir === 'genelOran') return { ...common, room: azami };
  if (sinir === 'oranFarki') return { ...common, room: toplam(azami, collected) };
  h.adim('İhraç kayıtlı teslimde iade yüklenilen KDV’ye değil, hesaplanıp tahsil edilmeyen KDV’ye bağlıdır.');
  // Whoever counts only what has left the country would take the whole tax due off a part of it (II/A-8.12).
  h.uyari(
    'Tutar, ayın bütün ihraç kayıtlı teslimleri içindir ve ihracat gerçekleşince istenir. Malın bir kısmı ihraç edildiyse işlem bedelini azaltmayın; çıkan iadenin o kısma düşen payını isteyin.',
  );
  return { ...common, talep: azami, room: null };
}
