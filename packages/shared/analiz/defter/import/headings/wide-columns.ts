// Lists that give each kind of income or cost, or each VAT rate, a column of its own.

import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { type Decimal, ONE, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData, widthOf } from '../../../../sheets/sheet.ts';
import { statedUnit } from '../../../../sheets/stated-unit.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { type BookEntryKind, type ExpenseCategory, SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { isCommissionEarned } from '../judged/unclear-entries.ts';
import { SHARED } from '../orders/kept-back.ts';
import { isUndone } from '../rows/row-meaning.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, synonymLookup } from './cells.ts';
import type { BookImportMapping } from './columns.ts';
import {
  AMOUNT_WITH_VAT,
  BOOK_IMPORT_DETECTION,
  datedHeadingsOf,
  detectBookImportLayout,
  EARNED,
  holdsVat,
  layoutOf,
  matchColumn,
  PRICE,
  sideOfVat,
} from './layout.ts';

/** A sheet with further columns; those above the headings stay as they are. */
export function withColumns(
  sheet: SheetData,
  headerRow: number,
  added: readonly { heading: string; cellOf: (row: Row) => Cell }[],
): SheetData {
  if (!added.length) return sheet;
  const width = widthOf(sheet.rows.slice(headerRow));
  const widened = (row: Row, at: number): Row =>
    at < headerRow
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column]),
          ...added.map(({ heading, cellOf }) => (at === headerRow ? heading : cellOf(row))),
        ];
  return { ...sheet, rows: sheet.rows.map(widened) };
}

export const numberIn = (cell: Cell | undefined): Decimal | null => readNumber(cell ?? null).value;
type AmountColumn = Pick<KindColumn, 'column' | 'isReturned'>;
export const valueIn = (row: Row, { column, isReturned }: AmountColumn): Decimal | null => {
  const value = numberIn(row[column]);
  return value && isReturned ? value.abs().neg() : value;
};
export const sumIn = (row: Row, columns: readonly AmountColumn[]): Decimal | null =>
  columns.reduce<Decimal | null>((sum, column) => {
    const value = valueIn(row, column);
    return value ? (sum ?? ZERO).plus(value) : sum;
  }, null);

/** Amounts are rounded to the kuruş. */
export const TOLERATED = 0.02;

export interface KindColumn {
  column: number;
  heading: string;
  /** None where only the user knows whether it was received or paid. */
  kind: BookEntryKind | null;
  category: ExpenseCategory | null;
  /** It stands beside what was received, but may be a cost: neither its heading nor its rows tell. */
  isGuessed?: true;
  /** It is part of a total behind which costs stand: a list of income that tells no more. */
  isSummed?: true;
  /** It stands behind costs, and nothing else tells that it is one. */
  isAssumed?: true;
  /** Totals or what is left prove its side. */
  isProven?: boolean;
  /** It is named like a cost in a list whose columns don't tell whether they were received or paid. */
  isLikeCost?: true;
  /** Its heading says that the VAT is in its amounts, and nothing in the list tells how much. */
  holdsVat?: true;
  /** Goods sent back and discounts lower what stands beside them. */
  isReturned?: true;
}

/** How something was paid: part of an amount, where there is one. */
export const PAID_BY =
  /^(?:nakit|pesin|pesinat\w*|kapora\w*|elden|kasa|banka(?:dan)?|(?:k |kredi |banka |kent )?kart(?:i|li)?|[a-z]{3,}kart|akbil|pos|havale|eft|veresiye|taksitli|acik hesap)$/;
const MEAL_CARD = /^(?:yemek (?:karti|ceki)|multinet|sodexo|pluxee|ticket|edenred|setcard)$/;
/** Nobody pays a cost so. Without other ways of payment beside them, the columns may be what these keep, or the staff's meals. */
export const PAID_TO_SHOPS = new RegExp(
  `${MEAL_CARD.source}|^(?:yemek ?sepeti|getir|(?:getir|trendyol|migros) yemek|paket (?:servis|siparis)i?|trendyol|hepsi ?burada|n11|amazon|cicek ?sepeti|pazarama)$`,
);
export const PAID_OR_SOLD = new RegExp(`${PAID_BY.source}|${PAID_TO_SHOPS.source}|^paket$`);
/** What isn't the amount of one kind: what it comes to, what is counted in it. */
export const NO_KIND =
  /%|\b(?:kdv\w*|stopaj\w*|tevkifat\w*|toplam(?!a(?:si)?\b)\w*|oran\w*|no|numara\w*|tarih\w*|tur|turu|tipi|adet|adedi|sayi\w*|miktar\w*|kod\w*|bakiye\w*|iade\w*|iskonto\w*|indirim\w*|kalan|fark\w*|kar|zarar|kazanc|sonuc\w*|matrah\w*|tutar|brut|net|(?<!\b(?:emlak|temizlik|cop|tasitlar|reklam) )vergi\w*|hedef\w*|eski|yas|yasi|teslim|birikmis|birikimli|kumulatif|butce\w*|plan\w*|tahmin\w*|beklenen|ortalama|masraf avans\w*|odenecek|(?<!\b(?:[a-z]{3,}[ea]|kasadan) )odenen(?! (?:maas|kira|prim))|(?<!\bkasadan )odeme|tahsil\w*|kesinti\w*|sira|seri|km|kilometre|litre|lt|kg|kilo|gram|gr|has|ayar|ton|metre|mt|desi|dakika|m2|kat|blok|daire\w*|yil|model(?: yili)?|ay|gun|hafta|saat|plaka(?! kira)|fiyat\w*|birim\w*|vade(?!li)\w*|(?<!\bbag )kur(?:u(?! \w)|lar|lari)?|sapma|gerceklesme|fire|(?<!\b(?!(?:arsa|hisse|ortak\w*|kar|daire|kat) )\w+ )pay\w*|kisi\w*|sefer\w*(?! (?:ucret|bedel)i)|yolcu\w*|borc\w*|alacak\w*)\b/;
/** Of how much or how many a row tells, or what a thing is worth that nobody sold: "Boy", "Son endeks", "Dava değeri". */
export const HOLDS_MEASURES =
  /(?:^| )(?:km|kilometre|litre|lt|kg|kilo|gram|gr|ton|tonaj|metre|mt|desi|dakika|m2|mesafe|boy|yas|yasi|model|(?:aidat|model) yili|kisi|yolcu|kelime|suresi|endeks|endeksi|sayaci|(?:dava|emlak|tasinmaz|arsa) degeri|arsa payi|(?:daire|kisi) basi(?:na)?|metrekare(?:si)?|yuzolcumu)$|^(?:(?:insaat|kullanim|oturum|daire|brut|net|toplam) )?alani?$/;
/** Of two nouns the last says what it is: "Tur geliri" is no number of tours. What compares or adds up keeps its say. */
const COMPARED =
  'toplam|hedef|planlanan|butce\\w*|tahmin\\w*|beklenen|ortalama|birikmis|birikimli|kumulatif|onceki|gecen|adet|ay|yil|gun|hafta|brut|net|kdv\\w*|matrah|stopaj\\w*|iade|bakiye|sonuc|oran|fark\\w*';
/** "Litre satışı" may be how much was sold. */
const MEASURED = 'plan|eski|litre|lt|kg|ton|metre|gram|km|iskonto\\w*|indirim\\w*|kalan|birim|kur';
const HEAD = '(?:\\w+ )+(?=(?:gelir|satis|gider|masraf|alim|alis|maas)(?:i|leri|lari)$)';
const TOLD_BY_HEAD = new RegExp(`^(?!.*\\b(?:${COMPARED}|${MEASURED})\\b)${HEAD}`);
export const MAYBE_TOLD_BY_HEAD = new RegExp(`^(?!.*\\b(?:${COMPARED})\\b)${HEAD}`);
/** "Daire 3" over amounts is what that flat paid: a rent or its dues. */
const NUMBERED_FLAT = /^(?:daire|kat|blok|no|ev|konut|dukkan) ?(?:\d{1,3}|[a-z])$/;
const PLACED_FLAT = /^((?:[a-z]+ ){1,2})(?:daire|ev|konut|dukkan|villa|yazlik)(?:si|i)?$/;
/** So is "Moda Daire", but not "Elektrik Dükkân". */
export function isFlat(text = ''): boolean {
  const place = PLACED_FLAT.exec(text)?.[1]?.trim();
  return (
    NUMBERED_FLAT.test(text) ||
    (place !== undefined &&
      !NO_KIND.test(place) &&
      !kindNamed(place) &&
      !synonymLookup(CATEGORY_SYNONYMS, place) &&
      !isOrdinaryCost(place))
  );
}
/** "Daire kirası", "Moda konut kirası": no business pays it, unless somebody who works there lives in it. */
export const OF_A_HOME =
  /^(?:(?:kat|blok)(?:lar)?|(?!.*\b(?:personel|calisan|isci|usta|sofor|lojman|ofis|buro)).*\b(?:daire|ev|konut)(?:si|i|ler|lar)?)(?: \d{1,2})? kira(?:si|lari)?$/;
const LET_BY_TRADER = new RegExp(`^(?!(?:ev|evin|evimin)\\b)(?:kiraci(?: |$)|${OF_A_HOME.source.slice(1)})`);
const HOME = /\b(?:daire|kat|blok)(?:si|i|ler|lar|leri|lari)?(?: no)?(?: (?:\d{1,3}|[a-z]))?(?: |$)/g;
/** "Moda Daire Kirası", "Kira (üst kat)": of which home a rent or dues are, they are money. */
export const withoutHome = (text: string): string =>
  /\b(?:kira|aidat)(?:i|si|lari)?\b/.test(text) ? text.replace(HOME, '').trim() : text;
/** Only a list of assets tells it. */
const DEPRECIATED = /\bbirikmis amortisman/;
export const TURNOVER =
  /^(?:(?:gunluk |aylik |genel |toplam )?ciro(?:su)?|taksimetre(?: tutari)?|(?:gunluk|aylik|toplam) hasilat)$/;
const SUMMED = /^(?:toplam|genel|gunluk|haftalik|aylik) /;
/** Who pays for fuel and roads and lists no other turnover earns the freight; who sells something pays it. */
const FREIGHT =
  /^(?:navlun|(?:sefer|tasima|nakliye|yuk|hafriyat)(?= (?:bedel|ucret)i$))(?: (?:bedeli|ucreti|tutari))?$/;
const FOR_THE_ROAD = /^(?:mazot|motorin|yakit|akaryakit|hgs|ogs|otoyol)\b/;
/** "Satış matrahı" is what was sold. */
const SIDES_BASE =
  /^((?:\w+ )?(?:satis|alis|alim|gelir|gider|masraf|hasilat)\w*)(?: (?:tutari|bedeli))? (?:matrahi?|kdv haric|kdvsiz)$/;
const SIDES_RATE = /\b(?:satis|alis|alim)\b.*%|%.*\b(?:satis|alis|alim)\b/;
const OF_SIDE =
  /^(?:(?:mal|emtia|urun) )?(?:satis|alis|alim)(?:i|lar|lari)?(?: tutari)?(?: kdv (?:haric|dahil))?$/;
const AT_RATE = new RegExp(`(?:% ?(?:${VAT_RATES.join('|')})|\\b(?:${VAT_RATES.join('|')}) ?%)(?!\\d)`);
export const OF_MONTH = /^(?:(?:ait oldugu|vergi|vergilendirme) )?(?:ay|aylar|donem|donemi|ay yil|yil ay)$/;
/** Whose payments a list holds: a flat's fuel money is received, not paid. */
export const PAYER =
  /^(?:ogrenci|kursiyer)(?: |$)|^(?:daire\w*|bagimsiz bolum)(?: no)?$|^(?:(?:kat )?malik|sakin)\w*$|^uye(?! isyeri)\w*|^kiraci\w*|^bagisci\w*|^(?:adi?|isim) soyadi?$|^kimden/;
