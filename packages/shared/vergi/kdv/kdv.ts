/*
 * Works out VAT either for a single transaction or for a whole month of sales, as the `mod` of the
 * input decides. Both paths write their steps, warnings and amounts into one VergiHesap, created
 * at the entry and handed down, and close it with a summary sentence. For a month the sales are
 * worked out line by line first; their sums are then set against the deductible VAT and the
 * carry-over, which leaves VAT to pay or VAT to carry on. A rate may come back null, so amounts
 * derived from it can be missing too.
 */
import { addMonths, monthEnd } from '../../dates/months.ts';
import { type Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatDateTR, formatMonth } from '../../text/dates.ts';
import { carpim, enAz, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import { type KalemSecenekleri, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { oranHucre, ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { KDV_ORAN_KODLARI } from '../parameter-codes.ts';
import { ayinSonGunu } from '../yevmiye/build.ts';
import type { KdvInput } from './inputs.ts';
import { checkWithholdingLimit, kdvOrani, tevkifatOf } from './rates.ts';
import { kdvTevkifatKodu } from './withholding-kinds.ts';

type IslemGirdisi = InLira<Extract<KdvInput, { mod: 'islem' }>>;
/**
 * The extra fields describe the carry-over and count only when its amount is given; without one,
 * donemKdvsi ignores them and uses its own note.
 */
type DonemGirdisi = InLira<Extract<KdvInput, { mod: 'donem' }>> & {
  /** The return or saved calculation from which the carry-over was taken. */
  oncekiDevredenKaynagi?: SourceRef | null;
  /** Why that amount isn't certain. */
  oncekiDevredenKusuru?: string | null;
  /** What to make sure of, where the amount stands otherwise. */
  oncekiDevredenNotu?: string | null;
};

export function hesaplaKdv(girdi: IslemGirdisi | DonemGirdisi, set: VergiParametreSeti): VergiSonuc {
  // A transaction is rated on its own date, a month on its last day, so all sales of a month share
  // one set of rates. Where no last day is found, the period text itself serves as the date.
  return girdi.mod === 'islem'
    ? islemKdvsi(new VergiHesap('kdv', set, girdi.hesapTarihi), girdi)
    : donemKdvsi(new VergiHesap('kdv', set, ayinSonGunu(girdi.donem) ?? girdi.donem), girdi);
}

function islemKdvsi(h: VergiHesap, { tutar, oranTuru, kdvDahil, tevkifatKodu }: IslemGirdisi): VergiSonuc {
  const oran = kdvOrani(h, oranTuru);
  // A zero rate still passes the `&&`, because a Decimal object is truthy; only a rate that is
  // null leaves the base null.
  const matrah = kdvDahil ? oran.value && toMoney(tutar.dividedBy(ONE.plus(oran.value))) : tutar;
  // With VAT included the tax is the remainder, not base × rate, so base and tax add up to the
  // given total however the quotient was rounded: 1,200 at 20% gives a base of 1,000 and 200 of
  // VAT.
  const kdv = kdvDahil ? fark(tutar, matrah) : carpim(tutar, oran.value);
  h.adim(
    kdvDahil
      ? `Matrah = ${tlMetni(tutar)} ÷ (1 + ${yuzdeMetni(oran.value)}) = ${tlMetni(matrah)}; KDV = ${tlMetni(tutar)} − ${tlMetni(matrah)} = ${tlMetni(kdv)}.`
      : `KDV = ${tlMetni(tutar)} × ${yuzdeMetni(oran.value)} = ${tlMetni(kdv)}.`,
  );
  const tevkifat = tevkifatOf(h, tevkifatKodu, kdv);
  // Without a withholding code the fraction is null and the amount zero, so the step and the limit
  // check are skipped while the sums below still work.
  if (tevkifat.kesir) {
    h.adim(`Tevkif edilen KDV = ${tlMetni(kdv)} × ${tevkifat.kesir} = ${tlMetni(tevkifat.tutar)}.`);
    checkWithholdingLimit(h, 'İşlem', tevkifatKodu, matrah, kdv);
  }
  // The buyer keeps back only the withheld part of the VAT: a base of 1,000 with 200 of VAT, half
  // of it withheld, leaves 1,100 for the seller.
  const odenecek = fark(toplam(matrah, kdv), tevkifat.tutar);
  h.adim(
    `Satıcıya ödenecek = ${tlMetni(matrah)} + ${tlMetni(kdv)} − ${tlMetni(tevkifat.tutar)} = ${tlMetni(odenecek)}.`,
  );

  const sources = [h.girdi('tutar', kdvDahil ? 'KDV dahil tutar' : 'KDV hariç tutar', tutar), oran.source];
  // Only amounts that depend on the withholding cite its rate; base, VAT and gross total keep the
  // shorter list.
  const all = [...sources, tevkifat.source];
  h.para('matrah', 'Matrah', matrah, sources, { vurgu: true });
  h.oran('oran', 'KDV oranı', oran.value, [oran.source]);
  h.para('hesaplananKdv', 'Hesaplanan KDV', kdv, sources, { vurgu: true });
  h.para('tevkifEdilenKdv', 'Alıcının tevkif ettiği KDV', tevkifat.tutar, all);
  h.para('beyanEdilenHesaplananKdv', 'Satıcının beyan edeceği KDV', fark(kdv, tevkifat.tutar), all);
  h.para('kdvDahilTutar', 'KDV dahil tutar', toplam(matrah, kdv), sources);
  h.para('saticiyaOdenecek', 'Satıcıya ödenecek', odenecek, all, { vurgu: true });
  const sentence = `${tlMetni(matrah)} matrahın KDV’si ${tlMetni(kdv)}; satıcıya ${tlMetni(odenecek)} ödenir.`;
  return h.bitir(ozetCumlesi(odenecek, 'KDV', sentence));
}

/** Counted from the month after the delivery. */
const IHRAC_SURESI_AY = defined(3, 'KDVK md. 11/1-c ve geçici md. 17', '1986-06-01');

/**
 * Unknown and zero are different answers: a missing carry-over makes the results partial, an
 * entered 0 doesn't.
 */
const DEVIR_YOK = 'Önceki dönemden devreden KDV bilinmiyor ve hesaba katılmadı; devir yoksa 0 yazın.';

function donemKdvsi(h: VergiHesap, girdi: DonemGirdisi): VergiSonuc {
  const { donem, sorumluSifatiylaTevkif: sorumlu, oncekiDonemDevreden: devir, oncekiDevredenKaynagi } = girdi;
  // This also writes the step of each sale, the table and the warnings on rates into `h`, so it
  // has to run before the steps of the month that build on them.
  const { hesaplanan, tevkif, sources, ihracKayitli } = satislar(h, girdi);
  const beyan = fark(hesaplanan, tevkif);
  h.adim(
    `Beyan edilen KDV = ${tlMetni(hesaplanan)} − alıcıların tevkif ettiği ${tlMetni(tevkif)} = ${tlMetni(beyan)}.`,
  );
  const indirilecek = girdi.indirilecekKdv.plus(sorumlu);
  const deducted = [
    h.girdi('indirilecekKdv', 'Alışlardan indirilecek KDV', girdi.indirilecekKdv),
    h.girdi('sorumluSifatiylaTevkif', 'Sorumlu sıfatıyla ödenen KDV', sorumlu),
  ];
  // A carry-over taken from a return or a saved calculation cites that source; one without such a
  // source is registered as an input of the user.
  const carried =
    devir && (oncekiDevredenKaynagi ?? h.girdi('oncekiDonemDevreden', 'Önceki dönemden devreden KDV', devir));
  // One balance decides both results. Declared VAT of 500 less 300 deductible and 50 carried over
  // leaves 150 to pay; with 250 carried over it is −50, and 50 goes on to the next month.
  const balance = fark(beyan, indirilecek, devir ?? ZERO);
  const [due, devreden] = [sifirAlti(balance), sifirAlti(balance?.negated())];
  // What is deferred can exceed neither the VAT due nor the VAT on the export sales. With 150 due
  // and 200 on those sales, 150 is deferred, nothing is paid now and the other 50 is refunded once
  // the goods are exported.
  const tecil = ihracKayitli ? enAz(due, ihracKayitli.kdv) : ZERO;
  const odenecek = fark(due, tecil);
  h.adim(
    `İndirilecek KDV = alışlar ${tlMetni(girdi.indirilecekKdv)} + sorumlu sıfatıyla ödenen ${tlMetni(sorumlu)} = ${tlMetni(indirilecek)}.`,
  );
  h.adim(
    `${tlMetni(beyan)} − ${tlMetni(indirilecek)} − önceki dönemden devreden ${tlMetni(devir)} = ${tlMetni(balance)}; artı fark ödenir, eksi fark devreder.`,
  );
  if (ihracKayitli)
    h.adim(
      `Tecil edilecek KDV = en küçük (${tlMetni(due)}; ihraç kayıtlı satışların KDV’si ${tlMetni(ihracKayitli.kdv)}) = ${tlMetni(tecil)}. Kalan ${tlMetni(fark(ihracKayitli.kdv, tecil))} ihracat gerçekleşince iade edilir (KDV Genel Uygulama Tebliği II/A-8.5).`,
    );
  // The term ends with the last day of the third month after the delivery: for 2024-05 that is
  // 31.08.2024. With nothing deferred there is nothing to claim back, hence no warning.
  if (tecil?.greaterThan(0))
    h.uyari(
      `İhraç kayıtlı mallar en geç ${formatDateTR(monthEnd(addMonths(donem, IHRAC_SURESI_AY.value)))} gününe kadar ihraç edilmelidir; edilmezse tecil edilen ${tlMetni(tecil)} gecikme zammıyla istenir. Dahilde işleme izniyle alınan mallarda iznin süresi geçerlidir (${IHRAC_SURESI_AY.basis}).`,
    );
  // Either note makes the results partial, while `oncekiDevredenNotu` below only warns and leaves
  // their status alone.
  const note = devir ? girdi.oncekiDevredenKusuru : DEVIR_YOK;
  if (note) h.uyari(note);
  if (devir && girdi.oncekiDevredenNotu) h.uyari(girdi.oncekiDevredenNotu);
  // Spread only into the amounts that rest on the carry-over. The sales totals and the month's own
  // deductible VAT are certain without it.
  const partial: KalemSecenekleri = note ? { status: 'kismi', note } : {};

  const all = [...sources, ...deducted, carried];
  h.para('matrah', 'Matrah toplamı', topla(girdi.satislar.map(({ matrah }) => matrah)), sources);
  h.para('hesaplananKdv', 'Hesaplanan KDV', hesaplanan, sources);
  h.para('tevkifEdilenKdv', 'Alıcıların tevkif ettiği KDV', tevkif, sources);
  h.para('beyanEdilenHesaplananKdv', 'Beyan edilen hesaplanan KDV', beyan, sources, { vurgu: true });
  h.para('indirilecekKdv', 'Bu dönemin indirilecek KDV’si', indirilecek, deducted);
  h.para('oncekiDonemDevreden', 'Önceki dönemden devreden KDV', devir, [carried], {
    ...partial,
    eksikNotu: DEVIR_YOK,
  });
  h.para('odenecekKdv', 'Ödenecek KDV', odenecek, all, { ...partial, vurgu: true });
  if (ihracKayitli) {
    h.para('tecilEdilecekKdv', 'Tecil edilecek KDV', tecil, all, partial);
    const refunded = fark(ihracKayitli.kdv, tecil);
    h.para('ihracattaIadeEdilecekKdv', 'İhracat gerçekleşince iade edilecek KDV', refunded, all, partial);
  }
  h.para('sonrakiDonemeDevreden', 'Sonraki döneme devreden KDV', devreden, all, { ...partial, vurgu: true });
  // Due and carried VAT exclude each other, so the summary names one of them. Deferred VAT is
  // mentioned only beside an amount due, from which it is taken.
  const outcome = devreden?.greaterThan(0)
    ? `sonraki döneme devreden KDV ${tlMetni(devreden)}`
    : `ödenecek KDV ${tlMetni(odenecek)}${tecil?.greaterThan(0) ? `, tecil edilecek KDV ${tlMetni(tecil)}` : ''}`;
  const caveat = devir ? '' : ' (önceki dönemin devri hariç)';
  return h.bitir(ozetCumlesi(balance, 'dönemin KDV’si', `${formatMonth(donem)}: ${outcome}${caveat}.`));
}

/** A month is worked out at the rates of its last day. */
function warnOfNewRates(h: VergiHesap, { donem, satislar: lines }: DonemGirdisi): void {
  // Exempt sales have no rate in the ledger, so only their withholding code, if there is one, is
  // looked up.
  const codes = lines.flatMap(({ oranTuru, tevkifatKodu }) => [
    ...(oranTuru === 'istisna' ? [] : [KDV_ORAN_KODLARI[oranTuru]]),
    ...(tevkifatKodu ? [kdvTevkifatKodu(tevkifatKodu)] : []),
  ]);
  // For 2024-05 the range runs from 2024-05-01 to 2024-06-01.
  const [first, next] = [`${donem}-01`, `${addMonths(donem, 1)}-01`];
  const valueOn = (code: string, day: string) => h.p.bul(code, day)?.parameter.value;
  // A new entry in the ledger isn't enough: the day counts only if the value differs from that on
  // the first of the month.
  const days = codes.flatMap((code) =>
    h.p.degisimGunleri(code, first, next).filter((day) => valueOn(code, day) !== valueOn(code, first)),
  );
  // Several sales or codes may change on the same day; the set keeps that to one warning.
  for (const day of new Set(days))
    h.uyari(
      `Uygulanan oranlardan biri ${formatDateTR(day)} tarihinde değişti; ayın bütün satışları ay sonundaki oranla hesaplandı. O günden önceki satışların KDV’sini tek işlem olarak ayrıca hesaplayın.`,
    );
}

function satislar(h: VergiHesap, girdi: DonemGirdisi) {
  const { satislar: lines } = girdi;
  warnOfNewRates(h, girdi);
  // Each sale is treated as a transaction of its own, also for the withholding limit. A sale
  // without a description is named by its position, counted from 1.
  const rows = lines.map(({ oranTuru, matrah, tevkifatKodu, aciklama, ihracKayitli }, index) => {
    const ad = aciklama ?? `${index + 1}. satış`;
    const oran = kdvOrani(h, oranTuru);
    const kdv: Decimal | null = carpim(matrah, oran.value);
    const tevkifat = tevkifatOf(h, tevkifatKodu, kdv);
    const withheld = tevkifat.kesir ? `; tevkifat ${tevkifat.kesir} = ${tlMetni(tevkifat.tutar)}` : '';
    h.adim(`${ad}: ${tlMetni(matrah)} × ${yuzdeMetni(oran.value)} = ${tlMetni(kdv)}${withheld}.`);
    if (tevkifat.kesir) checkWithholdingLimit(h, ad, tevkifatKodu, matrah, kdv);
    // This only warns. The line stays at the zero rate and so adds no VAT to what can be deferred.
    if (ihracKayitli && oranTuru === 'istisna')
      h.uyari(`${ad}: ihraç kayıtlı satışın KDV’si hesaplanır ama tahsil edilmez; malın KDV oranını seçin.`);
    const sources = [h.girdi(`satis${index + 1}`, ad, matrah), oran.source, tevkifat.source];
    return { ad, matrah, oran: oran.value, kdv, tevkif: tevkifat.tutar, sources, ihracKayitli };
  });
  h.tablo({
    key: 'satislar',
    title: 'Satışlar',
    columns: sutunlar({
      kalem: ['Satış', 'metin'],
      matrah: ['Matrah', 'para'],
      oran: ['Oran', 'oran'],
      kdv: ['KDV', 'para'],
      tevkif: ['Tevkif edilen', 'para'],
    }),
    rows: rows.map(({ ad, matrah, oran, kdv, tevkif }) => ({
      kalem: ad,
      matrah: paraHucre(matrah),
      oran: oranHucre(oran),
      kdv: paraHucre(kdv),
      tevkif: paraHucre(tevkif),
    })),
  });
  const forExport = rows.filter(({ ihracKayitli }) => ihracKayitli);
  // `ihracKayitli` is null when no sale is marked for export, which drops the deferral and refund
  // items from the result. Otherwise it holds the VAT of those sales less what their buyers
  // withheld, since the seller declares only that part.
  return {
    ihracKayitli: forExport.length
      ? { kdv: toplam(...forExport.map(({ kdv, tevkif }) => fark(kdv, tevkif))) }
      : null,
    hesaplanan: toplam(...rows.map(({ kdv }) => kdv)),
    tevkif: toplam(...rows.map(({ tevkif }) => tevkif)),
    sources: rows.flatMap(({ sources }) => sources),
  };
}
