import { Decimal, ZERO } from '../../money/decimal.ts';
import { isTaxCollector, isTaxPayment, taxesPaidBy } from '../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import type { BookType } from '../../sirket/companies/book-types.ts';
import { isCarriedBalance } from '../../text/carried-balance.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { firmWords, sameParty } from '../../text/party-key.ts';
import { type BookEntryKind, type ExpenseCategory, SALES_KINDS, SPENDING_KINDS } from './entries.ts';
import { namesMake } from './larger-vehicles.ts';
import { FILLER, isOrdinaryCost, isUsedUpOrWork, namesGoodsOrCost, namesIn } from './ordinary-words.ts';
import { isOwnersMoney, OWNER_TOOK } from './owners-money.ts';
import { withoutShops } from './shop-names.ts';

/**
 * Goods that were counted, money that was there before or that merely moved: nothing was earned or spent. Nor does the
 * taxpayer's own tax lower the profit on which it is paid.
 */
export type Uncounted =
  | 'stok'
  | 'devir'
  | 'aktarma'
  | 'vergi'
  | 'borc'
  | 'zarar'
  | 'emanet'
  | 'tahakkuk'
  | 'avans'
  | 'muvekkil'
  | 'sahsi'
  | 'ucret'
  | 'ucretGibi'
  | 'ayri';

export const UNCOUNTED_REASONS: Readonly<Record<Uncounted, string>> = {
  stok: 'emtia mevcudu gelir ya da gider değildir; dönem özeti girişine yazılır',
  devir: 'devreden bakiye gelir ya da gider değildir',
  aktarma: 'kendi kasası ile banka hesapları arasında aktarılan para gelir ya da gider değildir',
  borc: 'alınan kredi, ödenen anapara, konulan sermaye ve işletmeden çekilen para gelir ya da gider değildir',
  zarar:
    'geçmiş yılların kârı ya da zararı bu yılın geliri ya da gideri değildir; zarar yıllık beyannamede düşülür (GVK md. 88)',
  tahakkuk:
    'önceki dönemin alacağı ya da borcu kendi yılında gelir ya da gider yazılmıştır; tahsili ve ödemesi yeniden yazılmaz',
  avans: 'avans ve kapora, malı ya da hizmeti teslim edilip belgesi düzenlenince gelir ya da gider olur',
  muvekkil: 'müvekkilin dava ve işlem masrafı için alınan avans gelir, harcanması gider değildir',
  sahsi: 'mükellefin ve ailesinin kişisel giderleri kazançtan indirilmez (GVK md. 41 ve 68)',
  emanet: 'geri verilecek depozito gelir ya da gider değildir',
  ucret: 'mükellefin emekli aylığı ya da maaşı bu işin geliri değildir (GVK md. 23 ve 61)',
  ucretGibi:
    '%15 vergi kesilen, KDV’siz para bu işin geliri değil, ücret, faiz ya da kâr payıdır; vergisi ayrıca hesaplanır (GVK md. 61 ve 75)',
  ayri: 'maaş ve mevduat faizi bu işin geliri değildir; vergisi ayrıca hesaplanır (GVK md. 61 ve 75)',
  vergi:
    'mükellefin kendi gelir vergisi, geçici vergisi ve KDV ödemesi kazançtan indirilmez (GVK md. 90, KDVK md. 58)',
};

/** What was there the day before, without a word for it. */
const FROM_BEFORE =
  /^(?:dunden|(?:ocak|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|aralik)[dt][ae]n(?= (?:devir|devreden|gelen|kalan))|(?:20\d\d ?|(?:onceki|eski) yonet(?:im|ici))[dt][ae]n(?= dev)|(?:ocak|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|aralik) ayin(?:dan|a)|(?:onceki|gecen) (?:gunden|haftadan|aydan|donemden|yildan|seneden|sayfadan))(?: (?:devir|devreden|devralinan|gelen|kalan|kasa\w*|nakit|para|bakiye\w*))*$/;
/** What the till holds in the evening. */
const IN_THE_TILL =
  /^(?:(?:gun|hafta|ay|yil)\w* (?:sonu\w* )?)?(?:kasa(?:da|daki|nin)?|elde(?:ki)?) (?:nakit |para )?(?:mevcu\w*|kalan\w*|bakiye\w*|nakit|para)$|^(?:gun|hafta|ay|yil) sonu kasa(?:si)?$/;
const CARRIED = /^(devir\w*|devri\w*|devreden|devrolan|acilis\w*|nakli|nakil|yekun\w*)$/;
const GOODS = /^(mal|mali|mallar\w*|malin|emtia\w*|stok\w*|stog\w*|ticari|envanter\w*)$/;
/** Without such a word goods are merely goods. */
const COUNTED =
  /\b(basi|sonu|basinda\w*|sonunda\w*|mevcu\w*|kalan|devir|devri|devreden|acilis\w*|envanter\w*)\b/;

/**
 * From one's own cash to one's own bank or back, or to a deposit; a customer, too, pays by "virman" or "hesaba
 * yatırılan".
 */
const BETWEEN_OWN =
  /\bkasa.*\bbanka|\bbanka.*\bkasa|\bbankadan cek|\bbankaya yat|\bvadeli(?: mevduat)? hesa[bp]|\bvadeli mevduat|\bhesaplar(?:im|imiz)? arasi (?:virman|transfer|aktar|para)|\bkendi hesab\w+|\bhesab(?:im|imiz|iniz)(?:dan|a)\b/;
/** "Ziraat Bankasına", "Akbank'tan", "Banka hesabımıza"; a "Banka çeki" pays for something. */
const AT_BANK =
  '(?:bankaya|bankadan|(?:\\w+ ){0,3}(?:bankasi ?(?:na|ndan)|\\w+bank ?(?:a|tan)|bank (?:a|tan))|(?:banka|(?:\\w+ ){0,3}bankasi|\\w+bank) hesab\\w*(?:a|dan))';
/** Moved there or from there, and currency of one's own that was changed. */
const NAMED_BANK = new RegExp(
  `^${AT_BANK}(?: (?:para|nakit))? (?:yat|cek|aktar|gonder)\\w*(?: (?:para|nakit|tutar))?$|^doviz (?:boz|alim|alis)\\w*$`,
);
/** Among receipts "Bankaya yatan" may be what customers paid, and what was sent from the bank may have paid somebody. */
const PAID_AT_BANK = {
  received: /[ae] (?:(?:para|nakit) )?(?:yat|aktar|gonder)|\bhesab\w+a\b/,
  spent: /[dt][ae]n (?:(?:para|nakit) )?(?:gonder|havale|transfer|eft|fast|giden)/,
};
const OF_OWN = /\b(?:kasa|vadeli|mevduat|hesab(?:im|imiz|iniz)dan .*\bhesab)/;
const MOVED =
  /^(vadeli\w*|hesap\w*|hesab\w+|kendi|diger|para|gelen|giden|eft|fast|mevduat\w*|anapara\w*|donen|donus\w*|baglanan|virman\w*|arasi\w*|yatan|yatir\w*|cekil\w*|cekim\w*|cekis\w*|transfer\w*|aktar\w*|havale\w*)$/;

/** Not "gelir vergisi" alone: it may be that of the wages, which is part of them. */
const OWN_TAX =
  /\b(?:gelir )?vergi(?:si)? iadesi\b|\bgecici v(?:ergi\w*)?\b|^(?:\d|i{1,3}|iv) gecici$|\b(?:yillik|\d{4}(?: yili)?) (?:gelir|kurumlar) vergisi|\b(?:gelir|kurumlar) vergisi (?:\d|20\d\d)\b|\b(?:(?:1 no ?lu )?kdv(?: ?1)?|katma deger vergisi)(?= (?:odeme|tahakkuk|beyan|iadesi))/;
const OF_MONTH =
  'kdv1?|ocak|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|aralik|ay[iı]?|donem\\w*|0?[1-9]|1[0-2]|20\\d\\d|oden\\w+|ode\\w+|yat(?:an|irilan)|tahakkuk\\w*|beyan\\w*|borc(?:u|lari)?';
