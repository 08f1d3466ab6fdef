import { currencyOfHeading, headingWithoutCurrency } from '../../../../kur/heading-currency.ts';
import { JOINED_NUMBER } from '../../../../sheets/joined-numbers.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { isOfOneRate } from '../../../../sheets/rate-columns.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import type { BookEntryKind } from '../../entries.ts';
import {
  BOOK_IMPORT_COLUMN_LABELS,
  BOOK_IMPORT_COLUMNS,
  BOOK_IMPORT_HEADER_SYNONYMS,
  type BookImportColumn,
  type BookImportMapping,
} from './columns.ts';
import { NAME_OF_PARTY } from './party-headings.ts';

/** Titles and filters stand above the headings of an exported list; fewer matches are chance. */
export const BOOK_IMPORT_DETECTION = { maxScanRows: 30, minMatchedColumns: 3 };

const PLAIN_AMOUNT = 'tutar';
export const ENTERED_ON = 'kayit tarihi';
const ISSUED_ON = /^(?:belge|fatura|evrak|fis|makbuz|duzenlen?me) tarihi$/;
/** A fee before the tax that is withheld from it; goods also have one, before a discount. */
export const GROSS = /^brut(?:$| (?:tutar|ucret|kazanc|hasilat|bedel|kira))/;
/** It stands beside what was paid for it. */
export const EARNED = /^(?:hasilat|ciro|satis(?:lar)?|gelir(?:ler)?)$/;
/** How much was received tells more than whether. */
const RECEIVED = /^tahsil edilen(?: tutar)?$|^tahsilat tutari$/;
/** The day of an order or a session, where a list has no other. */
const SOME_DAY =
  /^(?!.*\b(?:son|vade|valor|dogum|bitis|sozlesme|baslangic|teslim|gecerlilik|guncelleme|yururluk|giris|cikis)\b).*\btarihi?(?: (?:ve )?saati?)?$/;
/** "Satış Günü"; a worker's "İş günü" counts them. */
const ON_DAY = /(?<=^(?:satis|alis|siparis|teslim|islem|gelis|sevk|fatura|seans|randevu|cekim)) gunu$/;
const JOINED_ON = /\b(?:kayit|uyelik|katilim|abonelik|odeme|tahsil\w*)\b/;
/** A car comes in, a home is sold by contract: the day of its price, unless that comes again each month. */
const DAY_OF_JOB = /^(?:(?!(?:ise|sigorta|sgk)\b)\w+ )?(?:giris|kabul|teslim(?:at)?|sozlesme|valor) tarihi$/;
export const MONTHLY = /\b(?:aylik|kira(?:si|ci)?|aidat|maas|uyelik|taksit)\w*\b/;
/** Whoever has a wage came to stay; of a job "Net ücret" is its price. */
const WORKER =
  /^(?:(?:personel\w*|calisan\w*|isci\w*) )?adi?(?: soyadi?)?$|^(?:personel|calisan|isci|isim|sicil(?: no)?)$/;
const WAGE = /^(?:brut|net) ucret/;
/** What stands beside amounts in the currencies of their documents. */
const IN_LIRA = /^(?:tutar|matrah|karsili|brut)/;

export interface BookImportLayout {
  /** From 0. */
  headerRow: number;
  mapping: BookImportMapping;
  matchedCount: number;
}

const fieldWith = (test: (synonym: string) => boolean): BookImportColumn | undefined =>
  BOOK_IMPORT_COLUMNS.find((field) => BOOK_IMPORT_HEADER_SYNONYMS[field].some(test));

/** "K.D.V.", "KDV bedeli", "Katma Değer Vergisi"; the synonyms have the others. */
const VAT =
  /^(?:top |hesaplanan |indirilecek |\w+[dt][ae]ki )?(?:k[ .]?d[ .]?v\.?|katma deger vergisi)(?: ?si)?(?: (?:bedeli|miktari|tut))?$/;
/** "KDV kesintisi", "Kesilen KDV", "2 No'lu KDV"; not what is left of the VAT, nor a rate or a code. */
const WITHHELD_VAT =
  /^(?:(?:tevkif edilen|kesilen|tevkifat|alicinin odeyecegi|2 no ?lu) kdv|kdv (?:tevkifat|kesinti|stopaj)(?:i|si)?|kdv ?2)(?: tutari)?$/;
