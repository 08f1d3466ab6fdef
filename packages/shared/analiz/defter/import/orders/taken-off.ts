// What a bank or a marketplace passes on is the sale less its charges and less the tax that it withheld: the difference
// proves them, whatever they are called.
import { type Decimal, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, synonymLookup } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, holdsVat, layoutOf, sideOfVat } from '../headings/layout.ts';
import { isAdded, READ_AS_COST } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, withNoun } from '../kinds/vat-remarks.ts';
import { OF_MONTH, PAID_BY, PAYS_FOR_IT, RESULT } from '../kinds/words.ts';
import { isUndone } from '../rows/row-meaning.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';
import { LEFT, OF_AMOUNT, SHARED } from './kept-back.ts';

/** "Nakit satış" beside what came to the bank is a part of the sales; "Satış komisyonu" is charged. */
const SOLD = /\b(?:satis|ciro|hasilat|gelir)(?:i|si|lar|lari|ler|leri)?(?: (?:tutari?|bedeli|toplami))?$/;
const NEVER_EARNED = /\b(?:iskonto|indirim|iade)/;

/** Somebody passed it on; "Net" and "Net kâr" may be what a shop has earned. */
const PASSED_ON = /^(?!.*\b(?:kar|kazanc)\b)(?!net$)/;

const MOST_PARTS = 6;
const LARGEST_SHARE = 0.5;

interface Payout {
  whole: number;
  paid: number;
  isPassedOn: boolean;
  /** The columns between both that make the difference in every row. */
  parts: readonly number[];
}

/** What was paid of an amount. A single row proves only what its heading says as well. */
export function payoutIn(rows: readonly Row[], headerRow: number, leastRows = 2): Payout | null {
  const headings = Array.from(rows[headerRow] ?? [], nounOf);
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  if (below.length < leastRows) return null;
  const filled = headings.flatMap((text, column) =>
    text &&
    !PAID_BY.test(text) &&
    !/\b(?:oran|kdv|no)\w*|\btoplam (?:gider|masraf)|\b(?:gider|masraf)\w* toplam/.test(text) &&
    holdsAmounts(below, column)
      ? [column]
      : [],
  );
  // Of orders with a single piece each "Birim Fiyat" is as much as the sale beside it.
  const isPriceOfOne = (price: number) =>
    /^birim\b/.test(headings[price] ?? '') &&
    filled.some(
      (other) => other !== price && below.every((row) => numberIn(row, other).eq(numberIn(row, price))),
    );
  const amounts = filled.filter((column) => !isPriceOfOne(column));
  const isPlatforms = platformsFees(headings);
  const isFee = (text = '') => COMMISSION.test(text) || isPlatforms(text);
  // Beside a commission the difference is what came, in whatever words; "Araç Sahibi" got it himself.
  const isLeft = (column: number, beside: readonly string[]) =>
    LEFT.test(headings[column] ?? '') ||
    (beside.some(isFee) &&
      CAME.test(headings[column] ?? '') &&
      !OUTCOME.test(headings[column] ?? '') &&
      !HANDED_ON.test(headings[column] ?? ''));
  const leftOf = (whole: number, paid: number, others: readonly number[]): Payout | null => {
    for (let chosen = 2 ** others.length - 1; chosen > 0; chosen -= 1) {
      const parts = others.filter((_, at) => Math.floor(chosen / 2 ** at) % 2);
      const isDifference = below.every((row) => {
        const sum = parts.reduce((all, column) => all.plus(numberIn(row, column)), ZERO);
        const [gross, net] = [numberIn(row, whole), numberIn(row, paid)];
        return gross.minus(sum).eq(net);
      });
      const sumOf = (columns: readonly number[]) =>
        below.reduce(
          (all, row) => columns.reduce((sum, column) => sum.plus(numberIn(row, column).abs()), all),
          ZERO,
        );
      const areFilled = parts.every((column) => below.some((row) => !numberIn(row, column).isZero()));
      // A discount is no charge, nor is what came back: it was never earned.
      if (isDifference && areFilled && sumOf(parts).lte(sumOf([whole]).times(LARGEST_SHARE)))
        return {
          whole,
          paid,
          isPassedOn: PASSED_ON.test(headings[paid] ?? ''),
          parts: parts.filter((column) => !NEVER_EARNED.test(headings[column] ?? '')),
        };
    }
    return null;
  };
  const isPart = (column: number) => !SOLD.test(headings[column] ?? '');
  for (const paid of amounts.filter((column) => isLeft(column, headings.slice(0, column))))
    for (const whole of amounts.filter((column) => column < paid)) {
      const between = amounts.filter((column) => column > whole && column < paid && isPart(column));
      const found = leftOf(whole, paid, between.slice(-MOST_PARTS));
      if (found) return found;
    }
  // In another order a rent, its dues and their sum make each other as well, or what was paid and what is owed.
  const isCharge = (column: number) => {
    const text = headings[column] ?? '';
    return isFee(text) || (isPart(column) && !OF_AMOUNT.test(text) && !kindNamed(text));
  };
  // Before "Toplam" or "Ödenen" a service is added to "Tutar" or "Net".
  const isBefore = (paid: number, whole: number) =>
    paid < whole &&
    /^(?:net|(?:net )?tutar)$/.test(headings[paid] ?? '') &&
    /^(?:(?:genel )?toplam|oden|tahsil)/.test(headings[whole] ?? '') &&
    !headings.some((text) => COMMISSION.test(text));
  for (const paid of amounts.filter((column) => isLeft(column, headings)))
    for (const whole of amounts.filter((column) => column !== paid && !isBefore(paid, column))) {
      const others = amounts.filter((column) => column !== whole && column !== paid && isCharge(column));
      const found = leftOf(whole, paid, others.slice(0, MOST_PARTS));
      if (found) return found;
    }
  return null;
}