const TAX_OFFICE = 'gib|vergi(?:si|leri)?|v|vd|0015|mal ?mudurlugu';
/** "Kasım KDV", "KDV 2025/11", "Ödenen KDV"; "GİB KDV", "Vergi Dairesi KDV tahsilatı", but not "İnternet KDV" of a bill. */
const VAT_OF_MONTH = new RegExp(
  `^(?=.*\\bkdv)(?:(?:(?:${OF_MONTH})(?: |$)){2,}|(?=.*\\b(?:${TAX_OFFICE})\\b)(?:(?:${OF_MONTH}|${TAX_OFFICE}|d|dairesi|internet|tahsil\\w*)(?: |$)){2,})$`,
);
/** A row of its own beside what was bought or sold (KDVK md. 58). */
const VAT_ALONE = /^(?:(?:indirilecek|hesaplanan) )?(?:%? ?\d+ )?kdv(?:si)?(?: tutari)?(?: %? ?\d+)?$/;
const withVatSpelt = (text: unknown): string =>
  normalizeImportText(text).replace(/\bkatma deger vergisi\b/, 'kdv');
/** VAT in a row of its own, whose it is. */
export const isVatAlone = (text: unknown): boolean => VAT_ALONE.test(withVatSpelt(text));
const PAID =
  /^(vergi\w*|dairesi\w*|odeme\w*|odenen|taksi[dt]\w*|tahakkuk\w*|beyan\w*|mahsu\w*|iadesi|alindi)$/;

/** Not "kredi taksiti", which has its interest in it, nor anything of a "kredi kartı". */
const LENT =
  /^(?:(?:\w+ )?banka\w* )?(?:(?:alinan|kullanilan|cekilen) )?(?:(?:banka|esnaf|kefalet|arac|tasit|taksi|konut|isyeri|isletme|ihtiyac|ticari|tarim|kosgeb) )*kredi(?:si)?(?: kullanimi| girisi| (?:alin|kullanil|cekil)di)?$|\banapara(?:si|lari)?(?: tutari| odemesi| taksiti)?$|^(?:banka )?kredi(?:si)? anapara\w*(?: (?:geri )?odeme\w*)?$|^(?:(?:alinan|verilen) borc(?: para)?|borc (?:para )?(?:alindi|verildi|alma|verme))$/;
const OWN_MONEY =
  /^(?:isletmeye )?(?:konulan|eklenen|ilave edilen) sermaye$|^sermaye (?:ilave\w*|giris\w*|artis\w*)$|^sahsi (?:cekim|cekis)\w*$|^isletmeden cek(?:ilen|is)\w*(?: para)?$|^(?:(?:kendi )?ce[pb](?:ten|imden)|evden) (?:getir|koy|konul|ekle|gelen|veril)\w*(?: (?:para|nakit|sermaye))?$|^(?:eve|sahsi) (?:goturul|cekil|alinan|verilen|kullanilan)\w*(?: (?:para|nakit))?$|^cek(?:ilen|is|im)\w*(?: (?:para|nakit))? (?:sahsi|eve|ev icin)$/;

/** A card's statement names what was paid for it. */
const CARD_PAID = /\bodeme\w*(?: icin)? tesekkur/;
export const isCardPaid = (text: unknown): boolean => CARD_PAID.test(normalizeImportText(text));

/** A client's money for his own court fees. */
const FOR_OUTLAYS = /^(?:alinan )?(?:masraf|harc) avans\w*$/;
/** An apartment's "Gider avansı" is what its residents owe (HMK md. 120 has the same word). */
const FOR_CASE =
  /^(?!harcirah)(?=.*\b(?:gider|masraf|harc|kesif|bilirkisi|tanik|tebligat))(?:(?:alinan|muvekkil|dava|icra|mahkeme|yargilama|kesif|bilirkisi|tanik|tebligat|gider\w*|masraf\w*|harc\w*|ve|icin) )+avans\w*(?: (?:alindi|yatirildi|odemesi))?$/;
/** "Yetkin dosyası gider avansı", "Ruhsat harcı avansı" (GVK md. 67) */
const FOR_OUTLAY =
  /\b(?:gider|masraf|harc|kesif|sahit|tanik|bilirkisi|ekspertiz|tebligat)\w*(?: (?:ucret|masraf|gider)\w*)? avans/;
/** What a client pays for one's journeys and material is earned, and staff, an office's building and fees have advances, too. */
const NO_OUTLAY =
  /\b(?:yol|seyahat|harcirah|ulasim|konaklama|otel|bilet|yakit|vekalet|avukatlik|danismanlik|hizmet|personel|sekreter|stajyer|calisan|asistan|buro|ofis|apartman|site|bina|daire|aidat|yonetim|ortak|proje|malzeme|tasarim|yazilim|organizasyon|reklam|cekim|produksiyon|uretim|montaj|baski)/;
const COURT = 'dosya|dava|icra|mahkeme|adli|muvekkil|kesif|sahit|tanik|bilirkisi|ekspertiz|tebligat|harc';
const OF_COURT = new RegExp(`\\b(?:${COURT})`);
const OF_OUTLAYS = new RegExp(`^(?:${COURT}|masraf|gider|avans|alinan|icin)`);
/** Whose advance was spent, or given back, only a case or its court tells: "Ali masraf avansı" may be staff's. */
const isOutlaysAdvance = (folded: string, kind: BookEntryKind | null, counterparty: unknown): boolean =>
  FOR_OUTLAY.test(folded) &&
  !NO_OUTLAY.test(folded) &&
  (kind === 'gelir' ||
    /\biade/.test(folded) ||
    OF_COURT.test(folded) ||
    OF_COURT.test(normalizeImportText(counterparty)));
const FORMER_YEARS =
  /^(?:(?:gecmis|onceki|gecen|\d{4}) )+(?:(?:yil|sene|donem)\w* )*(?:(?:mali|ticari|devreden|mahsup edilen) )*(?:kar(?:i|lari)?|zarar\w*)(?: mahsubu?)?$|^(?:devreden|mahsup edilen) (?:(?:gecmis|onceki) (?:yil|donem)\w* )?zarar\w*$/;

/** A deposit is given back, unless it is kept, earns something or is the price of something. */
const DEPOSIT = /\b(?:depozito(?:su|sunun|nun|yu|lar\w*)?|emanet(?:ler|e|i|en)?)\b/;
const KEPT =
  /\b(?:gelir\w*|gider\w*|irat|kesil\w*|kesinti\w*|mahsu[bp]\w*|sayil\w*|edilmeyen|verilmeyen|faiz\w*|komisyon\w*|satis\w*)\b/;

/** Whatever a bank adds to it: "VERGİ TAHSİLATI GEÇİCİ VERGİ", "KONAK V.D. KDV", "0015-KDV 202610-202610 TAHSİLAT". */
const NEVER_COSTS: readonly string[] = ['kdv', 'kdv2', 'gecicivergi'];
const MAY_BE_OWN_TAX = /\b(?:kdv|katma deger|gecici v)/;
/** The number under which the tax office collects VAT, and how it calls what businesses owe of it. */
const OF_COLLECTOR = /\b0015\b|\bgercek usul/;
function paysOwnTaxAlone(folded: string): boolean {
  if (!MAY_BE_OWN_TAX.test(folded)) return false;
  const taxes = taxesPaidBy(folded);
  return (
    taxes !== null &&
    taxes.size > 0 &&
    [...taxes].every((tax) => NEVER_COSTS.includes(tax)) &&
    (OF_COLLECTOR.test(folded) ||
      isTaxCollector(folded) ||
      isTaxPayment({ title: folded, counterparty: null }))
  );
}

/** What a text names that is no entry of a profit; it has to name nothing else, since a fee may be for "şirket devri". */
export function uncountedBy(text: unknown): Uncounted | null {
  const folded = withVatSpelt(text);
  const words = folded.split(' ').filter((word) => !FILLER.test(word));
  if (
    (BETWEEN_OWN.test(folded) && words.every((word) => MOVED.test(word))) ||
    NAMED_BANK.test(folded) ||
    CARD_PAID.test(folded)
  )
    return 'aktarma';
  if ((LENT.test(folded) && folded !== 'kredi') || OWN_MONEY.test(folded) || isOwnersMoney(text))
    return 'borc';
  if (FORMER_YEARS.test(folded)) return 'zarar';
  if (FOR_OUTLAYS.test(folded)) return 'muvekkil';
  if (DEPOSIT.test(withoutShops(folded)) && !KEPT.test(folded)) return 'emanet';
  if (FROM_BEFORE.test(folded) || IN_THE_TILL.test(folded)) return 'devir';
  if (VAT_ALONE.test(folded) || VAT_OF_MONTH.test(folded)) return 'vergi';
  const ofTax = OWN_TAX.exec(folded);
  const besideTax = ofTax && folded.replace(ofTax[0], '').split(' ');
  if (besideTax?.every((word) => !word || FILLER.test(word) || PAID.test(word))) return 'vergi';
  // What a business or its place is handed over for is earned.
  if (!words.length || /\bdevir (?:bedel|ucret)/.test(folded)) return null;
  if (words.some((word) => GOODS.test(word)))
    return COUNTED.test(folded) && words.every((word) => GOODS.test(word) || CARRIED.test(word))
      ? 'stok'
      : null;
  return words.every((word) => CARRIED.test(word)) && (isCarriedBalance(folded) || folded.includes(' '))
    ? 'devir'
    : null;
}

