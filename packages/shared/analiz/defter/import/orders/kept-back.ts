import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';

const KEPT_BACK = /^(?:kesinti(?:ler|si)?|vergi|gelir vergisi|tevkifatli kdv)(?: tutari)?$/;
/** Who brought a client, or sold together with another, parts what came of it. */
export const SHARED = /\bpay(?:i|lari)?$|\bpaylas(?:im|ilan)\w*/;
/** Ends the heading of a share that only figures prove, as no user types it. */
export const READ_AS_SHARE = '\u00a0payı';
/** "%50 Payım", "Ali Payı (%50)" */
const PERCENT = /(?:% ?\d+(?:[ .,]\d+)?|\b\d+(?:[ .,]\d+)? ?%)/g;
const OWN =
  /^(?:(?:benim|kendi|net) )*(?:pay|hisse)(?:im|m)(?:[ae] dusen)?(?: (?:kira|pay|miktar))?$|^bana (?:kalan|dusen)$/;
const OF_OWNER = /\b(?:pay|hisse)(?:i|si)?$/;

/** "Ayşe'nin Payı" */
const SHARE_OF = /(?: n?[iu]n)?(?: (?:pay|hisse)(?:i|si)?)?$/;

/** Whether a heading bears a name that is the owner's, too: "Ayşe", "Ayşe Payı" and "Ayşe Kaya" in the book of Ayşe Kaya. */
const namesOwner = (text: string, owner: string): boolean => {
  const words = normalizeImportText(owner).split(' ');
  const [name = '', ...others] = text.replace(SHARE_OF, '').split(' ');
  return name.length > 1 && name === words[0] && others.every((word) => words.includes(word));
};

/** Whose part of an amount a heading names: that of the list's own user or of somebody. */
export function shareNamed(heading: string, owner = ''): 'own' | 'other' | null {
  const text = heading
    .replace(PERCENT, ' ')
    .replace(/ +/g, ' ')
    .trim()
    .replace(/ tutari?$/, '');
  if (OWN.test(text) || namesOwner(text, owner)) return 'own';
  return OF_OWNER.test(text) ? 'other' : null;
}

/** What was paid or is to be; what is still owed is no proof. */
export const LEFT =
  /^(?:net|(?:(?:restoran|isletme|magaza|is ?yeri)\w* )?(?:odenecek|odenen)|ele gecen|(?:satici )?hakedis|alacak tutar|hesab|banka\w* (?:gecen|yat))/;
/** Part of the amount, whenever it came; discounts are looked at apart, and the guests' or the payer's tax is theirs. */
export const OF_AMOUNT =
  /\b(?:kalan|bakiye|borc\w*|odenen|odeme|tahsil\w*|alinan|pesin\w*|kapora|avans\w*|nakit|kart\w*|iskonto\w*|indirim\w*|iade\w*|kdv\w*|konaklama|matrah\w*|maliyet\w*)\b/;

const MOST_COUNTED = 100;

