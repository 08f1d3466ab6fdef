// What a column's heading says for and against each side on which it may stand.
import { cellText } from '../../../../sheets/sheet.ts';
import { CONTRACTED, OPENING, PAID_BY, PAID_TO_SHOPS, PAYS_FOR_IT, PLAIN_COST } from '../kinds/words.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import { CAME, isCost, isEarnedNamed, isRest, isSold, OPENS, WENT } from './day-columns.ts';
import type { Table } from './relations.ts';
import type { SaidSide } from './said-columns.ts';

/** What a column says for and against each side, in points; what a row's sums make of it adds to that. */
export type Words = Readonly<Record<SaidSide, number>>;

/** What is left of a day, or still owed of a price. */
export const LEFT =
  /\b(?:kalan|kapanis|acik|odenecek|el(?:im)?[ei] gecen|kaldi|borcu?|alacak|kasada|elde|net|kar|fark|bana)\b|\bkasa$|^(?:kasa|gun) sonu/;
/** What a customer has paid so far, or how: a part of his price. */
const RECEIVED =
  /\b(?:alinan(?! (?:mal|malzeme)\b)|alindi|aldi(?:gim)?|aldim|gelen|yatan|tahsil\w*|kapora|avans|pesinat?|on odeme|taksit|verdi|karsila\w*)\b|^(?:sgk|kurum|sigorta)\w* payi$/;
const PATIENT = /^(?:hasta|danisan|musteri|ogrenci|veli)\w*(?: \w+)?$/;
/** Who pays for a patient, where he pays the rest: elsewhere it is a premium. */
export const INSURER = /^(?:sgk|ssk|kurum|sigorta)\w*(?: \w+)?$/;
/** Of whom one buys, or perhaps. */
export const SELLER = /^(?:toptanci|tedarikci|satici|bayi|kimden|gonderen|uretici|firma|cari)/;
const BY_CARD = /\b(?:pos|kart)\w*(?!.*\b(?:komisyon|kesinti|masraf))/;
const PAID = /\bode(?!v)/;
const GIVEN = /^verdi/;
/** “Malzemeye giden”, “Giden havale” */
const SPENT_ON = /[ae] harcanan$|\b(?:giden|cikan)\b/;
/** “Ödediğim”, “Ustaya verilen”: no customer gave it. */
const SPENT_BY_OWNER =
  /^(?:verdigim|odedigim|harcadigim)$|^\w+(?<!\bel|muvekkil|musteri\w*|malik)[ae] (?:verilen|odenen)$/;
/** “Para girişi” */
const OF_MONEY = /^(?:para|kasa|nakit) (giris|cikis)i$/;
const INVOICED = /^(?:hakedis|fatura|makbuz)/;
/** What a platform or a bank keeps of a sale: its reports have readers of their own. */
const KEPT_OF_SALE =
  /\b(?:platform|site|pazaryeri|uygulama|pos|banka)\w* komisyon|\b(?:hizmet|islem|platform|kurye|kargo|teslimat)\w* (?:hizmet )?(?:bedel|ucret)/;
const PAYOUT =
  /^(?:net|hakedis|odenecek|kalan|bana|bize)\b|\b(?:gecen|yatan|aktaril\w+|gelen|net|odeme\w*)\b/;
/** What lowers a price, is withheld of it or only planned: other readers know it. */
const TOLD_ELSEWHERE =
  /\bkira|\b(?:ikram|kampanya|stopaj|vergi|kdv|matrah|kesinti|hedef|butce|tahmin|beklenen|birik|kumulatif)|\bkomisyon\b|^(?!(?:sgk|kurum|sigorta|hasta)).*\bpayi?$/;
/** “İade”, “İndirim”: what the takings have lost already where the rows say so. */
export const LOWERED =
  /^(?:(?:gunluk|toplam|satis) )?(?:iade|iskonto|indirim|iptal)\w*(?: (?:iade|tutar|bedel)\w*)?$/;