const FORMER = /^(?:20\d\d|gecen|onceki|eski|gecmis)\b/;
const OWED = /\b(?:alaca\w+|borc\w*|veresiye\w*)\b/;
const SETTLED = /^(?:alaca\w+|borc\w*|veresiye\w*|cari\w*|musteri\w*|tahsil\w*|odeme\w*|odenen|odendi)$/;
const SETTLES = /\b(?:tahsil|oden|odeme)/;

/** Not "maaş avansı", nor that of a business trip. */
const ADVANCE =
  /^(?:(?:musteri(?:den)?|satici(?:ya)?|siparis|alinan|verilen) )+(?:avans\w*|kapora\w*)(?: (?:alin\w*|veril\w*|oden\w*))?$/;

/** That money was paid, and where to: "yattı", "hesabıma geçti", "Ziraat Bankası’na geldi". */
const WAS_PAID =
  /(?: (?:\w+ bankasi?(?: ?n[ae])?|\w+bank(?: ?a)?|banka(?:ya|ma|miza)?|hesab\w+|yat(?:ti|an|ir\w+)|gel(?:di|en)|gecti|gecen|girdi|al(?:indi|dim)|ode(?:ndi|nen|dim|dik)|gonder\w+|cek(?:ildi|tim)))+$/;
/** What it was: "Emekli maaşım yattı" tells no more than "Emekli maaşım". */
const withoutPayment = (folded: string): string => folded.replace(WAS_PAID, '');

/** Only with the possessive: "Çocuk kitapları" are goods. */
const OF_FAMILY = /^(?:cocu(?:gun|gumun|klarin|klarimin)|esimin|kizimin|oglumun|evimin|evimizin) /;

/** Whatever month it is for; "Maaş desteği" is paid to an employer, "Aylık" by a pupil, who may be called Yetim. */
const OWN_WAGE =
  /^(?:(?:\w+ ){0,3}(?:emekli(?:lik)?|dul(?: ve)?(?: yetim)?|yaslilik|malul(?:luk|iyet)?|olum)|(?:(?:s[gs]k|bag ?kur|emekli sandigi|4?[abc]|\w*bank\w*|rahmetli|(?:anne|baba|es|kiz|ogl|koca)\w*m(?:in|un|d[ae]n)?|(?:anne|baba)d[ae]n) )*yetim) (?:maas\w*|ayli[gk]\w*|(?:bayram )?ikramiye\w*|promosyon\w*)(?: (?:(?:odeme|fark|zam|promosyon|bayram|ikramiye)\w*|s[gs]k|bag ?kur|emekli sandigi))*$|^(?:s[gs]k|bag ?kur|emekli sandigi) maas\w*(?: odeme\w*)?$|^(?:maas(?:i|im)?|bayram ikramiyem|emekliligim|emekli para(?:m|si))$/;
/** "MAAŞ EMEKLİ SGK", "BAĞKUR EMEKLİ": banks write its words in any order. */
const OF_PENSION =
  /^(?:emekli(?:lik|si)?|maas\w*|ayli[gk]\w*|bayram|ikramiye\w*|promosyon\w*|fark\w*|zam\w*|odeme\w*|s[gs]k|bag|kur|bagkur|sandi[gk]\w*|4?[abc]|t?c)$/;

const isOwnWage = (folded: string): boolean => {
  const words = withoutPayment(folded)
    .split(' ')
    .filter((word) => !FILLER.test(word) || /^ayli[gk]/.test(word));
  const isPension =
    words.some((word) => /^emekli/.test(word)) && words.every((word) => OF_PENSION.test(word));
  return isPension || OWN_WAGE.test(words.join(' '));
};

/** What a partner draws isn't received: a "Düğün ortak çekimi" was paid to a photographer. */
const SHOT = /\w ortak cekim(?:i|leri)?$/;

/** Goods and a business that were paid for are no balance. */
function movedBy(folded: string): Uncounted | null {
  const what = uncountedBy(folded);
  return what === 'stok' || what === 'devir' ? null : what;
}

/** `uncountedBy`, and what counts only in other books or on the other side. */
export function uncountedEntry(
  text: unknown,
  {
    kind,
    bookType,
    counterparty,
  }: { kind: BookEntryKind | null; bookType: BookType; counterparty?: unknown },
): Uncounted | null {
  const folded = normalizeImportText(text);
  const isSettled =
    FORMER.test(folded) &&
    OWED.test(folded) &&
    SETTLES.test(folded) &&
    folded.split(' ').every((word) => FILLER.test(word) || SETTLED.test(word));
  // Self-employed people count what is received and paid (GVK md. 67 and 68).
  if (isSettled && bookType !== 'serbest_meslek') return 'tahakkuk';
  if (ADVANCE.test(folded) && bookType !== 'serbest_meslek') return 'avans';
  if (
    bookType === 'serbest_meslek' &&
    (FOR_CASE.test(folded) || isOutlaysAdvance(folded, kind, counterparty))
  )
    return 'muvekkil';
  if (kind && SPENDING_KINDS.includes(kind) && OF_FAMILY.test(folded)) return 'sahsi';
  if (kind === 'gelir' && isOwnWage(folded)) return 'ucret';
  if (kind === 'gelir' && SHOT.test(withoutPayment(folded))) return null;
  const what = uncountedBy(text) ?? movedBy(withoutPayment(folded));
  const side = kind && (SPENDING_KINDS.includes(kind) ? 'spent' : 'received');
  if (!what && side === 'spent' && paysOwnTaxAlone(folded)) return 'vergi';
  const mayBePaid = side && !OF_OWN.test(folded) && PAID_AT_BANK[side].test(folded);
  return what === 'aktarma' && mayBePaid ? null : what;
}

interface WrittenEntry {
  kind: BookEntryKind;
  amountMinor: number;
  vatMinor: number;
  withholdingMinor?: number;
  description: string;
  counterparty?: string | null;
}

/** 15 % is the first rate of wages, and that of interest and dividends; fees bear a fifth, an author's work 17 %. */
const OF_WAGE = 0.15;
const OF_FEES = [0.2, 0.17];
/** Some round what they withhold. */
const WHOLE_LIRA = 100;
/** The interest of a shop's own account is its income, and so is its dividend. */
const WAGE_PAID = /\b(?:ucret|maas|ikramiye|huzur hak|ders|bilirkisi)/;
const EARNED_AS_STAFF = /\b(?:(?:ders|nobet|bilirkisi) ucreti|huzur hakki|ikramiye(?:si)?)$/;
/** "Hastane maaşı", but neither the "Kapıcı maaşı" that a building's flats pay together nor staff’s wages that came back. */
const WAGE_OF_OWNER =
  /^(?!.*\b(?:iade|geri|donen|kapici|bekci|guvenlik|gorevli|personel|isci|eleman|calisan|ogretmen|temizlik|yonetici|hizmetli|sofor|sekreter|bordro)).*\w maas(?:i|im)?$/;
const INVESTED =
  /\b(?:mevduat|vadeli|katilim|banka|repo|bono|tahvil|fon)\w*(?: hesa[bp]\w*)? (?:faiz|getiri|kar pay)\w*$|^(?:\w+ )?temettu\w*$/;
/** Income without VAT that is taxed apart from that of the business; of rents its summary tells. */
export function taxedApart(entry: WrittenEntry, bookType: BookType): Uncounted | null {
  const { kind, amountMinor, vatMinor, withholdingMinor = 0, description } = entry;
  if (kind !== 'gelir' || vatMinor || amountMinor <= 0) return null;
  const folded = normalizeImportText(description);
  const text = withoutPayment(folded)
    .split(' ')
    .filter((word) => !FILLER.test(word))
    .join(' ');
  const isOfFees = bookType === 'serbest_meslek';
  const isShare = (share: number, rounding = 1) =>
    withholdingMinor > 0 && Math.abs(amountMinor * share - withholdingMinor) < rounding;
  if (isShare(OF_WAGE) && (isOfFees || WAGE_PAID.test(folded))) return 'ucretGibi';
  const isWage =
    !isOwnWage(folded) &&
    (WAGE_OF_OWNER.test(text) || (withholdingMinor > 0 && EARNED_AS_STAFF.test(text))) &&
    !OF_FEES.some((share) => isShare(share, WHOLE_LIRA));
  return isWage || (isOfFees && INVESTED.test(text)) ? 'ayri' : null;
}