/** The unread columns that are named so, or by which an amount is more than what was paid of it. */
export function keptBackIn(
  all: readonly Row[],
  headerRow: number,
  { amount = -1, vat = -1, vatWithheld = -1, withholding = -1, ...others }: BookImportMapping,
  isBought: boolean,
): string[] {
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  // What is kept back of a worker's gross wage is in it.
  if (isBought && /^brut (?:ucret|maas)/.test(headings[amount] ?? '')) return [];
  if (
    /^brut\b|\bmaliyet|\bisveren/.test(headings[amount] ?? '') &&
    headings.some((text) => /\bisci\b(?=.)|. isci$/.test(text))
  )
    return [];
  const used = new Set([amount, vat, vatWithheld, withholding, ...Object.values(others)]);
  const rows = all.slice(headerRow + 1);
  // Not the number of trips or of pieces, nor a weight.
  const isMoney = (column: number) =>
    !/\bkg$/.test(headings[column] ?? '') &&
    rows.some((row) => numberIn(row, column).gt(MOST_COUNTED)) &&
    rows.every((row) => !cellText(row[column]) || readNumber(row[column] ?? null).value) &&
    // "00123456" is a terminal.
    !rows.some((row) => /^0\d/.test(cellText(row[column])));
  const left = headings.flatMap((text, column) => (LEFT.test(text) && !used.has(column) ? [column] : []));
  const isMissing = (column: number) =>
    left.some(
      (net) =>
        net !== column &&
        rows.every((row) => {
          const asked = numberIn(row, amount).minus(numberIn(row, withholding));
          const withVat = asked.plus(numberIn(row, vat)).minus(numberIn(row, vatWithheld));
          const kept = numberIn(row, net).plus(numberIn(row, column));
          return [asked, withVat].some((whole) => whole.eq(kept));
        }),
    );
  // "Net tutar" was read, and a whole stands beside it.
  const isTakenOff = (column: number) =>
    /^net\b/.test(headings[amount] ?? '') &&
    headings.some(
      (_, whole) =>
        whole !== column &&
        !used.has(whole) &&
        rows.every((row) => numberIn(row, amount).plus(numberIn(row, column)).eq(numberIn(row, whole))),
    );
  // A cooperative keeps its share and the fuel: together they are what is missing.
  const kept = headings.flatMap((text, column) =>
    text && !used.has(column) && !left.includes(column) && !OF_AMOUNT.test(text) && isMoney(column)
      ? [column]
      : [],
  );
  const isAllOf =
    kept.length > 1 &&
    left.some((net) =>
      rows.every((row) => {
        const asked = numberIn(row, amount).minus(numberIn(row, withholding));
        const withVat = asked.plus(numberIn(row, vat)).minus(numberIn(row, vatWithheld));
        const sum = kept.reduce((all, column) => all.plus(numberIn(row, column)), numberIn(row, net));
        return [asked, withVat].some((whole) => whole.eq(sum));
      }),
    );
  return headings.flatMap((text, column) =>
    text &&
    !used.has(column) &&
    rows.some((row) => numberIn(row, column).gt(0)) &&
    (KEPT_BACK.test(text) ||
      // Beside costs partners part what is left.
      (others.expenseAmount === undefined &&
        SHARED.test(text) &&
        // Whoever chose his own share has told that the others aren't his.
        !shareNamed(headings[amount] ?? '') &&
        isMoney(column)) ||
      (!OF_AMOUNT.test(text) &&
        // What was taken off a purchase is in its price.
        (isTakenOff(column) || (!isBought && (isMissing(column) || (isAllOf && kept.includes(column)))))))
      ? [cellText(all[headerRow]?.[column])]
      : [],
  );
}

interface TakenOff {
  whole: number;
  left: number;
}

/**
 * The sale off which a charge and its VAT were taken, and what was left of it: a lawyer's fee, its VAT and his outlays make a total
 * as well, but nothing is left there.
 */
export function takenOffIn(
  rows: readonly Row[],
  headings: readonly string[],
  charge: number,
  vat: number,
): TakenOff | null {
  const taxed = rows.filter((row) => !row.some(namesTotal) && numberIn(row, vat).gt(0));
  const isLeft = (whole: number, left: number) =>
    taxed.every(
      (row) =>
        numberIn(row, left).gt(numberIn(row, charge)) &&
        numberIn(row, left).plus(numberIn(row, charge)).plus(numberIn(row, vat)).eq(numberIn(row, whole)),
    );
  const found = headings.flatMap((text, left) =>
    LEFT.test(text)
      ? headings.slice(0, charge).flatMap((_, whole) => (isLeft(whole, left) ? [{ whole, left }] : []))
      : [],
  );
  return (taxed.length > 0 && found[0]) || null;
}

/** The charges whose VAT may have been read as that of the sales: it lowers what is left of these, or is the charges' own share. */
export function chargesWithVat(
  all: readonly Row[],
  headerRow: number,
  { amount = -1, vat = -1 }: BookImportMapping,
): string | null {
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  const taxed = all.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && numberIn(row, vat).gt(0));
  const isTakenOff = (charge: number, whole: number, left: number) =>
    left !== charge &&
    taxed.every((row) =>
      numberIn(row, left).plus(numberIn(row, charge)).plus(numberIn(row, vat)).eq(numberIn(row, whole)),
    );
  const isVatOf = (column: number) =>
    taxed.every((row) => isVatInLira(numberIn(row, vat), numberIn(row, column)));
  const isSmaller = (charge: number, left: number) =>
    taxed.every((row) => numberIn(row, left).gt(numberIn(row, charge)));
  const isOwn = !isVatOf(amount);
  const charge = headings.findIndex(
    (text, column) =>
      text &&
      column !== amount &&
      column !== vat &&
      taxed.some((row) => numberIn(row, column).gt(0)) &&
      headings.some(
        (other, left) =>
          (LEFT.test(other) && isTakenOff(column, amount, left)) ||
          (isOwn &&
            isVatOf(column) &&
            ((isTakenOff(column, amount, left) && isSmaller(column, left)) ||
              (isTakenOff(column, left, amount) && isSmaller(column, amount)))),
      ),
  );
  return charge < 0 ? null : cellText(all[headerRow]?.[charge]);
}