const WITHHELD_TAX =
  /^(?:% ?\d{1,2} |\d{1,2} ?% )?(?:(?:g ?v ?k?|gelir v|gelir vergisi) (?:stopaj|tevkifat|kesinti)(?:i|si)?|(?:\w+ ){0,2}stopaj(?:i)?(?: (?:dukkan|magaza|is ?yeri|ofis|depo))?(?: \d)?|(?:tevkif edilen|kesilen) (?:gelir vergisi|gv|stopaj))(?: (?:tutar|toplam)i?)?$/;

/** Each reader asks for a list's headings anew. */
const lastMatched = [new Map<string, BookImportColumn | null>(), new Map<string, BookImportColumn | null>()];
const MOST_MATCHED = 2000;

/** The field that a folded heading names. */
export function matchColumn(heading: string, exactOnly: boolean): BookImportColumn | undefined {
  const matched = lastMatched[Number(exactOnly)];
  const known = matched?.get(heading);
  if (known !== undefined) return known ?? undefined;
  const found = fieldNamed(heading, exactOnly);
  if ((matched?.size ?? 0) >= MOST_MATCHED) matched?.clear();
  matched?.set(heading, found ?? null);
  return found;
}

function fieldNamed(heading: string, exactOnly: boolean): BookImportColumn | undefined {
  // "Stopaj %10" is what was withheld.
  const text = heading
    .replace(/^((?:gv )?stopaj\w*) (?:% ?\d{1,2}|\d{1,2} ?%)$/, '$1')
    // And "Tevkifat (7/10)".
    .replace(/^((?:kdv )?tevkifat\w*(?: tutari)?) \(?\d{1,2}[ /]10\)?$/, '$1')
    .replace(/^\d{1,2}[ /]10 ((?:kdv )?tevkifat\w*(?: tutari)?)$/, '$1')
    .replace(/^% ?kdv$/, 'kdv %')
    .replace(NAME_OF_PARTY, 'unvan')
    .replace(WITHHELD_VAT, 'tevkifat')
    .replace(VAT, 'kdv')
    .replace(WITHHELD_TAX, 'stopaj');
  if (!text || isOfOneRate(text)) return undefined;
  // "alici satici vkn tckn" is a number, not the name beside it.
  if (/\b(?:vkn|tckn|(?:vergi|kimlik) (?:no|numarasi))\b/.test(text)) return undefined;
  // The day until which to pay isn't that of the payment.
  if (/\bson odeme\b/.test(text)) return undefined;
  // "GV stopaj oranı" isn't the tax.
  if (/\b(?:orani?|yuzdesi)\b/.test(text)) {
    const rate = BOOK_IMPORT_HEADER_SYNONYMS.vatRate;
    const isRate =
      rate.includes(text) || (!exactOnly && rate.some((one) => one.includes(' ') && text.includes(one)));
    return isRate ? 'vatRate' : undefined;
  }
  const exact = fieldWith((synonym) => synonym === text);
  if (exact || exactOnly) return exact;
  const longer = fieldWith((synonym) => synonym.includes(' ') && text.includes(synonym));
  // Nor is a code what was withheld.
  if (longer === 'vatWithheld' && /\b(?:kod|matrah|neden|sebe[bp]|tur|tip)(?:i|u|\w+i)?$/.test(text))
    return undefined;
  // "Toplam (KDV dahil)" isn't the VAT.
  return longer === 'vat' && /\bkdv ?(?:dahil|haric|li|siz)\b/.test(text) ? undefined : longer;
}

export const isDocumentNumber = (heading: Cell): boolean =>
  matchColumn(normalizeImportText(heading), true) === 'documentNo';

const SIDE_AMOUNT =
  /^(?:(?:kasa|para) )?(?:(gelir|hasilat|giris|giren(?: para)?|gelen(?: para)?|alinan(?: para)?|toplanan(?: para)?|arti|tahsilat|tahsil(?: edilen)?)|gider|masraf|cikis|cikan(?: para)?|giden(?: para)?|verilen(?: para)?|eksi|harcanan(?: para)?|odeme|odenen|tediye)(?:ler|lar|i)?(?: (?:tutari?|matrahi?|bedeli?|toplami?|kdv haric|kdv dahil|kdvsiz))*$/;
