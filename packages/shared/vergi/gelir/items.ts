// From each item's gross to what enters the return.
import { Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { carpim, enAz, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { GV_KODLARI } from '../parameter-codes.ts';
import { GELIR_TURU_ADLARI, type GelirInput, isDigerKazanc, isFaaliyetKazanci } from './input.ts';

type Kalem = InLira<GelirInput>['kalemler'][number];

/**
 * Adds what `safiKalemler` works out. Null stands for a figure that hangs on an unknown parameter,
 * zero for a known nothing; a negative `safi` is a loss.
 */
export interface SafiKalem extends Kalem {
  ad: string;
  istisna: Decimal | null;
  gider: Decimal | null;
  safi: Decimal | null;
}

export const isMesken = ({ tur, meskenKirasi }: Kalem): boolean => tur === 'kira' && meskenKirasi;

/** An exemption that a return gets once, however many items claim it; it is read when the first does. */
function allowance(read: () => Decimal | null | undefined): (wanted: Decimal) => Decimal | null {
  // Undefined means not read yet, null means read but unknown. Once null it stays null, so later
  // claims come out unknown as well instead of being refused.
  let left: Decimal | null | undefined;
  return (wanted) => {
    if (left === undefined) left = read() ?? null;
    // With 100 allowed, a claim for 70 takes 70 and leaves 30, and a following claim for 50 takes
    // 30. A negative claim, as from a loss, takes zero and leaves the rest whole.
    const taken = enAz(left, sifirAlti(wanted));
    left = fark(left, taken);
    return taken;
  };
}

/** What all income came to before any deduction; a wage is entered as its tax base, without the worker's premiums. */
function gayrisafiToplam(h: VergiHesap, kalemler: readonly Kalem[]): Decimal {
  const brutOf = (items: readonly Kalem[]) => topla(items.map(({ brut }) => brut));
  const wages = brutOf(kalemler.filter(({ tur }) => tur === 'ucret'));
  if (wages.isZero()) return brutOf(kalemler);
  const premium = h.p.sayi(GV_KODLARI.isciPrimi, 'İşçi sigorta primi oranı')?.value;
  const unemployment = h.p.sayi(GV_KODLARI.isciIssizlikPrimi, 'İşçi işsizlik primi oranı')?.value;
  // The base is what the premiums leave of the gross, so dividing undoes them: at rates of 0.14
  // and 0.01 a base of 850 gives 850 / 0.85 = 1,000.
  const gross = toMoney(wages.dividedBy(ONE.minus(premium ?? ZERO).minus(unemployment ?? ZERO)));
  h.adim(
    `Mesken istisnasının gelir sınırında ücretin gayrisafi tutarı aranır: matrah ${tlMetni(wages)} ile işçi primleri ${tlMetni(gross)}.`,
  );
  return brutOf(kalemler).minus(wages).plus(gross);
}

/** The income limit binds only those whose dwelling rents together exceed the exemption (GVK md. 21/2). */
function meskenIstisnasi(h: VergiHesap, kalemler: readonly Kalem[]): Decimal | null | undefined {
  if (kalemler.some(({ tur }) => isFaaliyetKazanci(tur))) {
    h.uyari(
      'Ticari, zirai veya mesleki kazancını beyan edenler mesken kira istisnasından yararlanamaz (GVK md. 21).',
    );
    return ZERO;
  }
  const istisna = h.p.sayi(GV_KODLARI.meskenIstisnasi, 'Mesken kira geliri istisnası')?.value;
  const rents = topla(kalemler.filter(isMesken).map(({ brut }) => brut));
  // An unknown exemption goes back as it is, and rents within it need no look at the income limit.
  if (!istisna || rents.lessThanOrEqualTo(istisna)) return istisna;
  const limit = h.p.sayi(GV_KODLARI.meskenGelirSiniri, 'Mesken istisnasında gayrisafi gelir sınırı');
  const total = gayrisafiToplam(h, kalemler);
  if (limit?.value.lessThan(total)) {
    h.uyari(
      `Gayrisafi gelirler toplamı (${tlMetni(total)}) ${tlMetni(limit.value)} sınırını aştığı için mesken kira istisnası uygulanmadı (GVK md. 21).`,
    );
    return ZERO;
  }
  // The entered dividend is meant to be the taxable half, so the exempt half is as large again and
  // `dividends` is added once more. The input does not tell whether it was halved, hence a warning
  // and no refusal.
  const dividends = topla(kalemler.filter(({ tur }) => tur === 'menkul').map(({ brut }) => brut));
  if (limit?.value.lessThan(total.plus(dividends)))
    h.uyari(
      `Mesken istisnasının gelir sınırına (${tlMetni(limit.value)}) kâr payının müstesna yarısı da girer: yazılan ${tlMetni(dividends)} kâr payının yarısıysa sınır aşılır ve istisna uygulanmaz (GVK md. 21).`,
    );
  // An unknown limit leaves it open whether the exemption applies, so the result is unknown too.
  return limit && istisna;
}

/**
 * Every dwelling bears its share of the one exemption: the expenses that fall on the exempt part are a share of all
 * dwellings' (GVK md. 74), whichever is written first.
 */
function meskenPaylari(h: VergiHesap, kalemler: readonly Kalem[]): (brut: Decimal) => Decimal | null {
  const rents = topla(kalemler.filter(isMesken).map(({ brut }) => brut));
  // Stops before a division by zero, and before `meskenIstisnasi` reads parameters or warns about
  // an exemption that nobody claims.
  if (rents.isZero()) return () => ZERO;
  const istisna = enAz(meskenIstisnasi(h, kalemler), rents);
  // A share is the difference of two rounded running totals, so the shares add up to the exemption
  // to the kuruş. For 100 over three equal rents the totals are 33.33, 66.67 and 100, and the
  // shares 33.33, 33.34 and 33.33. The function returned must be called once for each dwelling,
  // because `before` moves on with the call.
  let before = ZERO;
  return (brut) => {
    const from = carpim(istisna, before.dividedBy(rents));
    before = before.plus(brut);
    return fark(carpim(istisna, before.dividedBy(rents)), from);
  };
}

/** Losses of such kinds lower the year's gains of the same kind, and no other income (GVK md. 88). */
function zararMahsubu(h: VergiHesap, kalemler: readonly SafiKalem[]): SafiKalem[] {
  // A repeated kind replaces its entry with an equal one, as the sum runs over the whole list and
  // not over the row at hand.
  const gains = new Map(
    kalemler.map(({ tur }) => [
      tur,
      allowance(() =>
        toplam(...kalemler.filter((kalem) => kalem.tur === tur).map(({ safi }) => sifirAlti(safi))),
      ),
    ]),
  );
  return kalemler.map((kalem) => {
    const { tur, ad, safi } = kalem;
    if (!isDigerKazanc(tur) || !safi?.isNegative()) return kalem;
    // With gains of 300 and a loss of 500, 300 is taken, the warning follows and the loss row ends
    // at −300. The gain rows stay as they are, so the kind nets to zero in a sum.
    const taken = gains.get(tur)?.(safi.negated());
    if (!taken?.equals(safi.negated()))
      h.uyari(`${ad}: bu türden doğan zarar öteki gelirlerden düşülemez (GVK md. 88).`);
    return { ...kalem, safi: fark(ZERO, taken) };
  });
}

export function safiKalemler(
  h: VergiHesap,
  { kalemler, kazancIndirimleri }: Pick<InLira<GelirInput>, 'kalemler' | 'kazancIndirimleri'>,
): SafiKalem[] {
  const mesken = meskenPaylari(h, kalemler);
  // Floored row by row, so that one activity's loss does not shrink the room that another's profit
  // gives the reliefs.
  const earned = kalemler
    .filter(({ tur }) => isFaaliyetKazanci(tur))
    .map(({ brut, gercekGider }) => Decimal.max(brut.minus(gercekGider), ZERO));
  h.kullanilmayanIndirim(kazancIndirimleri, topla(earned));
  // This allowance and the three below are shared by the rows in the order of entry, so an earlier
  // row is served first.
  const indirim = allowance(() => kazancIndirimleri);
  const genc = allowance(() => h.p.sayi(GV_KODLARI.gencGirisimci, 'Genç girişimci kazanç istisnası')?.value);
  const degerArtisi = allowance(
    () => h.p.sayi(GV_KODLARI.degerArtisi, 'Değer artışı kazancı istisnası')?.value,
  );
  const arizi = allowance(() => h.p.sayi(GV_KODLARI.arizi, 'Arızi kazanç istisnası')?.value);
  if (kalemler.some(({ tur }) => tur === 'menkul'))
    h.uyari(
      'Tam mükellef şirketlerden alınan kâr payının yarısı vergiden müstesnadır (GVK md. 22/3): menkul sermaye iradına yalnız öbür yarısını yazın. Kesilen stopajın tamamı mahsup edilir. Bankada vergisi kesilen mevduat faizi gibi iratlar beyan edilmez (GVK geçici md. 67): onları yazmayın.',
    );
  if (kalemler.some(({ tur }) => tur === 'diger'))
    h.uyari(
      'Diğer kazanç istisnasız hesaplandı. Beş yıl içinde satılan taşınmaz gibi değer artışı kazançlarının ve arızi kazançların istisnası vardır (GVK mükerrer md. 80 ve md. 82): öyleyse türünü değiştirin.',
    );
  const rents = kalemler.filter(({ tur }) => tur === 'kira');
  if (new Set(rents.map(({ goturuGider }) => goturuGider)).size > 1)
    h.uyari(
      'Götürü gider bütün kira gelirleri için seçilir: birinde götürü, ötekinde gerçek gider yazılamaz (GVK md. 74).',
    );
  const safi = kalemler.map((kalem) => {
    const { tur, brut, gercekGider, aciklama } = kalem;
    const ad = GELIR_TURU_ADLARI[tur] + (aciklama ? ` — ${aciklama}` : '');
    const young = kalem.gencGirisimci && isFaaliyetKazanci(tur);
    if (kalem.gencGirisimci && !young)
      h.uyari(`${ad}: genç girişimci istisnası yalnız ticari, zirai ve mesleki kazanca uygulanır.`);
    if (tur !== 'kira' && (kalem.goturuGider || kalem.meskenKirasi))
      h.uyari(`${ad}: götürü gider ve mesken istisnası yalnız kira gelirine uygulanır.`);

    const ofGain = young ? genc : tur === 'degerArtisi' ? degerArtisi : tur === 'arizi' ? arizi : null;
    // A profit of 1,000 with reliefs of 300 and a young entrepreneur's exemption of 500: 300 goes
    // first, then 500 of the 700 left, and 200 stays taxable.
    const kazanc = brut.minus(gercekGider);
    // The young entrepreneur's exemption has only the earnings that other reliefs leave.
    const indirilen = isFaaliyetKazanci(tur) ? indirim(kazanc) : ZERO;
    const istisna = ofGain
      ? toplam(indirilen, ofGain(kazanc.minus(indirilen ?? ZERO)))
      : isMesken(kalem)
        ? mesken(brut)
        : indirilen;
    const gider = tur === 'kira' ? kiraGideri(h, kalem, ad, istisna) : gercekGider;
    const safi = fark(brut, istisna, gider);
    const exempt =
      ofGain || tur === 'kira' || indirilen?.greaterThan(0) ? ` − istisna ${tlMetni(istisna)}` : '';
    h.adim(`${ad}: ${tlMetni(brut)}${exempt} − gider ${tlMetni(gider)} = ${tlMetni(safi)}.`);
    return { ...kalem, ad, istisna, gider, safi };
  });
  // Losses are set off last, because the gains of a kind are known only when the whole list is
  // worked out.
  return zararMahsubu(h, safi);
}

/** Expenses that fall on the exempt part of a rent are not deducted (GVK md. 74). */
function kiraGideri(
  h: VergiHesap,
  { brut, gercekGider, goturuGider }: Kalem,
  ad: string,
  istisna: Decimal | null,
) {
  const taxable = fark(brut, istisna);
  // A rent of 1,000 with 400 exempt keeps 0.6 of its expense, so 200 becomes 120. A zero rent
  // would divide by zero; its expense stands in full and gives a loss.
  if (!goturuGider) return carpim(gercekGider, brut.isZero() ? ONE : taxable?.dividedBy(brut));
  if (gercekGider.greaterThan(0))
    h.uyari(`${ad}: götürü gider seçildiği için gerçek gider dikkate alınmadı.`);
  const oran = h.p.sayi(GV_KODLARI.goturuGiderOrani, 'Kira gelirinde götürü gider oranı')?.value;
  const gider = carpim(taxable, oran);
  h.adim(`${ad}: götürü gider = ${tlMetni(taxable)} × ${yuzdeMetni(oran)} = ${tlMetni(gider)}.`);
  return gider;
}
