// Who works in another's clinic or salon parts each fee with it. Whose share a column is, its heading may tell by a percentage.
import { D, type Decimal, HUNDRED, ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { layoutOf, matchColumn } from '../headings/layout.ts';
import { TOLERATED } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAYS_FOR_IT } from '../kinds/words.ts';
import { OF_AMOUNT, READ_AS_SHARE, SHARED, shareNamed } from '../orders/kept-back.ts';

/** "Hekim %50", "Klinik Payı (%40)", "60% Terapist" */
const PERCENT = /% ?(\d{1,2}(?:[ .,]\d{1,2}\b)?)|\b(\d{1,2}(?:[ .,]\d{1,2})?) ?%/;
const CHARGE = /\b(?:komisyon|kesinti|kesilen|gider|masraf|vergi|fon|prim)/;
const EARNED = /^(?:net )?hak ?edis\w*(?: tutari)?$/;

const OF_PLACE = /^(?:klinik|poliklinik|muayenehane|hastane|merkez|kurum|salon|studyo)\w* pay(?:i|lari)?$/;
const NO_MONEY = /\b(?:no|numara\w*|sira|tel\w*|tc|tckn|sayisi|adet|adedi|seans)$/;
/** What is left of a fee once its payer has withheld the tax. */
const AFTER_TAX = 0.8;

/** Names the shares into which each row's fee is parted: together they make it, and are no more money than that. */
export function withSharesNamed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const percentOf = (text: string): Decimal | null => {
    const [found = '', before, after] = PERCENT.exec(text) ?? [];
    const name = text.replace(found, ' ').replace(/[()]/g, ' ').replace(/ +/g, ' ').trim();
    const isOther = !name || matchColumn(name, false) || kindNamed(name) || OF_AMOUNT.test(name);
    return found && !isOther && !CHARGE.test(name) ? D((before ?? after ?? '').replace(/[ ,]/, '.')) : null;
  };
  const isOfClients = texts.some((text) => PAYS_FOR_IT.test(text));
  const shares = texts.flatMap((text, column) => {
    const percent = percentOf(text);
    const isNamed =
      percent !== null ||
      EARNED.test(text) ||
      (isOfClients && (SHARED.test(text) || shareNamed(text) === 'own'));
    return isNamed && holdsAmounts(below, column) ? [{ column, percent }] : [];
  });
  /** The fee of which a list names one share alone: its only other money, unless the rest was withheld as tax. */
  const wholeOf = ({ column, percent }: (typeof shares)[number]): number => {
    const text = texts[column] ?? '';
    const [fee = -1, another] = texts.flatMap((name, at) =>
      name && at !== column && !NO_MONEY.test(name) && holdsAmounts(below, at) ? [at] : [],
    );
    const partIn = (row: Row) =>
      numberIn(row, fee)
        .times(percent ?? HUNDRED)
        .div(HUNDRED);
    const isAfterTax = below.every((row) => numberIn(row, fee).times(AFTER_TAX).eq(numberIn(row, column)));
    const isShare = percent
      ? below.every((row) => partIn(row).minus(numberIn(row, column)).abs().lte(TOLERATED))
      : !isAfterTax &&
        (OF_PLACE.test(text) || EARNED.test(text) || shareNamed(text) === 'own') &&
        below.every((row) => numberIn(row, column).lte(numberIn(row, fee)));
    return isOfClients &&
      another === undefined &&
      isShare &&
      below.some((row) => numberIn(row, column).gt(0) && numberIn(row, column).lt(numberIn(row, fee)))
      ? fee
      : -1;
  };
  const isWhole = (whole: number) =>
    below.some((row) => numberIn(row, whole).gt(0)) &&
    below.every((row) => {
      const amount = numberIn(row, whole);
      return (
        shares.reduce((sum, { column }) => sum.plus(numberIn(row, column)), ZERO).eq(amount) &&
        shares.every(
          ({ column, percent }) =>
            !percent || amount.times(percent).div(HUNDRED).minus(numberIn(row, column)).abs().lte(TOLERATED),
        )
      );
    });
  // Without either a school's teacher is paid his share.
  const isTold = shares.some(({ column, percent }) => percent || EARNED.test(texts[column] ?? ''));
  const whole = texts.findIndex(
    (text, column) => text && !shares.some((share) => share.column === column) && isWhole(column),
  );
  const [only] = shares;
  const paid = shares.length === 1 && only ? wholeOf(only) : isTold && shares.length > 1 ? whole : -1;
  if (paid < 0) return sheet;
  const { amount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  const isOnlyAmount = [amount, vat, vatRate].every((column) => column === undefined);
  const named = headings.map((heading, column) => {
    if (column === paid && isOnlyAmount) return 'Tutar';
    const isShare = shares.some((share) => share.column === column);
    const isNamed = shareNamed(texts[column] ?? '') !== null && shares.length > 1;
    return isShare && !isNamed && shareNamed(texts[column] ?? '') !== 'own'
      ? `${cellText(heading)}${READ_AS_SHARE}`
      : heading;
  });
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
