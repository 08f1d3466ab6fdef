import { Decimal, ZERO } from '../../money/decimal.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { topla } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { matrahOf } from '../kurumlar/bases.ts';
import { type KurumlarGirdisi, kazancOf, kurumlarVergisiHesabi } from '../kurumlar/kurumlar.ts';
import { genelOranOf } from '../kurumlar/rates.ts';
import { oranDilimleri } from '../kurumlar/slices.ts';
import { transferDoubt } from './certificate-life.ts';
import { belgeEki, hareketTablosu, takipTablosu } from './certificate-tables.ts';
import {
  type BelgeHesabi,
  belgeHesabi,
  belirsizlikler,
  bittiktenSonrakiKazanc,
  dagit,
  digerKazancSupheleri,
  fazlaKayitlar,
  type IndirimliKvGirdisi,
  kaynagiYazilmayan,
  kullanilmayanKatki,
  ortakTavan,
  toplamOf,
} from './distribution.ts';
import { ESKI_HAK_SINIRI, oncekiDigerNotu } from './limits.ts';

export const SENARYO_ADLARI = { projeksiyon: 'Projeksiyon', gerceklesen: 'Gerçekleşen' } as const;

export interface IndirimliKvEki {
  senaryo: keyof typeof SENARYO_ADLARI;
  donem: string;
  donemKazanci: { yatirimMinor: number | null; digerMinor: number | null };
  belgeler: ReturnType<typeof belgeEki>[];
}

const katkiOf = (belgeler: readonly BelgeHesabi[]) =>
  topla(belgeler.map(({ kullanim }) => toplamOf(kullanim)));

