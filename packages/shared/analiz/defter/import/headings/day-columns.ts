// What the headings of a day's takings and costs say of their columns.
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import {
  HOLDS_MEASURES,
  NO_KIND,
  OPENING,
  PAID_BY,
  PAID_OR_SOLD,
  PLAIN_COST,
  RESULT,
  RETURNED,
  WORKER,
} from '../kinds/words.ts';
import { LEFT } from '../orders/kept-back.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, synonymLookup } from './cells.ts';

/** "Toplam Satış", "Ciro", "Z Toplamı": all that a day brought. */
export const TURNOVER =
  /^(?:(?:gunluk|gun|z|genel|toplam) )*(?:ciro|hasilat|satis|toplam)(?:su|i|lar|lari)?(?: (?:toplami?|tutari?|geliri))?$|^toplam gelir(?:ler)?$|^gelir(?:ler)? toplami$/;
/** Whatever was earned is in it. */
export const ALL_EARNED =
  /^(?:toplam|genel|tum|butun|gunluk|aylik) gelir(?:i|ler|leri|im|imiz)?$|^gelir(?:ler)? toplami$/;
/** It may as well be what came in cash alone. */
export const BARE = /^(?:satis|hasilat|alis|alim|gider|masraf|harcama)(?:lar|ler)?(?: geliri)?$/;
/** "Kartlı Satış", "Sigara Cirosu", "Salon geliri" */
export const SOLD = /^(.+) (?:satis|ciro|hasilat|tahsilat|gelir)(?:i|su|lar|lari|leri)?(?: tutari?)?$/;
/** What a patient or client owes for a row's work. */
export const FEE = /^(?:\w+ )?(?:ucret|tutar|bedel)i?$/;
export const OPENS =
  /^(?:acilis|sabah kasa|kasa (?:acilis|devir|devri)|(?:kasa|gun) basi|devir|devreden|dunden|onceki)\b/;
const WENT_OUT = /\b(?:oden(?:en|di)|odeme|cikan|cikis|harcanan|verilen|giden)\b/;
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
/** "Faturalı": what of the takings was invoiced, or told by slips. */
const BILLED_PART = /^(?:fatura|fis)(?:li|siz)$/;
export const isSold = (text: string): boolean =>
  !TURNOVER.test(text) && [SOLD, PAID_OR_SOLD, BILLED_PART].some((one) => one.test(text));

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
  SOLD_AT.test(text) ||
  (![RESULT, RETURNED, OPENING, OPENS, HOLDS_MEASURES, NO_KIND, OTHER_WAY].some((other) =>
    other.test(text),
  ) &&
    uncountedBy(text) === null);

/** Whether a heading alone tells that its amounts are in the whole. */
export const isToldPart = (whole: string, part: string): boolean => {
  if (BARE.test(whole)) return PAID_BY.test(part);
  return ALL_SPENT.test(whole)
    ? SOME_SPENT.test(part)
    : [SOLD, PAID_BY, BILLED_PART].some((one) => one.test(part));
};

const MONEY = '(?: (?:para|tutar|miktar|ucret)i?)?$';
/** "Giden", "Verilen", "Kasadan çıkan", "Harcanan para" */
export const WENT =
  /^(?:(?:gunluk|bugun|toplam|kasadan|elden) )?(?:giden|gitti|verilen|verildi|verdi(?:gi)?m|cikan|cikti|cikis|harca(?:nan(?:lar)?|ma|malar|di(?:gim)?)|oden(?:en|di)|odedigim|odeme(?:ler)?)(?: (?:para|tutar|miktar)i?)?$|^(?:dukkan|is ?yeri|isletme) (?:gider|masraf)(?:i|leri|lari)$/;
/** Of a fee or a bill it may be what was paid of it. */
export const PAID = /\bode/;
/** "Alınan", "Müşteriden alınan", "Günlük tahsilat", "Hasta ödedi" */
export const CAME = new RegExp(
  `^(?:(?:gunluk|toplam|elden) )?(?:tahsil(?:at| edilen)|toplanan|alinan|alindi|aldi(?:gi)?m|gelen|geldi|giren|girdi|giris)${MONEY}|^(?:musteri|hasta|danisan|muvekkil|ogrenci|veli)\\w* (?:alinan|gelen|oden?di|verdi|ode(?:nen|me(?:si|ler|leri)?)|ucretleri)${MONEY}`,
);
/** Where or when something is sold: "Gündüz", "2. Vardiya", "Kasa 1", "Merkez" */
export const SOLD_AT =
  /^(?:gunduz|gece|sabah|ogle|aksam|merkez|sube|salon|bahce|masa)\w*(?: \d)?$|^dukkan$|^(?:\d )?(?:vardiya|kasa|sube|koltuk|masa)(?: \d)?$/;