/** Why a book leaves an entry out: what bears VAT, or was told to lower no profit, counts as it was written. */
export function whyUncounted(entry: WrittenEntry, bookType: BookType, livesOfDues = false): Uncounted | null {
  const { kind, vatMinor, description, counterparty } = entry;
  if (kind === 'kkeg' || vatMinor) return null;
  const what = uncountedEntry(description, { kind, bookType, counterparty });
  return what ?? (livesOfDues ? null : taxedApart(entry, bookType));
}

/** Relatives lend and are helped. */
const FAMILY =
  /\b(?:esim|babam|annem|kardesim|agabeyim|abim|ablam|oglum|kizim|cocugum|torunum|dedem|babaannem|anneannem|amcam|dayim|halam|teyzem|enistem|yengem|kuzenim|yegenim|damadim|kayinpederim|kayinvalidem|nisanlim|kardese|miras)(?:in|un|e|a|i|den|dan|le|la)?\b(?! (?:gida|market|ticaret|ltd|tekstil))/;
/** "Daire kirasından kardeşimin payı" is another owner’s, and no present: his rent was received with one’s own. */
export const isShareOfRent = (folded: string): boolean =>
  /^(?!.*\b(?:gider|masraf|vergi|komisyon|sozlesme|depozito)).*\bkira/.test(folded) &&
  /\b(?:pay(?:i|in|lar)|hisse|yarisi)/.test(folded);
const isOfFamily = (folded: string): boolean => FAMILY.test(folded) && !isShareOfRent(folded);
const LENT_OR_OWED =
  /(?<!\b(?:sgk|prim\w*|komisyon\w*|masraf\w*|ucret\w*|faiz\w*|kur|elektrik|su|telefon|internet|dogalgaz|kira|aidat|fatura\w*) )\bborc(?:u|un|unu|una|undan)?\b|\bkredi(?:si|den|ye)?\b(?! (?:kart|faiz|komisyon|masraf|dosya|hayat|sigorta))/;
const MOVED_AT_BANK =
  /^(?!.*\b(?:tahsil|satis|kira|gelir|musteri|komisyon|masraf|faiz))(?:(?:atm|bankadan|bankaya|(?:para|nakit) (?:cek|yatir)\w*|kasadan yat\w*)\b|.*\bkendi\w* (?:hesa[bp]|kart|maas)|.*\bteminat)/;
/** One's own savings, and no goods: "Yatırım fonu satış", "PPF alış". */
const SAVINGS =
  /\b(?:fon(?:u|lari)?|ppf|hisse sened\w*|menkul kiymet\w*|tahvil\w*|bono\w*|eurobond) (?:geri )?(?:sat|al)[iı][sm]/;
/** By itself such a word may mean either. */
const AMBIGUOUS = /^(?:sermaye|virman|hesaplar arasi \w+|(?:\d+ )*stok)$/;
/** A guarantee or a present for a customer is one's own cost. */
const IN_NAME_OF = /^(.+?) (?:adina|namina)\b(?!.*\b(?:teminat|iade|hediye|cicek|celenk))/;
/** "Akça Yapı adına ödenen ruhsat harcı" is the cost of Akça Yapı, where that is a customer. */
export function isPaidForCustomer(
  folded: string,
  entries: readonly { kind: BookEntryKind; counterparty: string | null }[],
): boolean {
  const name = IN_NAME_OF.exec(folded)?.[1];
  return (
    name !== undefined &&
    entries.some(({ kind, counterparty }) => SALES_KINDS.includes(kind) && sameParty(name, counterparty))
  );
}

/**
 * "Sarı dosyası tebligat gideri" was paid out of what Hülya Sarı gave for it. `advances` are what a book leaves out as such,
 * with who gave it.
 */
export function isPaidOutOfAdvance(text: string, advances: readonly string[]): boolean {
  const words = normalizeImportText(text).split(' ');
  return (
    words.some((word) => OF_COURT.test(word) && word !== 'dosya') &&
    advances
      .flatMap((given) => namesIn(firmWords(given).join(' ')))
      .some((name) => name.length > 2 && !OF_OUTLAYS.test(name) && words.includes(name))
  );
}

/** What costs are at home, or were before: an instalment or a card's statement may hold what was bought long ago. */
const SPENT_OTHERWISE =
  /\b(?:muvekkil|musteri|mukellef)\w* adina\b|^(?!.*\b(?:banka\w*|kredi\w*|katilim\w*|finans\w*|leasing)\b).*\bkar pay(?:i|lari)\b|^(?!.*\b(?:mtv|(?:tasitlar|emlak|temizlik) vergisi|sigorta\w*|kasko\w*|police\w*|aidat\w*)\b).*\btaksi[td]\w*|\bkredi kart\w* (?:ekstre|borc|odeme)\w*|\byapilandirma|\b(?:ev(?:e|im\w*)?|cocu[kg]\w*|kardese|harclik|tatil|kurban|zekat|fitre|sadaka|umre|hac|(?<!\w )cami|cami\w+|bagis\w*|arsa|tarla|altin|hisse senedi|yatirim fonu|kripto(?: para)?|bitcoin) ?(?:alindi|alimi|kirasi|masrafi|parasi|okul\w*)?$|^ev kirasi\b|\b(?:yatan|yatirilan|bankaya gecti)$/;

const OF_LENDER =
  /^(?:(?:\w+ )*(?:bankasi|\w*bank) )?kredi(?: (?:geldi|yatti|tutari|parasi|cekimi))?$|^(?!karbon)\w.* ?kredisi(?: (?:geldi|yatti|tutari|parasi|cekimi))?$|^(?:(?!musteri).*[dt][ae]n (?:(?:alinan|gelen) )?)?borc(?: para)?(?: al\w+)?$|^sermaye(?: (?:konul|art[iı][rs])\w*)?$|\bteminati?(?: (?:iadesi|alindi|bedeli|tutari))?$/;
const FROM_FAMILY = /[dt][ae]n(?: (?:gelen|alinan|yatan|havale|para|destek))*$/;
/** Whether what was received may be a loan, a deposit or capital. */
export const mayBeLent = (folded: string): boolean =>
  OF_LENDER.test(folded) || (FAMILY.test(folded) && FROM_FAMILY.test(folded));

/**
 * These lower no profit; what was withheld is a part of the wages or of the rent. A hotel's guests pay the tax on their stay, which their
 * bills show beside its income (6802 md. 34).
 */
const NO_COSTS = ['kdv', 'kdv2', 'gelirvergisi', 'gecicivergi', 'kurumlarvergisi', 'konaklamavergisi'];
/** "Konaklama · Konaklama vergisi" stands on a guest's bill. */
const OF_GUEST = /\bkonaklama\b.*\bkonaklama vergisi/;
/** By its code what was withheld from wages and rents, and no tax of one's own. */
const WITHHELD = /\b0003\b/;
function mayPayOwnTax(folded: string): boolean {
  const taxes = taxesNamedIn(folded);
  return (
    !OF_GUEST.test(folded) &&
    !WITHHELD.test(folded) &&
    isTaxPayment({ title: folded, counterparty: null }) &&
    (!taxes.size || NO_COSTS.some((tax) => taxes.has(tax)))
  );
}

/** What an enforcement office pays to a lawyer is his client's, but for his own fee; a landlord may get his rent of it. */
const FOR_CLIENT =
  /^(?!.*\b(?:vekalet|avukat|ucret|masraf|kira)).*(?:\bicra(?:dan|si|sindan)?\b.*\b(?:tahsil|gelen|para)|\bmuvekkil\w* (?:adina|ait)\b)/;
const TO_CLIENT =
  /^(?!.*\b(?:ucret|masraf|komisyon)).*\bmuvekkil(?:e|ine|imize|lere)\b.*\b(?:ode|havale|aktar|gonder|iade|transfer|eft)/;

