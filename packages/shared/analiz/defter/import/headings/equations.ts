// In each row of a list some amounts may make another: what its columns are to each other holds whatever they are called.
import { headingWithoutCurrency } from '../../../../kur/heading-currency.ts';
import { type Decimal, ONE, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { TOLERATED, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isWithVatInAll, nounOf } from '../kinds/vat-remarks.ts';
import { CONTRACTED, HOLDS_MEASURES, NO_KIND, OF_MONTH, PAID_BY, RESULT } from '../kinds/words.ts';
import { LEFT, OF_AMOUNT, shareNamed } from '../orders/kept-back.ts';
import { NO_AMOUNT } from '../outcome/counted-as.ts';
import { isUndone } from '../rows/row-meaning.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, synonymLookup } from './cells.ts';
import type { BookImportColumn } from './columns.ts';
import { COUNTED, NO_PART } from './headings.ts';
import {
  AMOUNT_WITH_VAT,
  BOOK_IMPORT_DETECTION,
  datedHeadingsOf,
  holdsVat,
  layoutOf,
  matchColumn,
} from './layout.ts';
import { relationsIn } from './relations.ts';

interface Equation {
  whole: number;
  parts: readonly number[];
}

/** Each way in which some columns make another in every row. */
const equationsIn = (below: readonly Row[], money: readonly number[]): Equation[] =>
  relationsIn({ below, money }).flatMap(([[whole = -1, another], parts]) =>
    another === undefined ? [{ whole, parts }] : [],
  );

const RENT = /\bkira(?:si|lari)?(?: (?:bedel|gelir|tutar)i)?$/;
const PRICE = /^(?!.*\b(?:net|toplam)\b).*\b(?:ucret|bedel|fiyat)i?$|^fatura(?: tutari)?$/;
/** "Yönetim Ücreti" and "Tamirat Kesintisi" are kept of a rent. */
const CHARGE =
  /\b(?:komisyon|kesinti|kesilen|gider|masraf|tamir|onarim|bakim|aidat|vergi|stopaj|sigorta|ucret|hizmet|yonetim)/;
/** Whose money a lawyer collects. */
const OF_CLIENT = /^(?:muvekkil|alacakli|vekil eden)\w*\b/;
const FEE = /\b(?:ucret|vekalet|avukat|komisyon|hizmet)/;
const OUTLAY = /^(?!.*\bvekalet)(?:.* )?(?:masraf|gider|harc)/;
const OWED = /^(?:kalan|bakiye|borc)\b/;
const INVOICED =
  /^(?:(?:kesilen|duzenlenen) )?(?:fatura|hakedis|makbuz)(?:lanan|si)?(?: (?:tutar|bedel)i?)?$/;
const PAID = /^(?:on odeme|kapora|pesinat|avans|alinan|odenen|tahsil|yatan)/;
/** Who pays for a patient or a pupil. */
const OF_PAYER =
  /^(?:hasta|danisan|musteri|ogrenci|veli|aile|sigorta|ozel sigorta|sgk|kurum|devlet|katilim|oss|tss)\w*(?:$|\b.*\b(?:pay|katki|katilim|oden|odeme|gelen|yatan|tutar))|\bkatilim payi$/;
/** "Reçete Tutarı" of "SGK Payı" and "Hasta Payı". */
const PARTED = /\b(?:tutar|ucret|bedel|fiyat|toplam|ciro|hasilat)i?$/;
const SHARE = /\bpayi?$/;
const OF_CLINIC = /^(?:klinik|poliklinik|muayenehane|hastane|(?:tip |saglik )?merkez)/;

const isCost = (text: string): boolean => {
  const kind = kindNamed(text);
  return (
    CHARGE.test(text) ||
    (kind !== null && !SALES_KINDS.includes(kind)) ||
    synonymLookup(CATEGORY_SYNONYMS, text) !== null ||
    isOrdinaryCost(text)
  );
};

/** The headings that say what an equation proves. */
function namedBy(
  { whole, parts }: Equation,
  headings: Row,
  texts: readonly string[],
): ReadonlyMap<number, string> | null {
  const textOf = (column: number) => texts[column] ?? '';
  const name = textOf(whole);
  const invoiced = parts.find((part) => INVOICED.test(textOf(part)));
  const isOfContract = CONTRACTED.test(name) && parts.some((part) => OWED.test(textOf(part)));
  if (isOfContract && invoiced !== undefined && parts.length === 2)
    return new Map([[whole, ''], ...parts.map((part) => [part, part === invoiced ? 'Tutar' : ''] as const)]);
  const areTaxed = parts.some((part) => matchColumn(textOf(part), true) !== undefined);
  // What a client pays for the work is a fee, and a fee is earned as a whole.
  const clients = FEE.test(name)
    ? []
    : parts.filter((part) => OF_CLIENT.test(textOf(part)) && !FEE.test(textOf(part)));
  const [fee, another] = parts.filter((part) => !clients.includes(part) && FEE.test(textOf(part)));
  // What is handed on to a client was never earned, nor what was laid out for him.
  if (clients.length && fee !== undefined && another === undefined)
    return new Map([
      [whole, 'İşlem fiyatı'],
      ...parts.flatMap((part) => (OUTLAY.test(textOf(part)) ? [[part, 'Masraf avansı'] as const] : [])),
      ...clients.map((part) => [part, ''] as const),
      [fee, `${cellText(headings[fee])} geliri`],
    ]);
  const areOfPayers = parts.every((part) => OF_PAYER.test(textOf(part)));
  // Whether a clinic's list or that of who works there: the one's share is the other's cost, and is asked about.
  const areShares =
    parts.every((part) => SHARE.test(textOf(part))) && parts.some((part) => OF_CLINIC.test(textOf(part)));
  if (PARTED.test(name) && !RENT.test(name) && (areOfPayers || areShares))
    return new Map([[whole, 'Tutar'], ...(areOfPayers ? parts.map((part) => [part, ''] as const) : [])]);
  if (areTaxed) return null;
  const [rest = -1, ...others] = parts.filter((part) => !isCost(textOf(part)));
  const isTold = LEFT.test(textOf(rest)) || RESULT.test(textOf(rest));
  if (RENT.test(name) && rest >= 0 && !others.length && !isTold) return new Map([[rest, 'Net Ödenen']]);
  if (!PRICE.test(name)) return null;
  const owed = parts.find((part) => OWED.test(textOf(part)));
  return owed !== undefined &&
    parts.length === 2 &&
    parts.some((part) => [PAID, OF_PAYER, OF_CLIENT].some((paid) => paid.test(textOf(part))))
    ? new Map([[owed, 'Kalan']])
    : null;
}

const MONEY: readonly BookImportColumn[] = ['amount', 'collected', 'vat', 'withholding'];

/** A list's headings, and the rows below them that count. */
export const tableBelow = ({ rows }: SheetData, headerRow: number, day: number) => {
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  return { headerRow, headings, texts: headings.map(normalizeImportText), below, day };
};

export function datedTable(sheet: SheetData) {
  const headerRow = datedHeadingsOf(sheet.rows);
  return tableBelow(sheet, headerRow, layoutOf(sheet.rows[headerRow] ?? [], headerRow).mapping.date ?? -1);
}

/** A table of months has its days only later. */
export function datedOrMonthlyTable(sheet: SheetData): ReturnType<typeof datedTable> {
  const table = datedTable(sheet);
  if (table.headerRow >= 0) return table;
  const monthIn = (row: Row) => row.findIndex((cell) => OF_MONTH.test(normalizeImportText(cell)));
  const headerRow = sheet.rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.filter(cellText).length > 1 && monthIn(row) >= 0);
  return tableBelow(sheet, headerRow, monthIn(sheet.rows[headerRow] ?? []));
}