const LANDLORD = /^(?:kiraci|tasinmaz|gayrimenkul)/;
/** Whose fee a list holds. */
const CLIENT = /^(?:hasta|muvekkil|danisan|ogrenci|kursiyer)(?: (?:adi?|isim)\b.*)?$/;
/** A client gives it for what his case will cost; a building collects it. */
const FOR_OUTLAYS = /^(?:gider|harc)\w* avans/;
/** Whoever lists them beside a price was paid it. */
const CUSTOMER = /^(?:musteri|guzergah|yukleme)(?: |$)/;
export const OWN_PRICE =
  /^(?:(?:alinan|is|isin|hizmet|montaj|tamir|onarim|servis|sefer|tedavi|muayene) )?(?:ucret|bedel)i?$|^fatura (?:tutar|bedel)i$/;
/** Whose treatment an institution pays. */
const PATIENTS = /\b(?:muayene\w*|hasta\w*|klinik|poliklinik|tedavi|recete\w*|ameliyat)\b/;
/** Nobody earns them beside what he sells. */
/** A paper earns it; behind all that a shop sold, or behind its costs, it is one of them. */
const ADVERTISED = /^(?:reklam|ilan)\b/;
const ALL_SOLD = /^(?:toplam )?satis(?:lar|lari)?$/;
const isAllSoldOrSpent = (one: KindColumn): boolean => {
  const text = normalizeImportText(one.heading);
  return !isIncome(one) || ALL_SOLD.test(text) || TURNOVER.test(text);
};
const PLAIN_COST =
  /\bodenen$|^(?:mazot|kargo|hgs|ogs|otoyol|kopru|noter)\b|^(?:faturalar|fatura tutari|muhtasar)$|^(?:\w+ )?(?:kalfa|usta|sofor|isci(?!lik)|eleman|garson|sekreter|cirak|muavin|hemsire|asistan|temizlikci|kapici|bekci|antrenor|hostes)\w*(?: payi)?$|^(?:hekim|doktor|egitmen|ogretmen|avukat|kuafor|berber|estetisyen|manikurcu) payi$/;
/** What a tenant pays beside the rent, or his landlord: only his user knows. All else of a flat is its owner's cost. */
const USED_BY_TENANT = /\b(?:aidat|yakit|isinma|dogalgaz|elektrik|su|internet|depozito|gecikme|faiz)\w*/;
/** An insurance pays for a damage, "kiralama" doesn't say whether something is let or rented, nor "Kurs ücreti" who was taught. */
const MAY_BE_RECEIVED =
  /^(?:(?:ozel )?ders|kurs|etut|seans|antrenman|uyelik|giris|masaj|servis)\w* ucret\w*$|\bkiralama(?:si)?(?: (?:hizmet|bedel|ucret|komisyon)\w*)?$|\b(?:sigorta|kasko|hasar)\w* (?:tazminat|odeme)\w*$|\b(?:promosyon|tesvik|destek|destegi|hibe|odul|iadesi)\w*$/;
export const TRADE = /^(?:(?:gunluk|aylik|toplam) )?(?:satis(?:lar)?|ciro|hasilat)$/;
const LET_BY_CLUB =
  /^(?!(?:dernek|kulup|ofis|buro|bina|merkez|lokal|arac|saha|depo)\b)\w.* kira(?:si|lari)?$/;
/** A hall or a printer may as well be hired: beside dues that say they are income, only this is surely let. */
const LET_BY_OWNER =
  /^(?:baz istasyonu|cati|teras|reklam|pano|kantin|bufe|kafe|cafe|kafeterya|cay ocagi|dukkan|otopark|kapici dairesi|atm)\b/;
const DUES = /\b(?:aidat|bagis)(?:i|lar|lari)?$/;
const SAYS_SOLD = /\w (?:satis|ciro|hasilat)(?:i|su|lari)?$/;
const NOTHING_SOLD = /^(?:gunluk )?kazanc$|^(?:toplanan )?aidat(?:lar|i|lari)?(?: gelir(?:i|leri))?$/;
const USED_UP = /^(?:un|maya|hammadde|deterjan|poset|ambalaj)\b/;
/** Who sells oil may wash cars as well; a taxi and a building don't. */
const SERVED = /^(?:temizlik|yikama|tamir|bakim|asansor)\b/;
const RENT = /\bkira(?:si|lari)?(?: (?:geliri|gelirleri|bedeli|tutari))?$/;
const RENT_PAID = /\bkira(?:si|lari)?(?: (?:bedeli|tutari))?$/;
const A_HOME = /^(?:daire|ev|konut|mulk)(?: (?:no|adi))?$/;
const MEMBER = /^(?:daire|bagimsiz bolum|(?:kat )?malik|sakin|uye(?! isyeri))/;

/** Whether a column holds amounts and nothing else. */
export function holdsAmounts(rows: readonly Row[], column: number): boolean {
  const cells = rows.map((row) => row[column] ?? null).filter((cell) => cellText(cell).replace(/^-$/, ''));
  // "01" is a code, and eleven digits are somebody's number.
  return (
    cells.length > 0 &&
    cells.every((cell) => readNumber(cell).value && !/^0\d+$|^\d{10,}$/.test(cellText(cell)))
  );
}

const LONGEST_BILL = 1_000_000;

/** "Belge" or "Sipariş" may hold the documents' running numbers. */
function countsUp(rows: readonly Row[], column: number, heading: string): boolean {
  if (/^(?:belge|siparis|evrak|islem)$/.test(heading)) return true;
  if (kindNamed(heading) || synonymLookup(CATEGORY_SYNONYMS, heading)) return false;
  const numbers = rows.flatMap((row) => (row.some(namesTotal) ? [] : (numberIn(row[column]) ?? [])));
  // The newest may stand first.
  return (
    numbers.length > 1 &&
    [ONE, ONE.neg()].some((step) =>
      numbers.every((number, at) => at === 0 || number.minus(numbers[at - 1] ?? ZERO).eq(step)),
    )
  );
}

/** "Ağırlık", "Araç Sınıfı" and "Terminal" over whole numbers. */
const MEASURED_WHOLE =
  /(?:^| )(?:agirlik|agirligi|ebat|ebati|sure|suresi|sure (?:dk|dakika|saat|gun)|sinif|sinifi|terminal|irsaliye|hacim|m3)$/;
/** They may as well be what was sold there or of that. */
const MAYBE_MEASURED =
  /^(?:sayac|koli|palet|cuval|puan|sube|gise|kapi|bolge|istasyon|cihaz|masa|hat|guzergah)$/;
const FEW = 100;
/** A minibus drives the same one each day. */
const LINE = /^(?:hat|guzergah)$/;
const MOST_LINES = 1000;
/** How many there were, unless it is what they came to. */
const BILLS = /^adisyon(?:lar)?$/;
const LEAST_BILL = 10;

const GIVEN_AWAY = /^ikram(?:lar)?(?: (?:edilen|tutari?|bedeli?|toplami?))?$/;
const OF_CAFE = /^(?:adisyon|masa|kuver|garson|paket|kahvalti|mutfak|icecek)/;

/**
 * What a café gave away was bought already, and nobody paid for it. Beside the costs of an office it may be the tea that its
 * visitors got.
 */
export const isGivenAway = (text: string, headings: readonly string[]): boolean =>
  GIVEN_AWAY.test(text) &&
  headings.some(
    (one) => TURNOVER.test(one) || PAID_BY.test(one) || SALES_KINDS.some((kind) => kind === kindNamed(one)),
  ) &&
  (headings.some((one) => OF_CAFE.test(one)) ||
    !headings.some(
      (one) =>
        one !== text &&
        (COST_NAMED.test(one) || synonymLookup(CATEGORY_SYNONYMS, one) || isOrdinaryCost(one)),
    ));

/** Numbers of a column by which nobody paid: measures and codes, which their figures tell from money. */
export function holdsWholeMeasures(rows: readonly Row[], column: number, heading: string): boolean {
  const isMeasured = MEASURED_WHOLE.test(heading);
  if (!isMeasured && !MAYBE_MEASURED.test(heading) && !BILLS.test(heading)) return false;
  const numbers = rows.flatMap((row) => (row.some(namesTotal) ? [] : (numberIn(row[column]) ?? [])));
  if (BILLS.test(heading)) {
    const isSmall = (row: Row) =>
      row.some(
        (cell) => !readDate(cell) && numberIn(cell)?.gte((numberIn(row[column]) ?? ZERO).times(LEAST_BILL)),
      );
    return (
      numbers.every((number) => number.isInteger()) &&
      rows.every((row) => row.some(namesTotal) || isSmall(row))
    );
  }
  // A counter only goes on.
  const isRunning = numbers.every((number, at) => number.gte(numbers[at - 1] ?? ZERO));
  const isLine =
    LINE.test(heading) &&
    numbers.length > 1 &&
    numbers.every((number) => number.eq(numbers[0] ?? ZERO) && number.lt(MOST_LINES));
  return (
    numbers.every((number) => number.isInteger()) &&
    (isMeasured || isLine || numbers.every((number) => number.lt(FEW)) || (numbers.length > 2 && isRunning))
  );
}

const MOST_COUNTED = 10;
const LEAST_PRICE = 500;

/** "Seans" beside fees is how many there were. */
function isCount(rows: readonly Row[], column: number, heading: string): boolean {
  if (kindNamed(heading) || synonymLookup(CATEGORY_SYNONYMS, heading)) return false;
  const dated = rows.filter((row) => !row.some(namesTotal) && numberIn(row[column])?.isZero() === false);
  return (
    dated.length > 0 &&
    dated.every((row) => {
      const number = numberIn(row[column]) ?? ZERO;
      return (
        number.isInteger() &&
        number.lt(MOST_COUNTED) &&
        row.some((cell) => numberIn(cell)?.gt(LEAST_PRICE) && !readDate(cell))
      );
    })
  );
}

/** "Özel Tur" and "Sefer" over large amounts are what they brought, neither a type nor how many there were. */
const DRIVEN = /\b(?:tur|sefer)(?:u|i|lar|ler|lari|leri)?\b/;
const arePrices = (rows: readonly Row[], column: number): boolean =>
  rows.every((row) => {
    const amount = numberIn(row[column]);
    return !amount || amount.isZero() || amount.gte(LEAST_PRICE);
  });

/** "Telefon" is a number to call or the bill for it. */
const holdsPhoneNumbers = (rows: readonly Row[], column: number, heading: string): boolean =>
  /\b(?:tel|telefon|gsm|cep)\b/.test(heading) &&
  rows.some((row) => numberIn(row[column])?.gt(LONGEST_BILL) && !row.some(namesTotal));

/** By a receipt's number nothing is multiplied: 100 of the second receipt make no 200. */
const NUMBERED = /\b(?:no|numara\w*|sira|seri|makbuz|fis|belge|evrak|fatura|kod\w*)\b/;
const NAMED_INCOME = /\bgelir(?:i|ler|leri)?$/;

/** Whether it is a quantity or a price: with another column it makes a third. */
function isFactor(rows: readonly Row[], column: number, headings: readonly string[]): boolean {
  // 100 of advertising times 10 of VAT are a sale of 1.000 by chance.
  const isMoney = (at: number) =>
    [NAMED_COST, NAMED_INCOME, /\bkdv\b(?!.*\boran)/].some((money) => money.test(headings[at] ?? ''));
  if (isMoney(column)) return false;
  const filled = rows.filter((row) => !row.some(namesTotal) && numberIn(row[column])?.gt(0));
  const others = [...headings.keys()].filter((other) => other !== column);
  const isProduct = (by: number, whole: number) =>
    filled.every((row) => {
      const [one, factor, product] = [column, by, whole].map((at) => numberIn(row[at]));
      return (
        one && factor?.gt(ONE) && product?.gt(one) && one.times(factor).minus(product).abs().lte(TOLERATED)
      );
    });
  return (
    filled.length > 0 &&
    others.some(
      (by) =>
        !isMoney(by) &&
        !NUMBERED.test(headings[by] ?? '') &&
        others.some((whole) => whole !== by && isProduct(by, whole)),
    )
  );
}

/** What a bank or a platform keeps of the takings. */
const CHARGES = /^(pos|banka|kart|platform|komisyon|kargo|reklam) kesinti(?:si|leri)?$/;
/** Not what is withheld for the state or from a wage. */
const CHARGED =
  /^(?!.*\b(?:vergi|stopaj|gv|gelir|kdv|damga|sgk|bag ?kur|prim|yasal|maas|personel|avans|icra|toplam|fire)\b)(\w+(?: \w+)?) kesinti(?:si|leri)?$/;