/** What a lawyer's client claims. */
const CLAIM = /\b(?:tazminat|reddiyat|nafaka|alaca[kg]|kamulastirma)/;
/** "Tazminat davası" and "Alacak takibi" are work for a fee, unless something was collected in them. */
const LAWYERS_WORK = /\b(?:dava|taki[pb]|dosya|sozlesme|itiraz|basvuru|ihtar)/;
const COLLECTED = /\b(?:tahsil|gelen|yatan|para(?:si)?\b)/;
const OPPONENT = /\b(?:karsi taraf|borclu|davali)/;
const LAWYERS_FEE = /\b(?:vekalet|avukat|ucret|danisman|masraf|komisyon|serbest meslek|makbuzu kesil)/;
const STAFF = /\b(?:kidem|ihbar|personel|calisan|isci|sekreter|stajyer|katip)/;
/** Whether money that came to a lawyer, or went from him, may be his client's: only his fee is income (GVK md. 67). */
export const mayBeClients = (folded: string, kind: BookEntryKind): boolean =>
  !LAWYERS_FEE.test(folded) &&
  (SALES_KINDS.includes(kind)
    ? OPPONENT.test(folded) ||
      (COLLECTED.test(folded) && /\b(?:dava|taki[pb]|dosya|icra|mahkeme)/.test(folded)) ||
      (CLAIM.test(folded) && (COLLECTED.test(folded) || !LAWYERS_WORK.test(folded)))
    : CLAIM.test(folded) && !STAFF.test(folded) && !LAWYERS_WORK.test(folded));

/** "Kredi taksidi faizi", "Kredi Ekim 2026 faizi": the interest alone. */
const INTEREST_OF = new RegExp(
  `(?<=\\bkredi\\w*) (?:(?:taksi[td]\\w*|${FOLDED_MONTH_NAMES.join('|')}|ayi|\\d+) )+(?=fai(?:z|zi|zleri)(?: (?:gider|odeme|tahsil)\\w*)?$)`,
);

/** "Kira Ayşe Altın" and "Ali Kurban kira" have said what was paid, and to whom. */
const PAID_TO_ALTIN =
  /(?<=\b(?:kira|maas|ucret)(?:i|si)?\b.*) altin$|(?<=\b(?:kira|maas|yevmiye)\w*\b.*) kurban\b|(?<=\w) (?:altin|kurban)(?= (?:\w+ ){0,2}(?:kira|maas)(?:i|si)?\b)/;

/** "Tebligat gideri 2025/14 E." was paid for a client's case. */
const OF_CASE =
  /^(?=.*\b(?:tebligat|bilirkisi|kesif|tanik|icra|mahkeme|dosya|dava)).*\b(?:gider|masraf|harc|ucret).*\b20\d\d \d{1,6}\b/;

/** Whether only its user knows that an entry is one: the text speaks of debts, taxes, moved money or a home. */
export const mayBeUncounted = (text: string, kind: BookEntryKind): boolean =>
  speaksOfUncounted(withoutShops(text).replace(INTEREST_OF, ' ').replace(PAID_TO_ALTIN, ''), kind);

const speaksOfUncounted = (folded: string, kind: BookEntryKind): boolean =>
  isOfFamily(folded) ||
  [LENT_OR_OWED, MOVED_AT_BANK, SAVINGS, AMBIGUOUS].some((pattern) => pattern.test(folded)) ||
  uncountedBy(folded) === 'aktarma' ||
  (SALES_KINDS.includes(kind) && FOR_CLIENT.test(folded)) ||
  (SPENDING_KINDS.includes(kind) &&
    (TO_CLIENT.test(folded) ||
      SPENT_OTHERWISE.test(folded) ||
      OF_CASE.test(folded) ||
      OWNER_TOOK.test(folded) ||
      mayPayOwnTax(folded)));

const AT_HOME =
  /\b(?:(?:okul|kolej|dershane|universite)\w* (?:ucret|taksi[td]|odeme|kayit|kayd)\w*|dugun|evin|evim\w*|ev(?:e)? (?:kira|elektri|su|dogalgaz|internet|fatura|market|alisveris|esya|hali|perde|aidat)\w*|cocu(?:k|gun|gumun) (?:okul|kres|bak)\w*|tatil|harclik|kurban(?! bayram))\b/;

/** Deducted in the annual return alone (GVK md. 89/1), unless it is the staff's, or what a bank asks for a loan. */
const INSURED_HIMSELF =
  /^(?!.*\b(?:personel|calisan|isci|eleman|ekip|grup|otomatik katilim|kredi|banka|sekreter|hemsire|asistan|stajyer|garson|sofor|usta|kalfa|cirak|yardimci)).*\b(?:(?:hayat|(?:ozel|tamamlayici) saglik) sigorta(?:si|(?:si)? (?:police|prim)\w*)\b|(?:bireysel emeklilik|\bbes) (?:katki pay|odeme|prim|taksi[td])\w*)/;

/** "Ev kirası (home ofis)" of the self-employed, who deduct the whole of it (GVK md. 68/1). */
export const isHomeOffice = (folded: string, bookType: BookType): boolean =>
  bookType === 'serbest_meslek' && /\b(?:home|ev) ?ofis/.test(folded);

/** A household's costs have papers and VAT, too. */
export function isSpentAtHome(folded: string): boolean {
  const text = withoutShops(folded).replace(PAID_TO_ALTIN, '');
  return isOfFamily(text) || [AT_HOME, INSURED_HIMSELF].some((pattern) => pattern.test(text));
}

/**
 * For one's own home, summer house or family, whatever it is: "Ev için televizyon", "Eve koltuk takımı"; but neither "Eve servis motoru"
 * nor "Evden eve nakliyat", nor what brings the staff home.
 */
const FOR_HOME =
  /^(?!.*\b(?:personel|calisan|isci|eleman|garson|musteri|hasta|danisan|lojman)).*(?:(?<!\bevden )\beve\b(?! (?:servis|teslim|paket|siparis|kurye|hizmet|gid|git|gel|don|ziyaret|bakim|muayene|montaj|nakl|dagit|tasi|kargo|gonder|kozmetik|magaza|shop))|\b(?:ev|kendim|(?:es|kiz|ogl|anne|baba)[iu]?m) icin\b|\b(?:kendime|esime|kizima|ogluma|anneme|babama|daireme)\b|\b(?:sahsi|kisisel) (?=telefon|bilgisayar|tablet|televizyon|laptop|esya|alisveris|harcama)|\bevde kullan|\bevdeki\b(?! (?:ofis|buro|hasta|bakim))|\byazli(?:ga|k icin|kta(?:ki)?|gin|gim\w*)\b)/;
/** "Ev televizyonu", "Buzdolabı (ev)", but neither "Ev tipi buzdolabı" nor "Ev eşyası rafı" */
const THING_OF_HOME = /^ev (?!tipi |ofis|esya|tekstil|alet)|\w ev$/;

/** Goods for homes are traded, too, but a shop buys nothing for "the" home. */
const isForHome = (folded: string): boolean =>
  FOR_HOME.test(folded) || (THING_OF_HOME.test(folded) && LASTS.test(folded) && !isUsedUp(folded));

/** `isForHome` for the texts of a book or a list, unless it earns nothing but rents: a landlord's homes are his business. */
export function homeReader(
  entries: readonly { kind: BookEntryKind; description: string }[],
): (folded: string) => boolean {
  const sales = entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  const letsHomes =
    sales.length > 0 && sales.every(({ description }) => /\bkira/.test(normalizeImportText(description)));
  return (folded) => !letsHomes && isForHome(folded);
}

const ASSET =
  /^(?:demirbas|bilgisayar|laptop|televizyon|klima|buzdolabi|mobilya)$|\b(?:demirbas|bilgisayar|laptop|yazici|telefon|televizyon|klima|buzdolabi|dolap|dolabi|makine(?:si)?|mobilya|araci?|araba|taksi|kamyon|kamyonet|panelvan|pikap|cekici|tir|treyler|(?:mini|midi|oto)busu?|motosiklet|dukkan|isyeri) (?:satin )?(?:alindi|alimi|alisi|alinan|pesinati)$/;