/** What was taken to the bank, or home: neither earned nor spent. */
export const TAKEN =
  /^(?:banka(?:ya)?|hesaba)(?: (?:giden|yat\w*|gonder\w*|verilen))?$|\b(?:patron|sahsi|eve|cekilen|cektigim)\b|^kasadan al/;
/** Goods given on credit are in the day's sales, and what comes for them later was: “Veresiyeden gelen”, “Borca verilen” */
export const ON_CREDIT =
  /^(?:veresiye|borc)\w* (?:ver\w+|yazil\w+|gelen|alinan|ode\w+|tahsil\w*)$|^defter(?:e|den) \w+$/;
/** “Kasa farkı”: what was counted is more or less than what was sold. */
export const DIFFERENCE = /\b(?:kasa|sayim) fark/;
/** What is left for the owner: of a bill that was paid in part there is nothing. */
export const OWN_REST = /\b(?:bana|bize|elim\w*|elde|kar|kazanc)\b/;
/** “Tüp 12 kg”, “19 lt”: of which size the goods are, bought or sold. */
const OF_SIZE = /(?:^| )\d+(?:[.,]\d+)? ?(?:kg|gr|lt|l|litre|ml|cl)\b/;
const EARNED = /\bkazanc/;
const PRICE = /\b(?:ucret|fiyat|bedel|tutar|yevmiye|navlun|kazandi\w*|hakedis|is|anlasilan)i?\b/;
export const SUMMED = /^(?:gun\w*|yazar ?kasa) toplam|\b(?:ciro|hasilat|gelir|satis|satilan|brut)\w*$/;
export const WHOLE = /^(?!gun).*\btoplam/;

export const NEUTRAL: Words = { gelir: 0, gider: 0, sayilmaz: 0 };

export function wordsOf(text: string): Words {
  if (OF_SIZE.test(text)) return NEUTRAL;
  if (ON_CREDIT.test(text)) return { gelir: -9, gider: -9, sayilmaz: 4 };
  if (LOWERED.test(text)) return { gelir: -9, gider: -9, sayilmaz: 4 };
  if (TAKEN.test(text)) return { gelir: -4, gider: -2, sayilmaz: 4 };
  if (PAID.test(text) && !LEFT.test(text)) return { gelir: -2, gider: 2, sayilmaz: 2 };
  if ([COST_NAMED, WENT, SPENT_ON].some((one) => one.test(text)))
    return { gelir: -6, gider: 5, sayilmaz: -4 };
  if (isOpening(text)) return { gelir: -4, gider: -4, sayilmaz: 3 };
  if (EARNED.test(text)) return { gelir: 1, gider: -4, sayilmaz: 1 };
  if (CAME.test(text) || PAID_BY.test(text) || BY_CARD.test(text))
    return { gelir: 1, gider: -4, sayilmaz: 1 };
  if (isLeft(text)) return { gelir: -2, gider: -4, sayilmaz: 3 };
  if (isCame(text)) return { gelir: 0, gider: -3, sayilmaz: 2 };
  if (SUMMED.test(text)) return { gelir: 4, gider: -4, sayilmaz: -2 };
  if (WHOLE.test(text)) return { gelir: 2, gider: 0, sayilmaz: 1 };
  if (isSold(text) || isEarnedNamed(text)) return { gelir: 2, gider: -3, sayilmaz: 0 };
  if (PRICE.test(text)) return { gelir: 3, gider: -2, sayilmaz: -1 };
  if (PLAIN_COST.test(text) || isCost(text)) return { gelir: -1, gider: 3, sayilmaz: -1 };
  return NEUTRAL;
}

export const isCame = (text: string): boolean => [CAME, RECEIVED, PATIENT].some((one) => one.test(text));
export const namesPayer = (text: string): boolean => PATIENT.test(text);
export const isWay = (text: string): boolean => PAID_BY.test(text) || BY_CARD.test(text);
export const isOpening = (text: string): boolean => OPENS.test(text) || OPENING.test(text);
export const isTaken = (text: string): boolean => TAKEN.test(text);
export const isLeft = (text: string): boolean => isRest(text) || LEFT.test(text);

