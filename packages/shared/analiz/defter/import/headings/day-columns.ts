// What the headings of a day's takings and costs say of their columns.
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { HOLDS_MEASURES, NO_KIND, OPENING, PAID_BY, PAID_OR_SOLD, RESULT, RETURNED } from '../kinds/words.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, synonymLookup } from './cells.ts';

/** "Toplam Satış", "Ciro", "Z Toplamı": all that a day brought. */
export const TURNOVER =
  /^(?:(?:gunluk|gun|z|genel|toplam) )*(?:ciro|hasilat|satis|toplam)(?:su|i|lar|lari)?(?: (?:toplami?|tutari?|geliri))?$|^toplam gelir(?:ler)?$|^gelir(?:ler)? toplami$/;
/** Whatever was earned is in it. */
export const ALL_EARNED = /^toplam gelir(?:ler)?$|^gelir(?:ler)? toplami$/;
/** It may as well be what came in cash alone. */
export const BARE = /^(?:satis|hasilat|alis|alim|gider|masraf|harcama)(?:lar|ler)?(?: geliri)?$/;
/** "Kartlı Satış", "Sigara Cirosu", "Salon geliri" */
export const SOLD = /^(.+) (?:satis|ciro|hasilat|tahsilat|gelir)(?:i|su|lar|lari|leri)?(?: tutari?)?$/;
/** What a patient or client owes for a row's work. */
export const FEE = /^(?:\w+ )?(?:ucret|tutar|bedel)i?$/;
export const OPENS = /^(?:acilis|sabah kasa|kasa acilis|(?:kasa|gun) basi|devir|devreden|dunden|onceki)\b/;
export const WENT_OUT = /\b(?:oden(?:en|di)|odeme|cikan|cikis|harcanan|verilen|giden)\b/;
export const COSTS_TOTAL =
  /^(?:toplam|genel) (?:gider|masraf|harcama)(?:ler|lar|i)?(?: gideri)?$|^(?:gider|masraf|harcama)(?:ler|lar)? toplami$/;
/** "Toplam Alış", "Gider" */
export const ALL_SPENT =
  /^(?:(?:toplam|genel|gunluk) )?(?:alis|alim|gider|masraf|harcama)(?:i|lar|ler|lari|leri)?(?: toplami)?$/;
/** "Sigara Alışı", "KDV’li Gider", "Kartla Ödenen", "Faturalı" */
export const SOME_SPENT =
  /\w (?:alis|alim|gider|masraf|harcama)(?:i|lar|ler|lari|leri)?$|\boden(?:en|di)\b|^fatura|^(?:nakit|pesin|kart|veresiye|havale|banka)/;
/** How some of it was paid: "Kira Gideri" beside "Gider" may as well be another cost. */
export const PAID_SOMEHOW = /\boden(?:en|di)\b|^fatura|^kdv ?li|^(?:nakit|pesin|kart|veresiye|havale|banka)/;
/** What a shop earns beside its sales is in none of them. */
export const OTHER_INCOME =
  /\b(?:kira|faiz|komisyon|prim|destek|hibe|tesvik|aidat|bagis|reklam|demirbas|arac|hurda|(?:kur|vade|fiyat) fark)\w*(?: \w+)?$|^(?:diger|ek|yan|baska) gelir(?:i|ler|leri)?$/;
/** Its user has told that it is in no total. */
export const APART = /\bayri\b/;
/** What came of a fee, in whatever words, or what was let off or withheld of it. */
export const NO_COST =
  /\b(?:oden|ode|verdi|alin|tahsil|yat|gel|pesin|kapora|avans|taksit|nakit|kart|pos\b|havale|eft|banka|elden|hasta|danisan|musteri|muvekkil|ogrenci|veli|sigorta|sgk|kurum|pay|katki|katilim|iskonto|indirim|iade|stopaj|vergi|onceki|eski|seans|kalan|toplam)/;
export const isSold = (text: string): boolean =>
  !TURNOVER.test(text) && (SOLD.test(text) || PAID_OR_SOLD.test(text));

/** "Paket Servis" is a way to sell, though both words name costs. */
export const isCost = (text: string): boolean => {
  if (isSold(text)) return false;
  const kind = kindNamed(text);
  const isNamed = COST_NAMED.test(text) || WENT_OUT.test(text);
  return kind === null
    ? isNamed || synonymLookup(CATEGORY_SYNONYMS, text) !== null || isOrdinaryCost(text)
    : !SALES_KINDS.includes(kind);
};

/** Its heading says that it was spent, and not merely on what. */
export const bearsCost = (text: string): boolean =>
  isCost(text) &&
  (COST_NAMED.test(text) || WENT_OUT.test(text) || synonymLookup(CATEGORY_SYNONYMS, text) !== null);

/** It went the other way than what stands beside it: "Kargo", "Giden" */
const OTHER_WAY = /\b(?:gelen|giden|giren|cikan|yatan|cekilen|kargo|nakliye|komisyon|kesinti)\b/;

/** "Gündüz" and "Gece" are what its user sold or bought: whichever he chooses. */
export const isUnnamed = (text: string): boolean =>
  isSold(text) ||
  (![RESULT, RETURNED, OPENING, OPENS, HOLDS_MEASURES, NO_KIND, OTHER_WAY].some((other) =>
    other.test(text),
  ) &&
    uncountedBy(text) === null);

/** Whether a heading alone tells that its amounts are in the whole. */
export const isToldPart = (whole: string, part: string): boolean => {
  if (BARE.test(whole)) return PAID_BY.test(part);
  return ALL_SPENT.test(whole) ? SOME_SPENT.test(part) : [SOLD, PAID_BY].some((one) => one.test(part));
};
