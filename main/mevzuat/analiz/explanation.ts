// A short text on a change card, from whoever the program's host put in charge of writing it.
import type { AciklamaIstegi } from '#shared/mevzuat/aciklama/istek.ts';
import { YZ_KAPALI_ILETISI, YZ_TALIMATI } from '#shared/mevzuat/aciklama/katman.ts';
import { HEDEF_TUR_ADLARI, KART_ISLEM_ADLARI } from '#shared/mevzuat/kart/adlar.ts';
import { guardNumbers } from '#shared/rapor/degerlendirme/number-guard.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { MevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import { okuHedef } from './stored-json.ts';

export const ACIKLAMA_KAPALI_ILETISI = `Açıklama üretilmedi. ${YZ_KAPALI_ILETISI}`;

/** "193 sayılı Gelir Vergisi Kanunu (Resmî Gazete: 6/1/1961, 10700)" */
export function hedefMetni({ hedefJson, hedefAd }: Pick<MevzuatKarti, 'hedefJson' | 'hedefAd'>): string {
  const target = okuHedef(hedefJson);
  const { no, tarih, rgTarihi, rgSayisi } = target ?? {};
  const gazette = [rgTarihi, rgSayisi].filter(Boolean).join(', ');
  return [
    tarih && `${tarih} tarihli ve`,
    no && `${no} sayılı`,
    hedefAd ?? target?.ad ?? (target && HEDEF_TUR_ADLARI[target.tur]),
    gazette && `(Resmî Gazete: ${gazette})`,
  ]
    .filter(Boolean)
    .join(' ');
}

export function aciklamaGirdisi(card: MevzuatKarti, target: string): AciklamaIstegi {
  const operation = card.islem && KART_ISLEM_ADLARI[card.islem];
  const source = (atif: string, metin: string | null) => (metin ? [{ atif, metin }] : []);
  return {
    gorev: 'kart-aciklamasi',
    talimat: YZ_TALIMATI,
    soru: [target, card.konumEtiketi, operation].filter(Boolean).join(' · '),
    kaynaklar: [
      ...source(card.atif, card.kaynakMetin),
      ...source('Yeni metin', card.yeniMetin),
      ...source('Önceki hali', card.oncekiMetin),
      ...source('Yeni hali', card.yeniHali),
      ...source('Yürürlük', card.yururlukNotu),
    ].map((each, index) => ({ no: index + 1, ...each })),
  };
}

/** As the law and as tables write it. */
function tarihYazimlari(date: string | null): string[] {
  const [year, month, day] = date?.split('-').map(Number) ?? [];
  return date ? [date, formatDateTR(date), `${day}/${month}/${year}`] : [];
}

/** A citation of one of the sources that the writer was given; its number is no statement. */
const CITATION = /\[\d{1,3}\]/g;

/** Every number of the text must stand in the card. */
export function aciklamayiDogrula(
  text: string,
  card: MevzuatKarti,
  target: string,
): { ok: boolean; bilinmeyenSayilar: string[] } {
  const allowed = [
    card.kaynakMetin,
    card.yeniMetin,
    card.oncekiMetin,
    card.yeniHali,
    card.eskiIbare,
    card.yeniIbare,
    card.capaIbare,
    card.konumEtiketi,
    card.atif,
    ...tarihYazimlari(card.yururlukTarihi),
    card.yururlukNotu,
    target,
  ];
  const { ok, unknownNumbers } = guardNumbers(
    text.replace(CITATION, ''),
    allowed.map((known) => known ?? ''),
  );
  return { ok, bilinmeyenSayilar: unknownNumbers };
}