export const SPENT = /^(?:gider|masraf)(?:ler|lar|i)?(?: (?:tutari?|toplami?))?$/;
/** Whether a heading or title names money that came, or that went; null where it says neither. */
export function isAmountReceived(heading: Cell): boolean | null {
  const side = SIDE_AMOUNT.exec(normalizeImportText(heading));
  return side && Boolean(side[1]);
}
const SIDE_BASE = /\b(?:matrah\w*|kdv haric|kdvsiz)$/;
const SIDE_VAT =
  /^(?:(gelir|hasilat|satis|hesaplanan)|gider|masraf|alis|alim|indirilecek)\w* kdv(?:si)?(?: tutari?)?$/;

/** What a row's work or goods cost their buyer. */
export const PRICE = /^(?:satis|fiyat|ucret|(?:is|satis) bedeli)(?:i|lar|lari)?(?: (?:tutari?|bedeli?))?$/;
const OWED = /^(?:kalan|bakiye|borc)\b/;
const PAID_OF_PRICE = /^(?:alinan|tahsil)/;

const PLAIN_VAT = /^kdv(?:si)?(?: tutari?)?$/;

/** What the only amount of a list is called where it has its VAT in it. */
export const AMOUNT_WITH_VAT = 'Tutar (KDV’si içinde)';

/** Whether a column's heading says that the VAT is in its amounts. */
export const holdsVat = (heading: Cell = null): boolean =>
  heading === AMOUNT_WITH_VAT ||
  /\b(?:kdv|vergi|vergiler) dahil\b(?! (?:mi|durumu)\b)|\bkdv ?li\b/.test(normalizeImportText(heading));

/** Receipts and expenses in a column each, and their VAT. */
function sideColumns(headings: readonly string[]): BookImportMapping {
  // Among invoices, and where nothing says for what, it isn't money that came and went.
  const isOfMoney =
    headings.some((text) => matchColumn(text, true) === 'description' || text === 'yapilan islem') &&
    !headings.some((text) => /^(?:fatura|belge)\b/.test(text));
  // Beside sales, or a price and what is left of it, "Tahsilat" is the part that has come.
  const isOfPrices = headings.some(
    (text) =>
      text === 'ucret geliri' ||
      (PRICE.test(text) && (text.startsWith('satis') || headings.some((one) => OWED.test(one)))),
  );
  const texts = headings.map((text) =>
    (!isOfMoney && /^(?:gelen|giden|alinan|verilen)$/.test(text)) || (isOfPrices && PAID_OF_PRICE.test(text))
      ? ''
      : text,
  );
  const pairOf = (pattern: RegExp, among = texts) => {
    const found = among.map((text) => pattern.exec(text));
    // Sums that were added stand last.
    return [
      found.findLastIndex((side) => side?.[1]),
      found.findLastIndex((side) => side !== null && !side[1]),
    ] as const;
  };
  // Beside its base a side's total has the VAT in it.
  const bases = texts.map((text) => (SIDE_BASE.test(text) ? text : ''));
  const ofBases = pairOf(SIDE_AMOUNT, bases);
  const [amount, expenseAmount] = ofBases.includes(-1) ? pairOf(SIDE_AMOUNT) : ofBases;
  if (amount < 0 || expenseAmount < 0) return {};
  const named = pairOf(SIDE_VAT);
  // Or each side has a "KDV" behind its amount.
  const [vat, expenseVat] = named.includes(-1)
    ? [amount, expenseAmount].map((side) => texts.findIndex((text, at) => at > side && PLAIN_VAT.test(text)))
    : named;
  const isPair = vat !== undefined && expenseVat !== undefined && vat >= 0 && expenseVat >= 0;
  if (isPair && vat !== expenseVat) return { amount, expenseAmount, vat, expenseVat };
  // Only what was sold, or only what was bought, may have its VAT beside it.
  const [ofSales, ofCosts] = named;
  return {
    amount,
    expenseAmount,
    ...(ofSales >= 0 && ofCosts < 0 && { vat: ofSales }),
    ...(ofCosts >= 0 && ofSales < 0 && { expenseVat: ofCosts }),
  };
}