/** What an insurer pays for a patient is no premium. */
export const isInsured = (texts: readonly string[]): boolean =>
  [PAYS_FOR_IT, INSURER].every((name) => texts.some((text) => name.test(text)));

/** Whether a row holds a day and its money, and nothing that says of whom or for what it is. */
export const isOfTakings = ({ texts, money, below }: Pick<Table, 'texts' | 'money' | 'below'>): boolean =>
  texts.filter((text, column) => text && below.some((row) => cellText(row[column]))).length ===
  money.length + 1;

/** A till opens with what the day before has left; what a member owed before is his alone. */
const opensTill = ({ texts, below, money }: Table): boolean =>
  money.some((column) => {
    const text = texts[column] ?? '';
    const later = below.slice(1);
    const isLeftBefore = (left: number) =>
      left !== column && later.every((row, at) => numberIn(row, column).eq(numberIn(below[at] ?? [], left)));
    const isCarried = later.some((row) => !numberIn(row, column).isZero()) && money.some(isLeftBefore);
    return isOpening(text) && (/\bkasa/.test(text) || isCarried);
  });

/** The headings as they are meant in this table: a customer pays a part of his price, and what a day's takings have paid is a cost. */
export function textsMeant(table: Table): readonly string[] {
  const isShared =
    isInsured(table.texts) || table.money.some((column) => PATIENT.test(table.texts[column] ?? ''));
  const isOfDays = isOfTakings(table) || opensTill(table);
  const isOfCustomers = table.texts.some((text) => PAYS_FOR_IT.test(text));
  const texts = table.texts.map((text) => text.replace(OF_MONEY, '$1'));
  return texts.map((text) => {
    if (ON_CREDIT.test(text)) return text;
    if (SPENT_BY_OWNER.test(text)) return 'gider';
    if ((PAID.test(text) || GIVEN.test(text)) && !LEFT.test(text)) {
      if (isOfCustomers) return 'alinan';
      if (isOfDays) return 'gider';
    }
    if (isOfDays && /^yat(?:an|irilan)$/.test(text)) return 'bankaya yatan';
    return isShared && INSURER.test(text) ? 'alinan' : text;
  });
}

/** Whether other readers know what some of its columns are: fees kept of a sale, plans, or a discount that no sum explains. */
export function isToldElsewhere({ texts, money }: Table, within: readonly number[]): boolean {
  const textOf = (column: number) => texts[column] ?? '';
  const isOfCustomers = texts.some((text) => PAYS_FOR_IT.test(text));
  // Of what was agreed on, invoices are a part.
  const isInvoiced = money.some((column) => INVOICED.test(textOf(column)));
  // “Kargo ücreti” comes on top of a customer's price.
  const isPaidOut = !isOfCustomers || money.some((column) => PAYOUT.test(textOf(column)));
  // Beside cash and cards a meal card is another way to pay, and an app one more that brought orders.
  const isPaidHere = money.some((column) => PAID_BY.test(textOf(column)));
  const isElsewhere = (column: number) =>
    [
      TOLD_ELSEWHERE,
      ...(isPaidHere ? [] : [PAID_TO_SHOPS]),
      ...(isPaidOut ? [KEPT_OF_SALE] : []),
      ...(isInvoiced ? [CONTRACTED] : []),
    ].some((one) => one.test(textOf(column)));
  // Whether a discount beside the sums has been taken off already, they don't tell.
  const isLoweredBeside = money.some(
    (column) =>
      /\b(?:iade|iskonto|indirim|iptal)/.test(textOf(column)) &&
      !(LOWERED.test(textOf(column)) && within.includes(column)),
  );
  const isAccount = ['borc', 'alacak'].every((side) => texts.includes(side));
  return isAccount || isLoweredBeside || money.some(isElsewhere);
}
