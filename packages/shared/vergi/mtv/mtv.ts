/*
 * Computes a vehicle's yearly motor vehicle tax and its January and July instalments. The
 * disability exemption is tried first; then a tariff row is chosen by row number, cylinder volume,
 * motor power or value, and `satirVergisi` prices that row by the vehicle's age. A `Secim` carries
 * the outcome between these steps, and `hesaplaMtv` turns it into an amount, a zero for an
 * exemption or null where something is lacking. The helpers write their own steps and warnings
 * into the shared `VergiHesap`, so calling one twice would repeat them.
 */
import { D, type Decimal, HUNDRED, ONE, TWO, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import {
  isPanelVan,
  MTV_II_SATIRLARI,
  MTV_IV_SATIRLARI,
  MTV_PANEL_VAN,
  MTV_TARIFELERI,
  type MtvTarifesi,
} from '../../parametre/mtv-tariffs.ts';
import { formatDateTR } from '../../text/dates.ts';
import { carpim } from '../hesap/arithmetic.ts';
import { type Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { MTV_KODLARI } from '../parameter-codes.ts';
import { type MtvInput, tescilYili } from './input.ts';
import {
  degerSatiri,
  gununSatirlari,
  hacimSatirlari,
  kwOku,
  type MtvSatiri,
  silindirEtiketi,
  tabloOku,
  tarifeSatiri,
} from './rows.ts';

/**
 * The vehicle's value stays a string here and is parsed with `D` where it is needed.
 */
type Girdi = Omit<InLira<MtvInput>, 'tasitDegeri'> & { tasitDegeri: string };

const MOTOSIKLET_ALT_SINIRI = defined(
  100,
  '197 sayılı Kanun md. 5: motosiklet tarifesi 100 cm³’ten başlar.',
  '2004-01-01',
);

/**
 * Used twice: to choose between the two car tariffs, and as the earliest registration year assumed
 * when no date is given.
 */
const TARIFE_I_BASLANGICI = defined(
  '2018-01-01',
  '197 sayılı Kanun geçici md. 8: daha önce tescil edilen otomobiller (I/A) sayılı tarifededir.',
  '2018-01-01',
);

/** The row that applies, why no tax is due, or which input is lacking. */
type Secim = { satir: MtvSatiri | null; etiket?: string } | { istisna: string } | { eksik: string };

export function hesaplaMtv(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const h = new VergiHesap('mtv', set, `${girdi.hesapYili}-01-01`);
  const tarife = tarifeOf(girdi);
  // Only null from the exemption leads on to the rows. If its threshold can't be read it returns a
  // null row instead, so the tax stays unknown rather than being computed as if no exemption
  // applied.
  const secim = engelliIstisnasi(h, girdi) ?? satirSecimi(h, girdi, tarife);
  const note = 'istisna' in secim ? secim.istisna : undefined;
  const eksikNotu = 'eksik' in secim ? secim.eksik : undefined;
  if (note) h.adim(note);
  if (eksikNotu) h.uyari(eksikNotu);
  // An exemption makes the tax zero. A lacking input or an unreadable parameter makes it null,
  // which must not be shown as nothing due.
  const { vergi, sources } =
    'satir' in secim && secim.satir
      ? satirVergisi(h, girdi, tarife, secim.satir, secim.etiket)
      : { vergi: note ? ZERO : null, sources: [] };

  const half = vergi && toMoney(vergi.dividedBy(TWO));
  // July takes what January leaves, so the two always add up to the year's tax, however the half
  // was rounded. The guards stop only null, as a `Decimal` of zero is truthy.
  const temmuz = vergi && half && vergi.minus(half);
  // The check writes a step or a warning of its own, so it runs only when there is a tax to split.
  const onlySecond = !note && !!vergi && ikinciYaridaTescil(h, girdi);
  const due = onlySecond ? temmuz : vergi;
  h.para('yillikVergi', 'Yıllık motorlu taşıtlar vergisi', due, sources, {
    vurgu: true,
    aciklama: note ?? (onlySecond ? 'Yalnız yılın ikinci yarısı için.' : undefined),
    eksikNotu,
  });
  // Known to be zero when only the second half is owed, but still null when the tax itself is
  // unknown.
  h.para('ocakTaksiti', 'Ocak taksiti', onlySecond ? half && ZERO : half, sources, {
    vurgu: true,
    eksikNotu,
  });
  h.para('temmuzTaksiti', 'Temmuz taksiti', temmuz, sources, { vurgu: true, eksikNotu });
  const paid = onlySecond
    ? 'yalnız yılın ikinci yarısı için doğar'
    : 'ocak ve temmuzda iki eşit taksitle ödenir';
  const sentence = `${girdi.hesapYili} yılı motorlu taşıtlar vergisi ${tlMetni(due)}; ${paid}.`;
  return h.bitir(note ?? ozetCumlesi(due, 'vergi', sentence));
}

/** A new vehicle owes from the half of the year in which it is registered (md. 7 and 9). */
function ikinciYaridaTescil(h: VergiHesap, { hesapYili, modelYili, tescilTarihi }: Girdi): boolean {
  // Without a date the whole year is charged. The warning appears only where the model year allows
  // a first registration in this year.
  if (!tescilTarihi) {
    if (modelYili >= hesapYili)
      h.uyari(
        'İlk tescil tarihi yazılmadığı için bütün yılın vergisi hesaplandı. Temmuzdan itibaren tescil edilen yeni taşıt yalnız ikinci yarının vergisini öder (197 sayılı Kanun md. 7 ve 9).',
      );
    return false;
  }
  // Compared as text in the YYYY-MM-DD form: for 2026, a registration on 2026-06-30 owes the whole
  // year and one on 2026-07-01 only the second half.
  if (tescilTarihi < `${hesapYili}-07-01`) return false;
  h.adim(
    `Taşıt ${formatDateTR(tescilTarihi)} gününde ilk kez tescil edildiği için yalnız yılın ikinci yarısının vergisi doğar (197 sayılı Kanun md. 7 ve 9).`,
  );
  return true;
}

/**
 * The registration date, where given, decides over the yes-or-no answer: 2017-12-31 leads to `IA`,
 * 2018-01-01 to `I`. It matters for cars alone.
 */
function tarifeOf({ tur, tescilTarihi, ...girdi }: Girdi): MtvTarifesi {
  const tescil2018Sonrasi = tescilTarihi
    ? tescilTarihi >= TARIFE_I_BASLANGICI.value
    : girdi.tescil2018Sonrasi;
  const { I, IA, MOTOSIKLET, II, IV } = MTV_TARIFELERI;
  return { otomobil: tescil2018Sonrasi ? I : IA, motosiklet: MOTOSIKLET, karaTasiti: II, havaTasiti: IV }[
    tur
  ];
}

/**
 * Returns null when no exemption applies and the search for a row should go on.
 */
function engelliIstisnasi(h: VergiHesap, { engellilikOrani, ozelTertibatli }: Girdi): Secim | null {
  if (!engellilikOrani) {
    if (ozelTertibatli) h.uyari('Özel tertibat istisnası için engellilik oranını da girin.');
    return null;
  }
  // Special fittings exempt at any rate above zero, so the threshold isn't read for them.
  if (ozelTertibatli)
    return {
      istisna: 'Engelli adına kayıtlı özel tertibatlı taşıt vergiden istisnadır (197 sayılı Kanun md. 4/c).',
    };
  const esik = h.p.sayi(MTV_KODLARI.engelliEsigi, 'İstisna için en az engellilik oranı')?.value;
  if (!esik) return { satir: null };
  // The parameter is a fraction and the input a whole percentage. A threshold of 0.9 becomes 90,
  // so 90 is exempt and 89 is not.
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
  // A tariff without a code for power bands has its row picked by number; volume and value play no
  // part.
  if (!tarife.kwKodu) {
    const no = tur === 'karaTasiti' && elektrikli ? elektrikliKaraTasiti(h, girdi) : girdi.satirNo;
    if (no === null) return { satir: null };
    // Row numbers start at 1. The input's upper limit is shared by the tariffs, so a number may
    // pass the schema and still lie beyond this one's rows.
    const etiket = (tur === 'karaTasiti' ? MTV_II_SATIRLARI : MTV_IV_SATIRLARI)[no - 1];
    return etiket
      ? { satir: tarifeSatiri(h, tarife, no), etiket }
      : { eksik: `${tarife.ad}de ${no}. satır yok; taşıtın satırını seçin.` };
  }
  if (!tarife.degerli && !D(girdi.tasitDegeri).isZero()) h.adim(`${tarife.ad} taşıt değerini dikkate almaz.`);
  // Must come before the volume check, or an electric vehicle would be asked for a cylinder
  // volume.
  if (elektrikli) return elektrikliSatir(h, girdi, tarife, tarife.kwKodu);
  if (!silindirHacmi) return { eksik: 'Motor silindir hacmini girin.' };
  if (tur === 'motosiklet' && silindirHacmi < MOTOSIKLET_ALT_SINIRI.value)
    return {
      istisna: `Silindir hacmi ${MOTOSIKLET_ALT_SINIRI.value} cm³’ün altındaki motosiklet tarifeye girmez.`,
    };
  const rows = tabloOku(h, tarife);
  if (!rows) return { satir: null };
  const secim = degerSecimi(h, girdi, tarife, hacimSatirlari(rows, silindirHacmi));
  return 'satir' in secim && secim.satir ? { ...secim, etiket: silindirEtiketi(rows, secim.satir) } : secim;
}

/** The row in which the car's value fell when it was first registered holds for its later years, too (md. 5). */
function degerSecimi(
  h: VergiHesap,
  { hesapYili, modelYili, tasitDegeri, tescilTarihi, tescilSatiri }: Girdi,
  tarife: MtvTarifesi,
  adaylar: readonly MtvSatiri[],
): Secim {
  const [first, last] = [adaylar.at(0), adaylar.at(-1)];
  if (!first || !last) return { eksik: 'Tarifede bu motora uyan satır yok.' };
  // Where value plays no part, the first candidate is the answer.
  if (!tarife.degerli) return { satir: first };
  const choices = `${first.no} ile ${last.no} arasındaki satırlardan`;
  // A row named by the user takes precedence over the value, which then isn't needed, but it must
  // be one of the rows for this engine.
  if (tescilSatiri !== null) {
    const satir = adaylar.find(({ no }) => no === tescilSatiri);
    return satir ? { satir } : { eksik: `Bu motorun satırı ${choices} biridir; tarife satırını düzeltin.` };
  }
  const deger = D(tasitDegeri);
  if (deger.isZero()) return { eksik: '(I) sayılı tarifede satırı taşıt değeri belirler; değeri girin.' };
  // Without a date the model year stands in, held between 2018 and the tax year. For 2026, a 2016
  // model counts as registered in 2018 and a 2027 model in 2026.
  const yil = tescilTarihi
    ? tescilYili(tescilTarihi)
    : Math.max(tescilYili(TARIFE_I_BASLANGICI.value), Math.min(modelYili, hesapYili));
  if (!tescilTarihi && yil < hesapYili)
    h.uyari(
      `İlk tescil tarihi yazılmadığı için taşıtın ${yil} yılında tescil edildiği kabul edildi; satırı o yılın sınırları belirler.`,
    );
  const then = gununSatirlari(h, tarife, adaylar, tescilTarihi ?? `${yil}-01-01`);
  if (!then)
    return {
      eksik: `Satırı ilk tescildeki değer belirler (197 sayılı Kanun md. 5), ama ${yil} yılının değer sınırları defterde yok. Taşıtın tarife satırını, ${choices} hangisiyse, yazın.`,
    };
  // The limits of the registration day supply only the row's number. The row itself comes from
  // `adaylar`, because the tax is priced from its amounts.
  const no = degerSatiri(then, deger)?.no;
  const satir = adaylar.find((row) => row.no === no) ?? null;
  if (satir && yil < hesapYili)
    h.adim(
      `Taşıt değeri ${tlMetni(deger)}, ilk tescil yılı ${yil}: o yılın sınırlarına göre ${satir.no}. satır; sonraki yıllarda değişmez (197 sayılı Kanun md. 5).`,
    );
  return { satir };
}

/** An electric van has no cylinders: its power leads to its row (197 sayılı Kanun md. 6). */
function elektrikliKaraTasiti(h: VergiHesap, { satirNo, motorGucuKw }: Girdi): number | null {
  // Power matters only for the panel van rows; elsewhere the chosen row stands.
  if (!isPanelVan(satirNo)) return satirNo;
  if (!motorGucuKw) {
    h.uyari('Elektrikli panel van ve karavanın satırını motor gücü belirler; gücü (kW) girin.');
    // The user's row is kept, so a missing power gives a warning and not an unknown tax.
    return satirNo;
  }
  const limit = h.p.sayi(
    MTV_KODLARI.panelVanKw,
    'Elektrikli panel van ve karavanda ilk satırın motor gücü sınırı',
  )?.value;
  if (!limit) return null;
  // The limit itself still belongs to the first row: with a limit of 100, 100 kW takes `kucuk` and
  // 101 kW takes `buyuk`.
  const small = limit.greaterThanOrEqualTo(motorGucuKw);
  h.adim(
    `Elektrikli panel van ve karavanda satırı motor gücü belirler: ${limit} kW’${small ? 'ı aşmadığı için ilk' : 'ı aştığı için ikinci'} panel van satırı alındı (197 sayılı Kanun md. 6).`,
  );
  return small ? MTV_PANEL_VAN.kucuk : MTV_PANEL_VAN.buyuk;
}

function elektrikliSatir(h: VergiHesap, girdi: Girdi, tarife: MtvTarifesi, kwKodu: string): Secim {
  const { tur, motorGucuKw } = girdi;
  if (!motorGucuKw) return { eksik: 'Elektrikli taşıtın motor gücünü (kW) girin.' };
  if (tur === 'motosiklet') {
    const least = h.p.sayi(
      MTV_KODLARI.motosikletAltKw,
      'Elektrikli motosikletin tarifeye girmediği motor gücü',
    )?.value;
    if (!least) return { satir: null };
    // Power equal to the limit is still outside the tariff.
    if (least.greaterThanOrEqualTo(motorGucuKw))
      return { istisna: `Motor gücü ${least} kW’ı geçmeyen elektrikli motosiklet tarifeye girmez.` };
  }
  const label = 'Elektrikli taşıtta motor gücü aralıkları';
  const text = h.p.metin(kwKodu, label);
  const bands = text && kwOku(text.value);
  // Reports a format error only for a text that was found but couldn't be parsed.
  if (text && !bands) h.p.bicimHatasi(kwKodu, label);
  const rows = tabloOku(h, tarife);
  if (!bands || !rows) return { satir: null };
  // Takes the first band whose upper end isn't below the power, so the bands must ascend. A band
  // without an upper end takes whatever is left: with ends at 70, 85 and none, 85 kW falls in the
  // second and 86 in the third.
  const band = bands.find(({ ust }) => !ust?.lessThan(motorGucuKw));
  // `ilk` and `son` count from 1 and both belong to the band, so 4 to 6 becomes `slice(3, 6)`.
  // Without a band the empty list makes `degerSecimi` report that no row fits.
  const secim = degerSecimi(h, girdi, tarife, band ? rows.slice(band.ilk - 1, band.son) : []);
  return 'satir' in secim ? { ...secim, etiket: `${String(motorGucuKw).replace('.', ',')} kW` } : secim;
}

function satirVergisi(
  h: VergiHesap,
  { tur, hesapYili, modelYili, elektrikli }: Girdi,
  { yasSinirlari }: MtvTarifesi,
  satir: MtvSatiri,
  etiket?: string,
): { vergi: Decimal | null; sources: Kaynaklar } {
  // The model year itself counts as age 1. A 2027 model taxed in 2026 would come out at 0 and is
  // raised to 1.
  const yas = Math.max(1, hesapYili - modelYili + 1);
  // Counts the age limits already passed, which is also the index of the amount. With limits 3, 6
  // and 11, age 4 gives group 1, shown as 4-6, and age 12 gives group 3, shown as 12+. A row
  // therefore needs one amount more than there are limits.
  const group = yasSinirlari.filter((oldest) => oldest < yas).length;
  const from = (yasSinirlari[group - 1] ?? 0) + 1;
  const ages = group < yasSinirlari.length ? `${from}-${yasSinirlari[group]}` : `${from}+`;
  const tutar = satir.tutarlar[group] ?? null;
  h.adim(`Taşıtın yaşı = ${hesapYili} − ${modelYili} + 1 (en az 1) = ${yas}; yaş grubu ${ages}.`);
  h.adim(`${satir.label}${etiket ? ` (${etiket})` : ''}, ${ages} yaş: ${tlMetni(tutar)}.`);
  Object.assign(h.bilgiler, { satirNo: satir.no, yas });

  const reduced = elektrikli && tur !== 'havaTasiti';
  if (elektrikli && !reduced) h.uyari('Hava taşıtlarında elektrikli taşıt oranı uygulanmaz.');
  // A full share of one lets vehicles without the reduction go through the same multiplication and
  // rounding.
  const share = reduced
    ? h.p.sayi(MTV_KODLARI.elektrikliOrani, 'Elektrikli taşıtın ödediği tarife payı')
    : { value: ONE, source: null };
  // Fractions of a lira are dropped (197 sayılı Kanun md. 10).
  const vergi = carpim(tutar, share?.value)?.floor() ?? null;
  if (reduced)
    h.adim(
      `Elektrikli taşıt: ${tlMetni(tutar)} × ${yuzdeMetni(share?.value)} = ${tlMetni(vergi)} (lira kesri dikkate alınmaz).`,
    );
  // The row's text is read here for its source alone; the amount was already taken from
  // `tutarlar`.
  return { vergi, sources: [h.p.metin(satir.code, satir.label)?.source, share?.source] };
}