/** Whose VAT a column is, as its heading names it. */
export function sideOfVat(heading: Cell): 'sales' | 'costs' | null {
  const named = SIDE_VAT.exec(normalizeImportText(heading));
  return named && (named[1] ? 'sales' : 'costs');
}

/** A till's daily reports are numbered by themselves, and their sales have the VAT in them. */
export const isTillList = (headings: readonly string[]): boolean =>
  headings.some((heading) => /^z (?:rapor\w*|no|numarasi|sayaci|tarihi)\b/.test(heading));

const isForeign = (heading: Cell): boolean => (currencyOfHeading(cellText(heading)) ?? 'TRY') !== 'TRY';

const ARRIVAL = /^(?:(?!(?:ise|sigorta|sgk)\b)\w+ )?giris tarihi$/;
const DEPARTURE = /^(?:(?!(?:isten|sigorta|sgk)\b)\w+ )?cikis tarihi$/;
const OF_STAY = /^(?:misafir|konuk|gece|gecelik|oda|konaklama|rezervasyon|plaka|arac)\b/;
const OF_WORKER = /^(?:maas|brut|net ucret|gorev|departman|unvan|sicil|personel|calisan|isci|sgk|tc|tckn)\b/;

/** A worker comes and leaves as a guest does; "Ücret" is his where nothing but his name stands beside it. */
export const isOfStaff = (texts: readonly string[]): boolean =>
  !texts.some((text) => OF_STAY.test(text)) &&
  (texts.some((text) => OF_WORKER.test(text)) ||
    [WORKER, /^ucret\b/].every((one) => texts.some((text) => one.test(text))));

/** A stay is earned when its guest leaves. */
function dayOfStay(texts: readonly string[]): number {
  const isStay = texts.some((text) => ARRIVAL.test(text)) && !isOfStaff(texts);
  return isStay &&
    texts.filter((text) => /\btarihi?$/.test(text)).length === 2 &&
    !texts.some((text) => MONTHLY.test(text))
    ? texts.findIndex((text) => DEPARTURE.test(text))
    : -1;
}

/** "Teslim Günü" and a card terminal's "Valör" are days as "Teslim Tarihi" is; "İş günü" tells how many there were. */
const asDate = (text: string): string =>
  text.replace(
    /^((?:teslim|teslimat|kabul|satis|alis|alim|islem|siparis|randevu|cekim) )gunu$|^valoru?$/,
    (_, of = 'valor ') => `${of}tarihi`,
  );

/** −1 without one. */
function onlyDay(headings: readonly string[]): number {
  const texts = headings.map(asDate);
  const some = texts.findIndex((text) => SOME_DAY.test(text));
  const days = texts.filter((text) => /\btarihi?$/.test(text));
  const isOfStaff = [/^giris tarihi$/, WORKER, WAGE].every((one) => texts.some((text) => one.test(text)));
  const isOfJob =
    days.length === 1 &&
    !isOfStaff &&
    (!texts.some((text) => MONTHLY.test(text)) ||
      texts.some((text) => /\bkomisyon|^hizmet bedeli$/.test(text)));
  if (some >= 0) return some;
  return isOfJob ? texts.findIndex((text) => DAY_OF_JOB.test(text)) : dayOfStay(texts);
}

/** Each step of an import asks the same rows. */
const knownLayouts = new WeakMap<Row, Omit<BookImportLayout, 'headerRow'>>();

export function layoutOf(row: Row, headerRow: number): BookImportLayout {
  const { mapping, matchedCount } = knownLayouts.get(row) ?? fieldsOf(row);
  knownLayouts.set(row, { mapping, matchedCount });
  return { headerRow, mapping: { ...mapping }, matchedCount };
}