export function hesaplaIndirimliKvDonemi(
  girdi: IndirimliKvGirdisi,
  set: VergiParametreSeti,
): VergiSonuc & { indirimliKv: IndirimliKvEki } {
  const { yil, degerGunu, donem, senaryo, kurumTuru, siraGerekcesi, bosOpsiyonelAlanlar } = girdi;
  const quarter = Number(donem.split('-Q')[1]);
  const h = new VergiHesap('indirimliKv', set, degerGunu);
  const asgariKalemleri = girdi.kurumlar.asgariKalemleri.map(({ kalem, ...item }) => ({
    ...item,
    kod: kalem,
  }));
  const kurumlar: KurumlarGirdisi = { ...girdi.kurumlar, yil, degerGunu, kurumTuru, asgariKalemleri };
  const matrah = matrahOf(kazancOf(kurumlar));
  const genel = genelOranOf(h, girdi);
  if (siraGerekcesi) h.adim(`Belge sırasının gerekçesi: ${siraGerekcesi}`);
  if (bosOpsiyonelAlanlar.length)
    h.adim(`Boş bırakıldığı için sıfır alınan alanlar: ${bosOpsiyonelAlanlar.join(', ')}.`);

  if (girdi.disaridaKalan?.length)
    h.uyari(
      `Hesaba eklenmeyen teşvik belgesi: ${girdi.disaridaKalan.join(', ')}. Yatırım harcaması yapıldıysa katkısını kullanmak için Belgeler adımında ekleyin.`,
    );

  const engeller: string[] = [];
  const belgeler = girdi.belgeler
    .toSorted((a, b) => a.girdi.oncelik - b.girdi.oncelik)
    .map((belge) => belgeHesabi(h, girdi, belge, genel?.value ?? ZERO, engeller));
  const included = belgeler.filter(({ neden }) => !neden);
  const tavan = ortakTavan(included, girdi, engeller);
  const dilimler = oranDilimleri(h, matrah, genel, kurumlar);
  const blocked = engeller.length > 0 || !dilimler;
  if (!blocked) dagit(included, girdi, dilimler);
  const using = included.filter(({ kullanim }) => toplamOf(kullanim).greaterThan(0));
  for (const { belge, dilimler: parts, kullanim } of using)
    h.adim(
      `${belge.no}: ${[...parts.yatirim, ...parts.diger].map(({ tutar, fark }) => `${tlMetni(tutar)} kazanç × oran farkı ${yuzdeMetni(fark)}`).join(' + ')}, sınırlar içinde ${tlMetni(toplamOf(kullanim))} katkı kullanıldı.`,
    );
  for (const text of belirsizlikler(included, girdi, dilimler ?? [])) h.uyari(text);
  for (const text of engeller) h.uyari(text);
  for (const { belge, neden } of belgeler) if (neden) h.uyari(`${belge.no}: ${neden}; hesaba katılmadı.`);
  const doubts = [
    ...using.flatMap(({ belge, digerSiniri, kullanim, kalan, supheler }) => [
      ...supheler,
      ...(belge.oranSuphesi && kalan.greaterThan(0) ? [`${belge.no}: ${belge.oranSuphesi}`] : []),
      ...oncekiDigerNotu(belge.no, belge.defterOncesi, digerSiniri, kullanim.diger),
    ]),
    ...digerKazancSupheleri(included, girdi),
    ...bittiktenSonrakiKazanc(included, girdi),
    ...included.flatMap(({ belge, harcamaSiniri }) =>
      harcamaSiniri ? `${belge.no}: ${ESKI_HAK_SINIRI}` : [],
    ),
  ];
  for (const text of doubts) h.uyari(text);
  const tesvikSuphesi = doubts.join(' ') || undefined;
  if (!blocked)
    for (const text of [...fazlaKayitlar(included), ...kaynagiYazilmayan(included, girdi, matrah)])
      h.uyari(text);
  if (!blocked && !quarter) for (const text of kullanilmayanKatki(included, girdi, matrah)) h.uyari(text);

  // The rest of a certificate that was handed over is the new owner's.
  for (const hesap of included)
    if (transferDoubt(hesap.belge.sonKullanim, girdi.donemSonu)) hesap.kalan = ZERO;

  const used = blocked ? null : katkiOf(using);
  const eksikNotu = engeller[0];
  h.para('kullanilanKatki', 'İndirimli oran nedeniyle azalan vergi', used, [genel?.source], {
    vurgu: true,
    eksikNotu,
    ...(tesvikSuphesi && { status: 'tahmini', note: tesvikSuphesi }),
  });
  const deductible = katkiOf(using.filter(({ rejim }) => rejim.asgariKvdenDusulmez === false));
  const tax =
    used &&
    kurumlarVergisiHesabi(h, {
      ...kurumlar,
      eskiTesvikIndirimliKvAlinmayanVergi: deductible,
      yeniTesvikAlinmayanVergi: used.minus(deductible),
      tesvikSuphesi,
    });
  if (!tax) {
    h.para('odenecekKv', 'Ödenecek kurumlar vergisi', null, [], { vurgu: true, eksikNotu });
    h.para('mahsupSonrasi', 'Mahsuplar sonrası ödenecek', null, [], { vurgu: true, eksikNotu });
  }
  const asgariKvBaglayici = tax?.baglayici ?? false;
  if (asgariKvBaglayici && using.length && tax?.asgari && tax.hesaplanan && used) {
    const without = Decimal.max(tax.hesaplanan, tax.asgari.plus(deductible));
    const wasted = used.minus(without.minus(tax.asgari));
    h.uyari(
      `Asgari kurumlar vergisi bağlayıcı olduğu için kullanılan katkının ${tlMetni(wasted)} kadarı vergiyi azaltmadı. Katkı, alınmayan vergidir (KVK md. 32/A-2); bu kısmı deftere yazmadan önce kullanılmış sayılıp sayılmayacağını mali müşavirinizle belirleyin.`,
    );
  }
  Object.assign(h.bilgiler, {
    senaryo,
    donem,
    belgeSayisi: belgeler.length,
    hesaplananBelgeSayisi: using.length,
    ortakTavan: tavan,
    engelSayisi: engeller.length,
    asgariKvBaglayici,
  });
  if (belgeler.length) {
    h.tablo(hareketTablosu(belgeler, blocked, SENARYO_ADLARI[senaryo], genel?.value));
    h.tablo(takipTablosu(belgeler, blocked));
  }
  beyanHazirlik(h, girdi, { matrah, used, tax, using });

  const period = quarter ? `${yil} yılı ${quarter}. geçici vergi` : `${yil} hesap`;
  const ozet = eksikNotu
    ? `${period} dönemi için hesap tamamlanamadı: ${eksikNotu}`
    : tax?.odenecek
      ? `${period} dönemi (${SENARYO_ADLARI[senaryo].toLocaleLowerCase('tr')}): ödenecek kurumlar vergisi ${tlMetni(tax.odenecek)}; indirimli oran nedeniyle azalan vergi ${tlMetni(used)}${asgariKvBaglayici ? '; asgari kurumlar vergisi bağlayıcı' : ''}.`
      : 'Gerekli yasal parametre defterde olmadığı için ödenecek vergi hesaplanamadı.';
  // What losses and deductions keep out of the base is no earning that a certificate could use.
  const inBase = (kazanc: Decimal | null) => kazanc && decimalToMinor(Decimal.min(kazanc, matrah));
  return h.bitir(ozet, {
    indirimliKv: {
      senaryo,
      donem,
      donemKazanci: {
        yatirimMinor: inBase(girdi.donemKazanci.yatirim),
        digerMinor: inBase(girdi.donemKazanci.diger),
      },
      belgeler: belgeler.map((hesap) => belgeEki(hesap, blocked)),
    },
  });
}