/** Documents come in and go out; "Müşteriden alınan" is money. */
const MOVED = /\w (?:alinan|verilen|gelen|giden)\b|^(?:alinan|verilen|gelen|giden) (?!fatura)/;
/** What an institution pays for patients is no premium. */
const FROM_INSTITUTION = /^(?:sgk|kurum|sigorta)(?: ?[dt]an)? (?:gelen|alinan|yatan)\b/;
const kindOfColumn = (text: string): BookEntryKind | null => {
  if (FROM_INSTITUTION.test(text)) return 'gelir';
  const kind = kindNamed(text);
  // A gift that was made is no income, and who pays a plain fine depends on what stands beside it.
  if (/ verilen$|^ceza(?:si|lar|lari)?$/.test(text)) return null;
  if (CHARGES.test(text)) return 'gider';
  if (/\w ciro(?:su)?$/.test(text)) return 'emtia_satis';
  if (/\w alim$/.test(text)) return kindNamed(`${text}i`);
  return kind === 'gelir' || !MOVED.test(text) ? kind : kindNamed(text.replace(MOVED, ' '));
};

/** "İşyeri kirası (brüt)", "Dükkan brüt kira": the rent with the tax that its tenant keeps. */
const rentOf = (text: string, headings: readonly string[] = []): string =>
  (headings.some((one) => /\bbrut\b/.test(one)) ? text : text.replace(/^(\w+) net (?=kira)/, '$1 ')).replace(
    /^(\w+(?: \d{1,2})?) (?:brut (kira(?:si|lari)?)|(kira(?:si|lari)?) brut)$/,
    '$1 $2$3',
  );

/** Ends the heading of what had its VAT taken out, and of that VAT: a space that nobody sees, and no text that is read has. */
export const WITHOUT_VAT = '\u00a0';

/** Proving them takes many looks at each row, and each step of an import asks for them. */
const provenColumns = new WeakMap<readonly Row[], ReadonlyMap<number, readonly KindColumn[]>>();

/** The columns of a list that hold a kind of income or cost each: some name it, the others stand among them. */
export function kindColumns(rows: readonly Row[], headerRow: number): readonly KindColumn[] {
  const known = provenColumns.get(rows);
  const found = known?.get(headerRow) ?? withVatOfTotal(rows, headerRow, findAlsoWithVat(rows, headerRow));
  provenColumns.set(rows, new Map([...(known ?? []), [headerRow, found]]));
  return found;
}