/** Exact headings choose their columns first, so that a longer one can't take their field. */
function fieldsOf(row: Row): Omit<BookImportLayout, 'headerRow'> {
  const texts = row
    .map((cell) =>
      currencyOfHeading(cellText(cell)) === 'TRY'
        ? headingWithoutCurrency(cellText(cell))
        : normalizeImportText(cell),
    )
    .map((text) => text.replace(ON_DAY, ' tarihi'));
  const sides = sideColumns(texts.map((text, column) => (isForeign(row[column]) ? '' : text)));
  // "Alınan Para" is an amount, too, unless "Verilen Para" stands beside it.
  const hasAmount = texts.some(
    (text, column) => column !== sides.amount && matchColumn(text, true) === 'amount',
  );
  const mapping: BookImportMapping = hasAmount ? {} : sides;
  const used = new Set(Object.values(mapping));
  for (const exactOnly of [true, false])
    for (const [column, text] of texts.entries()) {
      const field = used.has(column) ? undefined : matchColumn(text, exactOnly);
      if (!field || mapping[field] !== undefined) continue;
      mapping[field] = column;
      used.add(column);
    }
  // A December invoice that was entered in January is December's.
  const issued = texts.findIndex((text) => ISSUED_ON.test(text));
  if (issued >= 0 && texts[mapping.date ?? -1] === ENTERED_ON) mapping.date = issued;
  const received = texts.findIndex((text) => RECEIVED.test(text));
  if (received >= 0 && mapping.collected !== undefined) mapping.collected = received;
  // What was paid without an invoice counts on that day, unless another tells when it was ordered or came.
  if (mapping.date === undefined && mapping.collectedOn !== undefined) {
    const traded = texts.findIndex(
      (text, column) =>
        column !== mapping.collectedOn &&
        (SOME_DAY.test(text) || text === 'teslim tarihi') &&
        !JOINED_ON.test(text),
    );
    mapping.date = traded < 0 ? mapping.collectedOn : traded;
    if (traded < 0) delete mapping.collectedOn;
    else used.add(traded);
  }
  // An asset's rate is that of its depreciation.
  if (texts.some((text) => /\bbirikmis amortisman/.test(text))) delete mapping.vatRate;
  const dated = mapping.date === undefined ? onlyDay(texts) : -1;
  if (dated >= 0 && !used.has(dated)) {
    mapping.date = dated;
    used.add(dated);
  }
  const joined = row.indexOf(JOINED_NUMBER);
  if (joined >= 0) {
    mapping.documentNo = joined;
    used.add(joined);
  }
  const withVat = row.indexOf(AMOUNT_WITH_VAT);
  if (withVat >= 0 && mapping.amount === undefined) {
    mapping.amount = withVat;
    used.add(withVat);
  }
  // Beside a base, "Tutar" is the total.
  const base = texts.findIndex((text) => text !== PLAIN_AMOUNT && matchColumn(text, true) === 'amount');
  if (base >= 0 && texts[mapping.amount ?? -1] === PLAIN_AMOUNT) mapping.amount = base;
  // The rent that a shop pays is none of its takings.
  const isEarned = (text: string) => !/\bkira$/.test(text) || !texts.some((one) => EARNED.test(one));
  const gross = texts.findIndex((text) => GROSS.test(text) && isEarned(text));
  if (gross >= 0 && (mapping.amount === undefined || mapping.withholding !== undefined)) {
    mapping.amount = gross;
    used.add(gross);
    // A doctor's or a landlord's costs stand beside what he earned.
    const spent = texts.findIndex((text, column) => !used.has(column) && SPENT.test(text));
    // "Gider" alone may say what was bought.
    if (spent >= 0 && (/ /.test(texts[spent] ?? '') || texts.some((text) => /^kiraci/.test(text)))) {
      mapping.expenseAmount ??= spent;
      used.add(spent);
    }
  }
  const inLira = row.findIndex(
    (cell, column) => currencyOfHeading(cellText(cell)) === 'TRY' && IN_LIRA.test(texts[column] ?? ''),
  );
  if (mapping.currency !== undefined && inLira >= 0) mapping.amount = inLira;
  return { mapping, matchedCount: used.size };
}

/** The first row below that says more than its day: a shop may have been closed on it. */
const firstFilled = (rows: readonly Row[], at: number): Row | undefined =>
  rows
    .slice(at + 1)
    .find((row) => row.some((cell) => cellText(cell) && !readDate(cell) && readNumber(cell).value)) ??
  rows[at + 1];