/**
 * What was kept of each amount before it was passed on is a cost, whatever it is called; a partner's share may be none, and a
 * tax is the payee's own.
 */
export function feeKeptIn(rows: readonly Row[], headerRow: number, amount: number): number | null {
  const payout = payoutIn(rows, headerRow);
  const [fee, another] = payout?.parts ?? [];
  const text = normalizeImportText(rows[headerRow]?.[fee ?? -1]);
  const mayBeOther =
    [OF_NO_FEE, OF_AMOUNT, SHARED].some((other) => other.test(text)) || uncountedBy(text) !== null;
  return payout?.whole === amount && another === undefined && !mayBeOther ? (fee ?? null) : null;
}

/** Only goods are sold so. */
const OF_SALES = /\b(?:siparis|paket)\b/;
/** Who pays them has bought: what he keeps of it is in its price. */
const OF_SUPPLIERS = /\b(?:mustahsil|uretici|ciftci|tedarikci|taseron|satici$)/;
/** Of a client's money or a prize nothing is sold, either. */
const OF_OTHERS = new RegExp(`${OF_SUPPLIERS.source}|\\b(?:muvekkil|ikramiye)`);
export const WAS_KEPT = /^kesilen(?: (?:tutar|ucret|bedel))?$/;
const COMMISSION = new RegExp(`\\bkomisyon|^kesinti|${WAS_KEPT.source}`);
/** A tax, a worker's premium, an advance and what comes back later are no fee. */
const NO_FEE =
  'vergi\\w*|stopaj|tevkifat|gv|kdv|sgk|ssk|bag ?kur|prim\\w*|sigorta|isci|personel|avans|icra|nafaka|teminat|damga|bes|sendika|maas|ucret';
const OF_NO_FEE = new RegExp(`\\b(?:${NO_FEE})\\b`);
/** What a platform keeps for itself, in other words. */
export const FEE_KEPT = new RegExp(
  '\\b(?:hizmet|platform|site|sistem|aracilik|araci|acente|pazar ?yeri|uygulama|airbnb|booking|trendyol|hepsiburada|n11|amazon|etsy|yemeksepeti|getir) (?:hizmet )?(?:bedel|ucret|kesinti|masraf|pay)(?:i|si)?\\b|' +
    `^(?!.*\\b(?:${NO_FEE})\\b).+ kesintisi$`,
);
/** Also of an order or a stay; a restaurant's guest pays the service on top. */
const FEE_OF_ORDER = /^(?:servis|islem|satis) (?:bedel|ucret|masraf)i$/;
/** Only who sold for a list's user writes "Size Ödenecek". */
const ORDERED =
  /\b(?:siparis|paket|rezervasyon|misafir|konuk|konaklama)\b|\b(?:siz|tarafiniz|hesabiniz)[ae] (?:oden|gonder|aktar|gec|gel|yat)|^aktaril(?:an|acak)\b/;