/** Names the columns by the equation that their amounts make, where their own headings would be read otherwise. */
export function withEquationNamed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const columns = texts.flatMap((text, column) => {
    const field = matchColumn(text, true);
    return text &&
      (field === undefined || MONEY.includes(field)) &&
      (!PAID_BY.test(text) || PAID.test(text)) &&
      holdsAmounts(below, column) &&
      below.some((row) => !numberIn(row, column).isZero())
      ? [column]
      : [];
  });
  const [named] = equationsIn(below, columns).flatMap((one) => namedBy(one, headings, texts) ?? []);
  return named
    ? {
        ...sheet,
        rows: sheet.rows.with(
          headerRow,
          headings.map((heading, column) => named.get(column) ?? heading),
        ),
      }
    : sheet;
}

/** Whoever lists his tenants is paid their rents. */
const LETS = /^(?:kiraci|tasinmaz|gayrimenkul|mulk)\b/;

/** Which flat or case it is, and no money. */
const NUMBERED = /\bno$|^(?:daire|dosya|sira)$/;

export const OWN_RENT = 'Kira';

const TAXES: readonly BookImportColumn[] = ['vat', 'vatRate', 'vatWithheld', 'withholding'];

const PLACE =
  /\b(?:ev|daire|kat|konut|villa|yazlik|dukkan|magaza|ofis|buro|depo|is ?yeri|arsa|tarla|otopark)(?:i|si)?(?: (?:\d+|[a-z]))?$|\bkira(?:si)?$/;

