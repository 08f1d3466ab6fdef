/*
 * Computes a year's corporate tax from lira amounts and a set of legal parameters, writing each
 * step, amount and warning into one `VergiHesap`. The base comes first, then its slices at their
 * rates, then what incentive certificates save, then the comparison with the minimum tax, and last
 * the offsets. `hesaplaKurumlarVergisi` opens and closes the calculation, while
 * `kurumlarVergisiHesabi` writes into one it is handed and returns the figures. When the slices
 * can't be priced, the computed tax is null rather than zero.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { enAz, fark, topla, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { oranHucre, ozetCumlesi, paraHucre, tlMetni } from '../hesap/texts.ts';
import { asgariKvKalemiOf } from '../minimum-tax-items.ts';
import { asgariVergi, type Kazanc, matrahAdimi, matrahOf } from './bases.ts';
import type { KurumlarInput } from './inputs.ts';
import { temelOranOf } from './rates.ts';
import { dilimAdimi, type OranDilimi, oranDilimleri } from './slices.ts';

export interface KurumlarGirdisi extends Partial<InLira<KurumlarInput>> {
  yil: number;
  /** The day of its fiscal year's legal values. */
  degerGunu: string;
  /**
   * Required, unlike the other amounts, which count as zero when left out. A loss is negative.
   */
  ticariBilancoKari: Decimal;
  /**
   * These come on top of the two lump sums of exemptions, so an amount entered in both places is
   * deducted twice.
   */
  asgariKalemleri?: readonly { kod: string; tutar: Decimal; not?: string | null }[];
  /**
   * When given, these replace the source that is otherwise recorded for a typed-in profit.
   */
  oneriKaynaklari?: { ticariBilancoKari: readonly SourceRef[] };
  /** What the company's records say beside its amounts. */
  notlar?: readonly string[];
  /** Why the tax that incentive certificates save may be another. */
  tesvikSuphesi?: string | undefined;
}

export function hesaplaKurumlarVergisi(girdi: KurumlarGirdisi, set: VergiParametreSeti): VergiSonuc {
  const h = new VergiHesap('kurumlar', set, girdi.degerGunu);
  for (const not of girdi.notlar ?? []) h.uyari(not);
  const { odenecek, baglayici, mahsupSonrasi } = kurumlarVergisiHesabi(h, girdi);
  // Offsets larger than the tax leave a negative remainder, worded as a refund without its sign:
  // tax 100, provisional tax 80 and withholding 30 leave −10, told as a refund of 10. An unknown
  // remainder takes the other branch.
  const remainder = mahsupSonrasi?.isNegative()
    ? `iade edilecek ${tlMetni(mahsupSonrasi.abs())}`
    : `ödenecek ${tlMetni(mahsupSonrasi)}`;
  const minimum = baglayici ? ' (asgari kurumlar vergisi bağlayıcı)' : '';
  const sentence = `${girdi.yil} yılı kurumlar vergisi ${tlMetni(odenecek)}${minimum}; mahsuplardan sonra ${remainder}.`;
  return h.bitir(ozetCumlesi(odenecek, 'kurumlar vergisi', sentence));
}

/**
 * Gathers the figures behind both the ordinary and the minimum base. It writes nothing into a
 * calculation, so it can be called without leaving steps.
 */
export function kazancOf(girdi: KurumlarGirdisi): Kazanc {
  const {
    asgariKalemleri = [],
    asgaridenDusulebilirIstisnalar = ZERO,
    asgaridenDusulemeyenIstisnalar = ZERO,
  } = girdi;
  // Each item falls in exactly one of the two sums. A code that isn't in the list has no class, so
  // it counts as not deductible from the minimum base. With 100 under KVK_5_1_A and 40 under
  // KVK_5_1_B, `items(true)` is 100 and `items(false)` is 40.
  const items = (deductible: boolean) =>
    topla(
      asgariKalemleri
        .filter(({ kod }) => (asgariKvKalemiOf(kod, girdi.degerGunu)?.sinif === 'dusulur') === deductible)
        .map(({ tutar }) => tutar),
    );
  return {
    kar: girdi.ticariBilancoKari,
    kkeg: girdi.kkeg ?? ZERO,
    dusulebilir: asgaridenDusulebilirIstisnalar.plus(items(true)),
    dusulemeyen: asgaridenDusulemeyenIstisnalar.plus(items(false)),
    zarar: girdi.gecmisYilZararlari ?? ZERO,
  };
}