interface Beyan {
  matrah: Decimal;
  used: Decimal | null;
  tax: ReturnType<typeof kurumlarVergisiHesabi> | null;
  using: readonly BelgeHesabi[];
}

function beyanHazirlik(
  h: VergiHesap,
  { donemKazanci }: IndirimliKvGirdisi,
  { matrah, used, tax, using }: Beyan,
): void {
  const row = (kalem: string, tutar: Decimal | null | undefined, aciklama: string) => ({
    kalem,
    tutar: paraHucre(tutar),
    aciklama,
  });
  const entered = (kalem: string, tutar: Decimal | null) =>
    row(
      kalem,
      tutar,
      tutar ? 'Belgelere dağıtılan toplam bunu aşamaz.' : 'Girilmedi; ortak tavan doğrulanamadı.',
    );
  const reducedBase = used && topla(using.map(({ indirimliMatrah }) => indirimliMatrah));
  h.tablo({
    key: 'beyanHazirlik',
    title: 'Beyan hazırlık dökümü',
    columns: sutunlar({
      kalem: ['Kalem', 'metin'],
      tutar: ['Tutar', 'para'],
      aciklama: ['Açıklama', 'metin'],
    }),
    rows: [
      entered('Dönem kazancı: yatırımdan elde edilen (girilen)', donemKazanci.yatirim),
      entered('Dönem kazancı: diğer faaliyetlerden elde edilen (girilen)', donemKazanci.diger),
      row(
        'İndirimli orana tabi matrah (katkı kullanımından)',
        reducedBase,
        'Kullanılan katkı ÷ (kazancın oranı − indirimli oran); beyannamede indirimli orana tabi matrah satırı.',
      ),
      row('Normal matrah', matrah, 'İİDÖKK − istisna ve indirimler − geçmiş yıl zararları.'),
      row(
        'İndirimli oran uygulanmasaydı hesaplanacak vergi',
        tax?.hesaplanan,
        'Oran dilimlerinden hesaplanan vergi.',
      ),
      row(
        'İndirimli oran nedeniyle azalan vergi (yatırıma katkı kullanımı)',
        used,
        'Belgelerdeki kullanımların toplamı (kümülatif).',
      ),
      row(
        'İndirimli oranla hesaplanan vergi',
        tax?.normalVergi,
        'Rehberdeki "normal vergi" sütunu; asgari vergiyle bu tutar karşılaştırılır.',
      ),
      row(
        'Asgari kurumlar vergisi (ödenecek)',
        tax?.asgari,
        'Yurt içi asgari vergi, alınmayan vergi düşüldükten sonra (02.08.2024 öncesi belgeler).',
      ),
      row(
        'Ödenecek kurumlar vergisi',
        tax?.odenecek,
        'İndirimli oranla hesaplanan vergi ile asgari verginin büyüğü.',
      ),
      row(
        'Mahsuplar sonrası bu dönem ödenecek',
        tax?.mahsupSonrasi,
        'Ödenen geçici vergi ve tevkifat düşüldükten sonra; geçici vergide yalnız fark ödenir.',
      ),
      ...using.map(({ belge, kullanim, kalan, artis, yanan }) =>
        row(
          `${belge.no}: 32/A tablosu — hak edilen / önceki / bu dönem / devreden`,
          null,
          `Hak edilen ${tlMetni(belge.havuz ?? ZERO)}; ${artis.isZero() ? '' : `yeniden değerleme artışı ${tlMetni(artis)}; `}${yanan.isZero() ? '' : `yanan ${tlMetni(yanan)}; `}önceki dönemlerde yararlanılan ${tlMetni(toplamOf(belge.oncekiYillar))}; bu hesap dönemi sonuna kadar ${tlMetni(toplamOf(kullanim))}; devreden ${tlMetni(kalan)}. Resmî form satır numaraları sürümlü eşleme olmadan yazılmaz.`,
        ),
      ),
    ],
  });
}