/** "(KDV Dahil)", "KDV’li", "KDV’siz" */
export const VAT_REMARK =
  /\s*[(/-]?\s*\bkdv(?:\s+(?:(d[aâ]h[iİ]l)|har[iİ][cç])|\s?['’]?\s?(?:(l[iıİ])|s[iıİ]z))(?!\p{L})\s*\)?\s*/iu;

/** A heading without what it adds of its VAT: "Ciro (KDV Dahil)" is a turnover. */
export const nounOf = (heading: Cell = null): string =>
  normalizeImportText(cellText(heading).replace(VAT_REMARK, ' '));

/** A heading with another noun, which goes on saying that its VAT is in it. */
export const withNoun = (heading: Cell = null, noun: string): string =>
  holdsVat(heading) ? `${noun} (KDV dahil)` : noun;

/** What says so, or comes to no more than a total "KDV dahil", has the VAT in it. */
function withVatOfTotal(rows: readonly Row[], headerRow: number, found: KindColumn[]): KindColumn[] {
  const headings = rows[headerRow] ?? [];
  const { vat, vatRate } = layoutOf(headings, headerRow).mapping;
  // Of a list without sides its user tells that it is of income.
  const own = found.filter((one) => !isAdded(one));
  const earned = own.filter((one) => !one.kind || isIncome(one));
  const summed = earned.length ? earned : own;
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const isWhole = (column: number) =>
    found.every((one) => one.column !== column) &&
    below.some((row) => numberIn(row[column])?.gt(0)) &&
    below.every((row) => (numberIn(row[column]) ?? ZERO).eq(sumIn(row, summed) ?? ZERO));
  if (vat !== undefined || vatRate !== undefined) return found;
  const isOfWhole = headings.some((heading, column) => holdsVat(heading) && isWhole(column));
  const isToldApart = (one: KindColumn) =>
    headings.some((heading) => sideOfVat(heading) === (isIncome(one) ? 'sales' : 'costs'));
  return found.map((one) =>
    (isOfWhole && summed.includes(one)) || (holdsVat(one.heading) && !isToldApart(one))
      ? { ...one, holdsVat: true }
      : one,
  );
}

/**
 * Takings that only "Z Toplamı (KDV Dahil)" tells aren't lost beside the costs. "Satış (KDV Dahil)" tells its side as "Satış"
 * does, where no other column is the amount or its VAT.
 */
function findAlsoWithVat(rows: readonly Row[], headerRow: number): KindColumn[] {
  const found = findKindColumns(rows, headerRow);
  const headings = rows[headerRow] ?? [];
  const own = found.filter((one) => !isAdded(one));
  const { amount = -1, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  const isTaxTold = vat !== undefined || vatRate !== undefined;
  if (own.some(isIncome) || (!own.length && isTaxTold)) return found;
  const bare = headings.map((cell) =>
    typeof cell === 'string' ? cell.replace(VAT_REMARK, ' ').trim() : cell,
  );
  if (bare.every((cell, column) => cell === headings[column])) return found;
  const all = findKindColumns(rows.with(headerRow, bare), headerRow);
  const isTold = (one: KindColumn) => !isAdded(one) && (own.length ? isIncome(one) : isKnown(one));
  const kinds = all.filter((one) => !isAdded(one));
  // "Tutar" may be what was added of them.
  const isOther =
    !own.length &&
    amount >= 0 &&
    !isAdded({ heading: cellText(headings[amount]) }) &&
    rows.slice(headerRow + 1).some((row) => !(sumIn(row, kinds) ?? ZERO).eq(numberIn(row[amount]) ?? ZERO));
  if (isOther || !all.some(isTold)) return found;
  return all.map((one) => {
    const heading = cellText(headings[one.column]);
    return VAT_REMARK.exec(heading)?.slice(1).some(Boolean)
      ? { ...one, heading, holdsVat: true }
      : { ...one, heading };
  });
}

/**
 * "Satış %1" and "Satış %20" are what was sold where a list has no VAT, and no "Satış" of which they may be parts.
 */
function withoutRates(headings: readonly string[]): readonly string[] {
  if (headings.some((text) => /\b(?:matrah|vergi|kdv(?! (?:haric|dahil)))/.test(text))) return headings;
  const whole = headings.filter((text) => !AT_RATE.test(text));
  const isWhole = (kind: BookEntryKind) =>
    whole.some((text) => kindNamed(text) === kind || (SALES_KINDS.includes(kind) && TURNOVER.test(text)));
  return headings.map((text) => {
    const side = text.replace(AT_RATE, ' ').replace(/ +/g, ' ').trim();
    const kind = side !== text && OF_SIDE.test(side) ? kindNamed(side) : null;
    return kind && !isWhole(kind) ? side : text;
  });
}

/** Of a building, an office or a shop; what members, pupils or flats owe is received. */
export const DUES_OF_PLACE =
  /^(?!.*\b(?:uye\w*|ogrenci|kursiyer|veli|sporcu|kurs|giris|daire|sakin|malik|toplanan|alinan|gelen|geciken|tahsil|20\d\d)\b)(?:[a-z]+ ){0,3}aidat(?:i|lar|lari)?$/;
const PAID_BY_OFFICES: readonly (ExpenseCategory | null)[] = [
  'kira',
  'personel',
  'sgk',
  'enerji_iletisim',
  'danismanlik',
];

/**
 * An office pays "Aidat" behind its rent, and a landlord is paid both: where no other column is told to be received, or
 * "Toplam" adds the dues to what an office pays, only the user knows the side of all.
 */
function areDuesOpen(headings: readonly string[]): boolean {
  const dues = headings.findIndex((text) => DUES_OF_PLACE.test(text));
  const isCost = (text: string) => PAID_BY_OFFICES.includes(synonymLookup(CATEGORY_SYNONYMS, text));
  return (
    dues >= 0 &&
    (headings.slice(0, dues).some((text) => /\bkira(?:si|lari)?$/.test(text)) ||
      (headings.some((text) => ROW_TOTAL.test(text)) && headings.some(isCost))) &&
    headings.every(
      (text) =>
        DUES_OF_PLACE.test(text) ||
        !(
          PAYER.test(text) ||
          LANDLORD.test(text) ||
          OWES.test(text) ||
          isFlat(text) ||
          OF_A_HOME.test(text) ||
          A_HOME.test(text) ||
          COST_NAMED.test(text) ||
          /\btahsil/.test(text) ||
          SALES_KINDS.some((kind) => kind === kindNamed(text))
        ),
    )
  );
}

function findKindColumns(rows: readonly Row[], headerRow: number): KindColumn[] {
  const headings = withoutRates(Array.from(rows[headerRow] ?? [], normalizeImportText));
  const own = headings.filter((_, column) => !isAdded({ heading: cellText(rows[headerRow]?.[column]) }));
  const below = rows.slice(headerRow + 1).filter((row) => !isUndone(row));
  const hasRates = headings.some((text) => SIDES_RATE.test(text));
  const isWayToPay = (text: string) =>
    PAID_BY.test(text) ||
    (PAID_OR_SOLD.test(text) && headings.some((other) => PAID_BY.test(other.replace(/ tutari$/, '')))) ||
    // Beside its turnover a café's meal cards are part of that.
    (MEAL_CARD.test(text) && headings.some((other) => TRADE.test(other)));
  const isOfAssets = headings.some((text) => DEPRECIATED.test(text));
  const hasClients = headings.some((text) => CLIENT.test(text));
  const bases = new Set(headings.filter((text) => SIDES_BASE.test(text)).map(kindNamed));
  const sold = headings.findIndex(
    (text) => EARNED.test(text) || TURNOVER.test(text) || kindNamed(text)?.startsWith('emtia'),
  );
  const sells = sold >= 0;
  const isPriced =
    headings.some((text) => CUSTOMER.test(text)) && !headings.some((text) => /^navlun/.test(text));
  const priceName = hasClients ? /\bucreti?$/ : isPriced ? OWN_PRICE : null;
  const price = headings.findIndex((text) => priceName?.test(text));
  // Behind what was sold it may be what that cost.
  const fee = hasClients || !sells || price < sold ? price : -1;
  const isHaulier = !sells && headings.some((text) => FOR_THE_ROAD.test(text));
  // Whoever lists his tenants or properties is paid the rent.
  const hasOpenDues = areDuesOpen(own);
  // "Kiracı Ali" over amounts beside sales is a flat that a shopkeeper lets.
  const namesTenant = headings.some(
    (text, column) => LANDLORD.test(text) && !(sells && holdsAmounts(below, column)),
  );
  const isLandlord = !hasOpenDues && (namesTenant || isPaidRents(own));
  const named = headings.flatMap((text, column) =>
    text &&
    !OF_MONTH.test(text) &&
    !isWayToPay(text.replace(/ tutari$/, '')) &&
    !HOLDS_MEASURES.test(text) &&
    !NO_KIND.test(
      withoutHome(hasRates ? text : rentOf(text, headings).replace(SIDES_BASE, '$1'))
        .replace(/ tutari$/, '')
        .replace(TOLD_BY_HEAD, '')
        .replace(DRIVEN, (driven) => (arePrices(below, column) ? '' : driven))
        // Of several flats each has a column.
        .replace(/^(?:(?:daire|kat|blok|no) ?\w{1,3}|\w blok) (?=(?:kira|aidat)(?:si|lari)?$)/, '')
        .replace(/.+/, (flat) => (isFlat(flat) ? '' : flat))
        .replace(/^toplam (?=(?:hasilat|ciro)$)/, '')
        .replace(/^toplam (?=(?:satis|gelir|gider|masraf|alis)(?:lar|ler|i)?$)/, (total) =>
          isLoneTotal(text, own) ? '' : total,
        )
        .replace(/^((?:kira|dukkan|magaza|is ?yeri|ofis|buro|depo)(?: ?\d{1,2})?) brut$/, '$1')
        // Without its tax, which stands beside it.
        .replace(/^(?:net )?kira(?: net)?$/, (net) =>
          headings.some((one) => /\bbrut\b/.test(one)) ? net : 'kira',
        )
        // The tax that was withheld from one's own rent or wages.
        .replace(/\bstopaj\w* (?=gideri$)/, '')
        .replace(/^brut (?=kira$)/, (gross) => (headings.some((one) => EARNED.test(one)) ? '' : gross))
        // Not what is withheld for the state.
        .replace(CHARGED, '$1')
        .replace(/^(?:kur|vade|fiyat) farki (geliri|gideri)$/, '$1')
        // Before returns and commissions it is what was sold, unless "Satış" stands beside it.
        .replace(/^brut ((?:satis|ciro|gelir)\w*)$/, (gross, sold) =>
          headings.includes(sold) ? gross : sold,
        ),
    ) &&
    !uncountedBy(text) &&
    !isGivenAway(text, headings) &&
    !(hasClients && FOR_OUTLAYS.test(text)) &&
    // Of a price it may have come, and beside sales it may be what was bought: only its user knows.
    !(text === 'alinan' && headings.some((one) => PRICE.test(one))) &&
    // The book is kept in lira.
    (currencyOfHeading(cellText(rows[headerRow]?.[column])) ?? 'TRY') === 'TRY' &&
    // "Satış tutarı" beside its base has the VAT in it.
    (SIDES_BASE.test(text) || !bases.has(kindNamed(text))) &&
    !matchColumn(text, false) &&
    // Of what an asset cost only the year's share is an expense.
    (!isOfAssets || text.includes('amortisman')) &&
    holdsAmounts(below, column) &&
    !holdsPhoneNumbers(below, column, text) &&
    !countsUp(below, column, text) &&
    !holdsWholeMeasures(below, column, text) &&
    !isCount(below, column, text) &&
    !isFactor(below, column, headings)
      ? [
          {
            column,
            heading: cellText(rows[headerRow]?.[column]),
            ...(hasOpenDues && DUES_OF_PLACE.test(text)
              ? { kind: null, category: 'diger' as const }
              : column === fee || isCommissionEarned(text)
                ? { kind: 'gelir' as const, category: null }
                : {
                    kind:
                      TURNOVER.test(text.replace(/ tutari$/, '')) ||
                      isFlat(text) ||
                      (isHaulier && FREIGHT.test(text)) ||
                      (isLandlord && RENT_PAID.test(rentOf(text)))
                        ? ('gelir' as const)
                        : sells && FREIGHT.test(text)
                          ? ('gider' as const)
                          : kindOfColumn(text),
                    // A jeweller and a garage are paid for theirs.
                    category:
                      text === 'iscilik' || MAY_BE_RECEIVED.test(text)
                        ? null
                        : synonymLookup(CATEGORY_SYNONYMS, text),
                  }),
          },
        ]
      : [],
  );
  const prices = new Set(headings.map((_, column) => receivedOf(below, column, headings)));
  const priced = named.map((one) =>
    prices.has(one.column) && !one.kind ? { ...one, kind: 'gelir' as const, category: null } : one,
  );
  const taken = withTakings(below, priced, headings, rows[headerRow] ?? []);
  const parts = withoutPartners(below, withoutSplit(below, taken, headings)).filter(
    (one) =>
      (isFlat(headings[one.column]) || !isLeftOf(below, one, named, headings)) &&
      !isInstalment(below, one, headings) &&
      !isPaidPart(below, one, named, headings) &&
      !isTillBalance(below, one, headings),
  );
  const candidates = toldByResult(
    below,
    toldByTotals(below, withNamedTotals(rows, headerRow, parts), headings),
    headings,
  );
  if (!candidates.some(isKnown)) return [];
  // What the list's own bills come to stands in rows that name nobody.
  const isPaidBy = (payer: RegExp, { column }: { column: number }) =>
    // Of a flat's rent an agent or a bank keeps it.
    !/\bkomisyon\w*(?: gideri)?$/.test(headings[column] ?? '') &&
    below.some(
      (row) =>
        !row.some(namesTotal) &&
        !(numberIn(row[column]) ?? ZERO).isZero() &&
        headings.some(
          (heading, at) =>
            payer.test(heading) &&
            // "Daire 1" isn't a column of names, nor "Öğrenci sayısı".
            !/\d|\b(?:sayi|aded|mevcu)/.test(heading) &&
            cellText(row[at]) &&
            !candidates.some((other) => other.column === at),
        ),
    );
  const isOneSided = candidates.every(({ kind }) => !kind);
  const isOpenDues = ({ column }: KindColumn) => hasOpenDues && DUES_OF_PLACE.test(headings[column] ?? '');
  const earned = candidates.filter(
    (one) => isIncome(one) && !isAdded(one) && headings[one.column] !== 'aidat',
  );
  const ownersCosts = earned.every(({ column }) => RENT.test(headings[column] ?? ''))
    ? candidates.filter(
        (one) =>
          earned.length &&
          !one.isProven &&
          !isIncome(one) &&
          !USED_BY_TENANT.test(headings[one.column] ?? ''),
      )
    : [];
  const found: KindColumn[] = [];
  const mayBeLet = new Set<number>();
  for (const one of candidates) {
    const before = found.at(-1);
    // "Kermes" behind "Aidat" was received, too, and "Hizmet" before "Ürün satışı"; "Yıkama" behind "Gelir" was not.
    const beside = before ?? candidates.find(isKnown);
    const isOwners = ownersCosts.includes(one);
    const goesOn =
      !one.category &&
      !isOwners &&
      !PLAIN_COST.test(headings[one.column] ?? '') &&
      !/^(?:kasadan |odemeler$|tediye|cikis|cikan)/.test(headings[one.column] ?? '') &&
      // Beside what it sold in all stands what a shop bought: its flour, its wholesaler.
      !(isOrdinaryCost(headings[one.column] ?? '') && beside && isOfTrade(beside)) &&
      // A turnover has all that was earned.
      !(beside && TURNOVER.test(headings[beside.column] ?? '')) &&
      beside &&
      isIncome(beside) &&
      !isPlain(beside) &&
      // Behind a day's takings stands what was spent.
      !TAKEN_BY.test(headings[beside.column] ?? '');
    const isReadAsCost = one.heading.endsWith(READ_AS_COST);
    const isReceived =
      !isOwners &&
      !isReadAsCost &&
      !(SHARED.test(headings[one.column] ?? '') && PLAIN_COST.test(headings[one.column] ?? '')) &&
      isPaidBy(PAYER, one);
    const ownKind = isReceived || goesOn ? ('gelir' as const) : ('gider' as const);
    // A flat's late charge and its share of an expense are received as well, unless what is left of the row proves a cost.
    const isTheirs =
      !one.isProven &&
      !isReadAsCost &&
      isPaidBy(MEMBER, one) &&
      !isPlain(one) &&
      !/\b(?:alis|alim|odeme)/.test(headings[one.column] ?? '');
    // No asset is bought as a "Demirbaş payı".
    const isShare =
      (one.kind === 'demirbas' && /\b(?:payi|katilim\w*|avansi)$/.test(headings[one.column] ?? '')) ||
      // Nor does a building pay an advance for fuel beside the dues that it collects.
      (one.category !== 'personel' &&
        headings.some((text) => /^aidat/.test(text)) &&
        /\bavansi$/.test(headings[one.column] ?? ''));
    const told = (isTheirs && one.kind) || isShare ? 'gelir' : one.kind;
    const next = candidates.find((other) => other.column > one.column && !isAdded(other));
    // A canteen's rent between gifts and a fair is received like them.
    const isBehindIncome = one.category === 'kira' && !told && before !== undefined && isIncome(before);
    const isOfClub =
      isBehindIncome &&
      LET_BY_CLUB.test(headings[one.column] ?? '') &&
      DUES.test((headings[before.column] ?? '').replace(/ gelir(?:i|leri)$/, ''));
    // Beside his own shop somebody may let a flat; whose own home he rents is asked apart.
    const isOfHome = one.category === 'kira' && !told && LET_BY_TRADER.test(headings[one.column] ?? '');
    const isRent =
      isOfHome ||
      (isBehindIncome && next !== undefined && isIncome(next)) ||
      (isOfClub &&
        (DUES.test(headings[before.column] ?? '') || LET_BY_OWNER.test(headings[one.column] ?? '')));
    // Its hall may be hired or let.
    if (isOfClub && !isRent) mayBeLet.add(one.column);
    // A landlord's flat owes dues, a doctor his chamber, and a shop gives to its school.
    const isOwedBesides =
      !one.isProven &&
      !isReceived &&
      isIncome(one) &&
      DUES.test(headings[one.column] ?? '') &&
      (candidates.some(({ column }) => isFlat(headings[column])) ||
        headings.some(
          (text, at) =>
            (at < one.column || TRADE.test(text)) &&
            !DUES.test(text.replace(/ geliri$/, '')) &&
            /\bkira(?:ci|si|lari)?$|\b(?:gelir(?:i|ler|leri)?|satis\w*|hasilat\w*|ciro)$/.test(text),
        ));
    const isGuessed =
      isRent ||
      (!one.isProven && isFlat(headings[one.column])) ||
      // Invoices that were issued, or goods that a customer owes.
      /^(?:verilen|giden)$/.test(headings[one.column] ?? '') ||
      isOwedBesides ||
      (isReceived && ownersCosts.length > 0 && !RENT.test(headings[one.column] ?? '')) ||
      (goesOn && !told && !/^hizmet\b/.test(headings[one.column] ?? ''));
    found.push({
      ...one,
      kind: told ?? (isOneSided ? null : isRent ? 'gelir' : ownKind),
      ...(isGuessed && { isGuessed: true as const }),
      ...(!told &&
        !isOneSided &&
        !isReceived &&
        !goesOn &&
        !(ADVERTISED.test(headings[one.column] ?? '') && beside && isAllSoldOrSpent(beside)) &&
        // What stands beside a patient's fee may be paid for him: "SGK ödemesi" is hardly a premium there.
        (!one.category ||
          FEE.test(headings[one.column] ?? '') ||
          isPaidBy(CLIENT, one) ||
          (/^sgk\b.*\bodeme/.test(headings[one.column] ?? '') &&
            headings.some((text) => PATIENTS.test(text)))) &&
        !PLAIN_COST.test(headings[one.column] ?? '') && { isAssumed: true as const }),
      // Rent is what a landlord earns, and nobody else.
      ...(isOneSided &&
        one.category &&
        (isOpenDues(one)
          ? !headings.some((text) => ROW_TOTAL.test(text))
          : one.category !== 'kira' ||
            candidates.some((other) => other.category !== 'kira' && !isOpenDues(other))) &&
        !isReceived && { isLikeCost: true as const }),
    });
  }
  const kept = found.filter((one) => !isTotal(below, one, found) && !isWithVat(below, one, found, headings));
  const counted = kept.filter(
    (one) =>
      // The rents of three flats and a shop easily make each other.
      (isFlat(headings[one.column]) || !isDifference(below, one, kept)) &&
      (isFlat(headings[one.column]) || !isRunningSum(below, one, kept)) &&
      !isRest(below, one, kept),
  );
  const all = [...counted, ...returnedColumns(rows, headerRow, counted)];
  const apart = all.filter((one) => !isSumOf(below, one, all));
  const isOrdinary = ({ column }: KindColumn) => isOrdinaryCost(headings[column] ?? '');
  // What is left stands behind all costs.
  const isBeforeCost = ({ column }: KindColumn) =>
    counted.some((one) => one.column > column && !isIncome(one) && !isPlain(one));
  // Beside all that was earned "Yemek" is what was eaten, not sold: unless other columns may be parts of the turnover, as
  // "İçecek" is that makes it with "Yemek", or the costs have a column of their own.
  const isUsedBeside = (income: RegExp, used: readonly RegExp[]) =>
    apart.every((one) => !one.isAssumed || used.some((name) => name.test(headings[one.column] ?? ''))) &&
    candidates.every((one) => {
      const heading = headings[one.column] ?? '';
      // Who sells flour may sell yeast as well.
      return !isIncome(one) || isAdded(one) || (income.test(heading) && !USED_UP.test(heading));
    });
  const areCosts =
    (candidates.some(
      (one) => isIncome(one) && !isAdded(one) && (isPlain(one) || TURNOVER.test(headings[one.column] ?? '')),
    ) ||
      // "Ekmek satışı" says what was sold, "Un" doesn't; nor does a building sell its lift. "Kahve" beside "Çay satışı" may be.
      isUsedBeside(SAYS_SOLD, [USED_UP]) ||
      isUsedBeside(NOTHING_SOLD, [USED_UP, SERVED])) &&
    apart.every((one) => (!one.isAssumed || isOrdinary(one)) && (isIncome(one) || !isPlain(one))) &&
    kept.every((one) => isIncome(one) || counted.includes(one) || !(isOrdinary(one) || isBeforeCost(one)));
  const told = areCosts ? apart.map(({ isAssumed: _, ...one }) => one) : apart;
  return told.map((one) => (mayBeLet.has(one.column) ? { ...one, isAssumed: true as const } : one));
}

const TAKEN_BY = new RegExp(`${PAID_OR_SOLD.source}|^(?:[a-z]+ ){0,2}tahsilat(?:i|lari)?$`);
const ONE_TOTAL =
  /^(?:\w+ ){0,2}toplam(?:i|lar)?(?: (?:tutar|ucret|bedel|fiyat)i?)?$|^(?:gunluk |haftalik |aylik )?kazanc$/;

/**
 * Before the costs of a day stands what it brought, though its columns say no more than how that was paid. Where they
 * are equal they say how the costs were.
 */
function withTakings(
  rows: readonly Row[],
  named: readonly KindColumn[],
  headings: readonly string[],
  titles: Row,
): readonly KindColumn[] {
  const costs = named.filter((one) => !isAdded(one));
  const [first] = costs;
  if (!first || !costs.some(isKnown) || costs.some(isIncome)) return named;
  const among = (pattern: RegExp): KindColumn[] =>
    headings.flatMap((text, column) =>
      pattern.test(text) && holdsAmounts(rows, column)
        ? [{ column, heading: cellText(titles[column]), kind: 'gelir' as const, category: null }]
        : [],
    );
  const before = (pattern: RegExp) => among(pattern).filter(({ column }) => column < first.column);
  const ways = among(TAKEN_BY);
  const isSum = (one: KindColumn) =>
    ways.length > 1 && rows.every((row) => (sumIn(row, ways) ?? ZERO).eq(numberIn(row[one.column]) ?? ZERO));
  // Behind the costs it has to be what the ways of payment come to.
  const total = before(ONE_TOTAL).at(-1) ?? among(ONE_TOTAL).find(isSum);
  const taken = total ? [total] : before(TAKEN_BY);
  // What a marketplace still owes is left of them, not spent.
  const paid = costs.filter(({ column }) => !RESULT.test(headings[column] ?? ''));
  const areCosts = rows.every((row) => (sumIn(row, taken) ?? ZERO).eq(sumIn(row, paid) ?? ZERO));
  if (!taken.length || areCosts) return named;
  const found = total ? taken : taken.map((one) => ({ ...one, isGuessed: true as const }));
  return [...found, ...named].sort((a, b) => a.column - b.column);
}

/** Whoever pays one says for what work of others. */
export const FEE =
  /^(?!.*\b(?:personel|isci|usta|muhasebe\w*|musavir\w*|noter|avukat\w*|sofor\w*|kalfa|garson|eleman|temizlik\w*|kargo|banka|pos)\b).*\bucret(?:i|leri)$|^danismanlik$/;

/** What a day brought may stand before the ways in which it was paid, whatever these are called. */
function withoutSplit(
  rows: readonly Row[],
  all: readonly KindColumn[],
  headings: readonly string[],
): readonly KindColumn[] {
  const dated = rows.filter((row) => !row.some(namesTotal));
  const width = widthOf(dated);
  const split = all.flatMap((whole) => {
    if (!isIncome(whole) || isAdded(whole) || !dated.some((row) => numberIn(row[whole.column])?.gt(0)))
      return [];
    const lasts = Array.from({ length: width }, (_, column) => column).filter(
      (last) => last > whole.column + 1,
    );
    const last = lasts.find((end) =>
      dated.every((row) => {
        const parts = row
          .slice(whole.column + 1, end + 1)
          .map((_, at) => ({ column: whole.column + 1 + at }));
        return (sumIn(row, parts) ?? ZERO).eq(numberIn(row[whole.column]) ?? ZERO);
      }),
    );
    const parts = all.filter(({ column }) => column > whole.column && column <= (last ?? 0));
    const isPaid = headings.slice(whole.column + 1, (last ?? 0) + 1).some((text) => PAID_BY.test(text));
    const areCosts = parts.some((one) => isKnown(one) || isOrdinaryCost(normalizeImportText(one.heading)));
    return !isPaid || areCosts ? [] : parts;
  });
  return split.length ? all.filter((one) => !split.includes(one)) : all;
}

/** Whoever is paid rents and no more owes the dues behind them. */
const isLoneTotal = (total: string, headings: readonly string[]): boolean => {
  const sideOf = (text: string) => {
    if (sideOfVat(text)) return null;
    const kind = kindNamed(text) ?? (synonymLookup(CATEGORY_SYNONYMS, text) ? 'gider' : null);
    return (PAID_BY.test(text) && !RESULT.test(text)) || (kind !== null && SALES_KINDS.includes(kind))
      ? 'received'
      : kind && 'spent';
  };
  return headings.every((text) => text === total || sideOf(text) !== sideOf(total));
};

const isPaidRents = (headings: readonly string[]): boolean => {
  const rent = headings.findIndex((text) => RENT_PAID.test(text));
  return (
    rent >= 0 &&
    (headings.indexOf('aidat') > rent ||
      headings.some((text) => OF_A_HOME.test(text) || A_HOME.test(text))) &&
    !headings.some(
      (text) =>
        !/^aidat|\baidati$/.test(text) &&
        !RESULT.test(text) &&
        SALES_KINDS.some((kind) => kind === kindNamed(text)),
    )
  );
};

/** Partners part what is left of income and costs; columns that bear nothing but their names don't spend it. */
function withoutPartners(rows: readonly Row[], all: readonly KindColumn[]): readonly KindColumn[] {
  const unknown = all.filter((one) => !isKnown(one));
  const named = unknown.filter(({ heading }) => / pay(?:i|lari)?$/.test(normalizeImportText(heading)));
  // Beside "Ali payı" and "Veli payı" a trainee is no partner.
  const partners = named.length > 1 ? named : unknown;
  const isNone = (text: string) => RESULT.test(text) || PLAIN_COST.test(text) || isOrdinaryCost(text);
  // Freight and what a marketplace still owes come to the same, too.
  if (partners.some(({ heading }) => isNone(normalizeImportText(heading)))) return all;
  const known = all.filter((one) => !partners.includes(one) && !isAdded(one));
  // Of a rent alone only its user knows that he is paid it.
  const isOfOne = named.length > 1 && known.length === 1;
  const leftIn = (row: Row) =>
    isOfOne
      ? (sumIn(row, known) ?? ZERO)
      : (sumIn(row, known.filter(isIncome)) ?? ZERO).minus(
          sumIn(
            row,
            known.filter((one) => !isIncome(one)),
          ) ?? ZERO,
        );
  const isParted =
    partners.length > 1 &&
    (isOfOne || known.some(isIncome)) &&
    rows.some((row) => sumIn(row, partners)) &&
    rows.every((row) => leftIn(row).eq(sumIn(row, partners) ?? ZERO));
  return isParted ? all.filter((one) => !partners.includes(one)) : all;
}

const RETURNED =
  /^(?!(?:kdv|vergi)\b)\w+ (?:iskontosu|indirimi)$|^(?:(?:satis|alis|alim|gelir|gider|musteri|mal|urun|bagis|aidat|sgk|kurum|magaza)\w* )?(?:iptal (?:ve )?)?(?:iade|iskonto|indirim)\w*(?: (?:ve )?iptal\w*)?(?: (?:tutar|bedel|toplam)\w*)?$/;

/** Columns of what was sent back or let off; where the amount beside them is without it already, they change nothing. */
function returnedColumns(
  all: readonly Row[],
  headerRow: number,
  counted: readonly KindColumn[],
): KindColumn[] {
  const rows = all.slice(headerRow + 1);
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  return headings.flatMap((text, column) => {
    if (!RETURNED.test(text) || !holdsAmounts(rows, column)) return [];
    const named = kindNamed(text.replace(/\b(?:iade|iskonto|indirim)\w*/, ''));
    const fitting = counted.filter(({ kind }) => !named || kind === named);
    const before = fitting.findLast((one) => one.column < column);
    // Customers send back what was sold, also where its costs stand between; bought goods may have gone back, too.
    const sold = before && !isIncome(before) && fitting.find(isIncome);
    const isEither = sold && before.kind === 'emtia_alis';
    const whole = sold && !isEither ? sold : (before ?? fitting[0]);
    const isLess = headings.some(
      (_, other) =>
        whole &&
        other !== column &&
        other !== whole.column &&
        rows.some((row) => numberIn(row[column])?.gt(0)) &&
        rows.every((row) => (sumIn(row, [whole, { column }]) ?? ZERO).eq(numberIn(row[other]) ?? ZERO)),
    );
    const heading = cellText(all[headerRow]?.[column]);
    return whole && !isLess
      ? [
          {
            ...whole,
            column,
            heading,
            isReturned: true as const,
            ...(isEither && { isAssumed: true as const }),
          },
        ]
      : [];
  });
}

/** Of a cost that bears its name two rows which agree with others are chance. */
const bearsCostsName = ({ heading, category }: KindColumn): boolean =>
  category !== null ||
  PLAIN_COST.test(normalizeImportText(heading)) ||
  isOrdinaryCost(normalizeImportText(heading));

/** What another column has come to by then, though the list may begin amid the year. */
function isRunningSum(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const filled = rows.filter((row) => !row.some(namesTotal) && numberIn(row[one.column]));
  const amountsIn = (column: number) => filled.map((row) => numberIn(row[column]) ?? ZERO);
  const own = amountsIn(one.column);
  const isCopy = (column: number) => amountsIn(column).every((amount, at) => own[at]?.eq(amount));
  return all.some(({ column }) => {
    if (column === one.column || isCopy(column)) return false;
    const added = amountsIn(column);
    const before = (own[0] ?? ZERO).minus(added[0] ?? ZERO);
    // What was there before proves one row less.
    const fewest = (bearsCostsName(one) ? 3 : 2) + (before.isZero() ? 0 : 1);
    let sum = before;
    return (
      !before.isNegative() &&
      filled.length >= fewest &&
      added.some((amount, at) => at > 0 && !amount.isZero()) &&
      added.every((amount, at) => {
        sum = sum.plus(amount);
        return own[at]?.eq(sum);
      })
    );
  });
}

const SIDE_TOTAL = /^(?=.*\btoplam).*\b(?:(satis|ciro|hasilat|gelir)|gider|masraf|alis|alim)/;

/** What a total may have in it though nobody earned or spent it. */
const NO_PART =
  /\b(?:kdv|matrah|vergi|stopaj|tevkifat|kesinti|iade|iskonto|indirim|devir|onceki|bakiye|borc|kalan)/;

/**
 * "Nakit", "Multinet" or "Daire 1" name no kind; what they come to does. Its column takes their place where they add up
 * to it.
 */
function withNamedTotals(all: readonly Row[], headerRow: number, known: readonly KindColumn[]): KindColumn[] {
  const rows = all.slice(headerRow + 1);
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  const isKnownColumn = (at: number) =>
    !isFlat(headings[at]) && known.some((one) => one.column === at && !one.isGuessed);
  // "Günlük satış" behind "Nakit", "Visa" and "Multinet" is what these come to.
  const isSale = (text = '') => SALES_KINDS.some((kind) => kind === kindNamed(text));
  const isPaidInWays = (total: number) =>
    isSale(headings[total]) && headings.slice(0, total).some((text) => PAID_BY.test(text));
  let found = [...known];
  for (const [total, text] of headings.entries()) {
    if (isAdded({ heading: cellText(all[headerRow]?.[total]) })) continue;
    const named = TURNOVER.test(text) ? 'gelir' : SIDE_TOTAL.exec(text);
    const side = named
      ? named === 'gelir' || named[1]
        ? ('gelir' as const)
        : ('gider' as const)
      : /^toplam aidat|^aidat toplam/.test(text) || isPaidInWays(total)
        ? ('gelir' as const)
        : null;
    const category = side ? null : synonymLookup(CATEGORY_SYNONYMS, text);
    if (!side && !(category && /\btoplam/.test(text))) continue;
    const isTotalOf = (first: number, end: number) =>
      rows.some((row) => numberIn(row[total])) &&
      rows.every((row) => {
        const parts = row.slice(first, end).map((_, at) => ({ column: first + at }));
        return (sumIn(row, parts) ?? ZERO).eq(numberIn(row[total]) ?? ZERO);
      });
    const from = headings.findLastIndex((_, first) => first < total - 1 && isTotalOf(first, total));
    // Its parts may stand behind it, where costs and what they leave stand as well.
    const last =
      from < 0 && named && side === 'gelir'
        ? headings.findIndex(
            (_, end) =>
              end > total + 1 &&
              isTotalOf(total + 1, end + 1) &&
              headings.slice(total + 1, end + 1).some((part) => PAID_BY.test(part) || isSale(part)) &&
              !known.some((one) => one.column > total && one.column <= end && isKnown(one) && !isIncome(one)),
          )
        : -1;
    const [first, end] = from < 0 ? [total + 1, last + 1] : [from, total];
    const parts = headings.slice(first, end);
    if (!parts.length || parts.some((part) => NO_PART.test(part))) continue;
    if (parts.every((_, at) => isKnownColumn(first + at))) continue;
    // What was passed on and what was kept of it make the sale, too.
    const isKept = ({ column, heading }: KindColumn) =>
      column >= first && column < end && heading.endsWith(READ_AS_COST);
    if (known.some(isKept)) continue;
    const column = { column: total, heading: cellText(all[headerRow]?.[total]), kind: side, category };
    found = [
      ...found.filter((one) => one.column !== total && (one.column < first || one.column >= end)),
      column,
    ];
  }
  return found.sort((a, b) => a.column - b.column);
}

/** A side that figures prove. */
const provenAs = (
  { isGuessed: _, isSummed: __, ...one }: KindColumn,
  kind: 'gelir' | 'gider',
): KindColumn => ({
  ...one,
  ...(one.kind && isIncome(one) === (kind === 'gelir')
    ? {}
    : { kind, category: kind === 'gelir' ? null : one.category }),
  isProven: true,
});

/** What a row comes to is on one side, and so is all that it is made of. */
const ROW_TOTAL = /^(?:(?:genel|gunluk|haftalik|aylik) )?toplam(?: tutari?)?$/;

interface Totalled {
  kind: 'gelir' | 'gider';
  parts: KindColumn[];
  isSummed?: true;
}

/** "Toplam ciro" tells what the columns before it are, where they add up to it; of "Toplam" a part with a name does. */
function toldByTotals(
  rows: readonly Row[],
  all: readonly KindColumn[],
  headings: readonly string[],
): KindColumn[] {
  const totals = headings.flatMap((heading, column): Totalled[] => {
    const told = SIDE_TOTAL.exec(heading);
    if (!told && !ROW_TOTAL.test(heading)) return [];
    const before = all.filter((one) => one.column < column);
    const letOff = headings.flatMap((text, at) =>
      at < column && RETURNED.test(text) ? [{ column: at }] : [],
    );
    const parts = before
      .map((_, from) => before.slice(from))
      .find(
        (some) =>
          some.length > 1 &&
          rows.some((row) => numberIn(row[column])) &&
          rows.every((row) =>
            [ZERO, sumIn(row, letOff) ?? ZERO].some((less) =>
              (sumIn(row, some) ?? ZERO).minus(less).eq(numberIn(row[column]) ?? ZERO),
            ),
          ),
      );
    if (!parts) return [];
    const sides = new Set(told ? [Boolean(told[1])] : parts.filter(({ kind }) => kind).map(isIncome));
    // What a salon earned by its services adds up, and its costs stand behind.
    const isAllNamed =
      parts.every((one) => !isKnown(one)) &&
      all.some((one) => one.column > column && isKnown(one) && !isIncome(one));
    if (!sides.size && isAllNamed) return [{ kind: 'gelir', parts, isSummed: true }];
    const [isReceived] = sides;
    // What a flat has to pay for its heating and its share of the costs is none of theirs.
    const isOwed = !told && headings.some((text) => MEMBER.test(text) && !isFlat(text));
    if (isOwed && !isReceived) return [];
    return sides.size === 1 ? [{ kind: isReceived ? ('gelir' as const) : ('gider' as const), parts }] : [];
  });
  return all.map((one) => {
    const total = totals.find(({ parts }) => parts.includes(one));
    if (!total) return one;
    const proven = provenAs(one, total.kind);
    return total.isSummed ? { ...proven, isProven: false, isSummed: true } : proven;
  });
}

/** With a space that no list's own heading has. */
export const SUMS = { received: 'Gelir\u00a0tutarı', spent: 'Gider\u00a0tutarı' } as const;

/** Ends the heading of a charge that only figures prove, as no user types it. */
export const READ_AS_COST = '\u00a0gideri';

/** Whether what a row comes to by its kinds is what is read of it: it was added behind them. */
export const isReadByKinds = (
  headings: Row,
  { amount = -1 }: BookImportMapping,
  kinds: readonly KindColumn[],
): boolean =>
  kinds.length > 0 &&
  [SUMS.received, 'Tutar'].includes(cellText(headings[amount])) &&
  kinds.every((one) => isAdded(one) || one.column < amount);

export const isAdded = ({ heading }: Pick<KindColumn, 'heading'>) =>
  Object.values<string>(SUMS).includes(heading);
/** Sales, a turnover or a total, not one service of several. */
const isOfTrade = ({ kind, heading, isSummed }: KindColumn): boolean =>
  kind === 'emtia_satis' || isSummed === true || TURNOVER.test(normalizeImportText(heading));
/** What is left of a row. */
export const RESULT =
  /^(?:gunluk |aylik )?(?:net(?! (?:defter )?deger)|kalan|kar|kazanc|fark|sonuc|kasa|bakiye|elde|ele gecen|(?:satici |magaza )?hakedis|devir|devreden|teslim ed\w*|(?:hesaba|bankaya) (?:gecen|yatan|yatirilan|aktarilan|gelen))\b/;
const OWED_ON =
  /^(?:kalan|fark|bakiye|kasa)\b|\b(?:yat|oden|gonderil|devredil|teslim ed|yatiril)ecek\b|\b(?:yat|yatiril)acak\b/;
const CASH_LEFT =
  /^(?:(?:gunluk|aylik) )?(?:kalan|fark|bakiye|kasa|elde|ele gecen|devir|devreden|teslim ed\w*)\b/;
/** What didn't come there may have been sold through somebody who pays later. */
const AT_BANK = /^(?:hesaba|bankaya) /;
/** Of what was paid by card a bank keeps less. */
const MOST_CHARGED = 0.05;
const MOST_COLUMNS = 10;

/** What a heading says where the tax stands behind what was received. */
export const TAX_OF_INCOME = 'Gelir stopajı';

/** "Net" and "Kalan" tell which columns were received and which were spent, where one reading alone leads to them. */
function toldByResult(
  rows: readonly Row[],
  all: readonly KindColumn[],
  headings: readonly string[],
): KindColumn[] {
  if (!headings.some((heading) => RESULT.test(heading))) return [...all];
  const dated = rows.filter((row) => !row.some(namesTotal) && row.some((cell) => cellText(cell)));
  const filled = all.filter(
    (one) =>
      // A haulier's "Hakediş" may be what he earns as well as what is left of it.
      !RESULT.test((headings[one.column] ?? '').replace(/^hakedis$/, '')) &&
      !isAdded(one) &&
      dated.some((row) => numberIn(row[one.column])?.isZero() === false),
  );
  // A contract of which a part is invoiced leaves no profit either.
  const ofPeople = headings.some((one) => [PAYER, OWES, CONTRACTED].some((owed) => owed.test(one)));
  const returned = headings.flatMap((heading, column) => (RETURNED.test(heading) ? [column] : []));
  const minorIn = (row: Row, column: number) => Math.round((numberIn(row[column])?.toNumber() ?? 0) * 100);
  const taxes = headings.flatMap((text, column) =>
    text === normalizeImportText(TAX_OF_INCOME) ? [column] : [],
  );
  const vats = headings.flatMap((text, column) => (text === 'gider kdv' ? [column] : []));
  // A payer has taken the tax off, too, and the VAT of his commission.
  const kept = [taxes, vats, taxes.length && vats.length ? [...taxes, ...vats] : []];
  const results = headings.flatMap((heading, result) =>
    [[], ...kept.filter(({ length }) => length)].map((withheld) => ({ heading, result, withheld })),
  );
  for (const { heading, result, withheld } of results) {
    const parts = filled.filter(({ column }) => column < result);
    // What a customer still owes is no profit.
    if (!RESULT.test(heading) || (ofPeople && /^(?:kalan|bakiye)/.test(heading))) continue;
    if (parts.length < 2 || parts.length > MOST_COLUMNS || (dated.length < 2 && !parts.some(isKnown)))
      continue;
    const amounts = dated.map((row) => parts.map(({ column }) => minorIn(row, column)));
    const left = dated.map((row) =>
      [...returned, ...withheld].reduce(
        (sum, column) => sum + Math.abs(minorIn(row, column)),
        minorIn(row, result),
      ),
    );
    if (left.every((value) => !value)) continue;
    const isSpent = (way: number, at: number) => Math.floor(way / 2 ** at) % 2 === 1;
    const ways = Array.from({ length: 2 ** parts.length }, (_, way) => way).filter((way) =>
      amounts.every(
        (row, at) =>
          row.reduce((sum, value, column) => sum + (isSpent(way, column) ? -value : value), 0) === left[at],
      ),
    );
    const [way, another] = ways;
    if (way === undefined || another !== undefined) continue;
    // Of purchases the withheld tax leaves what was paid, and no profit.
    const earned = parts.filter((_, at) => !isSpent(way, at));
    if (earned.length && earned.every(({ kind }) => kind === 'emtia_alis')) continue;
    const shares = filled.filter(({ column }) => column > result);
    const isParted = dated.every(
      (row) => shares.reduce((sum, { column }) => sum + minorIn(row, column), 0) === minorIn(row, result),
    );
    return all.flatMap((one) => {
      const at = parts.indexOf(one);
      // Partners part the profit; they don't spend it.
      if (one.column === result || (isParted && shares.includes(one))) return [];
      if (at < 0) return one;
      const proven = provenAs(one, isSpent(way, at) ? 'gider' : 'gelir');
      // Cash that is gone may have been taken by an owner.
      const text = headings[one.column] ?? '';
      const isCost = isKnown(one) || PLAIN_COST.test(text) || isOrdinaryCost(text);
      const sum = dated.reduce((all, row) => all + minorIn(row, one.column), 0);
      const isSoldElsewhere =
        AT_BANK.test(heading) && sum > MOST_CHARGED * left.reduce((all, value) => all + value, 0);
      if (!isCost && isSpent(way, at) && (CASH_LEFT.test(heading) || isSoldElsewhere))
        return { ...proven, isProven: false, isAssumed: true as const };
      // What is left of a ticket's price goes to whose ticket it is.
      return OWED_ON.test(heading) ? { ...proven, isProven: false } : proven;
    });
  }
  return [...all];
}

const OWES = /^(?:musteri|cari|hasta|muvekkil|danisan|isveren$|is sahibi)\b/;
/** What was agreed on, of which invoices are a part. */
export const CONTRACTED = /^(?:toplam )?(?:sozlesme|anlasma|proje)(?:nin)? (?:bedel|tutar|ucret)i$/;

const KEPT_BACK =
  /\b(?:stopaj|kesinti|tevkifat|komisyon|(?<!\b(?:emlak|temizlik|cop|tasitlar|reklam) )vergi)/;

/** An instalment pays back what was lent: it is the sum of that and of its interest beside it, wherever it stands itself. */
function isInstalment(rows: readonly Row[], one: KindColumn, headings: readonly string[]): boolean {
  const { column } = one;
  const lent = headings.findIndex((heading) => uncountedBy(heading) === 'borc');
  if (isIncome(one) || lent < 0 || lent === column || !rows.some((row) => numberIn(row[column])))
    return false;
  const isSumOf = (from: number, last: number) =>
    (column < from || column > last) &&
    rows.every((row) => {
      const parts = headings.slice(from, last + 1).map((_heading, at) => ({ column: from + at }));
      return (sumIn(row, parts) ?? ZERO).eq(numberIn(row[column]) ?? ZERO);
    });
  return headings.some(
    (_, from) =>
      from <= lent && headings.some((_heading, last) => last >= lent && last > from && isSumOf(from, last)),
  );
}

export const OPENING = /^(?:acilis|devir|devreden|onceki|dunden)\b/;

/** What a till holds in the evening is what it opens with the next day. */
function isTillBalance(rows: readonly Row[], { column }: KindColumn, headings: readonly string[]): boolean {
  const days = rows.filter((row) => !row.some(namesTotal) && numberIn(row[column]));
  const amountIn = (row: Row | undefined, at: number) => numberIn(row?.[at]) ?? ZERO;
  const isCarriedTo = (from: number, to: number) =>
    days.every((row, at) => at === 0 || amountIn(days[at - 1], from).eq(amountIn(row, to)));
  const isMoving = (at: number) =>
    days.every((row) => amountIn(row, at).gt(0)) &&
    new Set(days.map((row) => amountIn(row, at).toString())).size === days.length;
  return (
    days.length > 1 &&
    isMoving(column) &&
    headings.some(
      (heading, other) =>
        other !== column &&
        // One evening alone may be chance.
        (days.length > 2 || OPENING.test(heading)) &&
        isMoving(other) &&
        (isCarriedTo(column, other) || isCarriedTo(other, column)),
    )
  );
}

/** Of a job's price; "Ödenen" may as well have been spent. */
const RECEIVED_OF =
  /^(?:alinan(?: (?:para|odeme|tutar|ucret|bedel|nakit|avans|kapora|pesinat|tahsilat)\w*)?$|(?:tahsil\w*|kapora|pesinat)\b)/;
const STILL_OWED = /^(?:kalan|bakiye|borc)\b/;

/** Of a fee a part was paid, and the rest is owed: it is no other amount, unless its heading names a cost. */
function isPaidPart(
  rows: readonly Row[],
  one: KindColumn,
  all: readonly KindColumn[],
  headings: readonly string[],
): boolean {
  const { column } = one;
  const isCost = bearsCostsName(one) && !PAID_BY.test(headings[column] ?? '');
  const ofPeople = !isCost && headings.some((text) => PAYER.test(text) || OWES.test(text));
  return (
    receivedOf(rows, column, headings) !== null ||
    (ofPeople &&
      all.some(
        (whole) => whole.column < column && !isAdded(whole) && isPaidOf(rows, column, whole.column, headings),
      ))
  );
}

/** Whether what was paid and what is still owed make an amount. */
function isPaidOf(rows: readonly Row[], paid: number, whole: number, headings: readonly string[]): boolean {
  const dated = rows.filter((row) => !row.some(namesTotal));
  // A patient pays the VAT of the fee, too.
  const taxes = headings.flatMap((heading, column) => (/^kdv\b/.test(heading) ? [[{ column }]] : []));
  return headings.some(
    (heading, owed) =>
      STILL_OWED.test(heading) &&
      dated.some((row) => numberIn(row[paid])?.gt(0)) &&
      [[], ...taxes].some((tax) =>
        dated.every((row) =>
          (sumIn(row, [{ column: paid }, { column: owed }]) ?? ZERO).eq(
            sumIn(row, [{ column: whole }, ...tax]) ?? ZERO,
          ),
        ),
      ),
  );
}

/** The column of the price of which "Alınan" is the part that has come. */
function receivedOf(rows: readonly Row[], paid: number, headings: readonly string[]): number | null {
  if (!RECEIVED_OF.test(headings[paid] ?? '')) return null;
  const whole = headings.findIndex((_, column) => column < paid && isPaidOf(rows, paid, column, headings));
  return whole < 0 ? null : whole;
}

/** What is left of others' goods goes to them. */
const TO_OWNER = /^(?:uretici|mustahsil|ciftci|mal sahib|ev sahib)\w* /;

/** Of a card's takings the bank passes on what its charges leave. */
const COST_OF_BANK = /\b(?:masraf|gider|ucret)(?:i|lari|leri)?$/;
const ARRIVED = /^(?:(?:banka|hesa[bp])\w* )+(?:gecen|yatan|yatirilan|gelen|aktarilan)\b/;

const isMoreThanTax = (rows: readonly Row[], tax: number, whole: readonly KindColumn[]): boolean =>
  rows.some((row) =>
    numberIn(row[tax])?.gt((sumIn(row, whole) ?? ZERO).times(WITHHELD_SHARES[0] ?? 0).plus(TOLERATED)),
  );

/** It bears the name of what was earned itself. */
const OWN_INCOME = /^(?!net\b|kalan\b).*\b(?:gelir|satis|hasilat)(?:i|leri|lari)$/;

/** "Ele geçen" is what is left of the rent beside it, not earned again. */
const isLeftOf = (
  rows: readonly Row[],
  { column, kind, category }: KindColumn,
  all: readonly KindColumn[],
  headings: readonly string[],
): boolean => {
  const text = headings[column] ?? '';
  const hasArrived = ARRIVED.test(text);
  if (
    // A bank's charges that happen to be what a commission leaves of the freight are a cost.
    (kind !== null && !SALES_KINDS.includes(kind)) ||
    (category !== null && category !== 'kira' && !hasArrived) ||
    TO_OWNER.test(text) ||
    OWN_INCOME.test(text)
  )
    return false;
  const wholes = wholesOf(
    all.filter(
      (whole) =>
        whole.column !== column &&
        !isAdded(whole) &&
        // A doctor's own rent isn't left of what he earned.
        (category === null || category === whole.category || hasArrived),
    ),
  );
  return headings.some(
    (heading, kept) =>
      (KEPT_BACK.test(heading) || (hasArrived && COST_OF_BANK.test(heading))) &&
      rows.some((row) => numberIn(row[kept])?.gt(0)) &&
      wholes.some(
        (whole) =>
          // No more than its share is withheld of a rent: another shop's may be as much as both leave.
          !(category === 'kira' && !/komisyon/.test(heading) && isMoreThanTax(rows, kept, whole)) &&
          rows.every((row) =>
            (sumIn(row, [{ column }, { column: kept }]) ?? ZERO).eq(sumIn(row, whole) ?? ZERO),
          ),
      ),
  );
};

/** Each column, and all of them together: two shops' rents may have one "Ele geçen". */
const wholesOf = (all: readonly KindColumn[]): (readonly KindColumn[])[] => [
  ...all.map((one) => [one]),
  ...(all.length > 1 ? [all] : []),
];

const isKnown = ({ kind, category }: Pick<KindColumn, 'kind' | 'category'>) => (kind ?? category) !== null;
export const isIncome = ({ kind }: KindColumn) => kind !== null && SALES_KINDS.includes(kind);

/** It says no more than whether money came in or went out. */
export const isPlain = ({ heading }: KindColumn) =>
  /^(?:gelir|gider|masraf|hasilat)(?:ler|lar|i)?(?: tutari)?$/.test(normalizeImportText(heading));

/** "Gelir" beside "Aidat" and "Bağış" may be what they come to. */
function isSumOf(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  if (!isPlain(one)) return false;
  const amountIn = (row: Row, column: KindColumn) => valueIn(row, column) ?? ZERO;
  const isCopy = (other: KindColumn) =>
    isPlain(other) && rows.every((row) => amountIn(row, other).eq(amountIn(row, one)));
  const others = all.filter((other) => isIncome(other) === isIncome(one) && !isCopy(other));
  return others.length > 0 && rows.every((row) => (sumIn(row, others) ?? ZERO).eq(amountIn(row, one)));
}

/** "Satış" beside "İçki satış" and "Yemek satış", "Toplam satış" behind its parts and "Ciro" are what others come to. */
function isTotal(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const name = normalizeImportText(one.heading);
  const others = all.filter((other) => other !== one && !isAdded(other));
  const before = others.filter(({ column }) => column < one.column);
  const named = others.filter(({ heading }) => ` ${normalizeImportText(heading)} `.includes(` ${name} `));
  const parts = [
    // Two shops may pay the same rent.
    ...(named.length > 1 ? [named] : []),
    ...(TURNOVER.test(name) ? [others.filter(isIncome)] : []),
    ...(SUMMED.test(name) ? before.map((_, from) => before.slice(from)) : []),
  ];
  return parts.some(
    (some) =>
      some.length > 0 &&
      rows.every((row) => (sumIn(row, some) ?? ZERO).eq(numberIn(row[one.column]) ?? ZERO)),
  );
}

/** "Ciro" or "Fatura" beside what was sold or bought, and its VAT, is both together: the figures prove it. */
function isWithVat(
  rows: readonly Row[],
  one: KindColumn,
  all: readonly KindColumn[],
  headings: readonly string[],
): boolean {
  const others = all.filter((other) => other !== one && !isAdded(other) && isIncome(other) === isIncome(one));
  return headings.some(
    (heading, vat) =>
      (matchColumn(heading, false) === 'vat' || sideOfVat(heading)) &&
      rows.some((row) => numberIn(row[vat])?.gt(0)) &&
      wholesOf(others).some((base) =>
        rows.every((row) =>
          (sumIn(row, [...base, { column: vat }]) ?? ZERO).eq(numberIn(row[one.column]) ?? ZERO),
        ),
      ),
  );
}

/** "Patron" behind a taxi's takings and costs is what they leave, whatever it is called. */
function isRest(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const others = all.filter((other) => other !== one && !isAdded(other));
  const [received, spent] = [true, false].map((side) => others.filter((other) => isIncome(other) === side));
  const dated = rows.filter((row) => !row.some(namesTotal) && numberIn(row[one.column]));
  return (
    !isIncome(one) &&
    !bearsCostsName(one) &&
    others.every((other) => other.column < one.column) &&
    new Set(dated.map((row) => String(numberIn(row[one.column])))).size > 1 &&
    dated.every((row) =>
      (sumIn(row, received ?? []) ?? ZERO)
        .minus(sumIn(row, spent ?? []) ?? ZERO)
        .eq(numberIn(row[one.column]) ?? ZERO),
    )
  );
}

/** A column that is in each row what two before it differ by is a result, whatever it is called. */
function isDifference(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const { column, category, heading } = one;
  const amountIn = (row: Row, at: number) => numberIn(row[at]) ?? ZERO;
  const before = all.filter((other) => other.column < column);
  return (
    // Rent that is what two others differ by is chance, and so is what is named a cost.
    !category &&
    !/\b(?:gideri|masrafi)$/.test(normalizeImportText(heading)) &&
    // The same figures twice, or their sum, prove no more than once.
    new Set(
      rows.flatMap((row) =>
        amountIn(row, column).isZero() || row.some(namesTotal) ? [] : amountIn(row, column).toString(),
      ),
    ).size > (bearsCostsName(one) ? 2 : 1) &&
    before.some((a) =>
      before.some(
        (b) =>
          a !== b &&
          rows.every((row) =>
            amountIn(row, a.column).minus(amountIn(row, b.column)).eq(amountIn(row, column)),
          ),
      ),
    )
  );
}

/** "Hasılat" with its VAT, to which "Yemek Satışı" and "İçecek Satışı" add up in each row, has them in it. */
export function withTaxedWhole(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => layoutOf(row, at).mapping.date !== undefined);
  const headings = rows[headerRow] ?? [];
  const parts = kindColumns(rows, headerRow).filter(isIncome);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText));
  const isWhole = (column: number) =>
    /^(?:(?:toplam|gunluk) )?(?:hasilat|ciro|gelir)$/.test(normalizeImportText(headings[column])) &&
    parts.every((part) => part.column !== column) &&
    below.every((row) => (numberIn(row[column]) ?? ZERO).eq(sumIn(row, parts) ?? ZERO));
  const hasVat = headings.some((heading) => /^kdv(?: tutari)?$/.test(normalizeImportText(heading)));
  // Sales of each rate tell more than their sum.
  const haveRates = parts.some(({ heading }) => /\d/.test(cellText(heading)));
  if (
    haveRates ||
    parts.length < 2 ||
    !below.length ||
    !hasVat ||
    !headings.some((_, column) => isWhole(column))
  )
    return sheet;
  const named = parts.reduce<Row>((kept, { column }) => kept.with(column, ''), headings);
  return { ...sheet, rows: rows.with(headerRow, named) };
}

const WHOLE_SIDE = /^toplam (?:gelir|gider|masraf)(?:ler|lar)?$/;

/** "Net" proves that "Giderler" is all that was spent: beside "Yakıt" it becomes what the others leave of it. */
export function withRestOfWhole(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => layoutOf(row, at).mapping.date !== undefined);
  const results = Array.from(rows[headerRow] ?? [], normalizeImportText).flatMap((heading, column) =>
    RESULT.test(heading) ? [column] : [],
  );
  if (!results.length) return sheet;
  const below = rows.slice(headerRow + 1);
  const sumOf = (row: Row, some: readonly KindColumn[]) => sumIn(row, some) ?? ZERO;
  const columns = kindColumns(rows, headerRow);
  const sides = [columns.filter(isIncome), columns.filter((one) => !isIncome(one))].map((all) => {
    const [whole, another] = all.filter(
      (one) => isPlain(one) || WHOLE_SIDE.test(normalizeImportText(one.heading)),
    );
    const parts = all.filter((one) => one !== whole);
    const isWhole =
      whole &&
      !another &&
      parts.length > 0 &&
      below.every((row) => sumOf(row, parts).lte(sumOf(row, [whole])));
    return [{ counted: all, parts: [] }, ...(isWhole ? [{ counted: [whole], parts }] : [])];
  });
  const [earned = [], spent = []] = sides;
  const proven = earned
    .flatMap((received) => spent.map((paid) => [received, paid] as const))
    .find(([received, paid]) =>
      results.some((result) =>
        below.every((row) =>
          sumOf(row, received.counted)
            .minus(sumOf(row, paid.counted))
            .eq(numberIn(row[result]) ?? ZERO),
        ),
      ),
    );
  const wholes = (proven ?? []).flatMap(({ counted: [whole], parts }) =>
    whole && parts.length ? [{ whole, parts }] : [],
  );
  const cellOf = (row: Row, at: number, { whole, parts }: (typeof wholes)[number]): Cell => {
    if (at > headerRow) return sumOf(row, [whole]).minus(sumOf(row, parts)).toNumber();
    return isIncome(whole) ? 'Diğer gelirler' : 'Diğer giderler';
  };
  const changed = (row: Row, at: number): Row =>
    at < headerRow || !row.some(cellText)
      ? row
      : wholes.reduce<Row>((kept, one) => kept.with(one.whole.column, cellOf(row, at, one)), row);
  return wholes.length ? { ...sheet, rows: rows.map(changed) } : sheet;
}