/** "Kira" may be what a landlord's flats come to. Of other names only its user knows whether they are places or owners. */
export function withRentsParted(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const money = texts.flatMap((text, column) =>
    text &&
    !NUMBERED.test(text) &&
    !TAXES.includes(matchColumn(text, true) ?? 'date') &&
    holdsAmounts(below, column)
      ? [column]
      : [],
  );
  const partsOf = (whole: number) => money.filter((column) => column !== whole);
  const whole = money.find(
    (column) =>
      RENT.test(texts[column] ?? '') &&
      below.every((row) =>
        partsOf(column)
          .reduce<Decimal>((sum, part) => sum.plus(numberIn(row, part)), ZERO)
          .eq(numberIn(row, column)),
      ),
  );
  const parts = whole === undefined ? [] : partsOf(whole);
  const isPlace = (text: string) => PLACE.test(text);
  const isName = (text: string) =>
    ![PAID_BY, OF_AMOUNT, NO_KIND].some((other) => other.test(text)) &&
    shareNamed(text) === null &&
    matchColumn(text, false) === undefined &&
    !kindNamed(text) &&
    !synonymLookup(CATEGORY_SYNONYMS, text) &&
    !isOrdinaryCost(text) &&
    !uncountedBy(text);
  const named = parts.map((column) => texts[column] ?? '');
  // A single one is the rent once more.
  const areParts = parts.length > 1 || named.some(isPlace);
  if (whole === undefined || !areParts || !named.every((text) => isPlace(text) || isName(text))) return sheet;
  if (named.some(isPlace)) {
    const rents = headings.map((heading, column) =>
      parts.includes(column) && !RENT.test(texts[column] ?? '') ? `${cellText(heading)} kirası` : heading,
    );
    return { ...sheet, rows: rows.with(headerRow, rents.with(whole, 'Toplam Kira')) };
  }
  if (!kindColumns(rows, headerRow).some(({ column }) => parts.includes(column))) return sheet;
  const told = headings.map((heading, column) =>
    parts.includes(column) ? `${cellText(heading)} payı` : heading,
  );
  return { ...sheet, rows: rows.with(headerRow, told) };
}