/** "Tarih" and "Satış" alone are headings where a day and an amount stand below them; above a list they may be its filter. */
function headsDaysAndAmounts(rows: readonly Row[], at: number, date: number): boolean {
  const row = rows[at] ?? [];
  const below = firstFilled(rows, at);
  const amount = row.findIndex((cell, column) => column !== date && cellText(cell));
  return readDate(below?.[date] ?? null) !== null && readNumber(below?.[amount] ?? null).value !== null;
}

/** The first row of headings that name a day; −1 without one. */
export const datedHeadingsOf = (rows: readonly Row[]): number =>
  rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row, at) => {
    const { length } = row.filter(cellText);
    const { date } = length > 1 ? layoutOf(row, at).mapping : {};
    return date !== undefined && (length > 2 || headsDaysAndAmounts(rows, at, date));
  });

/** The row of headings: the one that names the most fields, the upper one of equals. */
export function detectBookImportLayout(rows: readonly Row[]): BookImportLayout | null {
  let best: BookImportLayout | null = null;
  for (const [index, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const layout = layoutOf(row, index);
    if (layout.matchedCount < BOOK_IMPORT_DETECTION.minMatchedColumns) continue;
    if (!best || layout.matchedCount > best.matchedCount) best = layout;
  }
  return best ?? plainLayout(rows);
}

/** "Tarih, Ürün, Tutar": a day and an amount are headings where these stand below them. */
function plainLayout(rows: readonly Row[]): BookImportLayout | null {
  const isFilled = (row: Row | undefined, { date = -1, amount = -1 }: BookImportMapping) =>
    readDate(row?.[date] ?? null) !== null && Boolean(readNumber(row?.[amount] ?? null).value);
  for (const [index, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const layout = layoutOf(row, index);
    if (isFilled(firstFilled(rows, index), layout.mapping)) return layout;
  }
  return null;
}

/** Also headings of which only the day and a tax are known: their figures can prove the rest. */
export function taxedLayout(rows: readonly Row[]): BookImportLayout | null {
  const known = detectBookImportLayout(rows);
  if (known) return known;
  const columnOf = (cell: Cell) => matchColumn(normalizeImportText(cell), true) ?? '';
  const isTax = (cell: Cell) => ['vat', 'withholding'].includes(columnOf(cell));
  const isToldByRate = (row: Row) =>
    row.some((cell) => columnOf(cell) === 'vatRate') &&
    (row.some(holdsVat) || isTillList(Array.from(row, normalizeImportText)));
  // Of two taxes one is that of the purchases. A car's dealer is taxed on his profit and earns the price.
  const isOfProfit = (cell: Cell) => normalizeImportText(cell) === 'ozel matrah';
  const at = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex(
      (row, index) =>
        (row.filter(isTax).length || Number(isToldByRate(row))) === 1 &&
        !row.some(isOfProfit) &&
        layoutOf(row, index).mapping.date !== undefined,
    );
  return at < 0 ? null : layoutOf(rows[at] ?? [], at);
}

/** What keeps a mapping from being read. */
const UNDATED =
  ' Dosyada tarih yoksa ilk satırına ya da dosyanın adına ayını yazıp (“Ekim 2026”) yeniden seçin.';

export function validateBookImportMapping(
  mapping: BookImportMapping,
  defaultKind: BookEntryKind | null,
): string[] {
  const missing = (['date', 'amount'] as const)
    .filter((field) => mapping[field] === undefined)
    .map((field) => `${BOOK_IMPORT_COLUMN_LABELS[field]} sütununu seçin.${field === 'date' ? UNDATED : ''}`);
  const columns = Object.values(mapping);
  return [
    ...missing,
    ...(mapping.kind === undefined && mapping.expenseAmount === undefined && !defaultKind
      ? ['Kayıt türü sütunu yoksa dosyadaki kayıtların türünü (gelir, gider, alış, satış) seçin.']
      : []),
    ...(new Set(columns).size < columns.length ? ['Aynı sütun iki alana eşlenemez.'] : []),
  ];
}