const WEIGHED = /^(?:brut|dara|net)(?: (?:tarti|agirlik))?$/;

/** Beside a lorry's empty weight "Brüt" and "Net" are weights, too, and no amounts. */
export function withWeightsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  if (!texts.some((text) => /^dara\b/.test(text))) return sheet;
  const named = headings.map((heading, column) =>
    WEIGHED.test(texts[column] ?? '') ? `${cellText(heading)} kg` : heading,
  );
  return { ...sheet, rows: rows.with(headerRow, named) };
}

/** "Tur" over large amounts is what tours brought, not a type of entry. */
export function withToursNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1);
  const column = headings.findIndex((heading) => normalizeImportText(heading) === 'tur');
  return column >= 0 && holdsAmounts(below, column) && arePrices(below, column)
    ? { ...sheet, rows: rows.with(headerRow, headings.with(column, 'Turlar')) }
    : sheet;
}

/** Adds what a row comes to where a list has its amounts by kinds only. */
export function withKindSums(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [headerRow, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const { mapping } = layoutOf(row, headerRow);
    if (mapping.date === undefined) continue;
    const columns = kindColumns(rows, headerRow);
    // "Gelir" and "Gider" beside "Satış" and "Alış" are two kinds of four.
    const isOneOfMany = columns.length > 2 && columns.some(({ column }) => column === mapping.amount);
    if (!columns.length || (mapping.amount !== undefined && !isOneOfMany)) return sheet;
    const sumOf = (own: readonly KindColumn[]) => (of: Row) => sumIn(of, own)?.toNumber();
    return withColumns(
      sheet,
      headerRow,
      columns.some(({ kind }) => kind)
        ? [
            { heading: SUMS.received, cellOf: sumOf(columns.filter(isIncome)) },
            { heading: SUMS.spent, cellOf: sumOf(columns.filter((one) => !isIncome(one))) },
          ]
        : [
            { heading: 'Tutar', cellOf: sumOf(columns) },
            // Each entry is described by its column; a day and an amount alone are no headings.
            ...(mapping.description === undefined
              ? [{ heading: 'Açıklama', cellOf: (): Cell => undefined }]
              : []),
          ],
    );
  }
  return sheet;
}