/** What lasts for years, whoever sold it: "Kamyon", but neither "Kamyon yemek" nor "2 kamyon kum", nor who hosts a wedding ("Düğün sunucusu"). */
const LASTS =
  /\b(?:demirbas\w*|cihaz(?:i|lari?)?|makine(?:si|leri|ler)?|makina(?:si|lari|lar)?|ekipman(?:i|lari)?|bilgisayar(?:i|lari|lar)?|laptop|notebook|macbook|ipad|iphone|tablet|cep telefonu|telefon(?:u|lari?)?$|monitor(?:u)?|yazici(?:si)?|tarayici(?:si)?|fotokopi|(?<!\b(?:bulut|sanal|web|vps|oyun|gece|dugun|nisan|toren|etkinlik|program|organizasyon) )sunucu(?:su)?|server|projeksiyon(?:u)?|televizyon(?:u)?|klima(?:si|lar)?|kombi(?:si)?|buzdolab[ip]|dondurucu(?:su)?|firin(?:i)?$|mobilya(?:si|lari)?|koltu(?:k(?:lari|lar)?|gu)|(?:toplanti|calisma|ofis|muayene|ameliyat) masa(?:si|lari)|masa(?:si|lari|lar)$|egitim (?:arac|otomobil|motosiklet)(?:i|leri|lari)$|masa(?:lar)?(?: ve)? sandalye(?:ler)?|raf(?:i|lari|lar)?(?=$| (?:ve|al[iı]|sistem|unite))|gondol(?:u|lari?)?$|dolab[ip]|dolap$|soguk (?:hava )?oda(?:si)?$|teshir unitesi|cay (?:kazani|ocagi al\w+)|vitrin(?:i)?|tezgah(?:i)?|(?:buharli|kazanli) utu(?:su)?|reyonu(?=$| al[iı](?:m[iı]?|nd[iı])$)|kirici(?: delici)?$|matka[pb]i?(?! uc)|jenerator(?:u)?|kompresor(?:u)?|(?:fork)?lift(?:i|leri)?|terazi(?:si)?|baskul(?:u)?|taksimetre(?:si)?|otoklav|ultrason|mikroskop|dis unit(?:i|esi)|yazar ?kasa|kamera(?:si|lari)?|(?!fren|egzoz|direksiyon)\w+ sistemi$|tabela(?:si)?$|drone|(?<!\b(?:\d+|bir) )(?:binek (?:arac|oto)|otomobil|kamyonet|kamyon|panelvan|pikap|minibus|motosiklet|traktor)(?= (?:al[iı]|bedel|fatura|20\d\d|ford|fiat|renault|mercedes|isuzu|volkswagen|man|volvo|scania|honda)|$)|(?:yeni|sifir|(?:2|ikinci) el) (?:arac|araba|taksi)$|dorse(?:si)?|treyler(?:i)?|romork(?:u)?|(?<=\b(?:el|tir|ford|man|volvo|scania|daf|iveco|renault|mercedes) )cekici$)\b/;
/** The tools of surgeries, offices, kitchens and workshops: "Plotter", but neither "Plotter çıktısı" nor "Radyatör". */
const TOOL =
  /\b(?:plotter[iı]?|total station|teodolit|nivo(?:su)?|gps alicisi|lazer ?metre|(?:odyo|spiro|refrakto|tono|spektrofoto)metre(?:si)?|(?:oto|oftalmo|endo|dermato|kolpo|osilo|tele)skop(?:u)?|(?:is|calisma|lehim(?:leme)?|havya|hava|rework|kaynak|utu|olcum|test) istasyonu|guc kaynagi|test cekici|sterilizator(?:u)?|defibrilator(?:u)?|nebulizator(?:u)?|sedye(?:si)?|tansiyon aleti|(?:fototerapi|muayene|ameliyat) lambasi|hidrofor(?:u)?|gunes (?:enerjisi )?panel(?:i|leri)|sofben(?:i)?|su sebili|davlumbaz(?:i)?|kuzine(?:si)?|sanayi tipi ocak|doner ocagi|kebap mangali|(?:et|serit|agac|demir) testere(?:si)?|kasap kutugu|(?:teshir|urun|oyuncak|sigara) standi|(?:sikma|kesme|olcum|delme) aleti|seyyar iskele|(?:bufe|satis) kulubesi|guvenlik kapisi|servis (?:bankosu|arabasi)|(?:para|celik) kasa(?:si)?|(?:sogut|kurut|karistir|dilimle|ogut)(?:y?[iu]c[iu])(?:su|lari|lar)?|(?:analiz|projekt|konvey|ventilat|aspirat|simulat)or(?:u|leri|ler)?|robot(?:u|lari)?|mikser(?:i)?|kafes(?:i|leri)?|kosu band[iı]|rontgen|^tente|(?:basketbol|voleybol|spor) potasi|reformer|piyano(?:su)?|trambolin(?:i)?|transpalet(?:i)?|istifleyici|fritoz(?:u)?|turnike(?:si)?|overlok|recme|(?:hidrolik|baski) presi?|(?:boya|soyunma) kabini|solaryum|barkod okuyucu(?:su)?|el terminali|telefon santrali|(?:masaj|tedavi|terapi|muayene|hasta|traksiyon|bobath) yata(?:gi|klari)|kitaplik|kahve degirmeni|plazma kesici|(?:balans|rot) aleti|(?:konteyner|prefabrik) (?:ofis|buro)|(?:isi|sulama) pompasi|oyun parki|langirt|(?:motosiklet|bisiklet|scooter|moped|triportor)(?:[iu]|ler|leri)?|(?:kurye|paket|servis|dagitim) motor(?:u|lari)?)(?: (?:alim|alis|alindi)\w*)?$/;
/** What is paid for using, keeping or insuring such a thing, or is used up in it. */
const FOR_ITS_USE =
  /\b(?:kira\w*|leasing|bakim\w*|onarim\w*|tamir\w*|revizyon\w*|degisim\w*|servis\w*|ariza\w*(?! tespit cihaz)|yedek|parca\w*|sarf|malzeme\w*|aksesuar\w*|sigorta\w*|kasko\w*|police\w*|toner\w*|kartus\w*|kagi[td]\w*|montaj\w*|kurulum\w*|nakliye\w*|tasima\w*|temizli(?:k|gi)|yikama\w*(?! makine)|yag[i]?(?! makine)|kilif\w*|ayar\w*|yazilim\w*|program\w*|ilac\w*|doseme\w*|lisans\w*|abonelik\w*|yakit\w*|akaryakit\w*|mazotu?|benzini?|motorini?|lasti[kg]\w*|muayene\w*|mtv|vergi\w*|harc\w*|egitim\w*|reklam\w*|ilan\w*|amortisman\w*|kalan deger|kalibrasyon\w*|garanti\w*|komisyon\w*|pay[i]?|kullanim\w*|elektri\w*|dogalgaz|gaz[i]?|hizmet\w*|(?<!surucu )kursu|danisman\w*|muhendis\w*|ucret\w*|isci?lik\w*|iscilig\w*|cekim\w*|yayin\w*|duzenleme\w*|hosting|barindirma\w*|kurye\w*|fotokopi gideri|muhurleme|(?:damgala|boya)ma(?:si)?(?! makin)|brandasi|cami|susu|jeli|operatoru)\b/;
/** What a thing is for, driven by, delivered with or where it stands: "Cilt bakım cihazı", "Lastik sökme makinesi", "Elektrikli forklift", "Klima ve montajı", "Muayenehane kliması". */
const FOR_WHAT =
  /\b\w+(?:hane|evi)(?:nin|ye|miz\w*)?\b|^\w+ (?:odasi|salonu|binasi|merkezi|ofisi|burosu|ajansi|deposu|atolyesi)(?:nin|na)? |\bilac (?=dolabi|buzdolabi)|\b(?:bakim|temizlik|yikama|yagi?|ayar|lastik|kagit|parca|ilaclama|montaj|gaz)(?: \w+(?:m[ae]|[iu]m))? (?=(?:cihazi|makinesi|makinasi)(?: al\w+)?$)|(?<!m[ae]) ve (?:montaj|kurulum)u?i?$|^\w+ icin |\b(?:paket )?(?:servis|kurye|tasima) (?=motor(?:u|lari)?\b|motosiklet|bisiklet|scooter|moped|triportor)|\belektrikli |\b(?:servis|egitim) (?=arac|otomobil|motosiklet|minibus|otobus|tezgah|banko|arabasi)|\b(?:muayene|yikama|bakim) (?=masa|sedye|yatag|yatak|lamba|koltu|unite)/;
/** A firm's name tells its trade, not what was bought: "Öz Makine San. Tic. Ltd. Şti.", but "Sanayi tipi dikiş makinesi". */
export const FIRM = /\b(?:san|(?<!^)sanayi(?! tip)|tic|ticaret|ltd|limited|sti|a s|anonim)\b/;

/** Of a firm's name: "Anadolu Sigorta", "Yıldız Reklam". */
export const paysForUse = (folded: string): boolean =>
  FOR_ITS_USE.test(folded) || LEAVES_NOTHING.test(folded);

const isUsedUp = (folded: string): boolean =>
  FOR_ITS_USE.test(folded.replace(FOR_WHAT, '')) || FIRM.test(folded);

/** Work, journeys, events, building materials and what is given away leave nothing that lasts. */
const LEAVES_NOTHING =
  /\b(?:taseron\w*|hakedis\w*|fason\w*|navlun\w*|hafriyat\w*|badana\w*|beton|cimento|organizasyon\w*|dugun\w*|konaklama\w*|bilet\w*|fuar\w*|kongre\w*|seminer\w*|katilim\w*|sponsor\w*|bagis\w*|hediye\w*|cekilis\w*|tazminat\w*|katalog\w*|brosur\w*)\b/;

