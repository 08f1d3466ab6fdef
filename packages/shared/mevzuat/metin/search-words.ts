import { foldChars, foldText } from '../../text/folding.ts';

/** Texts enter the search folded, and searched words are folded alike. */
export const aramaKatla = foldChars;

/** The words of a query or a text as the search knows them. */
export const aramaSozcukleri = (metin: string): string[] =>
  foldText(metin.normalize('NFC')).split(' ').filter(Boolean);

/** Laws write out what practitioners and rulings abbreviate. */
export const ACIK_YAZIMLAR: Readonly<Record<string, string>> = {
  kdv: 'katma değer',
  otv: 'özel tüketim',
  mtv: 'motorlu taşıtlar',
  bsmv: 'banka ve sigorta muameleleri',
  oiv: 'özel iletişim',
  sgk: 'sosyal güvenlik kurumu',
};

export const MEVZUAT_ARAMA_YONTEMLERI = ['maddede', 'ifade', 'herhangi'] as const;
export type MevzuatAramaYontemi = (typeof MEVZUAT_ARAMA_YONTEMLERI)[number];

export const MEVZUAT_ARAMA_YONTEM_ADLARI: Readonly<Record<MevzuatAramaYontemi, string>> = {
  maddede: 'Tüm sözcükler',
  ifade: 'Tam ifade',
  herhangi: 'Sözcüklerden biri',
};

export const MEVZUAT_ARAMA_YONTEM_ACIKLAMALARI: Readonly<Record<MevzuatAramaYontemi, string>> = {
  maddede: 'Yazdığınız sözcüklerin hepsi aynı maddede geçer.',
  ifade: 'Yazdığınız sözcükler maddede yan yana ve aynı sırada geçer.',
  herhangi: 'Yazdığınız sözcüklerden en az biri maddede geçer.',
};

/**
 * The query in the search index's own language; none when there is no word to look for. The last word may go on, unless
 * it is a single letter or digit: nearly every text has words that begin with it.
 */
export function ftsSorgusu(metin: string, yontem: MevzuatAramaYontemi = 'maddede'): string | null {
  const words = aramaSozcukleri(metin);
  const last = words.at(-1);
  if (!last) return null;
  const rest = last.length > 1 ? '*' : '';
  if (yontem === 'ifade') return `"${words.join(' ')}" ${rest}`.trim();
  return words.map((word) => `"${word}"`).join(yontem === 'maddede' ? ' ' : ' OR ') + rest;
}