/** Whose fees and rents are income. */
export const PAYS_FOR_IT = /^(?:hasta|muvekkil|danisan|ogrenci|kursiyer|musteri|kiraci)(?: (?!sayi|aded)|$)/;
const NAMED_COST = /\b(?:gider|masraf)(?:i|ler|leri|lari)?(?: tutari)?$/;

/** Names what clients paid where what was spent on them stands beside it. */
export function withFeesNamed(sheet: SheetData): SheetData {
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(sheet.rows) ?? {};
  const { amount, kind, expenseAmount } = mapping;
  const headings = sheet.rows[headerRow] ?? [];
  const isOfClients = headings.some((heading) => PAYS_FOR_IT.test(normalizeImportText(heading)));
  if (amount === undefined || kind !== undefined || expenseAmount !== undefined || !isOfClients) return sheet;
  const costs = kindColumns(sheet.rows, headerRow).filter(({ column }) => column !== amount);
  return costs.some(({ heading }) => NAMED_COST.test(normalizeImportText(heading))) && !costs.some(isIncome)
    ? { ...sheet, rows: sheet.rows.with(headerRow, headings.with(amount, 'Ücret geliri')) }
    : sheet;
}

/** A total holds the VAT that its heading, or those of the columns which come to it, say is in them. */
export function isWithVatInAll(headings: Row, rows: readonly Row[], whole: number): boolean {
  const parts = headings.flatMap((heading, column) =>
    column !== whole && holdsVat(heading) ? [{ column }] : [],
  );
  return (
    holdsVat(headings[whole]) ||
    (parts.length > 0 &&
      rows.some((row) => sumIn(row, parts)) &&
      rows.every((row) => (sumIn(row, parts) ?? ZERO).eq(numberIn(row[whole]) ?? ZERO)))
  );
}