/** Who owns a home with others declares his share of its rent alone: "Benim Payım" is what he has earned. */
export function withOwnShareNamed(sheet: SheetData, owner?: string | null): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const shareOf = (text = '') => shareNamed(text, owner ?? '');
  const money = texts.flatMap((text, column) => (text && holdsAmounts(below, column) ? [column] : []));
  const named = money.filter((column) => shareOf(texts[column]));
  const isLandlord = texts.some((text) => LETS.test(text));
  const whole =
    money.find(
      (column) =>
        (RENT.test(texts[column] ?? '') ||
          (isLandlord && /^(?:toplam|tutar|bedel)$/.test(texts[column] ?? ''))) &&
        !named.includes(column),
    ) ?? -1;
  const sumOf = (row: Row, some: readonly number[]) =>
    some.reduce<Decimal>((all, column) => all.plus(numberIn(row, column)), ZERO);
  // Beside "Ayşe" or "Payım" stands "Mehmet".
  const others = money.filter((column) => column !== whole && !NUMBERED.test(texts[column] ?? ''));
  const areAll = others.length > 1 && below.every((row) => sumOf(row, others).eq(numberIn(row, whole)));
  const isBare = !named.some((column) => shareNamed(texts[column] ?? ''));
  const shares = named.length === 1 && areAll ? others : isBare && !areAll ? [] : named;
  const [own, another] = shares.filter((column) => shareOf(texts[column]) === 'own');
  const areParts = below.every((row) => {
    const sum = sumOf(row, shares);
    return shares.length > 1 ? sum.eq(numberIn(row, whole)) : sum.lte(numberIn(row, whole));
  });
  const isOfOthers = own === undefined && shares.length < 2;
  if (headerRow < 0 || whole < 0 || !shares.length || another !== undefined || isOfOthers || !areParts)
    return sheet;
  // Whose book it is only its user knows: the whole is read, and the shares are asked about.
  const told = headings.map((heading, column) => {
    if (column === whole) return own === undefined ? OWN_RENT : '';
    if (column === own) return OWN_RENT;
    return own !== undefined && shares.includes(column) ? '' : heading;
  });
  return { ...sheet, rows: rows.with(headerRow, told) };
}

/** What came or was paid of an amount; "Bana Kalan" is a doctor's share of what his hospital took. */
const SETTLED = /\btahsil|^(?:odenen|odeme)(?: (?:aidat|ucret))?(?: (?:tutar|para|miktar)i?)?$|^bana \w+$/;
/** A fee or a wage: it tells what the amount is for. */
const PAID_FEE = /^odenen ucret$/;

/** "Tahsilat" and "Ödenen" tell what came of an amount; where no other column holds any, it is the amount. */
export function withOnlyReceiptNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const { amount, expenseAmount } = layoutOf(headings, headerRow).mapping;
  const [only = -1, another] = headings.flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const isTax = TAXES.includes(matchColumn(text, true) ?? 'date');
    const isCount = COUNTED.test(text) && below.every((row) => numberIn(row, column).isInteger());
    const isMoney = text && !isTax && !isCount && !NUMBERED.test(text) && holdsAmounts(below, column);
    return isMoney ? [column] : [];
  });
  const text = headingWithoutCurrency(cellText(headings[only]));
  const isReceipt = another === undefined && SETTLED.test(text);
  return amount === undefined && expenseAmount === undefined && isReceipt
    ? { ...sheet, rows: rows.with(headerRow, headings.with(only, PAID_FEE.test(text) ? 'Ücret' : 'Tutar')) }
    : sheet;
}

const PLANNED = /^(?:hedef|butce|plan|tahmin|beklenen)/;
const CAME_TRUE = /^(?:gerceklesen|gercek|fiili)\b/;
const PAYMENT =
  /\b(?:avans|kapora|pesinat|on odeme|odeme|odenen|taksit|kalan|bakiye|tahsil|tahsilat|nakit|kart|havale|elden)(?:i|si|lar|lari)?\b/;
const WHOLE = /\b(?:toplam|tutar|bedel)i?$|^toplam\b/;

const PRICED = /\b(?:ucret|fiyat|bedel)i?$/;

/**
 * Sessions, lessons or pages times their fee are what a row comes to, whatever that is called; its VAT may come on top. More
 * than one of them prove it whatever their fee is called, too: "Gün", "Yevmiye" and "Hak Ediş".
 */