const AT_TABLE = /^(?:adisyon|masa|kuver|garson)\b/;
const areOrders = (headings: readonly string[]): boolean =>
  headings.some((text) => ORDERED.test(text)) && !headings.some((text) => AT_TABLE.test(text));
const platformsFees =
  (headings: readonly string[]) =>
  (text: string): boolean =>
    FEE_KEPT.test(text) || (FEE_OF_ORDER.test(text) && areOrders(headings));
const SELLS = /^alici\b|\bsiparis\b|\bsatis/;
/** What else a seller pays out of a price, but for what all businesses do. */
const SENT = /^(?:kurye|paketleme)\b/;
/** Only what was sold is paid so, or ordered at a marketplace. */
export const PAID_BY_CARD =
  /\b(?:kart no|terminal|valor|uye is ?yeri|provizyon|pos|siparis|paket)\b|^(?:islem|cekim) (?:tutar|bedel)i$/;

const OF_TRADE = /^(?:(?:brut|toplam|gunluk) )?(?:satis|ciro|hasilat)/;

const OWN_AMOUNT = /^(?:(?:satis|siparis|islem|urun|brut|toplam) )?(?:tutar|fiyat|bedel)i?$/;
const CHARGE = /\b(?:komisyon|kargo|kesinti|(?:hizmet|platform|islem) (?:bedel|ucret)|reklam|stopaj)/;
/** "Yatan", "Yatacak Tutar"; "Hesap Tutarı" is a guest's bill, to which the service is added. */
const CAME =
  /[ae](?:n|cak|cek)$|\b(?:tutar|para\w*|odeme\w*|tahsilat\w*)$|\b(?:odeme|tahsilat|transfer|satici|magaza|isletme) tutari$/;
/** Another got it: who sold for him earned the commission. "Size" is the list's own user. */
export const HANDED_ON =
  /(?<!\b(?:siz|biz|ban|san|restoran|isletmey|magazay|is ?yerin|\w+[nm][iu]z))\B[ae] (?:oden|gonder|veril)/;
/** A loss has its own minus. */
const OUTCOME = /\b(?:kari?|zarari?|kazanci?|sonucu?|bakiye(?:si)?|kalan)\b/;

/** A marketplace may write with a minus what it takes off a sale, and without one what it gives back with a return. */
export function withChargesPlain(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isMostly = (column: number, sign: number) => {
    const amounts = below.map((row) => numberIn(row, column)).filter((amount) => !amount.isZero());
    return amounts.filter((amount) => amount.comparedTo(0) === sign).length * 2 > amounts.length;
  };
  const texts = Array.from(rows[headerRow] ?? [], nounOf);
  const isSold = texts.some(
    (text, column) =>
      (SOLD.test(text) || OWN_AMOUNT.test(text)) && holdsAmounts(below, column) && isMostly(column, 1),
  );
  const minus = texts.flatMap((text, column) =>
    isSold && !OUTCOME.test(text) && !RESULT.test(text) && holdsAmounts(below, column) && isMostly(column, -1)
      ? [column]
      : [],
  );
  // All costs beside it are written so.
  const charged = minus.some((column) => CHARGE.test(texts[column] ?? '')) ? minus : [];
  const plain = (row: Row) =>
    charged.reduce(
      (given, column) =>
        cellText(row[column]) ? given.with(column, numberIn(row, column).neg().toNumber()) : given,
      row,
    );
  return charged.length
    ? { ...sheet, rows: rows.map((row, at) => (at > headerRow ? plain(row) : row)) }
    : sheet;
}