const WHOLE = /^(?:(?:genel |gunluk )?toplam|fatura)(?: tutari?)?$/;
const COUNTED =
  /\b(?:no|numara\w*|sira|ade[td]\w*|sayi\w*|saat\w*|gun|km|tel\w*|vkn|tckn|tc|yil|kg|miktar\w*|bakiye|kalan|borc)\b/;
/** Beside them the one other column may be what was owed, or its tax. */
const SETTLED = /\b(?:oden\w*|odeme|alinan|tahsil\w*|stopaj\w*|kesinti\w*|alacak|borc)\b/;

/** Names what a row comes to where nothing else is its amount, or adds it where a list tells how it was paid alone. */
export function withPaymentsSummed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const { amount, expenseAmount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  if ([amount, expenseAmount, vat, vatRate].some((column) => column !== undefined)) return sheet;
  if (headings.some((heading) => cellText(heading).includes('%'))) return sheet;
  const columnsOf = (pattern: RegExp) =>
    headings.flatMap((heading, column) =>
      pattern.test(normalizeImportText(heading)) && holdsAmounts(rows.slice(headerRow + 1), column)
        ? [{ column }]
        : [],
    );
  const paid = columnsOf(PAID_OR_SOLD);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && sumIn(row, paid));
  // A terminal's number is the same whatever was paid with kuruş, and no row's payments come to it.
  const isNoSum = (column: number) =>
    paid.length > 1 &&
    new Set(below.map((row) => String(numberIn(row[column])))).size === 1 &&
    below.some((row) => !sumIn(row, paid)?.isInteger()) &&
    below.every((row) => {
      const number = numberIn(row[column]) ?? ZERO;
      return number.isInteger() && !number.eq(sumIn(row, paid) ?? ZERO);
    });
  const [only, another] = columnsOf(/./).filter(({ column }) => {
    const text = normalizeImportText(headings[column]);
    return (
      !isNoSum(column) &&
      !holdsWholeMeasures(rows.slice(headerRow + 1), column, text) &&
      !COUNTED.test(text) &&
      // What one piece costs.
      !/\b(?:birim|liste) fiyat/.test(text) &&
      !PAID_OR_SOLD.test(text) &&
      !/^kasadan /.test(text) &&
      !COST_NAMED.test(text)
    );
  });
  // A café's freight is less than what its customers paid; of a job somebody may have paid an old debt as well.
  const priced = rows.slice(headerRow + 1).flatMap((row) => {
    const [all, price] = [sumIn(row, paid), readNumber(row[only?.column ?? -1]).value];
    return all && price ? [all.gt(price)] : [];
  });
  const isLess = paid.length > 1 && priced.filter(Boolean).length * 2 > priced.length;
  const isOnly = !another && !isLess && !columnsOf(SETTLED).length;
  const [named] = columnsOf(/./).filter(({ column }) => {
    const noun = nounOf(headings[column]);
    return WHOLE.test(noun) || (holdsVat(headings[column]) && matchColumn(noun, true) === 'amount');
  });
  const whole = named ?? (isOnly ? only : undefined);
  if (whole) {
    // "Tutar (Bin TL)": a heading of its own goes on saying it.
    const unit = statedUnit([[headings[whole.column]]]);
    const name = isWithVatInAll(headings, rows.slice(headerRow + 1), whole.column)
      ? AMOUNT_WITH_VAT
      : 'Tutar';
    // What a till opened with is in its evening's total, and was earned before.
    const [opened] = columnsOf(OPENING);
    const others = columnsOf(/./).filter(
      ({ column }) => column !== whole.column && !COUNTED.test(normalizeImportText(headings[column])),
    );
    const isCarried = rows
      .slice(headerRow + 1)
      .every((row) => (sumIn(row, others) ?? ZERO).eq(numberIn(row[whole.column]) ?? ZERO));
    if (opened && others.length > 1 && isCarried) {
      const earned = others.filter(({ column }) => column !== opened.column);
      return withColumns(
        { ...sheet, rows: rows.with(headerRow, headings.with(whole.column, 'Devreden')) },
        headerRow,
        [{ heading: name, cellOf: (row) => sumIn(row, earned)?.toNumber() }],
      );
    }
    const told = headings.with(whole.column, name).concat(unit ? `${unit} TL` : []);
    return { ...sheet, rows: rows.with(headerRow, told) };
  }
  return paid.length < 2
    ? sheet
    : withColumns(sheet, headerRow, [{ heading: 'Tutar', cellOf: (row) => sumIn(row, paid)?.toNumber() }]);
}
