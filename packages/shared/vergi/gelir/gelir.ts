import { D, type Decimal, ONE, ZERO } from '../../money/decimal.ts';
import { carpim, enAz, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { GV_KODLARI } from '../parameter-codes.ts';
import { type GelirInput, isFaaliyetKazanci } from './input.ts';
import { type SafiKalem, safiKalemler } from './items.ts';
import { beyanVergisi } from './tax.ts';

const MONTHS = D(12);

export function hesaplaGelirVergisi(girdi: InLira<GelirInput>, set: VergiParametreSeti): VergiSonuc {
  const { yil, digerIndirimler, gecmisYilZararlari, odenenGeciciVergi } = girdi;
  const h = new VergiHesap('gelir', set, `${yil}-12-31`);
  const kalemler = safiKalemler(h, girdi.kalemler);
  showItems(h, kalemler);
  const inputs = kalemler.map(({ ad, brut }, index) => h.girdi(`kalem${index + 1}`, ad, brut));

  const safi = toplam(...kalemler.map((kalem) => kalem.safi));
  const engellilik = engellilikIndirimi(h, girdi.engellilikDerecesi, kalemler);
  const matrah = sifirAlti(fark(safi, gecmisYilZararlari, digerIndirimler, engellilik));
  h.adim(
    `Matrah = safi gelir ${tlMetni(safi)} − geçmiş yıl zararları ${tlMetni(gecmisYilZararlari)} − diğer indirimler ${tlMetni(digerIndirimler)} − engellilik indirimi ${tlMetni(engellilik)} = ${tlMetni(matrah)} (eksi çıkarsa sıfır).`,
  );
  const { hesaplanan, ucretIstisnasi, ...tarife } = beyanVergisi(h, girdi, kalemler, matrah);
  const indirim = girdi.uyumluMukellefIndirimi ? uyumIndirimi(h, yil, hesaplanan, kalemler) : ZERO;
  const odenecek = fark(hesaplanan, ucretIstisnasi, indirim);
  const stopaj = topla(kalemler.map((kalem) => kalem.stopaj));
  const mahsupSonrasi = fark(odenecek, stopaj, odenenGeciciVergi);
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
  const sentence = `${yil} yılı gelir vergisi ${tlMetni(odenecek)}; mahsuplardan sonra ${tlMetni(mahsupSonrasi)}.`;
  return h.bitir(ozetCumlesi(odenecek, 'gelir vergisi', sentence));
}

function engellilikIndirimi(h: VergiHesap, derece: number, kalemler: readonly SafiKalem[]): Decimal | null {
  const code = GV_KODLARI.engellilikIndirimi[derece - 1];
  if (!code) return ZERO;
  if (!kalemler.some(({ tur }) => tur === 'serbestMeslek' || tur === 'ucret')) {
    h.uyari(
      'Engellilik indirimi beyannamede serbest meslek kazancı veya ücret varsa uygulanır (GVK md. 31 ve 89/3).',
    );
    return ZERO;
  }
  const monthly = h.p.sayi(code, `Aylık engellilik indirimi (${derece}. derece)`)?.value;
  const yearly = carpim(monthly, MONTHS);
  h.adim(`Engellilik indirimi = ${tlMetni(monthly)} × 12 ay = ${tlMetni(yearly)}.`);
  return yearly;
}

/** GVK mükerrer md. 121: on the tax that falls on the taxpayer's own activity, under the cap of the year of filing. */
function uyumIndirimi(
  h: VergiHesap,
  yil: number,
  vergi: Decimal | null,
  kalemler: readonly SafiKalem[],
): Decimal | null {
  const incomeOf = (items: readonly SafiKalem[]) => toplam(...items.map(({ safi }) => sifirAlti(safi)));
  const [own, all] = [incomeOf(kalemler.filter(({ tur }) => isFaaliyetKazanci(tur))), incomeOf(kalemler)];
  if (own?.isZero()) {
    h.uyari(
      'Uyumlu mükellef indirimi yalnız ticari, zirai veya mesleki kazanca isabet eden vergiye uygulanır.',
    );
    return ZERO;
  }
  const share = own && all && enAz(ONE, own.dividedBy(all));
  const oran = h.p.sayi(GV_KODLARI.uyumIndirimOrani, 'Vergiye uyumlu mükellef indirimi oranı')?.value;
  const cap = h.p.sayi(
    GV_KODLARI.uyumIndirimTavani,
    'Vergiye uyumlu mükellef indirimi üst sınırı',
    `${yil + 1}-01-01`,
  )?.value;
  const indirim = enAz(carpim(vergi, share, oran), cap);
  h.adim(
    `Uyumlu mükellef indirimi = ${tlMetni(vergi)} × faaliyet kazancının payı ${yuzdeMetni(share)} × ${yuzdeMetni(oran)}, en çok ${tlMetni(cap)}: ${tlMetni(indirim)}.`,
  );
  return indirim;
}

function showItems(h: VergiHesap, kalemler: readonly SafiKalem[]): void {
  h.tablo({
    key: 'kalemler',
    title: 'Gelir kalemleri',
    columns: sutunlar({
      kalem: ['Kalem', 'metin'],
      brut: ['Gayrisafi', 'para'],
      istisna: ['İstisna', 'para'],
      gider: ['Gider', 'para'],
      safi: ['Safi', 'para'],
    }),
    rows: kalemler.map(({ ad, brut, istisna, gider, safi }) => ({
      kalem: ad,
      brut: paraHucre(brut),
      istisna: paraHucre(istisna),
      gider: paraHucre(gider),
      safi: paraHucre(safi),
    })),
  });
}