/** Of the limit up to which a thing may be deducted at once: what is named after a vehicle and costs less is a part or the use of it. */
export const PRICE_OF_VEHICLE = 10;
/** The last thing named: "Okul servis minibüsü", "Ford 16+1 minibüs", "Ticari taksi plakası", but neither "Araç giderleri" nor "Kum 10 kamyon". */
const VEHICLE =
  /(?<!\b(?:[a-z]+ \d{1,2}|kum|gezi|tur|ikame) )\b(?:(?:kamyon(?:et)?|panelvan|pikap|(?:mini|midi|oto)bus|traktor|otomobil|ambulans|karavan|dolmus|motosiklet|tir)(?:[iu]|lar[iı]?|ler[i]?)?|taksi(?:si)?|(?:arac|tasit)i?|(?:servis|hizmet) araclari|ford transit|sprinter|crafter|ducato|(?:taksi|minibus|dolmus|servis|ticari) plaka(?:si)?)(?: (?:al[iı][mns]\w*|satin|bedel\w*|fatura\w*|tutar\w*|devri|model\w*|\d+))*$/;
/** "Nakliye kamyonu", "Öğrenci taşıma aracı" */
const OF_VEHICLE =
  /\b(?:(?:servisi?|hizmet) (?=arac|minibus|midibus|otobus|plaka)|(?:tasima|nakliye) (?=araci|kamyonu|kamyoneti|minibusu|midibusu|otobusu))/g;

const mayBeVehicle = (folded: string): boolean => {
  const thing = folded.replace(OF_VEHICLE, '');
  return VEHICLE.test(folded) && !isUsedUp(thing) && !LEAVES_NOTHING.test(thing);
};

/** "Klima (montaj dahil)", "Tedavi masası (2 adet)" */
const WITH_IT = / (?:(?:montaj|kurulum|nakliye|kdv)\w* dahil|\d+ adet)$/;

/**
 * Whether an expense may be an asset, whose price is spread over years: above the law's limit its name alone says so, and
 * at many times the limit that of a vehicle does.
 */
export function mayBeAsset(folded: string, timesLimit: number): boolean {
  const thing = folded.replace(WITH_IT, '');
  return (
    ASSET.test(thing) ||
    (timesLimit > 1 &&
      (LASTS.test(thing) || (TOOL.test(thing) && !LEAVES_NOTHING.test(thing))) &&
      !isUsedUp(thing)) ||
    (timesLimit > PRICE_OF_VEHICLE && mayBeVehicle(folded))
  );
}

/**
 * Who sells things that last, by his name: "Raf Market Sistemleri", "Spor Ekipman A.Ş.", "Kuzey Soğutma"; but neither "Terazi
 * Hukuk Bürosu" nor "Bizim Mutfak", and a "Medikal" or "Elektronik" sells mostly what is used up.
 */
const SELLS_THINGS =
  /^(?!.*\b(?:hukuk|avukat|danisman|musavir|reklam|medya|ajans|tasarim|yazilim|hizmet|kirala|catering|yemek|lokanta|restoran|kafe|cafe)).*\b(?:ekipman|makin[ae]|mobilya|raf\b|sogutma|cihaz|endustriyel mutfak|mutfak sistem|vitrin|tezgah|terazi|bilgisayar|motosiklet|bisiklet|(?:guvenlik|kamera|alarm) sistem|yazar ?kasa|hugin|singer|oztiryaki|inoksan|koctas)/;
/** Who sells nothing but appliances and computers, most of them known by their make. */
const SELLS_APPLIANCES =
  /\b(?:arcelik|beko|bsh|bosch (?:siemens|ev)|siemens ev|profilo|vestel|altus|grundig|samsung|teknosa|media ?markt|vatan bilgisayar|apple|monster (?:notebook|bilgisayar)|casper|lenovo|canon|epson|daikin|(?:beyaz|dayanikli) esya|(?:elektrikli )?ev aletleri)\b/;
export const sellsThings = (folded: string): boolean =>
  SELLS_THINGS.test(folded) || SELLS_APPLIANCES.test(folded);
/** Of the limit: for less, they sell what is used up, too. */
const ABOVE_SUPPLIES = 2;

/** Of how many purchases one may be kept: a shop that buys more such things trades in them. */
const KEPT_OF_GOODS = 4;

const SOLD_OFTEN = 3;
const THING_STEM = 5;
/** "bisik" of "dag bisikleti" and of "bisiklet 5 adet", whatever its make is */
const thingIn = (text: string): string | undefined =>
  [LASTS, TOOL, VEHICLE, ASSET]
    .flatMap((things) => things.exec(text.replace(WITH_IT, ''))?.[0] ?? [])[0]
    ?.slice(0, THING_STEM);

/**
 * By the digits of their NACE codes, who sells, builds in, mends or lets machines, furniture or vehicles: neither a grocer nor a
 * garage does.
 */
const TRADES_IN_THINGS = /^(?:2[6-9]|3[03]|4[1-3]|45(?!2)|46(?!3)|47(?!11|2|3|76)|6[12]|77|80|95(?!3))/;
const MAKES_FURNITURE = /^(?:16|25|31)/;
const FURNITURE = /\b(?:mobilya|koltu|masa|sandalye|dola[bp]|raf|tezgah|vitrin)/;

export const mayBeOfTrade = (naceCode: string | null, text: string): boolean => {
  const code = naceCode?.replace(/\D/g, '');
  return !code || TRADES_IN_THINGS.test(code) || (MAKES_FURNITURE.test(code) && FURNITURE.test(text));
};

/** Who sells, installs, mends or lets appliances: neither a stationer nor an electrician does. */
const TRADES_IN_APPLIANCES =
  /^(?:2[6-9]|3[03]|4[12]|43(?!21)|46(?!3)|47(?:12|19|4|5|7[89]|8|9)|6[12]|77|80|95(?:1|2[12]))/;

/** What a client has from a seller of things that last: goods for his trade, whatever else he needs, or only what he keeps. */
export function boughtOf(naceCode: string, seller: string): 'goods' | 'either' | 'kept' {
  const code = naceCode.replace(/\D/g, '');
  if (SELLS_APPLIANCES.test(seller)) return TRADES_IN_APPLIANCES.test(code) ? 'goods' : 'kept';
  return mayBeOfTrade(code, seller) ? 'goods' : 'either';
}

interface Purchase {
  /** Folded. */
  text: string;
  /** Its price, of the limit up to which a thing may be deducted at once. */
  timesLimit: number;
  month: string;
  /** Unless a running cost was paid to him. */
  seller: string | null;
}

/** What was bought for much from somebody who sells such things lasts, whatever it is called: "Basketbol potası". */
const isOfSeller = ({ text, timesLimit, seller }: Purchase): boolean =>
  timesLimit > ABOVE_SUPPLIES &&
  sellsThings(normalizeImportText(seller)) &&
  !WORK_OF_OTHERS.test(text) &&
  !isUsedUpOrWork(text);

/** What stands in three months for about the same money was hired: nobody buys a bus each month. */
const HIRED_MONTHS = 3;
const ABOUT_TWICE = 2;
const STEM = 4;

function hiredVehicles(purchases: readonly Purchase[]): ReadonlySet<Purchase> {
  const kinds = Map.groupBy(purchases, ({ text }) =>
    ASSET.test(text) ? undefined : VEHICLE.exec(text)?.[0].slice(0, STEM),
  );
  kinds.delete(undefined);
  return new Set(
    [...kinds.values()].flatMap((own) =>
      own.filter(({ timesLimit: price }) => {
        const alike = own.filter(
          ({ timesLimit }) => timesLimit <= price * ABOUT_TWICE && price <= timesLimit * ABOUT_TWICE,
        );
        return new Set(alike.map(({ month }) => month)).size >= HIRED_MONTHS;
      }),
    ),
  );
}