/** What was paid may have the VAT of the sale or of the charges in it: without that the charges prove themselves. */
export function payoutBesideVat(
  rows: readonly Row[],
  headerRow: number,
): (Payout & { vatOfCharges?: number }) | null {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const vats = headings.flatMap((text, column) => (/\bkdv\b(?!.*\boran)/.test(text) ? [column] : []));
  const paidWithout = (vat: number, sign: number) =>
    rows.map((row, at) =>
      at <= headerRow
        ? row
        : row.map((cell, column) =>
            LEFT.test(headings[column] ?? '') && cellText(cell)
              ? numberIn(row, column).minus(numberIn(row, vat).times(sign)).toNumber()
              : cell,
          ),
    );
  const found = [1, -1].flatMap((sign) =>
    vats.flatMap((vat) => {
      const payout = payoutIn(paidWithout(vat, sign), headerRow, 1);
      return payout ? [{ ...payout, ...(sign < 0 && { vatOfCharges: vat }) }] : [];
    }),
  );
  return payoutIn(rows, headerRow, 1) ?? found[0] ?? null;
}

/** "Kesilen" are the invoices that a shop has issued, unless it makes what came of an amount. */
function withKeptSpelt(sheet: SheetData): SheetData {
  const headerRow = datedHeadingsOf(sheet.rows);
  const headings = sheet.rows[headerRow] ?? [];
  const kept = headings.findIndex((heading) => WAS_KEPT.test(normalizeImportText(heading)));
  const isOfOthers = headings.some((heading) => OF_OTHERS.test(normalizeImportText(heading)));
  return kept >= 0 && !isOfOthers && payoutIn(sheet.rows, headerRow, 1)?.parts.includes(kept)
    ? { ...sheet, rows: sheet.rows.with(headerRow, headings.with(kept, 'Kesinti')) }
    : sheet;
}

/** Whether a list's VAT, if it has one, is that of an amount before anything was taken off it. */
function isVatOfWhole(
  rows: readonly Row[],
  headerRow: number,
  vat: number | undefined,
  whole: number,
): boolean {
  const taxed = rows
    .slice(headerRow + 1)
    .filter((row) => !row.some(namesTotal) && !numberIn(row, vat ?? -1).isZero());
  return taxed.every((row) => {
    const [tax, price] = [numberIn(row, vat ?? -1), numberIn(row, whole)];
    return isVatInLira(tax, price.minus(tax)) || isVatInLira(tax, price);
  });
}