/** Writes the corporate tax of a period into a calculation, which may be the incentives' own. */
export function kurumlarVergisiHesabi(h: VergiHesap, girdi: KurumlarGirdisi) {
  const { kurumTuru = 'genel', ilkHesapDonemleri = false, odenenGeciciVergi = ZERO, tevkifat = ZERO } = girdi;
  const { eskiTesvikIndirimliKvAlinmayanVergi: eskiTesvik = ZERO, yeniTesvikAlinmayanVergi = ZERO } = girdi;
  const kazanc = kazancOf(girdi);
  const { matrah, sources: baseSources } = matrahKalemleri(h, girdi, kazanc);

  const temel = temelOranOf(h, kurumTuru);
  const dilimler = oranDilimleri(h, matrah, temel, girdi);
  if (dilimler) showSlices(h, dilimler);
  // Null slices mean that a rate is lacking, and the tax stays unknown. A zero base gives an empty
  // list, which is truthy and is still summed.
  const hesaplanan = dilimler && topla(dilimler.map(({ vergi }) => vergi));
  const sources = [...baseSources, temel?.source, ...(dilimler ?? []).flatMap(({ kaynaklar }) => kaynaklar)];
  h.oran('temelOran', 'Kurumlar vergisi oranı', temel?.value ?? null, [temel?.source]);
  h.para('hesaplananKv', 'Oran dilimlerinden hesaplanan vergi', hesaplanan, sources);

  // Both kinds of certificates lower the ordinary tax, but together by no more than that tax: 120
  // claimed against 100 computed counts as 100 and leaves zero.
  const claimed = eskiTesvik.plus(yeniTesvikAlinmayanVergi);
  const tesvik = enAz(claimed, hesaplanan);
  const normalVergi = fark(hesaplanan, tesvik);
  // The source shows the claimed amount, not the capped one, and carries the doubt along to the
  // amounts that list it.
  const tesvikKaynagi = {
    ...h.girdi('tesvikAlinmayanVergi', 'Teşvik belgeleri nedeniyle alınmayan vergi', claimed),
    doubt: girdi.tesvikSuphesi,
  };
  // Also where nothing is saved yet, because only the user can tell whether something may be.
  if (claimed.greaterThan(0) || girdi.tesvikSuphesi) sources.push(tesvikKaynagi);
  if (claimed.greaterThan(0)) {
    h.para('tesvikSonrasiKv', 'Yatırıma katkı kullanıldıktan sonra vergi', normalVergi, sources);
    h.adim(
      `Teşvik sonrası vergi = ${tlMetni(hesaplanan)} − alınmayan vergi ${tlMetni(tesvik)} = ${tlMetni(normalVergi)}.`,
    );
    if (tesvik?.lessThan(claimed))
      h.uyari('Teşvik nedeniyle alınmayan vergi hesaplanan vergiyi aşıyor; onunla sınırlandı.');
  }

  // Only the older certificates' saving joins what the lower rates forgo, because the newer ones
  // don't lower the minimum tax. With 30 forgone by rates, 50 old, 20 new and 60 computed,
  // `normalVergi` is 0 and this is 80.
  const alinmayan =
    dilimler && toplam(...dilimler.map((dilim) => dilim.alinmayan), enAz(eskiTesvik, hesaplanan));
  const minimum = asgariVergi(h, { kazanc, normalVergi, alinmayan, ilkHesapDonemleri });
  const { asgari, odenecek, baglayici, note } = minimum;
  sources.push(minimum.source);
  if (minimum.matrah) h.para('asgariMatrah', 'Asgari kurumlar vergisi matrahı', minimum.matrah, baseSources);
  // The certificates are cited here only if the older kind saved something; the newer kind has no
  // part in this amount.
  h.para(
    'odenecekAsgariKv',
    'Asgari kurumlar vergisi',
    asgari,
    [...baseSources, eskiTesvik.isZero() ? null : tesvikKaynagi, minimum.source],
    { aciklama: note },
  );
  h.para('odenecekKv', 'Ödenecek kurumlar vergisi', odenecek, sources, {
    vurgu: true,
    // Banks and insurers don't get it.
    ...(kurumTuru !== 'finans' && {
      aciklama:
        'Yıllık beyannamede düşülen vergiye uyumlu mükellef indirimi (GVK mükerrer md. 121) hesaba katılmadı.',
    }),
  });
  h.bilgiler.asgariKvBaglayici = baglayici;
  // Passed on as a string, with null where there is no such amount.
  h.bilgiler.zararDusulmezseKv = minimum.zararDusulmezse?.toString() ?? null;

  // Not held at zero, because the summary reads a negative result as a refund.
  const mahsupSonrasi = fark(odenecek, odenenGeciciVergi, tevkifat);
  const offsets = [
    h.girdi('odenenGeciciVergi', 'Ödenen geçici vergi', odenenGeciciVergi),
    h.girdi('tevkifat', 'Tevkifat', tevkifat),
  ];
  h.adim(
    `Mahsuplar sonrası = ${tlMetni(odenecek)} − geçici vergi ${tlMetni(odenenGeciciVergi)} − tevkifat ${tlMetni(tevkifat)} = ${tlMetni(mahsupSonrasi)}.`,
  );
  h.para('mahsupSonrasi', 'Mahsuplar sonrası ödenecek', mahsupSonrasi, [...sources, ...offsets], {
    vurgu: true,
    aciklama: 'Eksi tutar iade veya mahsup alacağıdır.',
  });
  return { hesaplanan, normalVergi, asgari, odenecek, baglayici, mahsupSonrasi };
}