export const AT_TABLES = /^(?:salon|bahce|masa)/;
export const PRICE =
  /^(?:(?:toplam|gunluk|brut|urun|siparis|sepet) )?(?:satis|siparis|sepet|ciro|hasilat|fiyat)(?:i|su|lar)?(?: (?:fiyat|tutar|bedel)i)?$/;
/** "Gelen para", "Elime geçen", "Hakediş", "Trendyol ödemesi" */
export const RECEIVED =
  /^(?:gelen|gecen|yatan|hakedis|odenecek|net)\b|\b(?:gecen|yatan|gelen|aktarilan)$|^\w+ odemesi$/;
export const REST = /\b(?:kalan|kar|kazanc)$|^(?:bana|bize|dukkana|isletmeye)$/;
/** Money that goes to one's own bank is neither earned nor spent. */
export const BANKED = /^(?:banka(?:ya)?|hesaba)(?: (?:giden|yat\w*|gonder\w*|verilen))?$/;
/** What somebody hands on after he has kept his own. */
export const HANDED_ON = /^(?:net odeme|odenecek|odenen|ele gecen|hakedis|yatan|hesaba)/;
/** What lowers a price or is withheld of it is no cost. */
export const NO_SIDE =
  /\b(?:ikram|iskonto|indirim|kampanya|iade|stopaj|vergi|kdv|brut maas|net maas|borc|bakiye|veresiye|depozito|kapora|avans|taksit|aidat|bagis|maas\b|hedef|butce|tahmin|beklenen|birik|kumulatif|onceki|gecen (?:yil|ay)\b)/;
/** Which row it is, and no money. */
export const NUMBERED =
  /^(?:gun|adet|masa|belge|fis|makbuz|seans)$|\b(?:no|numara\w*|sira|belgesi|adedi|sayisi)$/;
export const COUNTED = /\b(?:adet|adedi|sayisi|miktar\w*|kg|kilo|litre|metre)\b/;
/** It tells that the others are costs as well. */
export const OTHER_COST = /^diger\b/;
export const TOTAL = /^(?:(?:gunluk|genel) )?toplam$/;
export const ALL_INCOME = /^gelir(?:ler)?$/;
export const BILLED = /^(?:fatura|kdv ?li)/;
export const ALSO_SOLD =
  /^(?:(?:yedek )?parca|lastik|urun|iscilik|servis|bakim|tamir|temizlik|yemek|malzeme)$/;
export const GOODS = /^(?:diger|kirtasiye|ekmek|yemek|sut|cay|kahve|et|tavuk|balik|sebze|meyve)$/;
/** They say their side themselves. */
export const PLAIN = /\b(?:gelir|gider|masraf)(?:i|ler|lar|leri|lari)?$/;

export const isSpentNamed = (text: string): boolean =>
  !CAME.test(text) && (WENT.test(text) || PLAIN_COST.test(text) || isCost(text));
/** Only an employer pays them: "Öğretmen maaşı", "Personel", "SGK" */
export const isOfStaff = (text: string): boolean => /\bmaas|^s[gs]k\b/.test(text) || WORKER.test(text);
/** "Malzeme alımı": what it was spent on is told, and so the others are something else. */
const BOUGHT = /\b(?:alim|alis)(?:i|lari)?$/;
export const isAllSpent = (text: string): boolean => [WENT, ALL_SPENT, BOUGHT].some((one) => one.test(text));
export const isEarnedNamed = (text: string): boolean => {
  const kind = kindNamed(text);
  return (
    CAME.test(text) ||
    TURNOVER.test(text) ||
    (!WENT.test(text) &&
      (isSold(text) || PAID_BY.test(text) || (kind !== null && SALES_KINDS.includes(kind))))
  );
};
export const isRest = (text: string): boolean =>
  !SOLD_AT.test(text) &&
  !isSpentNamed(text.replace(PAID, '')) &&
  (REST.test(text) || RESULT.test(text) || LEFT.test(text));