/** "İşlem Tutarı", "Satış Fiyatı": what a bank or a marketplace has taken its commission off was sold; "Net Tutar" is what came. */
export function withPayoutsNamed(given: SheetData): SheetData {
  const sheet = withKeptSpelt(given);
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const isOf = (pattern: RegExp) => headings.some((heading) => pattern.test(normalizeImportText(heading)));
  const texts = headings.map(normalizeImportText);
  const isFee = platformsFees(texts);
  // "Kesinti" may as well be a worker's, or the tax of a fee.
  const isKept =
    isOf(/\bkomisyon/) ||
    texts.some(isFee) ||
    (isOf(COMMISSION) && (areOrders(texts) || isOf(PAID_BY_CARD) || isOf(OF_TRADE)));
  const { vat, vatRate, kind = -1, amount = -1 } = layoutOf(headings, headerRow).mapping;
  // A wholesaler may let his buyer off the freight.
  const isSeller = texts.some((text) => PAYS_FOR_IT.test(text) || SELLS.test(text));
  const isNet = texts[amount] === 'net tutar' && vat === undefined && isSeller;
  // Only for who sold the goods is their freight taken off what he is due.
  const isOrdered = areOrders(texts) || (isOf(/^kargo/) && isOf(/\bhakedis/));
  const payout = (isKept || isNet || isOrdered) && !isOf(OF_OTHERS) ? payoutBesideVat(rows, headerRow) : null;
  const charges = payout?.parts.map((column) => texts[column] ?? '') ?? [];
  const isCost = (text: string) =>
    !OF_NO_FEE.test(text) &&
    (SENT.test(text) || isOrdinaryCost(text) || synonymLookup(CATEGORY_SYNONYMS, text) !== null);
  // Who takes the freight off a price has sold: "Net Tutar" isn't that without its VAT.
  const areCosts =
    payout !== null &&
    ((isNet && payout.paid === amount) || (isOrdered && isVatOfWhole(rows, headerRow, vat, payout.whole))) &&
    charges.length > 0 &&
    charges.every(isCost) &&
    [OWN_AMOUNT, SOLD].some((names) => names.test(nounOf(headings[payout.whole])));
  // Of several that aren't all charges, one may be a partner's share.
  const isCharged =
    areCosts ||
    charges.some((text) => COMMISSION.test(text)) ||
    (charges.some(isFee) && charges.every((text) => isFee(text) || isOrdinaryCost(text) || SENT.test(text)));
  // What a sale earned is left of its costs, too.
  if (!payout || !isCharged || /\b(?:kar|kazanc)/.test(normalizeImportText(headings[payout.paid])))
    return sheet;
  const { whole, paid, vatOfCharges } = payout;
  const isRated = vatRate !== undefined && holdsVat(headings[whole]);
  const isOfSide = headings.some((heading) => sideOfVat(heading) === 'sales');
  const hasVat = isRated || isOfSide || vat !== undefined || vatOfCharges !== undefined;
  const isSpent = (row: Row) => {
    const told = kindNamed(row[kind] ?? null);
    return told && !SALES_KINDS.includes(told);
  };
  // Its rows tell what each is.
  if (rows.slice(headerRow + 1).some(isSpent))
    return { ...sheet, rows: rows.with(headerRow, headings.with(whole, 'Tutar').with(paid, '')) };
  const named = payout.parts.reduce((given, column) => {
    const text = normalizeImportText(headings[column]);
    // The tax that was withheld is the seller's own. Before a sale its charges would be parts of it.
    const isTold =
      /\b(?:stopaj|vergi|tevkifat)|\bgideri$/.test(text) ||
      (!hasVat && column > whole && !SHARED.test(text) && synonymLookup(CATEGORY_SYNONYMS, text));
    return isTold ? given : given.with(column, `${cellText(headings[column])}${READ_AS_COST}`);
  }, headings);
  // In how many parts it was paid is no money.
  const instalments = headings.findIndex((heading) => normalizeImportText(heading) === 'taksit');
  const told = instalments < 0 ? named : named.with(instalments, 'Taksit sayısı');
  // The sale of which "Toplam" is the whole with its VAT is read already.
  const isRead = kindColumns(rows, headerRow).some(
    ({ column, kind }) =>
      kind && SALES_KINDS.includes(kind) && ![whole, paid, ...payout.parts].includes(column),
  );
  const turnover = isOf(OF_SALES) || kindNamed(headings[whole] ?? null) ? 'Satış Tutarı' : 'Ciro';
  // Rents and dues are no sales.
  const keepsName = /\b(?:kira|aidat|bagis)/.test(normalizeImportText(headings[whole]));
  const sold =
    keepsName || (isRead && turnover === 'Ciro')
      ? cellText(headings[whole])
      : withNoun(headings[whole], turnover);
  // Once the VAT is taken out of the sales, what came proves nothing any more. Before them it passes for one of the charges.
  const left = hasVat || paid < whole ? '' : 'Hesaba Geçen';
  const taxed = vatOfCharges === undefined ? told : told.with(vatOfCharges, 'Gider KDV');
  return {
    ...sheet,
    rows: rows.with(headerRow, taxed.with(whole, sold).with(paid, left)),
  };
}

const PRODUCER = /^(?:mustahsil|uretici|ciftci)\b/;
const OWN_TAX = /^(?:gelir vergisi|gv)$/;