export function withProductNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const { amount, expenseAmount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  if (headerRow < 0 || amount !== undefined || expenseAmount !== undefined) return sheet;
  const isOf = (pattern: RegExp) => (column: number) => pattern.test(texts[column] ?? '');
  const money = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  const wholes = money.filter((column) => isOf(WHOLE)(column) || holdsVat(headings[column]));
  // A commission may be the pieces times their VAT, too: a row comes to no less than any other of its amounts.
  const amounts = money.filter((column) => !isOf(NO_AMOUNT)(column));
  const largest = amounts.filter((column) =>
    below.every((row) => amounts.every((other) => numberIn(row, other).lte(numberIn(row, column)))),
  );
  const isCount = (column: number) => [COUNTED, HOLDS_MEASURES].some((name) => isOf(name)(column));
  for (const count of money.filter(isCount))
    for (const price of money.filter((column) => column !== count)) {
      const baseIn = (row: Row) => numberIn(row, count).times(numberIn(row, price));
      const isNamed = isOf(COUNTED)(count) && isOf(PRICED)(price);
      const isProven = below.some((row) => !baseIn(row).isZero() && !numberIn(row, count).eq(ONE));
      if (!isNamed && !isProven) continue;
      const isWhole = (whole: number, isTaxed: boolean) =>
        whole !== price &&
        whole !== count &&
        below.every((row) => {
          const more = numberIn(row, whole).minus(baseIn(row));
          return isTaxed ? isVatInLira(more, baseIn(row)) : more.abs().lte(TOLERATED);
        });
      const plain = [...wholes, ...(isProven ? largest : [])].find((whole) => isWhole(whole, false));
      const taxed = wholes.find((whole) => holdsVat(headings[whole]) && isWhole(whole, true));
      const named = { ...sheet, rows: rows.with(headerRow, headings.with(price, 'Birim fiyat')) };
      // Costs may stand beside what was earned.
      const isAlone = !kindColumns(named.rows, headerRow).length;
      if (vat !== undefined || vatRate !== undefined || !isAlone) {
        if (plain !== undefined) return named;
      } else if (plain !== undefined) {
        const name = holdsVat(headings[plain]) ? AMOUNT_WITH_VAT : 'Tutar';
        return {
          ...sheet,
          rows: rows.with(headerRow, headings.with(price, 'Birim fiyat').with(plain, name)),
        };
      } else if (taxed !== undefined)
        return withColumns(named, headerRow, [
          { heading: 'Matrah', cellOf: (row) => baseIn(row).toNumber() },
          { heading: 'KDV', cellOf: (row) => numberIn(row, taxed).minus(baseIn(row)).toNumber() },
        ]);
    }
  return sheet;
}

/**
 * Names the amount of a list in which no heading does: what came of a plan, what payments or two tills come to, or its only
 * money.
 */
export function withAmountProven(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const { amount, expenseAmount, vat } = layoutOf(headings, headerRow).mapping;
  const isKnown = [amount, expenseAmount, vat].some((column) => column !== undefined);
  if (headerRow < 0 || isKnown) return sheet;
  const texts = headings.map(nounOf);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  if (kindColumns(rows, headerRow).length) return sheet;
  const money = [...texts.keys()].filter(
    (column) =>
      texts[column] &&
      !NO_AMOUNT.test((texts[column] ?? '').replace(PAYMENT, '')) &&
      !HOLDS_MEASURES.test(texts[column] ?? '') &&
      holdsAmounts(below, column),
  );
  const isOf = (pattern: RegExp) => (column: number) => pattern.test(texts[column] ?? '');
  const [actual = -1, another] = money.filter(isOf(CAME_TRUE));
  const isPlanned = another === undefined && money.some(isOf(PLANNED));
  const parts = money.filter(isOf(PAYMENT));
  const isSum = (whole: number, of: readonly number[]) =>
    of.length > 1 &&
    below.every((row) =>
      of.reduce<Decimal>((sum, part) => sum.plus(numberIn(row, part)), ZERO).eq(numberIn(row, whole)),
    );
  // "Sabah" and "Akşam" tell nothing but that "Gün Toplamı" is both.
  const [sum = -1] = money.filter((column) => {
    const others = money.filter((other) => other !== column);
    return isOf(WHOLE)(column) && !others.some(isOf(NO_PART)) && isSum(column, others);
  });
  const withVat = isWithVatInAll(headings, below, sum);
  if (headings.some(holdsVat) && !withVat) return sheet;
  const [whole = -1, other] = money.filter((column) => !parts.includes(column));
  const isWhole =
    other === undefined &&
    (parts.length > 1 ? isSum(whole, parts) : !parts.length && WHOLE.test(texts[whole] ?? ''));
  const proven = actual >= 0 && isPlanned ? actual : isWhole ? whole : sum;
  const name = withVat ? AMOUNT_WITH_VAT : 'Tutar';
  return proven < 0 ? sheet : { ...sheet, rows: rows.with(headerRow, headings.with(proven, name)) };
}
