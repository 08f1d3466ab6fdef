// Beside a price stands the commission that a site or a bank has kept of it; whoever sells others' homes or cars earns that alone.
import type { SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { NUMBERED } from '../headings/day-columns.ts';
import { datedOrMonthlyTable } from '../headings/equations.ts';
import { matchColumn } from '../headings/layout.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { SELLER } from '../headings/side-words.ts';
import { EARNED_ON_THEM, isCommissionEarned, namesOthersMoney } from '../judged/unclear-entries.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const COMMISSION = /\bkomisyon(?:u|lari)?(?: (?:tutar|bedel|ucret)i)?$/;
const RATE = /%|\boran/;
const PRICE = /\b(?:fiyat|tutar|bedel|ucret|satis|ciro|toplam)(?:i|su)?$/;
/** Nobody keeps more of a sale. */
const LARGEST_SHARE = 0.4;
/** What is sold for its owner. */
const OF_OWNER = /^(?:gayrimenkul|tasinmaz|mulk|portfoy|konut|ev|villa|arsa|arac)\b/;
const SOLD = /\bsatis/;
/** Whoever sells them may do so for others: its user is asked. */
const TICKETS = /\bbilet/;

/** A kiosk collects them for others. */
const BILLS = /^(?:tahsil edilen|odenen|yatirilan|toplanan) fatura(?:lar)?(?: (?:tutar|bedel)i)?$/;

/** Reads them so where no other money stands in a row. */
export function withCommissionOfPrice(sheet: SheetData): SheetData {
  const { headerRow, texts, below, day } = datedOrMonthlyTable(sheet);
  // Whose VAT stands beside it, other readers prove.
  const isTaxed = texts.some((text) => ['vat', 'vatRate'].includes(matchColumn(text, true) ?? ''));
  if (headerRow < 0 || isTaxed || isSaidOf(sheet)) return sheet;
  const money = texts.flatMap((text, column) =>
    text && column !== day && !RATE.test(text) && !NUMBERED.test(text) && holdsAmounts(below, column)
      ? [column]
      : [],
  );
  const textOf = (column: number) => texts[column] ?? '';
  const ofOthers = money.find((column) => BILLS.test(textOf(column)) || namesOthersMoney(textOf(column)));
  const isOfOthers = ofOthers !== undefined;
  const [price = -1, fee = -1, another] = isOfOthers
    ? [ofOthers, ...money.filter((column) => column !== ofOthers)]
    : money;
  const isFee = isOfOthers
    ? EARNED_ON_THEM.test(textOf(fee))
    : PRICE.test(textOf(price)) &&
      COMMISSION.test(textOf(fee)) &&
      !isCommissionEarned(textOf(fee)) &&
      !texts.some((text) => SELLER.test(text));
  const isKept =
    another === undefined &&
    isFee &&
    below.every((row) => numberIn(row, fee).lte(numberIn(row, price).times(LARGEST_SHARE)));
  if (!isKept || texts.some((text) => TICKETS.test(text))) return sheet;
  const isOfOwner = isOfOthers || (SOLD.test(textOf(price)) && texts.some((text) => OF_OWNER.test(text)));
  return withColumnsSaid(
    sheet,
    placedIn(sheet.rows, [
      { column: price, side: isOfOwner ? 'sayilmaz' : 'gelir' },
      { column: fee, side: isOfOwner ? 'gelir' : 'gider' },
    ]),
  );
}