/** The deducted entries that may be assets: expenses, and what stands among the goods of a shop that trades in other things. */
export function possibleAssets<Entry>(
  entries: readonly Entry[],
  kindsOf: (entry: Entry) => readonly BookEntryKind[],
  purchaseOf: (entry: Entry) => Purchase | null,
  naceCode: string | null = null,
  /** Goods that the client has bought before. */
  bought: readonly Pick<Purchase, 'text' | 'timesLimit'>[] = [],
  /** What he has sold beside these entries. */
  soldBefore: readonly Pick<Purchase, 'text' | 'timesLimit'>[] = [],
): Entry[] {
  const purchases = entries.flatMap((entry) => {
    const purchase = purchaseOf(entry);
    return purchase ? [[entry, purchase] as const] : [];
  });
  /** Parts and material are bought again and again. */
  const comesOnce = ({ seller, month }: Purchase) =>
    purchases.every(([, other]) => other.seller !== seller || other.month === month || other.timesLimit <= 1);
  const named = new Map(
    purchases.filter(
      ([entry, purchase]) =>
        mayBeAsset(purchase.text, purchase.timesLimit) ||
        (kindsOf(entry).includes('gider') && isOfSeller(purchase) && comesOnce(purchase)),
    ),
  );
  const hired = hiredVehicles([...named.values()]);
  // Whoever sells bicycles again and again buys them to sell them.
  const soldNow = purchases.flatMap(([entry, purchase]) =>
    kindsOf(entry).some((kind) => SALES_KINDS.includes(kind)) ? [purchase] : [],
  );
  const sold = [...soldNow, ...soldBefore].flatMap(({ text, timesLimit }) => {
    const thing = text.replace(/ satis(?:i|lari)?$/, '');
    return mayBeAsset(thing, timesLimit) ? [thing] : [];
  });
  const isTraded = ({ text }: Purchase) =>
    sold.filter(
      (thing) => thingIn(thing) === thingIn(text) || [thing, text].every((one) => FURNITURE.test(one)),
    ).length >= SOLD_OFTEN;
  const goods = entries.filter((entry) => kindsOf(entry).includes('emtia_alis'));
  const things =
    goods.filter((entry) => named.has(entry)).length +
    bought.filter(({ text, timesLimit }) => mayBeAsset(text, timesLimit)).length;
  const count = goods.length + bought.length;
  // Of whom nothing tells his trade, a single such thing beside other goods may as well be kept, however few they are.
  const areKept = things * KEPT_OF_GOODS <= count || (!naceCode && things === 1 && count > 1);
  return [...named].flatMap(([entry, purchase]) => {
    const kinds = kindsOf(entry);
    // Who tells his goods apart has bought the others for himself.
    const isDeducted =
      (kinds.includes('gider') && (count > 0 || !isTraded(purchase))) ||
      (kinds.includes('emtia_alis') &&
        (areKept || !mayBeOfTrade(naceCode, purchase.text)) &&
        !isTraded(purchase));
    return isDeducted && !hired.has(purchase) ? [entry] : [];
  });
}

interface BookedCost {
  kind: BookEntryKind;
  date: string;
  amount: Decimal;
  description: string;
  counterparty: string | null;
  expenseCategory: ExpenseCategory | null;
}

/** Things may be called by these, too: "Isıtma sistemi", "Araç satın alma bedeli". */
const NAMES_THINGS: readonly (ExpenseCategory | null)[] = [
  null,
  'diger',
  'enerji_iletisim',
  'malzeme',
  'tasit',
];

export const namesRunningCost = ({
  description,
  counterparty,
  expenseCategory,
}: Pick<BookedCost, 'description' | 'counterparty' | 'expenseCategory'>): boolean => {
  const folded = normalizeImportText(description);
  return (
    description === counterparty ||
    !NAMES_THINGS.includes(expenseCategory) ||
    isUsedUp(folded) ||
    LEAVES_NOTHING.test(folded) ||
    isOrdinaryCost(folded) ||
    folded
      .split(' ')
      .every((word) => FILLER.test(word) || /^(?:gider|masraf|harcama|muhtelif|diger)/.test(word))
  );
};

/** Whoever pays half as much more often spends it on his trade. */
const SELDOM = 3;
/** Cloth for a season, a lawsuit or a bonus may cost more than one good month earns. */
const GOOD_MONTHS = 3;

/**
 * No list of words has all that lasts. But what costs more than a business earns in three of its best months, and stands
 * alone among its expenses, was bought for years, unless its name is that of a running cost. So was a car, whatever one earns.
 */
export function beyondMonthsIncome<Entry extends BookedCost>(entries: readonly Entry[]): Entry[] {
  const sales = entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  const months = Map.groupBy(sales, ({ date }) => date.slice(0, 7)).values();
  const earned = [...months].map((own) => own.reduce((sum, { amount }) => sum.plus(amount), ZERO));
  if (!earned.length) return [];
  const most = Decimal.max(...earned);
  const isBeyond = ({ amount, description }: Entry, months: number) =>
    namesMake(description) || amount.gt(most.times(months));
  const dear = entries.filter(
    (entry) => entry.kind === 'gider' && isBeyond(entry, 0.5) && !namesRunningCost(entry),
  );
  return dear.filter(
    (entry) =>
      isBeyond(entry, GOOD_MONTHS) &&
      dear.filter(({ amount }) => amount.times(2).gte(entry.amount)).length <= SELDOM,
  );
}

/** What others do for a patient, a client or a building, and what is used up in that. */
const WORK_OF_OTHERS =
  /\b(?:proje\w*|cizim\w*|rapor\w*|etu[dt]\w*|analiz(?!or)\w*|tahlil\w*|test\w*|olcum\w*|hesa[bp]\w*|gorsellestirme|render|ceviri\w*|tercume\w*|laboratuvar\w*|lab|protez\w*|implant\w*|zirkon\w*|dolgu\w*|kompozit\w*|botoks|serum\w*|asi(?:si|lari?)?|tedavi\w*|ameliyat\w*|dava\w*|vekalet\w*|bilirkisi\w*|uzman\w*|asistan\w*|stajyer\w*|destek|destegi|is[i]?|harita\w*|maket\w*|cikti\w*|ucus\w*|veri(?:si|leri)|senaryo\w*|dublaj\w*|seslendirme|salonu)\b/;

/** Whether a folded text names work, or what is used up or leaves nothing. */
export const namesNothingLasting = (folded: string): boolean =>
  isUsedUp(folded) ||
  isUsedUpOrWork(folded) ||
  [LEAVES_NOTHING, WORK_OF_OTHERS].some((pattern) => pattern.test(folded));

/**
 * What makes rented premises, a house or a vehicle worth more, and what is paid for taking a shop over, is spread over years like
 * the price of a thing (VUK md. 272, 326 and 327).
 */
const IMPROVEMENT =
  /\b(?:tadil(?:at)?\w*|dekorasyon\w*|ozel maliyet\w*|asma tavan\w*|tesisat\w* (?:yenile|yapim)\w*|(?:dukkan|isyeri|ofis|buro|magaza|lokanta|kafe|salon|bina|muayenehane|klinik|atolye|depo|otel)\w* yenile\w*|(?:dukkan|isyeri|ofis|buro|magaza|depo|bina|arsa|daire)\w* satin al\w*|motor\w* (?:degisim|yenile)\w*|hava ?paras\w*|pestemal\w*|(?:dukkan|isyeri|isletme|magaza)\w* dev(?:ir|ri)\b\w*|devir bedel\w*|(?:franchise|isim hakki) giris\w*)/;
export const namesImprovement = (folded: string): boolean => IMPROVEMENT.test(folded);

/** Whether a folded text names goods, work or another running cost: one word of them tells it. */
export const namesUpkeep = (folded: string): boolean =>
  !namesImprovement(folded) &&
  (isUsedUp(folded) ||
    namesGoodsOrCost(folded) ||
    [LEAVES_NOTHING, WORK_OF_OTHERS].some((pattern) => pattern.test(folded)));

/**
 * Little is bought for many times the limit, with VAT, only once and from somebody who sells nothing else to the business,
 * but what lasts, whatever it is called. `least` is the price from which on it is asked about.
 */
export function boughtOnce<Entry extends BookedCost & { vat: Decimal; withholding: Decimal }>(
  entries: readonly Entry[],
  least: Decimal,
): Entry[] {
  const dear = entries.filter(
    ({ kind, amount }) => ['gider', 'emtia_alis'].includes(kind) && amount.times(2).gt(least),
  );
  const isLike = (one: Entry, other: Entry) =>
    other.amount.times(2).gt(one.amount) &&
    (normalizeImportText(one.description) === normalizeImportText(other.description) ||
      (one.counterparty !== null && one.counterparty === other.counterparty));
  return dear.filter(
    (entry) =>
      entry.kind === 'gider' &&
      entry.amount.gt(least) &&
      entry.vat.gt(ZERO) &&
      entry.withholding.isZero() &&
      entry.expenseCategory !== 'malzeme' &&
      !namesRunningCost(entry) &&
      !WORK_OF_OTHERS.test(normalizeImportText(entry.description)) &&
      !isUsedUpOrWork(normalizeImportText(entry.description)) &&
      dear.every((other) => other === entry || !isLike(entry, other)),
  );
}
