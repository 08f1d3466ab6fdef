/*
 * Works out the yearly income tax from the typed income items. Items are first reduced to net
 * amounts, then narrowed to those that belong on the return; base, tax, credits and reductions are
 * built on the narrowed list, while the table and the registered inputs show the items as written.
 * One `VergiHesap` object passes through the helpers and collects steps, warnings and results.
 * Amounts can be null, which stands for unknown and must not be read as zero.
 */
import { Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { lawDayOf } from '../../parametre/tax-year.ts';
import { parameterDecimal } from '../../parametre/versions.ts';
import { carpim, enAz, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { GV_KODLARI } from '../parameter-codes.ts';
import { type GelirInput, isFaaliyetKazanci } from './input.ts';
import { type SafiKalem, safiKalemler } from './items.ts';
import { beyanEdilenler } from './return-scope.ts';
import { beyanVergisi } from './tax.ts';

const MONTHS = Array.from({ length: 12 }, (_, index) => index + 1);

export function hesaplaGelirVergisi(girdi: InLira<GelirInput>, set: VergiParametreSeti): VergiSonuc {
  const { yil, digerIndirimler, gecmisYilZararlari } = girdi;
  const h = new VergiHesap('gelir', set, lawDayOf(yil));
  const yazilan = safiKalemler(h, girdi);
  // From here on `kalemler` is what is declared and `yazilan` what was typed; mixing them up would
  // tax income that stays off the return.
  const kalemler = beyanEdilenler(h, yil, yazilan);
  showItems(h, yazilan, kalemler);
  const inputs = yazilan.map(({ ad, brut }, index) => h.girdi(`kalem${index + 1}`, ad, brut));
  const verilir = kalemler.length > 0;
  // With nothing to declare there is no tax to set the payment off against, so it drops out and
  // the warning says so.
  const odenenGeciciVergi = verilir ? girdi.odenenGeciciVergi : ZERO;
  if (!verilir && girdi.odenenGeciciVergi.greaterThan(0))
    h.uyari(
      'Geçici vergi ticari veya mesleki kazançtan ödenir: o kazancı da kalem olarak yazın. Onsuz mahsup edilmedi.',
    );

  const safi = toplam(...kalemler.map((kalem) => kalem.safi));
  const engellilik = engellilikIndirimi(h, girdi.engellilikDerecesi, kalemler);
  // Needs the disability reduction first. The base stops at zero: 100,000 net less 120,000 of
  // losses gives 0, not −20,000.
  const matrah = sifirAlti(fark(safi, gecmisYilZararlari, digerIndirimler, engellilik.tutar));
  h.adim(
    `Matrah = safi gelir ${tlMetni(safi)} − geçmiş yıl zararları ${tlMetni(gecmisYilZararlari)} − diğer indirimler ${tlMetni(digerIndirimler)} − engellilik indirimi ${tlMetni(engellilik.tutar)} = ${tlMetni(matrah)} (eksi çıkarsa sıfır).`,
  );
  if (safi) h.kullanilmayanIndirim(digerIndirimler, safi.minus(gecmisYilZararlari));
  const { hesaplanan, ucretIstisnasi, ...tarife } = beyanVergisi(
    h,
    girdi,
    kalemler,
    matrah,
    engellilik.ucretten,
  );
  // Withholding on items left off the return isn't credited, as the sum runs over the declared
  // ones.
  const stopaj = topla(kalemler.map((kalem) => kalem.stopaj));
  // Comes before the compliance reduction, which may not exceed it. Tax 100,000, withheld 30,000
  // and paid in advance 20,000 leave 50,000; a reduction of 5,000 then gives 95,000 as tax due and
  // 45,000 after credits.
  const kalan = fark(hesaplanan, ucretIstisnasi, stopaj, odenenGeciciVergi);
  const indirim = girdi.uyumluMukellefIndirimi ? uyumIndirimi(h, yil, hesaplanan, kalemler, kalan) : ZERO;
  const odenecek = fark(hesaplanan, ucretIstisnasi, indirim);
  const mahsupSonrasi = fark(kalan, indirim);
  h.adim(
    `Mahsuplar sonrası = ${tlMetni(hesaplanan)} − asgari ücret istisnası ${tlMetni(ucretIstisnasi)} − uyumlu mükellef indirimi ${tlMetni(indirim)} − stopaj ${tlMetni(stopaj)} − geçici vergi ${tlMetni(odenenGeciciVergi)} = ${tlMetni(mahsupSonrasi)}.`,
  );

  const sources = [...inputs, ...tarife.kaynaklar];
  h.para('safiGelir', 'Safi gelir toplamı', safi, inputs);
  h.para('matrah', 'Gelir vergisi matrahı', matrah, inputs, { vurgu: true });
  h.para('hesaplananVergi', 'Tarifeye göre hesaplanan vergi', hesaplanan, sources);
  h.oran('marjinalOran', 'Son dilimin oranı', tarife.marjinalOran, tarife.kaynaklar);
  h.oran('efektifOran', 'Ortalama vergi oranı', tarife.efektifOran, sources);
  if (kalemler.some(({ tur }) => tur === 'ucret'))
    h.para('asgariUcretIstisnasi', 'Asgari ücret istisnası (vergi)', ucretIstisnasi, tarife.kaynaklar);
  h.para('uyumluMukellefIndirimi', 'Vergiye uyumlu mükellef indirimi', indirim);
  h.para('odenecekVergi', 'Ödenecek gelir vergisi', odenecek, sources, { vurgu: true });
  h.para('toplamStopaj', 'Yıl içinde kesilen stopaj', stopaj, [
    h.girdi('stopaj', 'Kalemlerin stopajı', stopaj),
  ]);
  h.para('mahsupSonrasi', 'Mahsuplar sonrası ödenecek', mahsupSonrasi, sources, {
    vurgu: true,
    aciklama: 'Eksi tutar iade veya mahsup alacağıdır.',
  });
  const sentence = verilir
    ? `${yil} yılı gelir vergisi ${tlMetni(odenecek)}; mahsuplardan sonra ${tlMetni(mahsupSonrasi)}.`
    : `${yil} yılı için yıllık gelir vergisi beyannamesi verilmez: ödenecek veya iade alınacak vergi yok.`;
  return h.bitir(ozetCumlesi(odenecek, 'gelir vergisi', sentence));
}

interface EngellilikIndirimi {
  tutar: Decimal | null;
  /** The part that lowers the wages and nothing else. */
  ucretten: Decimal | null;
}

/** A year's for the self-employed (GVK md. 89/3); from wages the months in which they were paid, once for all employers (md. 31). */
function engellilikIndirimi(
  h: VergiHesap,
  derece: number,
  kalemler: readonly SafiKalem[],
): EngellilikIndirimi {
  // Degree 0 looks up index −1, finds undefined and so means no reduction.
  const code = GV_KODLARI.engellilikIndirimi[derece - 1];
  if (!code) return { tutar: ZERO, ucretten: ZERO };
  const wages = kalemler.filter(({ tur }) => tur === 'ucret');
  const selfEmployed = kalemler.some(({ tur }) => tur === 'serbestMeslek');
  if (!selfEmployed && !wages.length) {
    h.uyari(
      'Engellilik indirimi beyannamede serbest meslek kazancı veya ücret varsa uygulanır (GVK md. 31 ve 89/3).',
    );
    return { tutar: ZERO, ucretten: ZERO };
  }
  const monthly = h.p.sayi(code, `Aylık engellilik indirimi (${derece}. derece)`)?.value;
  // A missing parameter makes the reduction unknown; zero would raise the base unnoticed.
  if (!monthly) return { tutar: null, ucretten: null };
  // Self-employment comes before wages: a taxpayer with both gets the twelve months once, and no
  // part is tied to the wages.
  if (selfEmployed) {
    const yearly = monthly.times(MONTHS.length);
    h.adim(`Engellilik indirimi = ${tlMetni(monthly)} × ${MONTHS.length} ay = ${tlMetni(yearly)}.`);
    return { tutar: yearly, ucretten: ZERO };
  }
  // Net wages are spread evenly over their months, both ends counted, and added up across
  // employers. 60,000 for months 1 to 6 and 24,000 for months 4 to 6 make 10,000 in the first
  // three months and 18,000 in the next three. Months without pay drop out.
  const paid = MONTHS.map((month) =>
    topla(
      wages
        .filter(({ ilkAy, sonAy }) => ilkAy <= month && month <= sonAy)
        .map(({ safi, ilkAy, sonAy }) => (sifirAlti(safi) ?? ZERO).dividedBy(sonAy - ilkAy + 1)),
    ),
  ).filter((wage) => wage.greaterThan(0));
  // The limit holds for a month's wages together: with a monthly amount of 9,000, a month of
  // 18,000 gives 9,000 and one of 5,000 gives 5,000. Rounding waits for the total, so that monthly
  // fractions don't add up to an error.
  const tutar = toMoney(topla(paid.map((wage) => Decimal.min(wage, monthly))));
  h.adim(
    `Engellilik indirimi = ${tlMetni(monthly)} × ücret alınan ${paid.length} ay, en çok ayın ücreti = ${tlMetni(tutar)} (GVK md. 31).`,
  );
  return { tutar, ucretten: tutar };
}

/**
 * GVK mükerrer md. 121: on the tax that falls on the taxpayer's own activity, under the cap of the year of filing. What
 * exceeds the tax still to be paid lowers other taxes, and is never refunded.
 */
function uyumIndirimi(
  h: VergiHesap,
  yil: number,
  vergi: Decimal | null,
  kalemler: readonly SafiKalem[],
  kalan: Decimal | null,
): Decimal | null {
  // Losses are cut to zero item by item, so a loss in one activity doesn't eat into the share of
  // another.
  const incomeOf = (items: readonly SafiKalem[]) => toplam(...items.map(({ safi }) => sifirAlti(safi)));
  const [own, all] = [incomeOf(kalemler.filter(({ tur }) => isFaaliyetKazanci(tur))), incomeOf(kalemler)];
  // Also keeps the division below from a zero divisor: own income is part of the whole, so once it
  // is positive the whole is too.
  if (own?.isZero()) {
    h.uyari(
      'Uyumlu mükellef indirimi yalnız ticari, zirai veya mesleki kazanca isabet eden vergiye uygulanır.',
    );
    return ZERO;
  }
  // Own income of 300,000 in 400,000 gives 0.75; on a tax of 80,000 at a rate of 0.05 the
  // reduction is 3,000 before the cap.
  const share = own && all && enAz(ONE, own.dividedBy(all));
  const oran = h.p.sayi(GV_KODLARI.uyumIndirimOrani, 'Vergiye uyumlu mükellef indirimi oranı')?.value;
  const computed = carpim(vergi, share, oran);
  const cap = uyumTavani(h, yil, computed);
  const indirim = enAz(computed, cap);
  h.adim(
    `Uyumlu mükellef indirimi = ${tlMetni(vergi)} × faaliyet kazancının payı ${yuzdeMetni(share)} × ${yuzdeMetni(oran)}, en çok ${tlMetni(cap)}: ${tlMetni(indirim)}.`,
  );
  // When credits already exceed the tax, `kalan` is negative and nothing is used; the whole
  // reduction goes to `rest`, which is reported but not returned.
  const used = enAz(indirim, sifirAlti(kalan));
  const rest = fark(indirim, used);
  if (rest?.greaterThan(0))
    h.uyari(
      `Uyumlu mükellef indiriminin ${tlMetni(rest)} kısmı mahsuplardan sonra kalan vergiyi aşıyor: iade edilmez, bir yıl içinde beyan üzerine tahakkuk eden öteki vergilerden mahsup edilir (GVK mükerrer md. 121).`,
    );
  return used;
}

/** Until the year of filing has a cap of its own, the one before it tells of a reduction that it doesn't lower. */
function uyumTavani(h: VergiHesap, yil: number, indirim: Decimal | null): Decimal | null {
  const [code, label] = [GV_KODLARI.uyumIndirimTavani, 'Vergiye uyumlu mükellef indirimi üst sınırı'];
  const filing = `${yil + 1}-01-01`;
  // Null as soon as the filing year has its own cap, which sends the next line to read that one.
  const before = h.p.bul(code, filing) ? null : parameterDecimal(h.p.bul(code)?.parameter);
  // An older cap of 100 settles a reduction of 80 but not one of 120: the filing year's cap is
  // then asked for, and without it the result is null.
  if (!before || !indirim?.lessThanOrEqualTo(before)) return h.p.sayi(code, label, filing)?.value ?? null;
  h.uyari(
    `Beyannamenin verileceği ${yil + 1} yılının üst sınırı defterde yok; indirim, ${yil} yılının sınırını (${tlMetni(before)}) aşmadığı için onunla hesaplandı.`,
  );
  return h.p.sayi(code, label)?.value ?? null;
}

/**
 * `includes` compares by identity, so the declared list must hold the very objects of the full
 * list; copies would show as not declared.
 */
function showItems(h: VergiHesap, kalemler: readonly SafiKalem[], declared: readonly SafiKalem[]): void {
  h.tablo({
    key: 'kalemler',
    title: 'Gelir kalemleri',
    columns: sutunlar({
      kalem: ['Kalem', 'metin'],
      brut: ['Gayrisafi', 'para'],
      istisna: ['İstisna', 'para'],
      gider: ['Gider', 'para'],
      safi: ['Safi', 'para'],
      beyan: ['Beyan', 'metin'],
    }),
    rows: kalemler
      .map((item) => [item, declared.includes(item)] as const)
      .map(([{ ad, brut, istisna, gider, safi }, isDeclared]) => ({
        kalem: ad,
        beyan: isDeclared ? 'Edilir' : 'Edilmez',
        brut: paraHucre(brut),
        istisna: paraHucre(istisna),
        gider: paraHucre(gider),
        safi: paraHucre(safi),
      })),
  });
}
