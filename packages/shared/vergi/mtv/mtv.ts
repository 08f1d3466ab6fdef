import { D, type Decimal, HUNDRED, ONE, TWO, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import {
  isPanelVan,
  MTV_II_SATIRLARI,
  MTV_PANEL_VAN,
  MTV_TARIFELERI,
  type MtvTarifesi,
} from '../../parametre/mtv-tariffs.ts';
import { carpim, fark } from '../hesap/arithmetic.ts';
import { type Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { MTV_KODLARI } from '../parameter-codes.ts';
import type { MtvInput } from './input.ts';
import {
  degerSatiri,
  kwOku,
  type MtvSatiri,
  otomobilSatiri,
  silindirEtiketi,
  tabloOku,
  tarifeSatiri,
} from './rows.ts';

type Girdi = Omit<InLira<MtvInput>, 'tasitDegeri'> & { tasitDegeri: string };

const MOTOSIKLET_ALT_SINIRI = defined(
  100,
  '197 sayılı Kanun md. 5: motosiklet tarifesi 100 cm³’ten başlar.',
  '2004-01-01',
);

/** The row that applies, why no tax is due, or which input is lacking. */
type Secim = { satir: MtvSatiri | null; etiket?: string } | { istisna: string } | { eksik: string };

export function hesaplaMtv(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const h = new VergiHesap('mtv', set, `${girdi.hesapYili}-01-01`);
  const tarife = tarifeOf(girdi);
  const secim = engelliIstisnasi(h, girdi) ?? satirSecimi(h, girdi, tarife);
  const note = 'istisna' in secim ? secim.istisna : undefined;
  const eksikNotu = 'eksik' in secim ? secim.eksik : undefined;
  if (note) h.adim(note);
  if (eksikNotu) h.uyari(eksikNotu);
  const { vergi, sources } =
    'satir' in secim && secim.satir
      ? satirVergisi(h, girdi, tarife, secim.satir, secim.etiket)
      : { vergi: note ? ZERO : null, sources: [] };

  const ocak = vergi && toMoney(vergi.dividedBy(TWO));
  h.para('yillikVergi', 'Yıllık motorlu taşıtlar vergisi', vergi, sources, {
    vurgu: true,
    aciklama: note,
    eksikNotu,
  });
  h.para('ocakTaksiti', 'Ocak taksiti', ocak, sources, { vurgu: true, eksikNotu });
  h.para('temmuzTaksiti', 'Temmuz taksiti', fark(vergi, ocak), sources, { vurgu: true, eksikNotu });
  const sentence = `${girdi.hesapYili} yılı motorlu taşıtlar vergisi ${tlMetni(vergi)}; ocak ve temmuzda iki eşit taksitle ödenir.`;
  return h.bitir(note ?? ozetCumlesi(vergi, 'vergi', sentence));
}

function tarifeOf({ tur, tescil2018Sonrasi }: Girdi): MtvTarifesi {
  const { I, IA, MOTOSIKLET, II, IV } = MTV_TARIFELERI;
  return { otomobil: tescil2018Sonrasi ? I : IA, motosiklet: MOTOSIKLET, karaTasiti: II, havaTasiti: IV }[
    tur
  ];
}

function engelliIstisnasi(h: VergiHesap, { engellilikOrani, ozelTertibatli }: Girdi): Secim | null {
  if (!engellilikOrani) {
    if (ozelTertibatli) h.uyari('Özel tertibat istisnası için engellilik oranını da girin.');
    return null;
  }
  if (ozelTertibatli)
    return {
      istisna: 'Engelli adına kayıtlı özel tertibatlı taşıt vergiden istisnadır (197 sayılı Kanun md. 4/c).',
    };
  const esik = h.p.sayi(MTV_KODLARI.engelliEsigi, 'İstisna için en az engellilik oranı')?.value;
  if (!esik) return { satir: null };
  if (esik.times(HUNDRED).lessThanOrEqualTo(engellilikOrani))
    return {
      istisna: `Engellilik oranı ${yuzdeMetni(esik)} veya üzerinde olduğu için taşıt vergiden istisnadır (197 sayılı Kanun md. 4/c).`,
    };
  h.adim(
    `Engellilik oranı ${yuzdeMetni(esik)} eşiğinin altında ve taşıt özel tertibatlı değil; istisna uygulanmadı.`,
  );
  return null;
}

function satirSecimi(h: VergiHesap, girdi: Girdi, tarife: MtvTarifesi): Secim {
  const { tur, silindirHacmi, elektrikli } = girdi;
  if (!tarife.kwKodu) {
    const no = tur === 'karaTasiti' && elektrikli ? elektrikliKaraTasiti(h, girdi) : girdi.satirNo;
    if (no === null) return { satir: null };
    return {
      satir: tarifeSatiri(h, tarife, no),
      etiket: tur === 'karaTasiti' ? MTV_II_SATIRLARI[no - 1] : undefined,
    };
  }
  const deger = D(girdi.tasitDegeri);
  if (tarife.degerli && deger.isZero())
    return { eksik: '(I) sayılı tarifede satırı taşıt değeri belirler; değeri girin.' };
  if (!tarife.degerli && !deger.isZero()) h.adim(`${tarife.ad} taşıt değerini dikkate almaz.`);
  if (elektrikli) return elektrikliSatir(h, girdi, tarife, tarife.kwKodu);
  if (!silindirHacmi) return { eksik: 'Motor silindir hacmini girin.' };
  if (tur === 'motosiklet' && silindirHacmi < MOTOSIKLET_ALT_SINIRI.value)
    return {
      istisna: `Silindir hacmi ${MOTOSIKLET_ALT_SINIRI.value} cm³’ün altındaki motosiklet tarifeye girmez.`,
    };
  const rows = tabloOku(h, tarife);
  if (!rows) return { satir: null };
  const satir = otomobilSatiri(rows, silindirHacmi, deger);
  return satir
    ? { satir, etiket: silindirEtiketi(rows, satir) }
    : { eksik: 'Tarifede bu silindir hacmine uyan satır yok.' };
}

/** An electric van has no cylinders: its power leads to its row (197 sayılı Kanun md. 6). */
function elektrikliKaraTasiti(h: VergiHesap, { satirNo, motorGucuKw }: Girdi): number | null {
  if (!isPanelVan(satirNo)) return satirNo;
  if (!motorGucuKw) {
    h.uyari('Elektrikli panel van ve karavanın satırını motor gücü belirler; gücü (kW) girin.');
    return satirNo;
  }
  const limit = h.p.sayi(
    MTV_KODLARI.panelVanKw,
    'Elektrikli panel van ve karavanda ilk satırın motor gücü sınırı',
  )?.value;
  if (!limit) return null;
  const small = limit.greaterThanOrEqualTo(motorGucuKw);
  h.adim(
    `Elektrikli panel van ve karavanda satırı motor gücü belirler: ${limit} kW’${small ? 'ı aşmadığı için ilk' : 'ı aştığı için ikinci'} panel van satırı alındı (197 sayılı Kanun md. 6).`,
  );
  return small ? MTV_PANEL_VAN.kucuk : MTV_PANEL_VAN.buyuk;
}

function elektrikliSatir(
  h: VergiHesap,
  { tur, motorGucuKw, tasitDegeri }: Girdi,
  tarife: MtvTarifesi,
  kwKodu: string,
): Secim {
  if (!motorGucuKw) return { eksik: 'Elektrikli taşıtın motor gücünü (kW) girin.' };
  if (tur === 'motosiklet') {
    const least = h.p.sayi(
      MTV_KODLARI.motosikletAltKw,
      'Elektrikli motosikletin tarifeye girmediği motor gücü',
    )?.value;
    if (!least) return { satir: null };
    if (least.greaterThanOrEqualTo(motorGucuKw))
      return { istisna: `Motor gücü ${least} kW’ı geçmeyen elektrikli motosiklet tarifeye girmez.` };
  }
  const label = 'Elektrikli taşıtta motor gücü aralıkları';
  const text = h.p.metin(kwKodu, label);
  const bands = text && kwOku(text.value);
  if (text && !bands) h.p.bicimHatasi(kwKodu, label);
  const rows = tabloOku(h, tarife);
  if (!bands || !rows) return { satir: null };
  const band = bands.find(({ ust }) => !ust?.lessThan(motorGucuKw));
  const satir = band && degerSatiri(rows.slice(band.ilk - 1, band.son), D(tasitDegeri));
  return satir
    ? { satir, etiket: `${String(motorGucuKw).replace('.', ',')} kW` }
    : { eksik: 'Tarifede bu motor gücüne uyan satır yok.' };
}

function satirVergisi(
  h: VergiHesap,
  { tur, hesapYili, modelYili, elektrikli }: Girdi,
  { yasSinirlari }: MtvTarifesi,
  satir: MtvSatiri,
  etiket?: string,
): { vergi: Decimal | null; sources: Kaynaklar } {
  const yas = Math.max(1, hesapYili - modelYili + 1);
  const group = yasSinirlari.filter((oldest) => oldest < yas).length;
  const from = (yasSinirlari[group - 1] ?? 0) + 1;
  const ages = group < yasSinirlari.length ? `${from}-${yasSinirlari[group]}` : `${from}+`;
  const tutar = satir.tutarlar[group] ?? null;
  h.adim(`Taşıtın yaşı = ${hesapYili} − ${modelYili} + 1 (en az 1) = ${yas}; yaş grubu ${ages}.`);
  h.adim(`${satir.label}${etiket ? ` (${etiket})` : ''}, ${ages} yaş: ${tlMetni(tutar)}.`);
  Object.assign(h.bilgiler, { satirNo: satir.no, yas });

  const reduced = elektrikli && tur !== 'havaTasiti';
  if (elektrikli && !reduced) h.uyari('Hava taşıtlarında elektrikli taşıt oranı uygulanmaz.');
  const share = reduced
    ? h.p.sayi(MTV_KODLARI.elektrikliOrani, 'Elektrikli taşıtın ödediği tarife payı')
    : { value: ONE, source: null };
  // Fractions of a lira are dropped (197 sayılı Kanun md. 10).
  const vergi = carpim(tutar, share?.value)?.floor() ?? null;
  if (reduced)
    h.adim(
      `Elektrikli taşıt: ${tlMetni(tutar)} × ${yuzdeMetni(share?.value)} = ${tlMetni(vergi)} (lira kesri dikkate alınmaz).`,
    );
  return { vergi, sources: [h.p.metin(satir.code, satir.label)?.source, share?.source] };
}