/**
 * Explains the base and collects its sources, which the later amounts cite again. The loop over
 * the items only reports: `kazancOf` has already put their amounts into `kazanc`, so subtracting
 * here would count them twice.
 */
function matrahKalemleri(
  h: VergiHesap,
  { oneriKaynaklari, asgariKalemleri = [] }: KurumlarGirdisi,
  kazanc: Kazanc,
) {
  const profit = oneriKaynaklari?.ticariBilancoKari ?? [
    h.girdi('ticariBilancoKari', 'Ticari bilanço kârı', kazanc.kar),
  ];
  for (const { kod, tutar, not } of asgariKalemleri) {
    // The sums class the items by `degerGunu`, these steps by the calculation's own day. A caller
    // that hands over its own `h` must have opened it for the same day, or the text may contradict
    // the figures.
    const kalem = asgariKvKalemiOf(kod, h.asOf);
    if (!kalem) h.uyari(`${not ?? kod}: kalem listede yok; asgari vergi matrahından düşülmedi.`);
    const effect = kalem?.sinif === 'dusulur' ? 'normal ve asgari matrahtan' : 'yalnız normal matrahtan';
    h.adim(`${kalem?.ad ?? kod}${not ? ` (${not})` : ''}: ${tlMetni(tutar)} ${effect} düşüldü.`);
  }
  const sources = [
    ...profit,
    h.girdi('kkeg', 'Kanunen kabul edilmeyen giderler', kazanc.kkeg),
    h.girdi('istisnalar', 'İstisna ve indirimler', kazanc.dusulebilir.plus(kazanc.dusulemeyen)),
    h.girdi('gecmisYilZararlari', 'Geçmiş yıl zararları', kazanc.zarar),
  ];
  const matrah = matrahOf(kazanc);
  h.adim(matrahAdimi(kazanc));
  // Sets the deductions against the income left for them once the loss is off: profit 100, `kkeg`
  // 20 and loss 30 leave 90.
  h.kullanilmayanIndirim(
    kazanc.dusulebilir.plus(kazanc.dusulemeyen),
    kazanc.kar.plus(kazanc.kkeg).minus(kazanc.zarar),
  );
  h.para('ticariBilancoKari', 'Ticari bilanço kârı', kazanc.kar, profit);
  h.para('matrah', 'Kurumlar vergisi matrahı', matrah, sources, { vurgu: true });
  return { matrah, sources };
}

/**
 * Called only with priced slices, so each row has its rate and tax. Parts of zero never became
 * slices and don't show up as empty rows.
 */
function showSlices(h: VergiHesap, dilimler: readonly OranDilimi[]): void {
  for (const dilim of dilimler) h.adim(dilimAdimi(dilim));
  h.tablo({
    key: 'dilimler',
    title: 'Oran dilimleri',
    columns: sutunlar({
      etiket: ['Kazanç', 'metin'],
      tutar: ['Matrah payı', 'para'],
      oran: ['Oran', 'oran'],
      vergi: ['Vergi', 'para'],
      alinmayan: ['Alınmayan vergi', 'para'],
    }),
    rows: dilimler.map(({ etiket, tutar, oran, vergi, alinmayan }) => ({
      etiket,
      tutar: paraHucre(tutar),
      oran: oranHucre(oran),
      vergi: paraHucre(vergi),
      alinmayan: paraHucre(alinmayan),
    })),
  });
}