/** The tax was withheld from the price or fee, whatever that is called: "Net Tutar" is what was paid of it. */
export function withGrossNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const { amount, withholding } = layoutOf(headings, headerRow).mapping;
  const payout = payoutIn(rows, headerRow, 1);
  const tax = payout?.parts.find((column) => column === withholding || OWN_TAX.test(texts[column] ?? ''));
  const isOfProducer = amount === undefined && texts.some((text) => PRODUCER.test(text));
  if (!payout || tax === undefined) return sheet;
  const { whole, paid } = payout;
  // "Gelir vergisi" alone may be the owner's, but for the rate at which it is withheld from fees.
  const isWithheld = rows.slice(headerRow + 1).every((row) => {
    const [all, withheld] = [numberIn(row, whole), numberIn(row, tax)];
    return (
      withheld.isZero() ||
      row.some(namesTotal) ||
      WITHHELD_SHARES.some((share) => toMoney(all.times(share)).eq(withheld))
    );
  });
  if (
    amount === whole &&
    withholding === undefined &&
    isWithheld &&
    !texts.some((text) => OF_MONTH.test(text))
  )
    return { ...sheet, rows: rows.with(headerRow, headings.with(tax, 'Stopaj')) };
  if (amount !== paid && !isOfProducer) return sheet;
  const named = headings.with(whole, 'Brüt Tutar').with(tax, 'Stopaj').with(paid, 'Net Ödenen');
  // A farmer's premium is in his price, and his own.
  const own = named.map((heading, column) =>
    payout.parts.includes(column) && /\bbag ?kur\b/.test(texts[column] ?? '') ? '' : heading,
  );
  return { ...sheet, rows: rows.with(headerRow, own) };
}

/** "Net Maaş" is a cost of its own where it makes the total with what stands between them: its premium or tax. */
export function withWagesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const wage = texts.findIndex((text) => /^(?:net|brut) (?:maas|ucret)(?:lar|ler)?$/.test(text));
  const total = texts.findIndex((text, column) => column > wage + 1 && /^toplam\b/.test(text));
  const isSum = below.every((row) =>
    headings
      .slice(wage, total)
      .reduce<Decimal>((sum, _, at) => sum.plus(numberIn(row, wage + at)), ZERO)
      .eq(numberIn(row, total)),
  );
  return wage >= 0 && total >= 0 && below.length && isSum
    ? { ...sheet, rows: rows.with(headerRow, headings.with(wage, 'Maaş')) }
    : sheet;
}

/** "Üye işyeri ücreti" and "Katkı payı" sound like income; what was taken off a purchase is in its price. */
export function withChargesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows));
  const headings = rows[headerRow];
  const payout = headings ? payoutIn(rows, headerRow) : null;
  if (!headings || !payout || layoutOf(headings, headerRow).mapping.amount !== undefined) return sheet;
  const kinds = kindColumns(rows, headerRow);
  const isOfSuppliers = headings.some((heading) => OF_SUPPLIERS.test(normalizeImportText(heading)));
  const whole = kinds.find(({ column }) => column === payout.whole);
  const isBought = whole?.kind === 'emtia_alis' || isOfSuppliers;
  const charged = kinds.filter(
    ({ column, kind, isReturned }) =>
      payout.parts.includes(column) &&
      !isReturned &&
      (isBought ? payout.isPassedOn : !kind || SALES_KINDS.includes(kind)),
  );
  const named = charged.reduce(
    (given, { column, heading }) =>
      given.with(column, `${heading} ${isBought ? 'alış tutarından kesinti' : 'gideri'}`),
    isOfSuppliers && !whole?.kind ? headings.with(payout.whole, 'Tutar') : Array.from(headings),
  );
  return charged.length ? { ...sheet, rows: rows.with(headerRow, named) } : sheet;
}

/**
 * Whoever chose one column where a list's sums were suggested has told that these don't count, and of a gross, its
 * commission and what both leave that the others don't.
 */
export function withChosenAlone(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
): readonly Row[] {
  const headings = Array.from(rows[headerRow] ?? []);
  const used = new Set(Object.values(mapping));
  const sums = headings.flatMap((heading, column) =>
    isAdded({ heading: cellText(heading) }) ? [column] : [],
  );
  if (!sums.length || sums.some((column) => used.has(column))) return rows;
  const payout = payoutIn(rows, headerRow, 1);
  const ofOne = payout ? [payout.whole, payout.paid, ...payout.parts] : [];
  const others = [...sums, ...(ofOne.some((column) => column === mapping.amount) ? ofOne : [])];
  return rows.with(
    headerRow,
    headings.map((heading, column) => (others.includes(column) && !used.has(column) ? '' : heading)),
  );
}
