/*
 * Words the Turkish sentences that tell a user what a change in a legal text may affect. For each
 * impact etkiOzetiMetni asks degisenMaddeEtiketi whether the article may be named, lets belgeYeri
 * join it to the document's label, and builds the summary around the result. The functions only
 * turn values into text and keep no state.
 */
import type { EslesmeDuzeyi } from './esleme.ts';

/**
 * A kind that is missing here is shown by its raw code, since turSozu falls back to it.
 */
const TUR_SOZLERI: Readonly<Record<string, string>> = {
  kanun: 'Kanun',
  khk: 'KHK',
  cbk: 'Cumhurbaşkanlığı Kararnamesi',
  cb_karari: 'Cumhurbaşkanı Kararı',
  tuzuk: 'Tüzük',
  yonetmelik: 'Yönetmelik',
  teblig: 'Tebliğ',
};

/** Decisions with a year before their number were the Council of Ministers'. */
const turSozu = (tur: string, no: string | null): string =>
  tur === 'cb_karari' && no?.includes('/') ? 'Bakanlar Kurulu Kararı' : (TUR_SOZLERI[tur] ?? tur);

/** "193 sayılı Kanun" */
export const belgeEtiketi = (tur: string, no: string | null): string =>
  `${no ? `${no} sayılı ` : ''}${turSozu(tur, no)}`.trim();

/** "193 sayılı Kanun madde 40" */
export const belgeYeri = (tur: string, no: string | null, maddeEtiketi: string | null): string =>
  [
    belgeEtiketi(tur, no),
    maddeEtiketi && maddeEtiketi.charAt(0).toLocaleLowerCase('tr') + maddeEtiketi.slice(1),
  ]
    .filter(Boolean)
    .join(' ');

/** The article that changed; where nobody knows it, the mapping's own would mislead. */
export const degisenMaddeEtiketi = ({
  maddeEtiketi,
  eslesmeDuzeyi,
}: {
  maddeEtiketi: string | null;
  eslesmeDuzeyi: EslesmeDuzeyi;
}): string | null => (eslesmeDuzeyi === 'madde' ? maddeEtiketi : null);

export interface Etki {
  belgeTur: string;
  belgeNo: string | null;
  maddeEtiketi: string | null;
  islemAdi: string | null;
  hedefAd: string;
  hedefTurAdi: string;
  eslesmeDuzeyi: EslesmeDuzeyi;
}

export function etkiOzetiMetni(impact: Etki): string {
  const { belgeTur, belgeNo, islemAdi, hedefAd, hedefTurAdi, eslesmeDuzeyi } = impact;
  const operation = islemAdi ? ` (${islemAdi.toLocaleLowerCase('tr')})` : '';
  const sentence = `${belgeYeri(belgeTur, belgeNo, degisenMaddeEtiketi(impact))} değişti${operation}; bu değişiklik ${hedefTurAdi.toLocaleLowerCase('tr')} “${hedefAd}” öğesini etkileyebilir. Değer kendiliğinden değişmedi; resmî metni okuyup doğrulayın.`;
  // At any other level the first sentence names the document alone, so a second one asks the
  // reader to find the article.
  if (eslesmeDuzeyi === 'madde') return sentence;
  return `${sentence} Değişikliğin maddesi belirlenemediği için belge düzeyinde eşleşti; resmî metinden hangi maddenin değiştiğine bakın.`;
}
